#include "kingdom/popup_boost.h"

#include "app/common.h"
#include "app/core.h"
#include "app/resource_manager.h"
#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeBoost, Item, imgIcon, txtTitle, txtOwn, txtCost, txtMultiUse, objBtnUse, objBtnBuyUse,
       objBtnMultiUse, mData)
FIELDS(PopupBoost, BackPopup, imgBuilding, txtDesc1, txtTime, slTime, btnCancel, goFloatingText,
       lstView)

using Task = Consts::TaskCode;

// --- a speed-up

void NodeBoost::Start() {
  AddClick(objBtnUse, [this] { UseItem(false); });
  AddClick(objBtnBuyUse, [this] { UseItem(true); });
  AddClick(objBtnMultiUse, [this] { Send(numMultiUse, false); });
}

void NodeBoost::SetData(const Ref<Record>& record) {
  mData = record.As<BoostItemData>();
  Render();
}

Ref<Record> NodeBoost::GetData() const { return mData; }

float NodeBoost::Seconds() const {
  auto row = Table::GetItemByCode(mData->code);
  return row ? row->ability_value_1 : 0;
}

void NodeBoost::Render() {
  std::string code = std::to_string(mData->code);
  SetImage(imgIcon, "Icon/icon_item/icon_" + code);
  SetText(txtTitle, Common::GetI2Text("item_" + code));
  bool owned = mData->amount > 0;
  SetText(txtOwn, "x " + Common::ConvertCommaNumber(mData->amount));
  SetText(txtCost, Common::ConvertCommaNumber(mData->cost));
  SetVisible(txtOwn, owned);
  SetVisible(objBtnUse, owned);
  SetVisible(objBtnBuyUse, !owned);
  auto task = DataManager::instance->boostTaskData;
  numMultiUse = 0;
  if (owned && task && Seconds() > 0)
    numMultiUse = int(std::min<int64_t>(
        mData->amount,
        int64_t(float(DataManager::instance->GetRemainSec(task->expectedEnded)) / Seconds())));
  SetVisible(objBtnMultiUse, numMultiUse >= 2);
  SetText(txtMultiUse, "X" + Common::ConvertCommaNumber(numMultiUse));
}

// Nobody wastes much of an hourglass without being asked.
void NodeBoost::UseItem(bool isBuy) {
  auto task = DataManager::instance->boostTaskData;
  if (!task) return;
  float left = float(DataManager::instance->GetRemainSec(task->expectedEnded));
  int wasted = int(std::floor((Seconds() - left) / 60));
  constexpr int kAsk = 5;
  if (wasted < kAsk) return Send(1, isBuy);
  if (auto popup = Core::ui()->Popup<PopupMessage>())
    popup->Confirm(Common::GetI2Text("WARNING"),
                   Common::GetI2Text("confirm_exceed_boost_item", wasted),
                   Handler(this, [this, isBuy] { Send(1, isBuy); }));
}

void NodeBoost::Send(int amount, bool isBuy) {
  auto data = DataManager::instance;
  if (!data->boostTaskData || amount < 1) return;
  data->usedBoostItemCode = amount == 1 ? mData->code : 0;
  if (auto popup = Core::ui()->Get<PopupBoost>()) popup->ShowLoading(popup->lstView->node(), 1);
  APIService::TaskSpeedUp(data->boostTaskData->_id, mData->code, amount, isBuy);
}

// --- the window

void PopupBoost::Start() {
  DataManager::instance->usedBoostItemCode = 0;
  Listen("/item/list", &PopupBoost::OnItemList);
  Listen("/kingdom/task/speedup", &PopupBoost::OnSpeedUp);
  Listen("/kingdom/task/cancel", &PopupBoost::OnTaskCancel);
  Listen("s/task/update", &PopupBoost::OnTaskUpdate);
  AddClick(btnCancel, &PopupBoost::OnClickCancel);
  EveryFixedFrame(Handler(this, &PopupBoost::Tick));
  ShowLoading(lstView->node());
  APIService::ItemList();
}

void PopupBoost::SetInfo(int position) {
  mPositionCode = position;
  auto data = DataManager::instance;
  auto building = data->GetBuildingInfo(position);
  int code = building ? building->code : 0;
  if (code == Consts::BuildingCode::barrack && data->IsTask(Task::train))
    mTaskData = data->GetTrainTask();
  else if (code == Consts::BuildingCode::arcademy && data->IsTask(Task::research))
    mTaskData = data->GetResearchTask();
  else
    mTaskData = data->GetBuildingTask(position);
  if (!mTaskData) return Hide();
  data->boostTaskData = mTaskData;
  Render();
}

void PopupBoost::Render() {
  if (!mTaskData) return;
  const Json& about = mTaskData->param;
  std::string level = " Lv." + about["level"].Str();
  if (mTaskData->code == Task::train) {
    std::string troop = about["troopCode"].Str();
    SetImage(imgBuilding, "Icon/icon_troops/icon_" + troop);
    SetText(txtDesc1, Common::GetI2Text("desc_task_train_2", Common::GetI2Text("troop_" + troop),
                                        Common::ConvertCommaNumber(about["amount"].Long())));
  } else if (mTaskData->code == Task::research) {
    SetImage(imgBuilding, "Icon/icon100_research");
    SetText(txtDesc1, Common::GetI2Text("research_" + about["researchCode"].Str()) + level);
  } else {
    SetImage(imgBuilding, "Icon/icon_build/icon_" + about["buildingCode"].Str());
    SetText(txtDesc1, Common::GetI2Text("building_" + about["buildingCode"].Str()) + level);
  }
}

void PopupBoost::Tick() {
  if (!mTaskData) return;
  remainSec = DataManager::instance->GetRemainSec(mTaskData->expectedEnded);
  if (remainSec <= 0) return Hide();
  slTime->SetValue(mTaskData->time > 0 ? 1 - float(remainSec) / float(mTaskData->time) : 1);
  SetText(txtTime, Common::ConvertSecToTimeString(remainSec));
}

void PopupBoost::ShowItems() {
  if (mTaskData) lstView->Set(DataManager::instance->GetSpeedItemList(mTaskData->code));
}

void PopupBoost::OnItemList(const std::string&, const JSONObject& json) {
  if (json["result"].Bool()) ShowItems();
  HideLoading(lstView->node());
}

void PopupBoost::OnSpeedUp(const std::string&, const JSONObject& json) {
  HideLoading(lstView->node());
  auto task = Read<TaskData>(json["task"]);
  if (!json["result"].Bool() || !task) return;
  mTaskData = DataManager::instance->boostTaskData = task;
  ShowItems();
  int64_t saved = remainSec - DataManager::instance->GetRemainSec(task->expectedEnded);
  if (saved >= 60) Core::res()->Instant<FloatingText>(goFloatingText)->SetTimeText(saved);
}

void PopupBoost::OnTaskCancel(const std::string&, const JSONObject& json) {
  HideLoading(lstView->node());
  if (json["result"].Bool()) Hide();
}

void PopupBoost::OnTaskUpdate(const std::string&, const JSONObject&) {
  SetInfo(mPositionCode);
  if (!node()->destroyed()) ShowItems();
}

void PopupBoost::OnClickCancel() {
  if (!mTaskData) return;
  const char* question = mTaskData->code == Task::research ? "research_cancel_desc"
                         : mTaskData->code == Task::train  ? "training_cancel_desc"
                                                           : "building_cancel_desc";
  if (auto popup = Core::ui()->Popup<PopupMessage>())
    popup->Confirm("", Common::GetI2Text(question),
                   Handler::Free([id = mTaskData->_id] { APIService::TaskCancel(id); }));
}

}  // namespace ostravel

#include "kingdom/popup_boost.h"

#include <algorithm>
#include <cmath>

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "kingdom/hospital.h"
#include "kingdom/needs.h"
#include "net/api_city.h"
#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeBoost, Item, nodeItem, txtTitle, txtDesc, txtOwn, txtCost, txtMultiUse, ifMultiUse,
       objBtnUse, objBtnBuyUse, objBtnMultiUse, mData)
FIELDS(PopupBoost, BackPopup, imgBuilding, goDesc1, txtDesc1, txtBeforeLv, txtAfterLv, goDesc2,
       txtDesc2Title, txtDesc2, txtTime, slTime, btnCancel, goFloatingText, lstView)

using Task = Consts::TaskCode;

// --- a speed-up

void NodeBoost::Start() {
  AddClick(objBtnUse, [this] { UseItem(false); });
  AddClick(objBtnBuyUse, [this] { UseItem(true); });
  AddClick(objBtnMultiUse, [this] {
    if (numMultiUse < 1) return;
    Data()->usedBoostItemCode = 0;
    Send(mData->code, numMultiUse, false);
  });
  BindNumberField(ifMultiUse, {this, &NodeBoost::SetAmountToUse});
  EveryFixedFrame(Handler(this, &NodeBoost::OfferMultiUseAfterFirst));
}

void NodeBoost::SetData(const Ref<Record>& record) {
  const int before = mData ? mData->code : 0;
  mData = record.As<BoostItemData>();
  nodeItem->ShowWithoutAmount(mData->code);
  SetAmountToUse(mData->code == before ? inputMultiUse : 1);
  Render();
}

// Limits the amount to what the player owns. Without any, offers one to buy.
void NodeBoost::SetAmountToUse(int64_t amount) {
  inputMultiUse = int(std::clamp<int64_t>(amount, 1, std::max<int64_t>(1, mData->amount)));
  SetText(ifMultiUse, "X" + std::to_string(inputMultiUse));
}

// Seconds that one hourglass saves.
float NodeBoost::SecondsPerItem() const {
  auto row = Table::GetItemByCode(mData->code);
  return row ? row->ability_value_1 : 0;
}

void NodeBoost::Render() {
  auto row = Table::GetItemByCode(mData->code);
  if (!row) return;
  SetText(txtTitle, Core::res()->GetItemName(row));
  SetText(txtDesc, Core::res()->GetItemDesc(row));
  bool owned = mData->amount > 0;
  SetText(txtOwn, Common::GetI2Text("num_item", Common::ConvertCommaNumber(mData->amount)));
  SetText(txtCost, Common::ConvertCommaNumber(mData->cost));
  SetVisible(txtOwn, owned);
  SetVisible(objBtnUse, owned);
  SetVisible(ifMultiUse, owned);
  SetVisible(objBtnBuyUse, !owned);
  OfferMultiUseAfterFirst();
}

// After the first hourglass, offers as many at once as the task needs.
void NodeBoost::OfferMultiUseAfterFirst() {
  auto data = Data();
  auto task = data->boostTaskData;
  numMultiUse = 0;
  if (task && mData && mData->amount > 1 && mData->code == data->usedBoostItemCode &&
      SecondsPerItem() > 0)
    numMultiUse = int(std::clamp<int64_t>(
        int64_t(float(data->GetRemainSec(task->expectedEnded)) / SecondsPerItem()), 0,
        mData->amount));
  SetVisible(objBtnMultiUse, numMultiUse > 0);
  SetText(txtMultiUse, "X" + Common::ConvertCommaNumber(numMultiUse));
}

// Asks for confirmation if much of an hourglass would be wasted. Tells at once if the player can't
// afford it.
void NodeBoost::UseItem(bool isBuy) {
  auto task = Data()->boostTaskData;
  if (!task || IsTapStale()) return;
  Data()->usedBoostItemCode = mData->code;
  auto use = [code = mData->code, amount = inputMultiUse, isBuy] { Send(code, amount, isBuy); };
  if (task->_id.empty() && inputMultiUse == 1) return use();  // healing needs many
  auto left = float(Data()->GetRemainSec(task->expectedEnded));
  int wasted = int(std::floor((SecondsPerItem() * float(inputMultiUse) - left) / 60));
  constexpr int kAsk = 5;
  const bool poor = isBuy && Data()->kingdom->crystal < mData->cost;
  if (wasted < kAsk || poor) return use();
  AskPlayer(Common::GetI2Text("WARNING"),
            Common::GetI2Text("confirm_exceed_boost_item", Common::ConvertCommaNumber(wasted)),
            Handler(Core::ui()->Get<PopupBoost>().get(), use));  // closes when the task is complete
}

void NodeBoost::Send(int item, int amount, bool isBuy) {
  if (auto popup = Core::ui()->Get<PopupBoost>()) popup->Use(item, amount, isBuy);
}

// --- the window

void PopupBoost::Start() {
  Data()->usedBoostItemCode = 0;
  ListenSuccess("/kingdom/task/cancel", &PopupBoost::Hide);
  Listen("s/task/update", &PopupBoost::OnTaskUpdate);
  Listen("s/building/update", &PopupBoost::OnBuildingUpdate);
  Listen("s/boost/update", &PopupBoost::RefetchIfHealing);
  Listen("s/item/update", &PopupBoost::ListSpeedUpItems);  // marches bring some home
  AddClick(btnCancel, &PopupBoost::OnClickCancel);
  EveryFixedFrame(Handler(this, &PopupBoost::UpdateCountdownOrClose));
  Query(lstView->node(), APIService::ItemList, &PopupBoost::ListSpeedUpItems);
}

void PopupBoost::Use(int item, int amount, bool isBuy) {
  Core::sound()->Effect("osv_effect_speedup");
  const std::string task = mTaskData->_id;
  if (task.empty())
    Mutate(
        lstView->node(), [&] { return APIService::HealSpeedUp(item, amount, isBuy); },
        &PopupBoost::OnHealSpeedUp);
  else
    Mutate(
        lstView->node(), [&] { return APIService::TaskSpeedUp(task, item, amount, isBuy); },
        &PopupBoost::OnSpeedUp);
}

bool PopupBoost::IsHealing() const { return mTaskData && mTaskData->code == Task::heal; }

void PopupBoost::SetInfo(int position) {
  auto data = Data();
  auto building = data->GetBuildingInfo(position);
  int code = building ? building->code : 0;
  const auto site = data->GetBuildingTask(position);
  auto task =
      code == Consts::BuildingCode::barrack && data->IsTask(Task::train) && (forRecruits || !site)
          ? data->GetTrainTask()
      : code == Consts::BuildingCode::arcademy && data->IsTask(Task::research)
          ? data->GetResearchTask()
          : site;
  // When the task at this position has changed, closes the window: the next hourglass was meant for
  // the old one.
  const bool other = mTaskData && task && task->_id != mTaskData->_id && position == mPositionCode;
  if (!task || other) return Hide();
  mPositionCode = position;
  SetTaskAndShowTimeSaved(task);
  Render();
}

// Shows how much time was saved. Not for healing, where the next batch starts as soon as one is
// healed.
void PopupBoost::SetTaskAndShowTimeSaved(const Ref<TaskData>& task) {
  constexpr int64_t kWorthTelling = 60;
  bool same = mTaskData && !IsHealing() && mTaskData->_id == task->_id;
  auto saved = int64_t(same ? ended - task->expectedEnded : 0);
  mTaskData = Data()->boostTaskData = task;
  ended = task->expectedEnded;
  totalTaskTime = float(task->time);
  if (saved >= kWorthTelling)
    Core::res()->Instant<FloatingText>(goFloatingText)->SetTimeText(saved);
}

void PopupBoost::SetHospitalInfo(const List<List<Ref<HospitalData>>>& wounded, Time healStart) {
  mHospitalData = wounded;
  int64_t count = 0;
  float time = 0;
  for (auto& batch : wounded)
    for (auto& entry : batch) {
      count += entry->amount;
      time += entry->time;
    }
  auto task = Make<TaskData>();
  task->code = Task::heal;
  task->status = Consts::TaskStatus::run;
  task->time = int(time);
  task->param = Json::Object();
  task->param.Set("amount", count);
  task->expectedEnded = healStart + double(task->time);
  SetTaskAndShowTimeSaved(task);
  Render();
}

void PopupBoost::Render() {
  if (!mTaskData) return;
  const Json& about = mTaskData->param;
  auto res = Core::res();
  std::string name, detail;
  if (mTaskData->code == Task::train) {
    int troop = about["troopCode"].Int();
    SetImage(imgBuilding, res->GetUITroop_sSpr(troop));
    name = Common::GetI2Text("training");
    detail = Common::GetI2Text("desc_task_train_2", res->GetTroopName(troop),
                               Common::ConvertCommaNumber(about["amount"].Long()));
  } else if (IsHealing()) {
    SetImage(imgBuilding, "Image/Icon/icon100_recovery");
    name = Common::GetI2Text("ability_healing");
    detail =
        Common::GetI2Text("desc_task_heal", Common::ConvertCommaNumber(about["amount"].Long()));
  } else if (mTaskData->code == Task::research) {
    SetImage(imgBuilding, res->GetResearchIcon(about["researchCode"].Int()));
    name = res->GetResearchName(about["researchCode"].Int());
  } else {
    SetImage(imgBuilding, res->GetUIBuildingSpr(about["buildingCode"].Int(), -1));
    name = res->GetBuildingName(about["buildingCode"].Int());
  }
  SetVisible(goDesc1, detail.empty());
  SetVisible(goDesc2, !detail.empty());
  SetText(txtDesc1, name);
  SetText(txtBeforeLv, "Lv." + std::to_string(about["level"].Int() - 1));
  SetText(txtAfterLv, "Lv." + std::to_string(about["level"].Int()));
  SetText(txtDesc2Title, name);
  SetText(txtDesc2, detail);
  SetVisible(btnCancel, !IsHealing());
}

void PopupBoost::UpdateCountdownOrClose() {
  if (!mTaskData) return;
  remainSec = Data()->GetRemainSec(mTaskData->expectedEnded);
  if (remainSec < 0) return Hide();
  slTime->SetValue(totalTaskTime > 0 ? (totalTaskTime - float(remainSec)) / totalTaskTime : 0);
  SetText(txtTime, Common::ConvertSecToTimeString(remainSec));
}

void PopupBoost::ListSpeedUpItems() {
  if (mTaskData) lstView->Renew(Data()->GetSpeedItemList(mTaskData->code));
}

// After a lost reply, fetches the task, so that the player doesn't use another hourglass for
// nothing.
void PopupBoost::OnResync() {
  if (IsHealing())
    Query(lstView->node(), APIService::HospitalWounded, &PopupBoost::OnHealSpeedUp, 1);
  else
    OnTaskUpdate("", {});
}

void PopupBoost::OnSpeedUp(const JSONObject& json) {
  auto task = Read<TaskData>(json["task"]);
  if (!task) return;
  SetTaskAndShowTimeSaved(task);
  ListSpeedUpItems();
}

void PopupBoost::OnHealSpeedUp(const JSONObject& json) {
  auto reply = Read<HealSpeedUpData>(json);
  if (reply->wounded.empty()) return Hide();
  SetHospitalInfo(reply->wounded,
                  reply->healStartTime ? reply->healStartTime : Healing::HealStart());
  ListSpeedUpItems();
}

// Changes of other tasks don't affect the rows and the typed amounts.
void PopupBoost::OnTaskUpdate(const std::string&, const JSONObject& json) {
  const std::string changed = json["_id"].Str();
  if (IsHealing() || (mTaskData && !changed.empty() && changed != mTaskData->_id)) return;
  SetInfo(mPositionCode);
  if (!node()->destroyed()) ListSpeedUpItems();
}

// The hospital has started its next batch.
void PopupBoost::OnBuildingUpdate(const std::string&, const JSONObject&) {
  if (!IsHealing()) return;
  auto hospital = Data()->GetMostLvBuilding(Consts::BuildingCode::hospital);
  if (!hospital) return;
  ended = mTaskData->expectedEnded = hospital->lastHarvested + double(mTaskData->time);
}

// The healing speed has changed.
void PopupBoost::RefetchIfHealing() {
  if (IsHealing()) Query(nullptr, APIService::HospitalWounded, &PopupBoost::OnHealSpeedUp);
}

void PopupBoost::OnClickCancel() { AskToCancel(mTaskData); }

}  // namespace ostravel

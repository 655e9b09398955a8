#include "kingdom/popup_train_troops.h"

#include "app/common.h"
#include "app/core.h"
#include "kingdom/needs.h"
#include "net/api_service.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupTrainTroops, KingdomFocusPopup, btnTab, objSelectTab, btnTroops, imgSelect, objLock,
       imgTroops, imgTroop, txtTroopName, txtValue, txtInstantCost, txtTrainTime, txtTaskDesc,
       txtTaskTime, lstTroopsStat, lstNeedResource, slider, barTask, btnMinus, btnPlus,
       btnInstantTrain, btnTrain, btnBoost, btnCancelTraining, panelSelectAmount, panelTaskInfo)

namespace {
enum Status { kReady = 1, kBusy = 2, kLocked = 4 };
constexpr int kCoin = 10104137;  // never cheaper, whatever the kingdom has learned
}  // namespace

Ref<BarrackTrainInfo> PopupTrainTroops::GetTrainInfo(int troopCode, int amount) {
  auto data = DataManager::instance;
  int type = troopCode / 100 % 10;
  auto info = Make<BarrackTrainInfo>();
  bool locked = troopCode % 10 > 1 && data->IsLockTroops(troopCode);  // the first can always learn
  info->status = data->GetTrainTask() ? kBusy : locked ? kLocked : kReady;
  info->maxAmount = int(std::floor(data->ApplyBoost(List<int>{82, 87 + type}, 0)));
  info->amount = std::clamp(amount, 0, info->maxAmount);
  info->needs = Make<Needs>();
  auto row = Table::GetTroopByCode(troopCode);
  for (auto& each : row->GetNeed()) {
    auto need = Make<NeedsItems>();
    need->code = each->code;
    float price = each->code == kCoin
                      ? float(each->amount)
                      : data->ApplyBoost(List<int>{84, 93 + type}, float(each->amount));
    need->amount = int64_t(std::ceil(price * float(info->amount)));
    info->needs->items.Add(need);
  }
  float speed = data->ApplyBoost(List<int>{83, 90 + type}, 1);
  info->needs->time = int(std::ceil(float(row->time) / speed * float(info->amount)));
  info->instantCrystal = data->GetNeedCrystal(info->needs);
  return info;
}

void PopupTrainTroops::Start() {
  Listen("/kingdom/barrack/train", &PopupTrainTroops::OnTrainTroops);
  Listen("/kingdom/task/cancel", &PopupTrainTroops::OnTrainTroops);
  Listen("s/task/update", &PopupTrainTroops::OnTaskUpdate);
  for (int i = 0; i < btnTab.Count(); ++i) AddClick(btnTab[i], [this, i] { ChangeTab(i); });
  for (int i = 0; i < btnTroops.Count(); ++i)
    AddClick(btnTroops[i], [this, i] { OnClickTroop(i); });
  AddClick(btnMinus, [this] { Step(-1); });
  AddClick(btnPlus, [this] { Step(1); });
  AddClick(btnTrain, [this] { TrainNow(false); });
  AddClick(btnInstantTrain, &PopupTrainTroops::OnClickInstantTrain);
  AddClick(btnCancelTraining, &PopupTrainTroops::OnClickCancelTask);
  AddClick(btnBoost, [this] {
    int place = position;
    Hide();
    CityWindow::Open("PopupBoost", place);
  });
  slider->OnChange.Add(Callback<float>(this, [this](float share) {
    if (mData && !drawing) SetAmount(int(std::lrint(share * float(mData->maxAmount))));
  }));
  EveryFixedFrame(Handler(this, &PopupTrainTroops::RenderTask));
  // What a quest asks for, or the troops trained last.
  auto data = DataManager::instance;
  if (int last = data->InitParam<int>(data->lastTrainTroopsCode); last > 50100100) {
    tab = last / 100 % 10 - 1;
    mSelectIdx = last % 10 - 1;
  }
  mTroopValue = GetTrainInfo(GetTroopCode(), 0)->maxAmount;
  KingdomFocusPopup::Start();
}

void PopupTrainTroops::ChangeTab(int index) {
  tab = index;
  mSelectIdx = 0;
  for (int i = 1; i < troopCnt; ++i)
    if (!DataManager::instance->IsLockTroops(50100101 + tab * 100 + i)) mSelectIdx = i;
  OnClickTroop(mSelectIdx);
}

void PopupTrainTroops::OnClickTroop(int index) {
  mSelectIdx = index;
  SetAmount(GetTrainInfo(GetTroopCode(), 0)->maxAmount);
}

void PopupTrainTroops::SetAmount(int amount) {
  mTroopValue = std::max(0, amount);
  Render();
}

void PopupTrainTroops::Step(int direction) {
  int next = mTroopValue + direction * std::max(1, mData->maxAmount / 20);
  SetAmount(std::clamp(next, 0, mData->maxAmount));
}

void PopupTrainTroops::Render() {
  auto data = DataManager::instance;
  mData = GetTrainInfo(GetTroopCode(), mTroopValue);
  mTroopValue = mData->amount;
  SetText(txtTitle, Common::GetI2Text("building_40100201"));
  for (int i = 0; i < objSelectTab.Count(); ++i) SetVisible(objSelectTab[i], i == tab);
  for (int i = 0; i < btnTroops.Count(); ++i) {
    int code = 50100101 + tab * 100 + i;
    SetImage(imgTroops[i], "Icon/icon_troops/icon_" + std::to_string(code));
    SetVisible(imgSelect[i], i == mSelectIdx);
    SetVisible(objLock[i], i > 0 && data->IsLockTroops(code));
  }
  std::string code = std::to_string(GetTroopCode());
  SetImage(imgTroop, "img/img_" + code);
  SetText(txtTroopName, Common::GetI2Text("troop_" + code));
  RenderStats();
  lstNeedResource->Set(mData->needs->items);
  SetText(txtValue, Common::ConvertCommaNumber(mTroopValue));
  drawing = true;  // the slider follows the amount
  slider->SetValue(mData->maxAmount > 0 ? float(mTroopValue) / float(mData->maxAmount) : 0);
  drawing = false;
  SetText(txtInstantCost, Common::ConvertCommaNumber(mData->instantCrystal));
  SetText(txtTrainTime, Common::ConvertSecToTimeString(mData->needs->time));
  SetVisible(panelSelectAmount, mData->status != kBusy);
  SetVisible(panelTaskInfo, mData->status == kBusy);
  for (auto& button : {btnTrain, btnInstantTrain})
    SetButtonInteractive(button, mData->status == kReady && mTroopValue > 0);
  RenderTask();
}

void PopupTrainTroops::RenderStats() {
  auto data = DataManager::instance;
  auto row = Table::GetTroopByCode(GetTroopCode());
  int type = row->type - 1;
  List<Ref<Abilities>> stats;
  auto add = [&](int ability, int own, float base) {
    auto stat = Make<Abilities>();
    stat->code = ability;
    stat->type = 1;
    stat->value = std::floor(own ? data->ApplyBoost(List<int>{ability, own + type}, base) : base);
    stats.Add(stat);
  };
  add(65, 50, float(row->hp));
  add(67, 56, float(row->attack));
  add(66, 53, float(row->defense));
  add(68, 59, float(row->speed));
  add(69, 62, row->carry);
  lstTroopsStat->Set(stats);
}

void PopupTrainTroops::RenderTask() {
  auto data = DataManager::instance;
  auto task = data->GetTrainTask();
  if (!task) return;
  int64_t remain = data->GetRemainSec(task->expectedEnded);
  SetText(txtTaskDesc,
          Common::GetI2Text("desc_task_train_2",
                            Common::GetI2Text("troop_" + task->param["troopCode"].Str()),
                            Common::ConvertCommaNumber(task->param["amount"].Long())));
  SetText(txtTaskTime,
          remain < 1 ? Common::GetI2Text("complete") : Common::ConvertSecToTimeString(remain));
  barTask->SetValue(task->time > 0 ? 1 - float(remain) / float(task->time) : 1);
}

void PopupTrainTroops::OnClickInstantTrain() {
  constexpr int kAsk = 2000;
  for (auto& need : mData->needs->items)
    if (need->code == kCoin && DataManager::instance->GetNumItem(kCoin) < need->amount)
      return Core::ui()->AddErrorToast("not_enough_dsa");
  if (mData->instantCrystal < kAsk) return TrainNow(true);
  std::string price = Common::ConvertCommaNumber(mData->instantCrystal);
  if (auto popup = Core::ui()->Popup<PopupMessage>())
    popup->Confirm(Common::GetI2Text("MAIL_SYSTEM"), Common::GetI2Text("over_use_crystal", price),
                   Handler(this, [this] { TrainNow(true); }), mData->instantCrystal,
                   Common::GetI2Text("ok"));
}

void PopupTrainTroops::TrainNow(bool instant) {
  if (mData->status != kReady || mTroopValue < 1) return;
  DataManager::instance->lastTrainTroopsCode = GetTroopCode();
  ShowLoading();
  APIService::TrainBarrack(GetTroopCode(), mTroopValue, instant);
}

void PopupTrainTroops::OnClickCancelTask() {
  auto task = DataManager::instance->GetTrainTask();
  if (!task) return;
  if (auto popup = Core::ui()->Popup<PopupMessage>())
    popup->Confirm("", Common::GetI2Text("training_cancel_desc"),
                   Handler::Free([id = task->_id] { APIService::TaskCancel(id); }));
}

void PopupTrainTroops::OnTrainTroops(const std::string&, const JSONObject& json) {
  HideLoading();
  if (json["result"].Bool()) Hide();
}

}  // namespace ostravel

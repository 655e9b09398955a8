#include "kingdom/popup_train_troops.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "kingdom/needs.h"
#include "kingdom/simulation.h"
#include "kingdom/troops.h"
#include "net/api_city.h"
#include "net/api_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "services/sound_manager.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/number_field.h"
#include "ui/obj_spine_ani.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeTroopStat, Item, imgIcon, txtTitle, txtValue)
FIELDS(PopupTrainTroops, KingdomFocusPopup, mPopupBase, panelTrain, panelPromote, btnTroops,
       btnPromoteTroops, imgWarnning, btnSwap, btnPromoteCancel, txtTroopName, btnInfo, panelStat,
       lstTroopsStat, mNeedResource, inputField, slider, btnMinus, btnPlus, txtInstantCost,
       txtTrainTime, txtInstantPromoteCost, txtPromoteTime, btnInstantTrain, btnTrain,
       btnInstantPromote, btnPromoteTrain, btnBoost, barTask, txtTaskTitle, txtTaskDesc,
       txtTaskTime, nodeTroopInTraining, btnCancelTraining, panelSelectAmount, panelTaskInfo,
       spineAniTroop, btnPromote)

namespace {

enum Status { kReady = 1, kBusy = 2, kLocked = 4 };
using Ability = Consts::AbilityCode;

constexpr int kCoin = Consts::ItemCode::dsa;  // no bonus lowers its price

int TypeOf(int troopCode) { return troopCode / 100 % 10; }
int TierOf(int troopCode) { return troopCode % 10; }

Ref<TroopsData> FindTroop(const List<Ref<TroopsData>>& list, int code) {
  for (auto& one : list)
    if (one->code == code) return one;
  return nullptr;
}

}  // namespace

void NodeTroopStat::Render() {
  SetImage(imgIcon, data->icon);
  SetText(txtTitle, data->label);
  SetText(txtValue, data->value);
}

int PopupTrainTroops::CodeOf(int slot) const {
  return kFirstTroop + mPopupBase->GetSelectTabIdx() * 100 + std::max(0, slot);
}

int PopupTrainTroops::MaxAmount() const { return promoteMode ? promoteMax : mData->maxAmount; }

// --- opening

void PopupTrainTroops::Start() {
  ListenSuccess("/kingdom/task/cancel", &PopupTrainTroops::Hide);
  Listen("s/task/update", &PopupTrainTroops::OnTaskUpdate);
  // Troops may fall, and a higher castle has room for more.
  for (const char* news : {"s/troop/update", "s/boost/update"})
    Listen(news, &PopupTrainTroops::FetchTroops);
  for (const char* news :
       {"s/resource/update", "s/item/update", "s/boost/update", "/kingdom/task/all"})
    Listen(news, &PopupTrainTroops::OnTaskUpdate);
  for (int i = 0; i < btnTroops.Count(); ++i)
    AddClick(btnTroops[i]->node(), [this, i] {
      if (i != mSelectIdx) swap = false;
      OnClickTroop(i);
    });
  AddClick(btnInfo, [this] {
    info = currentTrainingTask || !info;
    RenderButtons();
  });
  AddClick(btnMinus, [this] { StepAmountBy5Percent(-1); });
  AddClick(btnPlus, [this] { StepAmountBy5Percent(1); });
  for (auto& button : {btnTrain, btnPromoteTrain})
    AddClick(button, &PopupTrainTroops::OnClickTrain);
  for (auto& button : {btnInstantTrain, btnInstantPromote})
    AddClick(button, [this] { TrainAtOnceOrConfirmPrice(kUnasked); });
  AddClick(btnPromote, &PopupTrainTroops::OnClickPromote);
  AddClick(btnPromoteCancel, &PopupTrainTroops::LeavePromoteMode);
  AddClick(btnSwap, &PopupTrainTroops::OnClickSwap);
  AddClick(btnCancelTraining, &PopupTrainTroops::OnClickCancelTask);
  AddClick(btnBoost, [this] {
    int place = position;
    Hide();
    CityWindow::Open("PopupBoost", place, 1);
  });
  BindNumberField(inputField, {this, &PopupTrainTroops::OnChangeTextValue});
  slider->OnChange.Add(Callback<float>(this, [this](float share) {
    if (!drawing) OnChangeSliderValue(share);
  }));
  EveryFixedFrame(Handler(this, &PopupTrainTroops::RenderTask));
  // Selects the troops that a quest asks for, or those trained last.
  auto data = Data();
  int asked = data->PopupInitParam<int>();
  SelectTabAndSlotOf(asked ? asked : data->lastTrainTroopsCode);
  data->popupInitParam.reset();
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupTrainTroops::ChangeTab));
  currentTrainingTask = data->GetTrainTask();
  mTroopsDatas = data->kingdom->troops;  // only those at home, until the reply with all of them
  RefreshInfo();
  KingdomFocusPopup::Start();
  ClaimFinishedOnceNothingInDoubt();
  FetchTroops();
}

void PopupTrainTroops::FetchTroops() {
  if (!FindLessonComponent<TutorialTrain>())
    Query(
        nullptr, [] { return APIService::ProfileTroops(); }, &PopupTrainTroops::OnProfileTroops);
}

void PopupTrainTroops::SelectTabAndSlotOf(int troopCode) {
  int tab = TypeOf(troopCode) - 1, slot = TierOf(troopCode) - 1;
  if (troopCode / 1000 != kFirstTroop / 1000 || tab < 0 || tab > 2 || slot < 0 || slot >= troopCnt)
    return;
  mPopupBase->SetSelectTabIdx(tab);
  mSelectIdx = slot;
}

void PopupTrainTroops::OnProfileTroops(const JSONObject& json) {
  auto troops = Read<ProfileTroopsData>(json["troops"]);
  if (!troops) return;
  for (auto& each : troops->total) each->select = each->amount;
  mTroopsDatas = troops->total;
  mTroopsKingdomDatas = troops->kingdom;
  if (troops->info) room = troops->info->maxTroops - troops->info->numTroops;
  // The player may have chosen an amount before the reply came.
  const int amount = isChosen ? mTroopValue : INT32_MAX;
  RefreshInfo();
  if (amount < mTroopValue) Set(amount);
}

// --- the seven tiers of a type

bool PopupTrainTroops::IsNextTierUnlocked(int troopCode) const {
  return TierOf(troopCode) < 6 && !Data()->IsLockTroops(troopCode + 1);
}

void PopupTrainTroops::RefreshInfo() {
  int best = 0;
  for (int i = 0; i < btnTroops.Count(); ++i) {
    int code = CodeOf(i);
    auto owned = FindTroop(mTroopsDatas, code);
    int amount = owned ? owned->amount : 0;
    btnTroops[i]->SetInfo(code, amount, amount > 0 && IsNextTierUnlocked(code));
    // the first tier is always available
    bool locked = i > 0 && Data()->IsLockTroops(code);
    btnTroops[i]->Lock(locked);
    if (!locked) best = i;
  }
  int chosen = mSelectIdx >= 0 ? mSelectIdx : best;
  mSelectIdx = -1;
  OnClickTroop(chosen);
}

void PopupTrainTroops::ChangeTab() {
  mSelectIdx = -1;
  promoteMode = swap = false;
  RefreshInfo();
}

void PopupTrainTroops::OnClickTroop(int index) {
  if (index == mSelectIdx) return;
  mSelectIdx = index;
  isChosen = false;
  promoteMax = 0;
  int code = GetTroopCode();
  if (!IsNextTierUnlocked(code)) promoteMode = false;  // there is no higher tier
  if (auto home = FindTroop(mTroopsKingdomDatas, code); home && IsNextTierUnlocked(code))
    promoteMax = home->amount;
  RefreshTroopInfo(mTroopValue, true);
}

// --- costs, with all bonuses

void PopupTrainTroops::RefreshTroopInfo(int amount, bool first) {
  auto data = Data();
  int code = GetTroopCode();
  auto row = Table::GetTroopByCode(promoteMode ? PromotionTarget() : code);
  mData = Make<BarrackTrainInfo>();
  mData->needs = Make<Needs>();
  if (!row) return;
  // The bonus for all troops plus the one for this type. The codes for archers and cavalry follow
  // that for infantry.
  auto boosted = [&](int all, int infantry, float base) {
    return data->ApplyBoost(List<int>{all, infantry + TypeOf(code) - 1}, base);
  };
  mData->maxAmount = int(
      std::floor(boosted(Ability::troops_training_amount, Ability::infantry_training_amount, 0)));
  if (data->IsTutorial()) mData->maxAmount = std::max(100, mData->maxAmount);
  promoteMax = std::min(promoteMax, mData->maxAmount);
  // Promotions need no room. If there is no room at all, the server's refusal tells how to get
  // more.
  if (!promoteMode && room > 0) mData->maxAmount = std::min(mData->maxAmount, room);
  currentTrainingTask = data->GetTrainTask();
  bool locked = TierOf(code) > 1 && data->IsLockTroops(code);
  mData->status = currentTrainingTask ? kBusy : locked ? kLocked : kReady;
  mTroopValue = mData->status != kReady ? 0 : first ? MaxAmount() : std::min(amount, MaxAmount());
  mData->amount = mTroopValue;
  auto value = float(mTroopValue);
  for (auto& each : promoteMode ? row->GetNeedPromote() : row->GetNeed()) {
    if (each->amount == 0) continue;
    auto need = Make<NeedsItems>();
    need->code = each->code;
    need->amount =
        each->code == kCoin
            ? each->amount * mTroopValue
            : int64_t(std::ceil(boosted(Ability::troops_training_cost,
                                        Ability::infantry_training_cost, float(each->amount)) *
                                value));
    mData->needs->items.Add(need);
  }
  float speed = boosted(Ability::troops_training_speed, Ability::infantry_training_speed, 1);
  auto time = float(promoteMode ? row->promote_time : row->time);
  mData->needs->time = int(std::ceil((speed > 0 ? time / speed : time) * value));
  mData->instantCrystal = data->GetNeedCrystal(mData->needs);
  Render();
}

// --- drawing

void PopupTrainTroops::Render() {
  if (!mData) return;
  for (int i = 0; i < btnTroops.Count(); ++i) btnTroops[i]->SetSelect(i == mSelectIdx);
  RenderTroopsInfo();
  bool ready = mData->status == kReady;
  SetText(inputField, Common::ConvertCommaNumber(mTroopValue));
  drawing = true;  // the slider follows the amount, not the other way
  slider->SetValue(ready && MaxAmount() > 0 ? float(mTroopValue) / float(MaxAmount()) : 0);
  drawing = false;
  slider->interactable = ready;
  SetButtonInteractive(btnMinus, ready);
  SetButtonInteractive(btnPlus, ready);
  mNeedResource->SetInfo(ready ? mData->needs->items : List<Ref<NeedsItems>>());
  SetText(promoteMode ? txtPromoteTime : txtTrainTime,
          Common::ConvertSecToTimeString(ready ? mData->needs->time : 0));
  SetText(promoteMode ? txtInstantPromoteCost : txtInstantCost,
          Common::ConvertCommaNumber(ready ? mData->instantCrystal : 0));
  bool poor = false;
  for (auto& need : mData->needs->items)
    poor |= need->code == kCoin && Data()->GetNumItem(kCoin) < need->amount;
  for (auto& button : {btnInstantTrain, btnInstantPromote}) SetGrayscale(button, ready && poor);
  if (promoteMode) RenderPromotion();
  CheckTask();
}

void PopupTrainTroops::RenderPromotion() {
  constexpr int kBoth = Ability::t6_2_infantry_unlock;
  int code = GetTroopCode();
  bool two = TierOf(code) == 5 && Data()->ApplyBoost(kBoth + TypeOf(code) - 1, 0) == 1;
  btnPromoteTroops[0]->SetInfo(code, mTroopValue, false);
  btnPromoteTroops[1]->SetInfo(PromotionTarget(), mTroopValue, false);
  if (two) btnPromoteTroops[2]->SetInfo(code + (swap ? 1 : 2), 0, false);
  auto home = FindTroop(mTroopsKingdomDatas, code);
  SetVisible(imgWarnning, !home || home->amount == 0);
  SetVisible(btnPromoteTroops[2], two);
  SetVisible(btnSwap, two);
}

// Shows the troops' values with all bonuses.
void PopupTrainTroops::RenderTroopsInfo() {
  auto data = Data();
  auto res = Core::res();
  int code = promoteMode ? PromotionTarget() : GetTroopCode();
  auto row = Table::GetTroopByCode(code);
  if (!row) return;
  static const char* const kTypes[] = {"", "infantry", "archer", "cavalry"};
  std::string figure = std::string("gui_") + kTypes[std::clamp(row->type, 0, 3)];
  int tier = TierOf(code);
  figure += tier > 5 ? "_t6-" + std::to_string(tier - 5) : "_t" + std::to_string(tier);
  if (std::exchange(shownFigure, figure) != figure) {
    spineAniTroop->SetSpine("gui/troops", figure, true);
    spineAniTroop->PlayAnimation("idle", true);
  }
  SetText(txtTroopName, res->GetTroopName(code));
  auto owned = FindTroop(mTroopsDatas, code);
  SetVisible(btnPromote, !promoteMode && !currentTrainingTask && owned && owned->amount > 0 &&
                             IsNextTierUnlocked(code));
  struct Stat {
    const char *label, *icon;
    float base;
    int ability, own;
  };
  const Stat stats[] = {
      {"ability_65", "hp", float(row->hp), Ability::troops_hp, Ability::infantry_hp},
      {"ability_67", "atk", float(row->attack), Ability::troops_attack, Ability::infantry_attack},
      {"ability_66", "deffence", float(row->defense), Ability::troops_defense,
       Ability::infantry_defense},
      {"ability_68", "speed", float(row->speed), Ability::troops_speed, Ability::infantry_speed},
      {"ability_69", "carrying", row->carry, Ability::troops_storage, Ability::infantry_storage},
      {"ability_1", "power", float(row->power), 0, 0}};
  List<Ref<StatData>> rows;
  for (const Stat& stat : stats) {
    auto line = Make<StatData>();
    line->label = Common::GetI2Text(stat.label);
    line->icon = std::string("Image/Icon/icon_type/icon40_") + stat.icon;
    line->value = FormatValue(double(stat.base), "#,0.#");
    float more = stat.ability ? std::floor(data->ApplyBoost(
                                    List<int>{stat.ability, stat.own + row->type - 1}, stat.base)) -
                                    stat.base
                              : 0;
    if (more > 0)
      line->value += " + <color=#30FF00>" + FormatValue(double(more), "#,0.#") + "</color>";
    rows.Add(line);
  }
  for (auto& ability : row->GetAbilities()) {
    auto line = Make<StatData>();
    auto about = Table::GetAbilityData(ability->code);
    line->label = res->GetAbilityName(ability->code);
    line->icon = about ? "Image/Icon/icon_type/" + about->icon : "";
    line->value = "+" + punctuation::Percent(double(ability->value) * 100, "#00");
    rows.Add(line);
  }
  lstTroopsStat->Set(rows);
}

void PopupTrainTroops::RenderButtons() {
  bool busy = bool(currentTrainingTask);
  SetVisible(panelSelectAmount, !busy);
  SetVisible(panelTaskInfo, busy);
  SetVisible(panelTrain, !promoteMode);
  SetVisible(panelPromote, promoteMode && !busy);
  SetVisible(mNeedResource, !busy && !info && mData->status == kReady);
  SetVisible(panelStat, busy || info || mData->status != kReady);
  SetVisible(btnInstantTrain, !promoteMode);
  SetVisible(btnTrain, !promoteMode);
  SetVisible(btnInstantPromote, promoteMode);
  SetVisible(btnPromoteTrain, promoteMode);
  for (auto& button : {btnTrain, btnInstantTrain, btnPromoteTrain, btnInstantPromote})
    SetButtonInteractive(button, mData->status == kReady && mTroopValue > 0);
}

void PopupTrainTroops::CheckTask() {
  currentTrainingTask = Data()->GetTrainTask();
  if (currentTrainingTask) {
    const Json& about = currentTrainingTask->param;
    int code = about["troopCode"].Int();
    SetText(txtTaskTitle, Common::GetI2Text("training"));
    SetText(txtTaskDesc, Common::GetI2Text("desc_task_train_2", Core::res()->GetTroopName(code),
                                           Common::ConvertCommaNumber(about["amount"].Long())));
    nodeTroopInTraining->SetInfo(code, about["amount"].Int(), false);
  }
  RenderButtons();
  RenderTask();
}

void PopupTrainTroops::RenderTask() {
  if (!currentTrainingTask) return;
  const auto& task = *currentTrainingTask;
  int64_t remain = Data()->GetRemainSec(task.expectedEnded);
  SetText(txtTaskTime,
          remain < 1 ? Common::GetI2Text("complete") : Common::ConvertSecToTimeString(remain));
  for (auto& button : {btnBoost, btnCancelTraining}) SetVisible(button, remain >= 1);
  barTask->SetValue(task.time > 0 ? 1 - float(remain) / float(task.time) : 0);
}

// --- amount

void PopupTrainTroops::OnChangeTextValue(int64_t typed) {
  if (mData->status != kReady) return Render();
  Set(int(std::clamp<int64_t>(typed, 0, MaxAmount())));
}

void PopupTrainTroops::OnChangeSliderValue(float share) {
  if (mData && mData->status == kReady) Set(int(std::lrint(share * float(MaxAmount()))));
}

void PopupTrainTroops::StepAmountBy5Percent(int direction) {
  if (mData->status != kReady) return;
  int step = std::max(1, int(float(MaxAmount()) * 0.05f));
  Set(std::clamp(mTroopValue + direction * step, 0, MaxAmount()));
}

void PopupTrainTroops::Set(int amount) {
  isChosen = true;
  RefreshTroopInfo(amount, false);
}

// --- promotion

void PopupTrainTroops::OnClickPromote() {
  promoteMode = true;
  int code = GetTroopCode();
  auto home = FindTroop(mTroopsKingdomDatas, code), all = FindTroop(mTroopsDatas, code);
  int inside = home ? home->amount : 0;
  if (all && all->amount != 0 && inside != all->amount)
    Core::ui()->AddToast(Common::GetI2Text("cannot_promote_outside"));
  RefreshTroopInfo(mTroopValue, true);
}

void PopupTrainTroops::LeavePromoteMode() {
  promoteMode = swap = false;
  RefreshTroopInfo(mTroopValue, true);
}

void PopupTrainTroops::OnClickSwap() {
  swap = !swap;
  RefreshTroopInfo(mTroopValue, false);
}

// --- training

void PopupTrainTroops::TrainAtOnceOrConfirmPrice(int agreedPrice) {
  if (mData->status != kReady) return;
  for (auto& need : mData->needs->items)
    if (need->code == kCoin && Data()->GetNumItem(kCoin) < need->amount)
      return Core::ui()->AddToast(Common::GetI2Text("error_not_enough_dsa"));
  if (mData->instantCrystal > agreedPrice)
    return AskAboutCrystals(mData->instantCrystal,
                            {this, &PopupTrainTroops::TrainAtOnceOrConfirmPrice});
  Send(true);
}

void PopupTrainTroops::OnClickTrain() {
  auto lesson = FindLessonComponent<TutorialTrain>();
  if (!lesson || promoteMode) return Send(false);
  if (mData->status != kReady) return;
  Data()->lastTrainTroopsCode = GetTroopCode();
  lesson->RunProcess();
  Hide();
}

void PopupTrainTroops::Send(bool instant) {
  if (mData->status != kReady || mTroopValue < 1) return;
  int code = promoteMode ? PromotionTarget() : GetTroopCode();
  Data()->lastTrainTroopsCode = code;
  Core::sound()->Effect("osv_effect_training_start");
  auto train = promoteMode ? APIService::PromoteBarrack : APIService::TrainBarrack;
  Mutate([&] { return AddShownPrice(train(code, mTroopValue, instant), *mData, instant); },
         &PopupTrainTroops::Hide);
}

void PopupTrainTroops::OnClickCancelTask() { AskToCancel(currentTrainingTask); }

void PopupTrainTroops::OnTaskUpdate(const std::string&, const JSONObject& json) {
  ClaimFinishedOnceNothingInDoubt();
  const bool left = currentTrainingTask && !Data()->GetTrainTask();
  RefreshTroopInfo(mTroopValue, left);
  // Troops that come home can be promoted.
  if (left || json["code"].Int() == Consts::TaskCode::march_return) FetchTroops();
}

}  // namespace ostravel

#include "kingdom/popup_research_info.h"

#include "kingdom/needs.h"
#include "kingdom/obj_building.h"
#include "kingdom/popup_research.h"
#include "kingdom/simulation.h"
#include "net/api_city.h"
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
#include "ui/tooltips.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupResearchInfo, BackPopup, imgIcon, imgArrow, txtName, txtBeforeLv, txtAfterLv, txtValue,
       txtDesc, txtTime, txtInstantCost, txtResearchTime, slValue, slTime, mAbilityInfo,
       mNeedResource, mNeedBuilding, objPanelTime, btnBoost, btnCancel, objPanelMaxLevel,
       objPanelSkill, btnOk, objAction, btnInstant, btnResearch)

using Status = Consts::ResearchStatus;

void PopupResearchInfo::Start() {
  ListenSuccess("/kingdom/task/cancel", &PopupResearchInfo::OnTaskCancel);
  // A new level comes before its task ends, and a building's bonus before its level: listens to all
  // of them.
  for (const char* news : {"s/research/update", "s/task/update", "s/building/update",
                           "s/boost/update", "/kingdom/task/all"})
    Listen(news, &PopupResearchInfo::OnResearchUpdate);
  for (const char* store : {"s/resource/update", "s/item/update"})
    Listen(store, &PopupResearchInfo::RenderNeeds);
  AddClick(btnBoost, &PopupResearchInfo::OnClickBoost);
  AddClick(btnCancel, &PopupResearchInfo::OnClickCancel);
  AddClick(btnOk, &PopupResearchInfo::Hide);
  AddClick(btnInstant, [this] { LearnAtOnceOrConfirmPrice(kUnasked); });
  AddClick(btnResearch, &PopupResearchInfo::OnClickResearch);
  EveryFixedFrame(Handler(this, &PopupResearchInfo::UpdateCountdown));
  researchCode = mResearchJDData->code;
  GetResearchInfo();
}

void PopupResearchInfo::GetResearchInfo() {
  auto data = Data();
  mData = data->GetResearchInfo(researchCode);
  mResearchJDData = Table::GetResearchInfo(researchCode, mData->level);
  mResearchTaskData = data->GetResearchTask();
  if (IsRunning()) totalTaskTime = float(mResearchTaskData->time);
  Render();
}

bool PopupResearchInfo::IsRunning() const {
  return mResearchTaskData && mResearchTaskData->param["researchCode"].Int() == researchCode;
}

// --- drawing

void PopupResearchInfo::Render() {
  if (!mData) return;
  SetImage(imgIcon, Core::res()->GetResearchIcon(researchCode));
  SetText(txtName, Core::res()->GetResearchName(researchCode));
  RenderState();
  RenderAbilities();
  RenderNeeds();
}

void PopupResearchInfo::RenderState() {
  int status = mData->status, next = mData->level, most = mResearchJDData->max_level;
  bool full = status == Status::max_level, learning = status == Status::in_learning;
  int level = full ? most : next - 1;
  SetText(txtBeforeLv, "Lv." + std::to_string(full ? next : next - 1));
  SetText(txtAfterLv, "Lv." + std::to_string(next));
  SetVisible(imgArrow, !full);
  SetVisible(txtAfterLv, !full);
  SetText(txtValue, std::to_string(level) + "/" + std::to_string(most));
  slValue->SetValue(most > 0 ? float(level) / float(most) : 0);
  bool locked = status == Status::not_enough_condition;
  auto first = locked ? FirstMissingResearch() : nullptr;
  bool missing = bool(first);
  std::string wanted =
      first    ? Core::res()->GetResearchName(first->code) + " Lv." + std::to_string(first->level)
      : locked ? MissingBuilding()
               : "";
  SetText(txtDesc, !wanted.empty() ? Common::GetI2Text("research_waits", wanted)
                                   : Common::GetI2Text(full       ? "research_max_level"
                                                       : learning ? "research_in_learning"
                                                                  : "research_condition"));
  SetVisible(objPanelTime, learning && IsRunning());
  SetVisible(objPanelMaxLevel, full);
  SetVisible(objPanelSkill, missing);
  SetVisible(objAction, !full && !learning && !missing);
  SetVisible(btnOk, full || learning);
  ClearChildren(objPanelSkill);
  if (missing)
    for (auto& need : mData->needs->pre)
      Core::res()
          ->Instant<NodeNeedSkill>(objPanelSkill)
          ->SetInfo(need, Callback<int>(this, &PopupResearchInfo::OnClickSkill));
  UpdateCountdown();
}

Ref<NeedsResearch> PopupResearchInfo::FirstMissingResearch() const {
  for (auto& need : mData->needs->pre) {
    auto own = Data()->GetKingdomResearchInfo(need->code);
    if (!own || own->level < need->level) return need;
  }
  return nullptr;
}

std::string PopupResearchInfo::MissingBuilding() const {
  for (auto& need : mData->needs->buildings) {
    auto best = Data()->GetMostLvBuilding(need->code);
    if (!best || best->level < need->level)
      return Core::res()->GetBuildingName(need->code) + " Lv." + std::to_string(need->level);
  }
  return "";
}

void PopupResearchInfo::RenderAbilities() {
  auto with_power = [](List<Ref<Abilities>> list, const JDResearch& row) {
    constexpr int kPower = 1, kStatic = 4;
    auto power = Make<Abilities>();
    power->code = kPower;
    power->type = kStatic;
    power->value = float(row.power);
    list.Add(power);
    return list;
  };
  mAbilityInfo->SetInfo(with_power(mData->abilities, *mResearchJDData));
  if (mData->status == Status::max_level) return;
  if (auto now = Table::GetResearchInfo(researchCode, mData->level - 1))
    mAbilityInfo->SetCurInfo(with_power(now->GetAbilities(), *now));
}

void PopupResearchInfo::RenderNeeds() {
  if (!mData) return;
  mData->instantCrystal = Data()->GetNeedCrystal(mData->needs);
  mNeedResource->SetInfo(mData->needs->items);
  mNeedBuilding->SetInfo(mData->needs->buildings);
  SetText(txtInstantCost, Common::ConvertCommaNumber(mData->instantCrystal));
  SetText(txtResearchTime, Common::ConvertSecToTimeString(mData->needs->time));
}

void PopupResearchInfo::UpdateCountdown() {
  if (!mData || mData->status != Status::in_learning || !IsRunning()) return;
  const int64_t left = Data()->GetRemainSec(mResearchTaskData->expectedEnded);
  slTime->SetValue(totalTaskTime > 0 ? (totalTaskTime - float(left)) / totalTaskTime : 0);
  SetText(txtTime, left < 1
                       ? Common::GetI2Text("complete")
                       : Common::GetI2Text("remain_time") + Common::ConvertSecToTimeString(left));
  for (auto& button : {btnBoost, btnCancel}) SetVisible(button, left >= 1);
}

// --- research

void PopupResearchInfo::OnClickResearch() {
  auto lesson = FindLessonComponent<TutorialResearch>();
  if (!lesson) return StartResearchAndClose(false);
  Core::ui()->ClosePopup<PopupResearch>();
  lesson->RunProcess(researchCode);
  Hide();
}

void PopupResearchInfo::LearnAtOnceOrConfirmPrice(int agreedPrice) {
  if (mNeedBuilding->WarnIfBuildingsMissing()) return;
  if (mData->instantCrystal > agreedPrice)
    return AskAboutCrystals(mData->instantCrystal,
                            {this, &PopupResearchInfo::LearnAtOnceOrConfirmPrice});
  StartResearchAndClose(true);
}

void PopupResearchInfo::StartResearchAndClose(bool now) {
  instant = now;
  Core::sound()->Effect("osv_effect_reserch_start");
  Mutate([&] { return AddShownPrice(APIService::Research(researchCode, now), *mData, now); },
         &PopupResearchInfo::OnResearch, &PopupResearchInfo::MarkMissingBuildings);
}

void PopupResearchInfo::MarkMissingBuildings() { mNeedBuilding->ShowNotEnoughIndicator(true); }

// After a research for crystals, the window of the trees stays open for the next one.
void PopupResearchInfo::OnResearch() {
  if (!instant) Core::ui()->ClosePopup<PopupResearch>();
  APIService::ResearchList();
  Hide();
}

// --- other taps

void PopupResearchInfo::OnClickBoost() {
  constexpr int kAcademy = 5;
  NoAniHide();
  CityWindow::Open("PopupBoost", kAcademy);
}

void PopupResearchInfo::OnClickCancel() { AskToCancel(mResearchTaskData); }

void PopupResearchInfo::OnTaskCancel() {
  APIService::ResearchList();
  Hide();
}

void PopupResearchInfo::OnClickSkill(int code) {
  researchCode = code;
  GetResearchInfo();
}

void PopupResearchInfo::NoAniHide() {
  Core::ui()->NoAniHidePopup<PopupResearch>();
  Hide();
}

}  // namespace ostravel

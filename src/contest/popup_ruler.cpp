#include "contest/popup_ruler.h"

#include <utility>

#include "cards/node_profile_img.h"
#include "contest/node_shrine_skill.h"
#include "contest/node_title.h"
#include "engine/data/mapper.h"
#include "engine/ui/layout.h"
#include "net/api_shrines.h"
#include "profile/popup_kingdom_profile.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "ui/menu_rows.h"
#include "ui/onlookers.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupRuler, BackPopup, popupBase, panels, lstViews, kingProfileImg, txtKingVacancy,
       txtKingTitle, txtKingName, lstKingAbillities, nodeConditions, btnChange)

void PopupRuler::SetTarget(const Ref<FieldObject>& fo) {
  target = fo && fo->IsKingdom() && fo->occupied ? fo : nullptr;
}

void PopupRuler::Start() {
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupRuler::Load));
  for (int i = 0; i < nodeConditions.Count(); i++)
    AddClick(nodeConditions[i]->node(), [this, i] { SelectMigrationLimitIfKing(i); });
  AddClick(kingProfileImg->node(), &PopupRuler::OnClickKing);
  AddClick(btnChange, &PopupRuler::OnClickChange);
  selectTab == SelectedTab() ? Load() : popupBase->SetSelectTabIdx(selectTab);
  PollForChanges(this, &PopupRuler::RefetchTitlesAndTab);
  EveryFixedFrame(Handler(this, &PopupRuler::RenderIfOwnTitleChanged));
}

// Updates the window when the player becomes king or loses the crown.
void PopupRuler::RenderIfOwnTitleChanged() {
  const int now = Data()->kingdom->congressTitle;
  if (std::exchange(ownTitle, now) != now) Render();
}

int PopupRuler::SelectedTab() const { return popupBase->GetSelectTabIdx(); }

void PopupRuler::Load() {
  const int tab = SelectedTab();
  for (int i = 0; i < panels.Count(); i++) {
    SetVisible(panels[i], i == tab);
    if (i != tab) CancelQueries(panels[i]);
  }
  FetchTab(panels[tab]);
}

void PopupRuler::FetchTab(const Ptr<Node>& area, float contentAlpha) {
  const int tab = SelectedTab();
  if (tab == kTitles) Query(area, APIService::ShrineTitle, &PopupRuler::OnTitles, contentAlpha);
  if (tab == kBounties)
    Query(area, APIService::ShrineBounty, &PopupRuler::ShowGivableBounties, contentAlpha);
  if (tab == kSkills) Query(area, APIService::ShrineSkill, &PopupRuler::OnSkills, contentAlpha);
  if (tab == kPowerLimit)
    Query(area, APIService::GetLimitPower, &PopupRuler::OnMigrationLimit,
          &PopupRuler::SelectCurrentMigrationLimit, contentAlpha);
}

// Refetches after changes by the king or his court. Keeps the selection.
void PopupRuler::RefetchTitlesAndTab() {
  const int tab = SelectedTab();
  if (tab != kTitles) Query(nullptr, APIService::ShrineTitle, &PopupRuler::OnTitles);
  if (tab != kPowerLimit || !Data()->IsKing()) FetchTab(nullptr);
}

void PopupRuler::Render() {
  const int tab = SelectedTab();
  if (tab == kTitles) RenderTitles();
  if (tab == kBounties) lstViews[kBounties]->Renew(shrineBountyList);
  if (tab == kSkills) lstViews[kSkills]->Renew(ShrineSkillList);
  if (tab == kPowerLimit) RenderMigrationLimit();
}

// --- titles

void PopupRuler::OnTitles(const JSONObject& json) {
  shrineTitleList = ReadList<Ref<ShrineTitleData>>(json["titles"]);
  Render();
}

void PopupRuler::RenderTitles() {
  constexpr float kWide = 340, kHigh = 372, kButton = 80;
  List<Ref<ShrineTitleData>> others;
  for (auto& title : shrineTitleList)
    title->code == Consts::ShrineTitleCode::king ? RenderKing(*title) : others.Add(title);
  auto& list = lstViews[kTitles];
  if (auto* grid = list->content->Get<engine::Grid>()) {
    const bool appoints = target && Data()->IsKingQueen();
    grid->cell = {kWide, kHigh + (appoints ? kButton : 0)};
    grid->MarkDirty();
  }
  list->Renew(others);
}

void PopupRuler::RenderKing(const ShrineTitleData& title) {
  const auto& king = title.kingdom;
  kingId = king ? king->_id : "";
  SetText(txtKingTitle, NodeTitle::TitleInCapitals(title.code));
  SetVisible(txtKingVacancy, !king);
  SetVisible(kingProfileImg, bool(king));
  SetVisible(txtKingName, bool(king));
  if (king) {
    kingProfileImg->SetData(king->faceCode, king->_id, false);
    SetText(txtKingName, king->GetName());
  }
  NodeTitle::ShowAbilities(lstKingAbillities, title);
}

void PopupRuler::OnClickKing() {
  auto profile = kingId.empty() ? nullptr : Core::ui()->Open<PopupKingdomProfile>();
  if (profile) profile->SetOtherProfile(kingId);
}

void PopupRuler::SendAppointment(int titleCode) {
  Mutate([&] { return APIService::ShrineTitleChange(titleCode, target->occupied->id); },
         &PopupRuler::ReloadTab);
}

// Updates the holder of a title, or the remaining gifts.
void PopupRuler::ReloadTab() { FetchTab(panels[SelectedTab()], 1); }

// --- gifts and skills

void PopupRuler::ShowGivableBounties(const JSONObject& json) {
  shrineBountyList = ReadList<Ref<ShrineBountyData>>(json["bounties"]);
  Render();
}

void PopupRuler::GiveBountyToTarget(int bountyCode) {
  Mutate([&] { return APIService::ShrineBountyGive(bountyCode, target->occupied->id); },
         &PopupRuler::ReloadTab);
}

void PopupRuler::OnSkills(const JSONObject& json) {
  ShrineSkillList = ReadList<Ref<ShrineSkillData>>(json["skills"]);
  Render();
}

void PopupRuler::UseSkillAndClose() {
  Mutate([&] { return APIService::ShrineSkillUse(usedSkill->skillCode); },
         &PopupRuler::ShowCutInAndClose);
}

void PopupRuler::ShowCutInAndClose() {
  if (auto words = Core::ui()->Over<PopupShrineSkillCutIn>()) words->SetInfo(usedSkill->skillCode);
  Close();
}

// --- power limit

void PopupRuler::OnMigrationLimit(const JSONObject& json) {
  decided = json["limitPowerCode"].Int();
  SelectCurrentMigrationLimit();
}

void PopupRuler::SelectCurrentMigrationLimit() {
  limitPowerIdx = decided;
  Render();
}

void PopupRuler::RenderMigrationLimit() {
  const bool king = Data()->IsKing();
  if (!king && kingId.empty()) limitPowerIdx = -1;
  SetVisible(btnChange, king);
  SetButtonInteractive(btnChange, limitPowerIdx != decided);
  for (int i = 0; i < nodeConditions.Count(); i++) {
    const bool chosen = i == limitPowerIdx;
    king || kingId.empty() ? nodeConditions[i]->Select(chosen)
                           : nodeConditions[i]->SetDisable(chosen);
  }
}

void PopupRuler::SelectMigrationLimitIfKing(int limit) {
  if (!Data()->IsKing()) return;
  limitPowerIdx = limit;
  RenderMigrationLimit();
}

void PopupRuler::OnClickChange() {
  if (limitPowerIdx < 0) return;
  Mutate(
      panels[kPowerLimit], [this] { return APIService::SetLimitPower(limitPowerIdx); },
      &PopupRuler::OnMigrationLimit, &PopupRuler::SelectCurrentMigrationLimit);
}

}  // namespace ostravel

#include "alliance/panel_ally_battle.h"

#include <algorithm>

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "march/node_ally_battle.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/march_codes.h"

namespace ostravel {

FIELDS(PanelAllyBattle, UI, lstCheckbox, lstImgCheck, lstBattle, objText)

using Fo = Consts::FoCode;
using March = Consts::MarchType;
using State = Consts::MarchState;
using Battles = List<Ref<AllianceBattleData>>;

namespace {

enum Filter { kOurs, kMine, kDefence, kShrines, kScouts };

std::string SettingKeyOf(int filter) { return "AllyBattle_Check" + std::to_string(filter); }
bool IsFilterOn(int filter) { return settings::GetInt(SettingKeyOf(filter), 1) == 1; }

bool IsSite(int code) {
  return (code >= Fo::parliament && code <= Fo::shrine_3) ||
         (code >= Fo::cvc_gate_1 && code <= Fo::cvc_ancient_temple);
}

bool Matches(const AllianceBattleData& battle, int filter) {
  auto me = Data()->kingdom;
  auto ours = [&](const std::string& alliance) {
    return !alliance.empty() && alliance == me->allianceId;
  };
  const auto &leader = battle.leaderKingdom, &target = battle.targetKingdom;
  const int type = battle.marchType, state = battle.state;
  switch (filter) {
    case kScouts:
      return type == March::spy;
    case kOurs:
      return battle.fromAlliance && ours(battle.fromAlliance->_id) &&
             (type == March::attack_monster || state == State::march || state == State::rally);
    case kMine:
      return battle.isJoined || (leader && leader->_id == me->_id) ||
             (target && target->_id == me->_id);
    case kDefence:
      if (battle.targetBuilding) return Fo::IsAllianceBuilding(battle.targetBuilding->code);
      return type == March::monster_invade ||
             (!battle.isRally && leader && ours(leader->allianceId)) ||
             (target && ours(target->allianceId));
    default:
      return battle.targetShrine && battle.targetShrine->fo &&
             IsSite(battle.targetShrine->fo->code);
  }
}

void RemoveEnded(Battles& battles) {
  std::erase_if(battles,
                [](const auto& battle) { return Data()->GetRemainSec(battle->endTime) <= 0; });
}

}  // namespace

void PanelAllyBattle::Start() {
  Listen("s/reddot/update", &PanelAllyBattle::RefetchIfCountChanged);
  ListenSuccess("/field/rally/cancel", &PanelAllyBattle::Refetch);
  NodeAllyBattle::OnOver.Add(Handler(this, &PanelAllyBattle::RemoveEndedAndRefetch));
  for (int i = 0; i < lstCheckbox.Count(); i++)
    AddClick(lstCheckbox[i], [this, i] { OnClickCheckBox(i); });
  RenderCheckBox();
  count.ConsumeChange();
  auto query = [this] {
    asked = clock::Now();
    return APIService::AllianceBattleList();
  };
  WatchQuery(lstBattle->node(), query, &PanelAllyBattle::OnList, {"s/alliance/rally/update"});
}

// There is no push for a battle's start and end, only for the number of battles.
void PanelAllyBattle::RefetchIfCountChanged() {
  if (count.ConsumeChange()) Refetch();
}

void PanelAllyBattle::OnList() {
  known = true;
  auto& battles = SessionState<AllianceState>()->allianceBattles;
  // A hunt is over when its monster is gone, even if time is left.
  std::erase_if(battles, [](const auto& battle) {
    return battle->marchType == March::attack_monster && !battle->targetMonster;
  });
  RemoveEnded(battles);
  Render();
}

// Refetches after a battle has ended, at most once a second.
void PanelAllyBattle::RemoveEndedAndRefetch() {
  OnUpdateBattleList();
  if (clock::Now() - asked >= 1) Refetch();
}

void PanelAllyBattle::OnUpdateBattleList() {
  RemoveEnded(SessionState<AllianceState>()->allianceBattles);
  Render();
}

void PanelAllyBattle::Render() {
  RenderCheckBox();
  FilterData();
  const bool peace = SessionState<AllianceState>()->allianceBattles.empty();
  SetVisible(objText, filterData.empty() && (known || !peace));
  SetText(objText->AllHereOrBelow<Text>(true)[0],
          Common::GetI2Text(peace ? "no_battle" : "no_such_battle"));
  lstBattle->Renew(filterData);
  // the window's menu shows the number of battles
  if (auto* window = node()->HereOrAbove<PopupAlliance>()) window->OnReddotUpdate();
}

// Shows the kinds of battles that are checked. With all checked, also shows unknown kinds.
void PanelAllyBattle::FilterData() {
  const auto& all = SessionState<AllianceState>()->allianceBattles;
  List<int> on;
  for (int i = 0; i < lstCheckbox.Count(); i++)
    if (IsFilterOn(i)) on.Add(i);
  filterData.clear();
  for (const auto& battle : all)
    if (on.Count() == lstCheckbox.Count() ||
        std::any_of(on.begin(), on.end(), [&](int filter) { return Matches(*battle, filter); }))
      filterData.Add(battle);
}

void PanelAllyBattle::RenderCheckBox() {
  for (int i = 0; i < lstImgCheck.Count(); i++) SetVisible(lstImgCheck[i], IsFilterOn(i));
}

void PanelAllyBattle::OnClickCheckBox(int index) {
  settings::SetInt(SettingKeyOf(index), IsFilterOn(index) ? 0 : 1);
  Render();
}

}  // namespace ostravel

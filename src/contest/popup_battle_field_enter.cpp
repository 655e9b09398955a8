#include "contest/popup_battle_field_enter.h"

#include <algorithm>

#include "contest/battle_field_event.h"
#include "contest/cvc_rows.h"
#include "contest/popup_battle_field_dashboard.h"
#include "engine/data/mapper.h"
#include "field/world_change.h"
#include "net/api_war.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/worlds.h"
#include "ui/onlookers.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupBattleFieldEnter, BackPopup, txtTime, slTime, btnDesc, txtTotal, txtKill, txtShrine,
       txtMonsterKill, txtGathering, btnInProtect, btnEnterBF, btnReturn, btnTour, nodeContinents)
FIELDS(PopupBattleFieldInfo, BackPopup)

void PopupBattleFieldEnter::Start() {
  home = WorldChange::Home();
  if (!SessionState<ContestState>()->cvcEventOpen) return Hide();
  AddPopup<PopupBattleFieldInfo>(btnDesc);
  AddClick(btnEnterBF, [this] {
    BattleFieldEvent::ConfirmEnteringIfTroopsAreHome(Handler(
        this, [this] { Mutate([id = bfWorldId] { return APIService::EnterBF(id); }, nullptr); }));
  });
  AddClick(btnReturn, [this] {
    const auto& battle = bfEventOpenData;
    const bool isOn = battle && battle->isOpen && Data()->GetRemainSec(battle->endDate) > 0;
    BattleFieldEvent::ConfirmLeavingBattlefield(
        Handler(this, [this] { Mutate(APIService::LeaveBF); }), !isOn);
  });
  AddClick(btnTour, [this] {
    WorldChange::VisitWorld(bfWorldId, Handler(this, &PopupBattleFieldEnter::Hide));
  });
  ShowOnlyButton(nullptr, false);  // until it is known who may enter
  FetchContinentPoints(node());
  PollForChanges(this, &PopupBattleFieldEnter::RefetchContinentPoints, kNewPoints);
  EveryFixedFrame(Handler(this, &PopupBattleFieldEnter::RenderTime));
}

void PopupBattleFieldEnter::FetchContinentPoints(const Ptr<Node>& area) {
  Query(
      area, [id = bfWorldId] { return APIService::GetBFRanking(id); },
      &PopupBattleFieldEnter::OnContinentPoints, 1);
}

void PopupBattleFieldEnter::Hide() {
  if (node()->destroyed()) return;
  BackPopup::Hide();
  if (std::exchange(returnToDashboard, false)) Core::ui()->Popup<PopupBattleFieldDashboard>();
}

void PopupBattleFieldEnter::NoAniHide() {
  returnToDashboard = false;
  Hide();
}

void PopupBattleFieldEnter::OnContinentPoints(const JSONObject& json) {
  rankingData = ReadList<Ref<BFRankingData>>(json["ranking"]);
  std::erase_if(rankingData, [](const auto& row) { return !row; });
  bfEventOpenData = Read<BFEventOpenData>(json["bfEventOpenData"]);
  Render();
}

void PopupBattleFieldEnter::Render() {
  RenderTime();
  for (auto& row : rankingData) {
    const int side = row->side;
    if (side < 0 || side >= nodeContinents.Count()) continue;
    nodeContinents[side]->SetData(side, row->worldId, -1);
    SetText(txtTotal[side], row->total);
    SetText(txtKill[side], row->kill);
    SetText(txtShrine[side], row->siege);
    SetText(txtMonsterKill[side], row->monster);
    SetText(txtGathering[side], row->gathering);
  }
}

bool PopupBattleFieldEnter::IsParticipant(int world) const {
  return std::any_of(rankingData.begin(), rankingData.end(),
                     [&](const auto& row) { return row->worldId == world; });
}

void PopupBattleFieldEnter::RenderTime() {
  if (!bfEventOpenData) return;
  BattleFieldEvent::ShowTimeToStartOrEnd(*bfEventOpenData, txtTime, slTime);
  if (!bfEventOpenData->isOpen) {
    auto war = SessionState<ContestState>()->cvcEventOpen;
    const bool isOut = Worlds::IsCastleOut() || (war && war->isOnline);
    return ShowOnlyButton(isOut ? btnReturn : btnInProtect, false);
  }
  switch (bfEventOpenData->GetStage()) {
    case BFEventOpenData::kBefore:
      return ShowOnlyButton(btnInProtect, false);
    case BFEventOpenData::kRunning:
      return ShowOnlyButton(IsParticipant(Data()->kingdom->worldId) ? btnEnterBF : nullptr, true);
    case BFEventOpenData::kOver:
      return ShowOnlyButton(btnReturn, false);
  }
}

void PopupBattleFieldEnter::ShowOnlyButton(const Ptr<Node>& shown, bool withTour) {
  for (auto& button : {btnInProtect, btnEnterBF, btnReturn}) SetVisible(button, button == shown);
  SetVisible(btnTour, withTour);
}

}  // namespace ostravel

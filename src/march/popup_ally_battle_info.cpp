#include "march/popup_ally_battle_info.h"

#include "alliance/popup_alliance.h"
#include "engine/data/mapper.h"
#include "march/go_to_march.h"
#include "march/node_ally_battle.h"
#include "march/node_ally_troop.h"
#include "net/api_alliance_work.h"
#include "net/api_march.h"
#include "services/common.h"
#include "services/time_manager.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "ui/game_scene_manager.h"
#include "ui/onlookers.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupAllyBattleInfo, BackPopup, nodeAllyBattle, lstTroops, btnJoin, btnCancel, goMain,
       goAction, txtJoin, txtTitle)

using State = Consts::MarchState;

namespace {

// Title for the purpose of a march.
const char* TitleOf(int marchType) {
  using March = Consts::MarchType;
  return marchType == March::support          ? "SUPPORT_TROOPS"
         : marchType == March::spy            ? "mail_title_spy_attack"
         : marchType == March::attack_monster ? "MONSTER_ATTACK"
                                              : "ALLIANCE_BATTLE";
}

}  // namespace

void PopupAllyBattleInfo::Start() {
  AddClick(btnJoin, &PopupAllyBattleInfo::CloseAndGoToRallyJoin);
  AddClick(btnCancel, &PopupAllyBattleInfo::OnClickCancel);
  nodeAllyBattle->SetIsInPopup();
  NodeAllyBattle::OnOver.Add(Handler(this, &PopupAllyBattleInfo::Refetch));
  ListenSuccess("/alliance/battle/list/v2", &PopupAllyBattleInfo::CloseIfEnded);
  Listen("s/alliance/own", &PopupAllyBattleInfo::Hide);  // the player has left the alliance
  Core::time()->Invoke(Handler(this, &PopupAllyBattleInfo::FetchAndPollBattle), 0.2f);
}

void PopupAllyBattleInfo::FetchAndPollBattle() {
  WatchQuery(
      data ? nullptr : goMain, [this] { return APIService::AllianceBattleInfo(rallyMoId); },
      &PopupAllyBattleInfo::RenderBattleOrClose,
      {"/field/rally/dismiss", "s/alliance/rally/update"},
      &PopupAllyBattleInfo::CloseIfGoneOrNotLoaded);
  // There is no push when others join or leave.
  PollForChanges(this, &PopupAllyBattleInfo::Refetch, 5);
}

void PopupAllyBattleInfo::CloseIfGoneOrNotLoaded(const JSONObject& json) {
  if (!data || json["err"]["code"].Str() == "cant_find") Close();
}

void PopupAllyBattleInfo::RenderBattleOrClose(const JSONObject& json) {
  data = Read<AllianceBattleData>(json["battle"]);
  // After the fight, the troops stay there or go home.
  const bool over = data->state == State::working || data->state == State::returning;
  over ? Close() : Render();
}

void PopupAllyBattleInfo::Render() {
  if (!data) return;
  const auto& me = Data()->kingdom->_id;
  int place = -1;
  for (int i = 0; i < data->rallyTroops.Count(); i++) {
    data->rallyTroops[i]->rallyMoId = data->_id;
    if (data->rallyTroops[i]->kingdomId == me && place < 0) place = i;
  }
  const bool leads = data->isRally && place == 0,
             full = data->maxTroops > 0 && data->numTroops >= data->maxTroops;
  SetVisible(btnJoin, data->isRally && !leads);  // a march that isn't a rally can't be joined
  // After the start, nobody can be sent home any more.
  const bool gathers = data->state == State::rally;
  SetVisible(btnCancel, leads && gathers);
  SetText(txtJoin, Common::GetI2Text(place > 0 ? "Rally Joined" : "rally_join"));
  SetButtonInteractive(btnJoin, place < 0 && !full && data->state != State::march);
  SetText(txtTitle, Common::GetI2Text(TitleOf(data->marchType)));
  nodeAllyBattle->SetData(data);
  lstTroops->Renew(data->rallyTroops);
  for (int i = 0; i < lstTroops->items.Count(); i++) {
    auto row = lstTroops->Get<NodeAllyTroop>(i);
    row->SetWithdraw(leads && gathers && i > 0);
    row->SetLeader(false);
  }
  SetVisible(goAction, true);
}

// Opens the march window on the map, at the leader's castle.
void PopupAllyBattleInfo::CloseAndGoToRallyJoin() {
  if (!data || !data->leaderFO) return;
  auto go = Handler::Detached(
      [fo = data->leaderFO, rally = data] { GoToMarch::GoToMapAndOpenRallyJoin(fo, rally); });
  Hide();
  Core::ui()->ClosePopup<PopupAlliance>();
  Core::time()->Invoke(go, 1);
}

// The dialog closes when the rally starts.
void PopupAllyBattleInfo::OnClickCancel() {
  if (!data) return;
  auto question = AskPlayer("", Common::GetI2Text("confirm_rally_cancel"), Handler(this, [this] {
                              Mutate([this] { return APIService::RallyCancel(rallyMoId); },
                                     &PopupAllyBattleInfo::Hide, &PopupAllyBattleInfo::Refetch);
                            }));
  KeepOpenWhile(question, [window = Ptr<PopupAllyBattleInfo>(this)] {
    return window && window->data->state == State::rally;
  });
}

void PopupAllyBattleInfo::CloseIfEnded(const JSONObject& json) {
  if (!data) return;
  auto battles = ReadList<Ref<AllianceBattleData>>(json["battles"]);
  if (battles.empty()) return Hide();
  for (auto& battle : battles)
    if (battle->_id == data->_id && Data()->GetRemainSec(battle->endTime) <= 0) return Hide();
}

}  // namespace ostravel

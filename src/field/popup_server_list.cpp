#include "field/popup_server_list.h"

#include <algorithm>

#include "cards/node_alliance_flag.h"
#include "chain/popup_tier_bonus.h"
#include "engine/data/mapper.h"
#include "field/grid.h"
#include "field/popup_migration.h"
#include "field/popup_world_map.h"
#include "field/ui_field.h"
#include "field/world_change.h"
#include "net/api_kingdom.h"
#include "net/api_worlds.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/worlds.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeServerList, Item, imgBg, imgTitleBg, imgServer, imgTier, imgCVCLeague, imgCVC, txtTitle,
       txtAlly, txtKingdomName, txtTime, objPanelCurrent, objPanelOther, objPanelOtherImmigration,
       panelKing, btnCurrent, btnVisit, btnVisitOnly, btnChange, btnImmigration, objCVCInfo,
       nodeAllianceFlag, slTime)
FIELDS(PopupServerList, BackPopup, lstView)
FIELDS(PopupServerChange, BackPopup, objBtnServerChange)

namespace {

constexpr int kNoLeague = 99;

}  // namespace

// --- a world

void NodeServerList::Start() {
  AddClick(btnVisit, &NodeServerList::OnClickVisit);
  AddClick(btnVisitOnly, &NodeServerList::OnClickVisit);
  AddClick(btnChange, &NodeServerList::OnClickChange);
  AddClick(btnImmigration, &NodeServerList::OnClickImmigration);
  AddClick(panelKing, &NodeServerList::OnClickKing);
  AddClick(imgTier->node(), &NodeServerList::OnClickTier);
  EveryFixedFrame(Handler(this, &NodeServerList::RenderTime));
}

void NodeServerList::Render() {
  if (!data) return;
  SetText(txtTitle, "C " + std::to_string(data->worldId));
  SetImage(imgBg, data->current ? "Image/bg/bg_pop_bot_02" : "Image/bg/bg_pop_bot");
  SetImage(imgTitleBg, data->current ? "Image/bg/bg_flag_legend" : "Image/bg/bg_flag_magic");
  SetImage(imgServer, data->current ? "Image/img/img_server_on" : "Image/img/img_server");
  SetImage(imgTier, Core::res()->GetServerTier(data->tier));
  SetVisible(imgTier, true);
  RenderKing();
  RenderVisitAndMigrationButtons();
  SetVisible(objCVCInfo, LeagueOfWorld() > 0);
  SetVisible(imgCVCLeague, LeagueOfWorld() > 0);
  if (LeagueOfWorld() > 0) SetImage(imgCVCLeague, Core::res()->GetCVCLeague(LeagueOfWorld()));
  RenderTime();
}

void NodeServerList::RenderKing() {
  const auto& king = data->king;
  const bool crowned = king && king->alliance;
  SetVisible(panelKing, crowned);
  SetVisible(imgTitleBg, crowned);
  if (!crowned) return;
  nodeAllianceFlag->Set(king->alliance->flag, king->alliance->_id);
  SetText(txtAlly, "[" + king->alliance->tag + "]" + king->alliance->name);
  SetText(txtKingdomName, king->name);
}

// With the right item the kingdom may move at once; otherwise the new world's king must agree.
void NodeServerList::RenderVisitAndMigrationButtons() {
  const bool other = !data->current, banned = data->cvc && data->cvc->tier == kNoLeague;
  const bool ticket = bool(Data()->GetItemData(Consts::ItemCode::continent_teleport));
  const bool crowned = data->king && data->king->alliance;
  const bool plain = banned || (!crowned && !ticket);
  SetVisible(objPanelCurrent, !other);
  SetVisible(objPanelOther, other && (banned || ticket));
  SetVisible(objPanelOtherImmigration, other && !banned && !ticket);
  SetVisible(btnVisitOnly, other && plain);
  SetVisible(btnVisit, other && !plain);
}

int NodeServerList::LeagueOfWorld() const {
  const int league = data->cvc ? data->cvc->tier : 0;
  return league == kNoLeague ? 0 : league;
}

// Shows the time until the season begins, and then the season's sign.
void NodeServerList::RenderTime() {
  if (!data) return;
  const int64_t left = LeagueOfWorld() > 0 ? Data()->GetRemainSec(data->cvc->next) : 0;
  SetVisible(imgCVC, LeagueOfWorld() > 0 && left < 1);
  SetVisible(slTime, left > 0);
  if (left < 1) return;
  slTime->SetValue(float(left) / float(Consts::Global::cvc_interval_time));
  SetText(txtTime, Common::ConvertSecToTimeString(left));
}

void NodeServerList::OnClickVisit() {
  const int world = data->worldId;
  if (world == Data()->kingdom->worldId) return;
  WorldChange::VisitWorld(world, Handler::Detached([] {
                            Core::ui()->ClosePopup<PopupWorldMap>();
                            Core::ui()->ClosePopup<PopupServerList>();
                          }));
}

// Tells what prevents the move before the player decides.
void NodeServerList::OnClickChange() {
  auto player = Data();
  if (Worlds::IsCastleOut()) return Core::ui()->AddErrorToast("at_war");
  if (!player->kingdom->allianceId.empty()) return Core::ui()->AddErrorToast("leave_alliance");
  if (!player->fieldTasks.empty()) return Core::ui()->AddErrorToast("teleport_in_march");
  if (auto popup = Core::ui()->Open<PopupServerChange>()) popup->Set(data->worldId);
}

void NodeServerList::OnClickImmigration() {
  if (Worlds::IsCastleOut()) return Core::ui()->AddErrorToast("at_war");
  if (auto popup = Core::ui()->Open<PopupMigration>()) popup->Set(data->worldId);
}

void NodeServerList::OnClickKing() {
  if (!data->king) return;
  if (auto popup = Core::ui()->Open<PopupKingdomProfile>()) popup->SetOtherProfile(data->king->_id);
}

void NodeServerList::OnClickTier() {
  if (auto popup = Core::ui()->Open<PopupTierBonus>()) popup->SetTier(data->tier);
}

// --- the list of worlds

void PopupServerList::Start() {
  ListenSuccess("/event/cvc/open", &PopupServerList::Refetch);  // the date of the next war is known
  WatchQuery(lstView->node(), APIService::WorldList, &PopupServerList::OnWorldList, {},
             &PopupServerList::Close);  // a toast shows the reason
}

void PopupServerList::OnWorldList(const JSONObject& json) {
  lstView->Renew(ReadList<Ref<WorldListData>>(json["worlds"]));
}

void PopupServerChange::Start() {
  AddClick(objBtnServerChange, [this] {
    Mutate([this] { return APIService::WorldChange(worldId); }, &PopupServerChange::Close,
           &PopupServerChange::Close);
  });
}

}  // namespace ostravel

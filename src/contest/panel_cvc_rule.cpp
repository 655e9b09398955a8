#include "contest/panel_cvc_rule.h"

#include <algorithm>

#include "contest/battle_field_event.h"
#include "contest/popup_cvc.h"
#include "field/world_change.h"
#include "net/api_war.h"
#include "services/common.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/worlds.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelCVCRule, UI, txtWhat, txtTime, txtProtectTime, txtTourTime, txtEnterTime, txtReturnTime,
       slTime, btnInProtect, btnEnterBF, btnReturn, btnTour)

namespace {

void Close() { Core::ui()->ClosePopup<PopupCVC>(); }

}  // namespace

void PanelCVCRule::Start() {
  home = WorldChange::Home();
  AddClick(btnEnterBF, &PanelCVCRule::ConfirmEnteringWar);
  AddClick(btnReturn, &PanelCVCRule::OnClickReturn);
  AddClick(btnTour, &PanelCVCRule::VisitWarMapAndClose);
  EveryFrame(Handler(this, &PanelCVCRule::Render));
  Render();
}

// Shows the time until the war begins, or the remaining time.
void PanelCVCRule::Render() {
  auto board = SessionState<ContestState>()->cvcDashboard;
  if (!board || !board->cvc) return;
  auto data = Data();
  const auto& war = *board->cvc;
  const int64_t toStart = data->GetRemainSec(war.started), toEnd = data->GetRemainSec(war.ended);
  const bool inside = Worlds::IsCastleOut(), early = !inside && toStart > 0;
  const bool running = !inside && !early && toEnd >= 0;
  const int64_t left = early ? toStart : std::max<int64_t>(toEnd, 0);
  const int length = early ? war.timeToStart : war.time;
  for (auto& text : {txtTime, txtProtectTime, txtTourTime, txtEnterTime, txtReturnTime})
    SetText(text, Common::ConvertSecToTimeString(left));
  SetText(txtWhat, Common::GetI2Text(early        ? "cvc_begins"
                                     : toEnd >= 0 ? "cvc_ends"
                                                  : "battlefield_finished"));
  slTime->SetValue(length > 0 ? float(left) / float(length) : 0);
  SetVisible(btnInProtect, !inside && !running);
  SetVisible(btnEnterBF, running);
  SetVisible(btnTour, running);
  SetVisible(btnReturn, inside);
}

void PanelCVCRule::ConfirmEnteringWar() {
  BattleFieldEvent::ConfirmEnteringIfTroopsAreHome(
      Handler(this, [this] { Mutate(APIService::EnterCvC); }));
}

// Leaves the war or a battlefield, depending on the world's number.
void PanelCVCRule::OnClickReturn() {
  const bool war = WorldChange::Home() >= Worlds::kFirstWar;
  auto leave = [this, war] { Mutate(war ? APIService::LeaveCvC : APIService::LeaveBF); };
  BattleFieldEvent::ConfirmLeavingBattlefield(Handler(this, leave), !war);
}

void PanelCVCRule::VisitWarMapAndClose() {
  auto board = SessionState<ContestState>()->cvcDashboard;
  if (board && board->cvc)
    WorldChange::VisitWorld(board->cvc->cvcWorldId, Handler::Detached(Close));
}

}  // namespace ostravel

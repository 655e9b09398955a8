// Handlers for contests, and for the holders of shrines.
#include "field/world_change.h"
#include "net/api_shrines.h"
#include "net/api_war.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// --- shrines

// Shows a notice about the shrines, except during the first lessons.
void ToastUnlessInLessons(const std::string& text) {
  if (!Data()->IsTutorial()) Core::ui()->AddToast(text);
}

std::string ShrineName(const ShrineSiegeData& siege) {
  return Common::GetI2Text("shrine_" + std::to_string(siege.shrineCode));
}

void ShowFirstShrineHolder(const Ref<ShrineSiegeData>& siege) {
  ToastUnlessInLessons(
      Common::GetI2Text("toast_shrine_siege_first", siege->allianceName, ShrineName(*siege)));
}

void ShowFinalHolderAndFetchNewKing(const Ref<ShrineSiegeData>& siege) {
  ToastUnlessInLessons(
      Common::GetI2Text("info_shrine_siege_finally", siege->allianceName, ShrineName(*siege)));
  constexpr int kCouncil = 101;
  if (siege->shrineCode == kCouncil) APIService::ShrineTitle();  // there is a new king
}

void ShowSiegeTaken(const Ref<ShrineSiegeData>& siege) {
  ToastUnlessInLessons(Common::GetI2Text("toast_shrine_siege", siege->oldAllianceName,
                                         ShrineName(*siege), siege->allianceName));
}

// --- titles, which the king can give and take at any time

void StoreOwnTitle(const Json& reply) {
  auto kingdom = Data()->kingdom;
  kingdom->congressTitle = 0;
  for (auto& title : ReadList<Ref<ShrineTitleData>>(reply["titles"]))
    if (title->kingdom && title->kingdom->_id == kingdom->_id) kingdom->congressTitle = title->code;
}

// Fetches the titles when the map opens, since the player may have a new one.
void FetchTitlesOnMapEntry(const Json&) { APIService::ShrineTitle(); }

// Updates the crown over the player's castle.
void UpdateOwnTitleFromCastle(const Json& push) {
  auto kingdom = Data()->kingdom;
  const Json& fo = push["fo"];
  if (kingdom && fo["_id"].Str() == kingdom->fieldObjectId)
    kingdom->congressTitle = fo["occupied"]["titleCode"].Int();
}

void UpdateOwnTitle(const Json& push) {
  if (auto kingdom = Data()->kingdom) kingdom->congressTitle = push["titleCode"].Int();
}

// --- the continent war

void StoreEvents(const Json& reply) {
  SessionState<ContestState>()->bfEvents = ReadList<Ref<EventListData>>(reply["events"]);
}

void StoreWarTimes(const Json& reply) {
  SessionState<ContestState>()->cvcEventOpen = Read<BFEventOpenData>(reply["cvcEvent"]);
}

// After a long time, the next war may be announced while the main screen still has the old dates:
// refetches them.
void StoreDashboardAndRefetchStaleWarTimes(const Json& reply) {
  auto board = Read<CvCDashboard>(reply["dashboard"]);
  auto event = SessionState<ContestState>()->cvcEventOpen;
  SessionState<ContestState>()->cvcDashboard = board;
  if (board && board->cvc && event && event->startDate.ms != board->cvc->started.ms)
    APIService::CVCOpen();
}

void EnterBattlefield(const Json& reply) {
  ContestState::MoveKingdom(reply["fo"], true);
  WorldChange::ProcessEnterBF(reply);
}

void LeaveBattlefield(const Json& reply) {
  ContestState::MoveKingdom(reply["fo"], false);
  WorldChange::ProcessEnterBF(reply);
}

// --- refusals

void ShowWaitingTime(const OnRefusal::Refused& refused) {
  const Json time = refused.err["time"];
  TellPlayer("", Common::GetI2Text("error_" + refused.code,
                                   time.IsText() ? time.Str() : time.Serialize()));
}

void ShowMissingPoints(const OnRefusal::Refused& refused) {
  TellPlayer("", Common::GetI2Text("error_" + refused.code,
                                   Common::ConvertCommaNumber(refused.err["point"].Long())));
}

const OnPush pushes[]{{"/shrine/siege", ShowSiegeTaken},
                      {"/shrine/siege/first", ShowFirstShrineHolder},
                      {"/shrine/siege/final", ShowFinalHolderAndFetchNewKing},
                      {"/field/enter/v3", FetchTitlesOnMapEntry, PushChannel::map},
                      {"/kingdom/title/update", UpdateOwnTitle},
                      {"/field/object/update", UpdateOwnTitleFromCastle, PushChannel::map}};
const OnReply replies[]{
    {"/shrine/title", StoreOwnTitle, OnReply::kSnapshot, {"/kingdom/title/update"}},
    {"/event/list/cvc", StoreEvents, OnReply::kSnapshot},
    {"/event/cvc/open", StoreWarTimes, OnReply::kRetriedSnapshot},
    {"/event/cvc/dashboard", StoreDashboardAndRefetchStaleWarTimes, OnReply::kSnapshot},
    {"/event/cvc/enter", EnterBattlefield},
    {"/event/cvc/leave", LeaveBattlefield},
    {"/event/bf/enter", EnterBattlefield},
    {"/event/bf/leave", LeaveBattlefield}};
const OnRefusal refusals[]{{"need_cvc_point", ShowMissingPoints},
                           {"not_cooltime_enter_bf", ShowWaitingTime},
                           {"not_cooltime_leave_bf", ShowWaitingTime},
                           {"not_cooltime_enter_cvc", ShowWaitingTime},
                           {"not_cooltime_leave_cvc", ShowWaitingTime}};

}  // namespace
}  // namespace ostravel

// Handlers for the alliance's pushes and replies.
#include "alliance/over_recommend_alliance.h"
#include "alliance/panel_ally_battle.h"
#include "cards/node_alliance_flag.h"
#include "engine/core/scenes.h"
#include "net/api_alliance.h"
#include "net/api_chat.h"
#include "net/api_quest.h"
#include "net/event_manager.h"
#include "net/handlers.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/time_manager.h"
#include "shop/popup_shop.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/city_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/social_state.h"
#include "state/worlds.h"
#include "ui/game_scene_manager.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"
#include "ui/unasked.h"
#include "ui/web_pictures.h"

namespace ostravel {
namespace {

Ref<KingdomData> MyKingdom() { return Data()->kingdom; }

// --- toasts

constexpr const char* kAlliance = "alliance";

void Toast(const std::string& text, const std::string& icon = "") {
  Core::ui()->AddToast(text, icon.empty() ? "" : "Image/Icon/icon100_toastbox_" + icon);
}

OnPush::Action NameToastHandler(const char* text) {
  return [text](const Json& push) {
    Toast(Common::GetI2Text(text, ReadRequired<KingdomData>(push)->name), kAlliance);
  };
}

OnPush::Action RankToastHandler(const char* text) {
  return [text](const Json& push) {
    auto update = ReadRequired<AllianceMemberRankUpdateData>(push);
    Toast(Common::GetI2Text(text, update->kingdom->name, update->rank), kAlliance);
  };
}

OnPush::Action BuildingToastHandler(const char* text) {
  return [text](const Json& push) {
    const int code = ReadRequired<AllianceBuildingData>(push)->code;
    Toast(Common::GetI2Text(text, Common::GetI2Text("fo_" + std::to_string(code))), "build");
  };
}

OnPush::Action TextToastHandler(const char* text, const char* icon) {
  return [text, icon](const Json&) { Toast(Common::GetI2Text(text), icon); };
}

void ToastAllianceFounded(const Ref<AllianceData>& alliance) {
  Toast(Common::GetI2Text("toast_new_alliance_create", alliance->name));
}

void ToastRally(const Ref<FieldObject>& target) {
  Toast(Common::GetI2Text("toast_alliance_new_rally", Core::res()->GetFieldObjectName(target)),
        "attack");
}

void ToastHelp(const Ref<HelpUpdateData>& help) {
  if (help->task->IsBuild())
    Toast(Common::GetI2Text("toast_help_building", help->helper->GetName()));
  else if (help->task->code == Consts::TaskCode::research)
    Toast(Common::GetI2Text("toast_help_research", help->helper->GetName()));
}

// --- the player's alliance

// Refetches the player's own rank, so that windows show only what it allows.
void FetchOwnRank() {
  if (!MyKingdom()->allianceId.empty())
    Network::RetryUntilAnswered(Network::Coalesce(APIService::AllianceInfoMy()));
}
void RefetchOwnRank(const Json&) { FetchOwnRank(); }

// If the player's alliance has changed, drops the state of the old one, fetches that of the new
// one, and notifies windows: names, marches and menus show friends differently.
void ClearAndRefetchIfAllianceChanged() {
  static std::string known;
  const std::string& own = MyKingdom()->allianceId;
  if (std::exchange(known, own) == own) return;
  auto mine = SessionState<AllianceState>();
  mine->myAllianceInfo = nullptr;
  mine->allianceBattles.clear();
  mine->allianceResearchList = nullptr;
  auto chat = SessionState<SocialState>();
  if (chat->channel.starts_with("a") && chat->channel != "a" + own) chat->SetChannelToWorld();
  // Loads the alliance's earlier chat lines.
  if (!own.empty()) Network::Coalesce(APIService::ChatLogs("a" + own, false));
  FetchOwnRank();
  EventManager::TriggerEvent("s/alliance/own", "/alliance/own");
}

// Sets the player's alliance; null for none.
void SetAlliance(const Ref<AllianceData>& alliance) {
  const std::string before = MyKingdom()->allianceId;
  MyKingdom()->alliance = alliance;
  MyKingdom()->allianceId = alliance ? alliance->_id : "";
  ClearAndRefetchIfAllianceChanged();
  if (MyKingdom()->allianceId != before)
    // Some events are only for members of an alliance, so the list changes.
    Network::RetryUntilAnswered(Network::Coalesce(APIService::EventList()));
}

// Other alliances' flags are reloaded, too, if they have a picture of their own.
void UpdateIfOwnAndReloadFlag(const Ref<AllianceData>& alliance) {
  auto me = MyKingdom();
  if (me->alliance && me->allianceId == alliance->_id) me->alliance = alliance;
  if (alliance->flag && alliance->flag->patternShape == 0)
    ReloadPictureIfCached(NodeAllianceFlag::PictureUrl(alliance->_id));
}

// The player was removed, or the alliance no longer exists.
void ClearAllianceAndToast() {
  if (!MyKingdom()->alliance) return;
  SetAlliance(nullptr);
  Toast(Common::GetI2Text("toast_alliance_lost"));
}

// Tells a player whose application was accepted that he is a member now.
void ToastJoined(const Ref<KingdomData>& who) {
  const auto me = MyKingdom();
  const bool own = who->_id == me->_id && me->alliance;
  Toast(own ? Common::GetI2Text("alliance_joined", me->alliance->name)
            : Common::GetI2Text("toast_new_alliance_join", who->name),
        kAlliance);
}

// If the leaver is the player himself, he was removed.
void ToastLeaverOrClearAlliance(const Ref<KingdomData>& leaver) {
  if (leaver->_id == MyKingdom()->_id) return ClearAllianceAndToast();
  Toast(Common::GetI2Text("toast_alliance_member_leave", leaver->name), kAlliance);
}

// If the player's castle has no flag any more, he may have lost his alliance. The push may also be
// late, after he has joined another one: refetches to be sure. On a battlefield, castles never have
// a flag.
void FetchOwnRankIfCastleLostFlag(const Json& push) {
  const Json fo = push["fo"], holder = fo["occupied"];
  const bool own = MyKingdom() && fo["_id"].Str() == MyKingdom()->fieldObjectId &&
                   holder["id"].Str() == MyKingdom()->_id;
  const bool lost = own && !Worlds::IsCastleOut() && holder["allianceId"].Str().empty();
  if (lost && MyKingdom()->alliance) FetchOwnRank();
}

void StoreLevelAndExp(const Ref<AllianceLevelData>& update) { Data()->AllianceLevelUpdate(update); }

void OnLeaveReply(const Json&) {
  Tracker::Event("leave_alliance");
  SetAlliance(nullptr);
}

// Sets the alliance if the reply contains it. Some alliances accept players at once, others decide
// later.
void SetAllianceIfAccepted(const Json& reply) {
  if (auto alliance = Read<AllianceData>(reply["alliance"])) SetAlliance(alliance);
}
void TrackJoinAndSetIfAccepted(const Json& reply) {
  Tracker::Event("join_alliance");
  SetAllianceIfAccepted(reply);
}
void OnAllianceFounded(const Json& reply) {
  Tracker::Event("make_alliance");
  SetAllianceIfAccepted(reply);
}

// --- suggested alliances

Ref<HandlerData> offers;

void FetchRecommendationOnceIfIdle() {
  const bool alone = MyKingdom() && MyKingdom()->allianceId.empty();
  if (!alone || GameSceneManager::InLesson() || Scenes::Active() == "gameStatic") return;
  if (Find<Popup>()) return;  // the player is busy: tries again after the next interval
  Core::time()->ClearInterval(offers);
  APIService::AllianceRecommend();
}

void ScheduleRecommendation(const DataManagerStarted&) {
  constexpr float kPause = 120;
  offers = Core::time()->Interval(Handler(Data().get(), FetchRecommendationOnceIfIdle), kPause);
}

void ShowRecommendation(const Json& reply) {
  auto offer = Read<AllianceData>(reply["alliance"]);
  if (!offer || MyKingdom()->alliance) return;
  if (auto popup = Core::ui()->Popup<OverRecommendAlliance>()) {
    popup->SetInfo(offer);
    BlockTapsBriefly();
  }
}

void StoreAllianceInfo(const Json& reply) {
  SessionState<AllianceState>()->myAllianceInfo = Read<AllianceInfoData>(reply["alliance"]);
}

// Takes over changed settings. If the reply lacks the player's own rank, keeps the known one.
void ApplySettings(const Json& reply) {
  auto changed = Read<AllianceInfoData>(reply["alliance"]);
  if (!changed) return;
  auto mine = SessionState<AllianceState>();
  if (!changed->my && mine->myAllianceInfo) changed->my = mine->myAllianceInfo->my;
  mine->myAllianceInfo = mine->allianceInfo = changed;
  auto own = MyKingdom()->alliance;
  if (!own) return;
  own->tag = changed->tag;
  own->name = changed->name;
  own->flag = changed->flag;
}

void StoreBattles(const Json& reply) {
  SessionState<AllianceState>()->allianceBattles =
      ReadList<Ref<AllianceBattleData>>(reply["battles"]);
}

// Sound and toast, as in all shops.
void ToastPurchase(const Json&, const Ref<cRequest>& request) {
  Tracker::Event("buy_alliance_item");
  if (request)
    PopupShop::ToastPurchase(request->param["code"].Int(), request->param["amount"].Int());
}

void StoreResearch(const Json& reply) {
  SessionState<AllianceState>()->allianceResearchList = Read<AllianceResearchList>(reply);
}

void ClearStaleAllianceOrShowError(const OnRefusal::Refused& refused) {
  const bool isMember = MyKingdom() && MyKingdom()->alliance;
  if (isMember) return ClearAllianceAndToast();
  // After a removal, the player has already seen a message, so refused queries show no other one.
  // But if he sends troops to a shrine, he must see the reason.
  const std::string& cmd = refused.request->cmd;
  const bool asks =
      cmd == "/alliance/info/my" || (refused.request->isQuery && cmd != "/field/march/info");
  if (!asks) Core::ui()->AddErrorToast(refused.code);
}

void ToastRankTooLow(const OnRefusal::Refused&) { Core::ui()->AddErrorToast("no_alliance_auth"); }

const On<DataManagerStarted> begins{ScheduleRecommendation};
const On<KingdomEntered> entered{[](const KingdomEntered&) {
  ClearAndRefetchIfAllianceChanged();
  FetchOwnRank();
}};

// A count that is 0 without an alliance.
DotCount::Count DotCountIfMember(const List<int>& entries) {
  return [entries]() -> int64_t {
    auto kingdom = Data()->kingdom;
    return kingdom && kingdom->alliance ? DotCount::Sum(entries) : 0;
  };
}

// The loaded list of wars is more precise than the last pushed number.
int64_t CountWars() {
  for (auto& panel : FindAllActive<PanelAllyBattle>())
    if (panel->ActiveAndEnabled()) return panel->lstBattle->GetCurrentCount();
  return DotCountIfMember({Consts::ReddotIdx::alliance_battle})();
}

using Dot = Consts::ReddotIdx;
const DotCount dots[]{
    {"ALLIANCE_HELP", DotCountIfMember({Dot::alliance_help})},
    {"ALLIANCE_BATTLE", CountWars},
    {"ALLIANCE_TECH", DotCountIfMember({Dot::alliance_donate})},
    {"ALLIANCE_GIFT", DotCountIfMember({Dot::alliance_gift})},
    {"ALLIANCE_APPLICATION_LIST", DotCountIfMember({Dot::alliance_request}), {"ALLIANCE_MANAGE"}},
    {"alliance", DotCountIfMember({Dot::alliance_help, Dot::alliance_battle, Dot::alliance_donate,
                                   Dot::alliance_gift, Dot::alliance_request, Dot::alliance_poll})},
    {"GOVERNANCE", {Dot::alliance_poll}},
    {"GOVERNANCE_SUB1", {Dot::alliance_poll}}};

const OnPush pushes[]{
    {"/alliance/join", SetAlliance},
    {"/alliance/change", UpdateIfOwnAndReloadFlag},
    {"/alliance/level/update", StoreLevelAndExp},
    {"/alliance/title"},
    {"/alliance/new", ToastAllianceFounded},
    {"/alliance/member/new", ToastJoined},
    {"/alliance/member/leave", ToastLeaverOrClearAlliance},
    {"/alliance/member/move"},
    {"/alliance/invite/update"},
    {"/alliance/rank/leader", NameToastHandler("toast_alliance_member_leader")},
    {"/alliance/rank/up", RankToastHandler("toast_alliance_member_rank_up")},
    {"/alliance/rank/down", RankToastHandler("toast_alliance_member_rank_down")},
    {"/alliance/rank/leader", RefetchOwnRank},
    {"/alliance/rank/up", RefetchOwnRank},
    {"/alliance/rank/down", RefetchOwnRank},
    {"/alliance/build/start", BuildingToastHandler("toast_alliance_building_build_start")},
    {"/alliance/build/finish", BuildingToastHandler("toast_alliance_building_build_finish")},
    {"/alliance/build/destroyed", BuildingToastHandler("toast_alliance_building_destroyed")},
    {"/alliance/building/update"},
    {"/alliance/shop/update"},
    {"/alliance/medal/update"},
    {"/alliance/poll/new", TextToastHandler("toast_alliance_new_poll", kAlliance)},
    {"/alliance/gift/new", TextToastHandler("toast_alliance_new_gift", "gift")},
    {"/alliance/rally/new", ToastRally},
    {"/alliance/rally/update"},
    {"/help/new", ToastHelp},
    {"/field/object/update", FetchOwnRankIfCastleLostFlag},
    {"/field/object/update", FetchOwnRankIfCastleLostFlag, PushChannel::map},
    {"/field/object/remove", nullptr, PushChannel::map}};
const OnReply replies[]{{"/alliance/recommend", ShowRecommendation},
                        {"/alliance/info/my", StoreAllianceInfo, OnReply::kSnapshot},
                        {"/alliance/battle/list/v2", StoreBattles, OnReply::kSnapshot},
                        {"/alliance/research/list", StoreResearch, OnReply::kSnapshot},
                        {"/alliance/leave", OnLeaveReply},
                        {"/alliance/shop/buy", ToastPurchase},
                        {"/alliance/research/donate", OnReply::TrackEvent("tech")},
                        {"/alliance/destroy", OnLeaveReply},
                        {"/alliance/invite/accept", SetAllianceIfAccepted},
                        {"/alliance/join", TrackJoinAndSetIfAccepted},
                        {"/alliance/create", OnAllianceFounded},
                        {"/alliance/change/tag", ApplySettings},
                        {"/alliance/change/name", ApplySettings},
                        {"/alliance/change/desc", ApplySettings},
                        {"/alliance/change/allowType", ApplySettings},
                        {"/alliance/change/language", ApplySettings},
                        {"/alliance/change/flag", ApplySettings},
                        {"/alliance/change/nft", ApplySettings}};
const OnRefusal refusals[]{{"not_in_alliance", ClearStaleAllianceOrShowError},
                           {"not_alliance_leader", ToastRankTooLow},
                           {"not_alliance_empty"},
                           {"cannot_disband_leader"},
                           {"no_auth_for_disband"},
                           {"no_auth_for_setlevel"},
                           {"leader_cannot_leave"},
                           {"already_joined"},
                           {"has_alliance"},
                           {"leave_alliance"}};

}  // namespace
}  // namespace ostravel

// Handlers for quests and events.
#include <algorithm>

#include "net/api_quest.h"
#include "net/handlers.h"
#include "quest/popup_gain_item.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/chain_state.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"
#include "state/shop_records.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

void QuestUpdate(const Ref<QuestData>& quest) { SessionState<QuestState>()->QuestUpdate(quest); }
void MainQuestUpdate(const Ref<QuestData>& quest) { SessionState<QuestState>()->mainQuest = quest; }

void QuestList(const Json& reply) {
  auto mine = SessionState<QuestState>();
  mine->mainQuests = ReadList<Ref<QuestData>>(reply["mainQuests"]);
  mine->sideQuests = ReadList<Ref<QuestData>>(reply["sideQuests"]);
}

void MainQuest(const Json& reply) {
  SessionState<QuestState>()->mainQuest = Read<QuestData>(reply["mainQuest"]);
}

Json CodeOf(const Ref<cRequest>& request) { return request ? request->param["code"] : Json(); }

void ApplyMainClaim(const Json& reply, const Ref<cRequest>& request) {
  Tracker::Event("quest_main_complete", {"quest", CodeOf(request)});
  auto mine = SessionState<QuestState>();
  if (mine->mainQuest && reply.Has("questCode") &&
      reply["questCode"].Int() == mine->mainQuest->code)
    APIService::MainQuest();
  if (reply.Has("mainQuests")) mine->mainQuests = ReadList<Ref<QuestData>>(reply["mainQuests"]);
  if (reply.Has("sideQuests")) mine->sideQuests = ReadList<Ref<QuestData>>(reply["sideQuests"]);
}

void StoreDailyQuests(const Json& reply) {
  SessionState<QuestState>()->dailyQuest = Read<DailyQuestData>(reply["dailyQuest"]);
}

void StoreWeeklyQuests(const Json& reply) {
  SessionState<QuestState>()->weeklyQuest = Read<DailyQuestData>(reply["weeklyQuest"]);
}

// Removes the claimed quest from its list, and applies the other changes of the reply.
void RemoveQuestAndUpdatePoints(const Ref<DailyQuestData>& board, const Json& reply,
                                const char* boardMember) {
  if (!board) return;
  const int code = reply["questCode"].Int();
  auto& quests = board->quests;
  auto claimed = std::find_if(quests.begin(), quests.end(),
                              [code](const auto& quest) { return quest->code == code; });
  if (claimed != quests.end()) quests.erase(claimed);
  auto now = Read<DailyQuestData>(reply[boardMember]);
  if (!now) return;
  board->point = now->point;
  board->rewards = now->rewards;
  board->expired = now->expired;
}

void RemoveDailyQuestAndUpdatePoints(const Json& reply, const Ref<cRequest>& request) {
  Tracker::Event("quest_daily_complete", {"quest", CodeOf(request)});
  RemoveQuestAndUpdatePoints(SessionState<QuestState>()->dailyQuest, reply, "dailyQuest");
}
void RemoveWeeklyQuestAndUpdatePoints(const Json& reply) {
  RemoveQuestAndUpdatePoints(SessionState<QuestState>()->weeklyQuest, reply, "weeklyQuest");
}

// Updates the chests in the state, since the window may be closed by now.
void MarkChestOpened(const Ref<DailyQuestData>& board, const Json& reply) {
  if (!board) return;
  for (auto& chest : board->rewards)
    if (chest->level == reply["level"].Int()) chest->status = Consts::QuestStatus::claim;
}

void MarkDailyChestAndAskForReview(const Json& reply) {
  MarkChestOpened(SessionState<QuestState>()->dailyQuest, reply);
  if (reply["level"].Int() == 5) Core::ui()->ShowReviewPopup();
}
void MarkWeeklyChestOpened(const Json& reply) {
  MarkChestOpened(SessionState<QuestState>()->weeklyQuest, reply);
}
void Review(const Json&) { Core::native()->Call("google.review"); }

void EventList(const Json& reply) {
  SessionState<QuestState>()->events = ReadList<Ref<EventListData>>(reply["events"]);
  if (auto kingdom = Data()->kingdom) SessionState<QuestState>()->castle = kingdom->level;
  SessionState<ChainState>()->klaytnEventOpen = Read<BFEventOpenData>(reply["klaytnEvent"]);
}

void TrackEventClaim(const Json&, const Ref<cRequest>& request) {
  Tracker::Event("event_complete", {"event", CodeOf(request)});
}

void RouletteOpen(const Json& reply) {
  SessionState<QuestState>()->rouletteEventOpen = Read<BFEventOpenData>(reply["event"]);
}

// The icon of the wheel pulses until the free spin is used.
void UpdateFreeSpinDot(const Json& reply) {
  if (auto open = SessionState<QuestState>()->rouletteEventOpen)
    open->alarm = reply["dashboard"]["freePickRemain"].Bool();
}

// Shows the prize even if the window is closed.
void UpdateSpinDotAndShowMissedPrize(const Json& reply, const Ref<cRequest>& request) {
  UpdateFreeSpinDot(reply);
  if (!request || !request->IsAbandoned()) return;
  if (auto gain = Core::ui()->Popup<PopupGainItem>()) gain->SetData(Read<ItemData>(reply["item"]));
}

using Dot = Consts::ReddotIdx;
const DotCount dots[]{{"quest_main", {Dot::quest_main}, {"QUEST_MAIN"}},
                      {"quest_daily", {Dot::quest_daily}, {"QUEST_DAILY"}},
                      {"quest_event", {Dot::quest_event}, {"QUEST_EVENT"}},
                      {"quest_event_bf", {Dot::quest_event_bf}, {"QUEST_BF", "QUEST_CVC"}},
                      {"quest", {Dot::quest_main, Dot::quest_daily, Dot::quest_event}}};

const OnPush pushes[]{{"/quest/update", QuestUpdate}, {"/quest/main/update", MainQuestUpdate}};
const OnReply replies[]{
    {"/quest/list", QuestList, OnReply::kSnapshot, {"/quest/update"}},
    {"/quest/main", MainQuest, OnReply::kRetriedSnapshot, {"/quest/main/update"}},
    {"/quest/claim", ApplyMainClaim},
    {"/quest/list/daily", StoreDailyQuests, OnReply::kSnapshot, {"/quest/update"}},
    {"/quest/list/weekly", StoreWeeklyQuests, OnReply::kSnapshot},
    {"/quest/claim/daily", RemoveDailyQuestAndUpdatePoints},
    {"/quest/claim/weekly", RemoveWeeklyQuestAndUpdatePoints},
    {"/quest/claim/daily/level", MarkDailyChestAndAskForReview},
    {"/quest/claim/weekly/level", MarkWeeklyChestOpened},
    {"/kingdom/review", Review},
    {"/event/list", EventList, OnReply::kRetriedSnapshot},
    {"/event/claim", TrackEventClaim},
    {"/event/roulette/open", RouletteOpen, OnReply::kRetriedSnapshot},
    {"/event/roulette/dashboard", UpdateFreeSpinDot},
    {"/event/roulette/spin", UpdateSpinDotAndShowMissedPrize},
    {"/event/roulette/checkShare", UpdateFreeSpinDot}};

}  // namespace
}  // namespace ostravel

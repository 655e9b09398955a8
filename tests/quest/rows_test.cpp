// Rows of the quest window, and their requests.
#include "chain/popup_invite_klaytn.h"
#include "quest/node_event_target.h"
#include "quest/node_quest.h"
#include "quest/panel_quest_daily.h"
#include "quest/popup_quest.h"
#include "quest/quests.h"
#include "services/common.h"
#include "shop/popup_items_gain.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"

namespace ostravel {
namespace {

struct QuestRows : QuestStage {
  QuestRows() {
    Rules(R"({
      "item": [{"code": 10100001, "asset": "icon_10100001"}, {"code": 10104137},
               {"code": 10104132},
               {"code": 10103002, "category": 3, "ability_value_1": 300}],
      "quest": [{"code": 1, "type": 115, "value": 5, "asset": "icon_quest_train",
                 "reward_code_2": 10100001, "reward_value_2": 1500,
                 "reward_code_5": 10103002, "reward_value_5": 2},
                {"code": 3, "type": 103}, {"code": 4, "type": 183}, {"code": 5, "type": 115}],
      "daily_quest_reward": [
        {"level": 1, "min": 1, "max": 9, "point": 20, "asset": "icon_box01",
         "reward_code_1": 10100001, "reward_value_1": 1},
        {"level": 1, "min": 10, "max": 30, "point": 20, "asset": "icon_box01",
         "reward_code_1": 10100001, "reward_value_1": 7, "reward_code_2": 10104137,
         "reward_value_2": 1, "reward_code_3": 10103002, "reward_value_3": 1}],
      "events": [{"code": 10, "type": 108, "value": 5},
                 {"code": 11, "type": 148, "value": 3, "limit": 5},
                 {"code": 12, "type": 148, "value": 1, "limit": 5}]})");
  }
  static Ref<QuestData> Quest(int group, int status, int code = 1) {
    auto quest = Make<QuestData>();
    quest->_id = "q";
    quest->group = group;
    quest->status = status;
    quest->code = code;
    quest->targetValue = 5;
    return quest;
  }
  static Ref<EventTargetRow> Target(int code, int status, int count, int each) {
    auto row = Make<EventTargetRow>();
    row->target = A<EventTargetData>(R"({"_id": "t", "code": )" + std::to_string(code) + "}");
    row->stage = A<EventInfoData>(R"({"_id": "stage", "status": 1})");
    row->quest = Quest(0, status);
    row->quest->count = count;
    row->quest->targetCode = 10104132;
    row->quest->targetValue = each;
    return row;
  }
};

}  // namespace

TEST_F(QuestRows, ClaimOnceFromTheirBoard) {
  const std::pair<int, const char*> cases[] = {{1, "/quest/claim"},
                                               {2, "/quest/claim"},
                                               {11, "/quest/claim/daily"},
                                               {12, "/quest/claim/weekly"}};
  for (auto& [group, path] : cases) {
    auto row = Row<NodeQuest>(Quest(group, Consts::QuestStatus::complete));
    Frames(2);
    std::string rewards;
    for (auto& reward : row->boxRewards->AllHereOrBelow<NodeQuestReward>())
      rewards += UI::GetText(reward->txtSize) + " " + UI::GetText(reward->txtAmount) + ", ";
    EXPECT_EQ(rewards, " 1.5k, " + Common::GetI2Text("short_minutes", 5) + " x2, ");
    server->Asked();
    row->OnClickClaim();
    row->OnClickClaim();
    const std::string asked = Asked();
    EXPECT_NE(asked.find(path), std::string::npos) << group;
    EXPECT_EQ(asked.find("/quest", asked.find(path) + 1), std::string::npos) << asked;
    Reply(path, R"({"result": true})");
    row->node()->Destroy();
  }
}

// The reply to another claim redraws the list. A claimed row must stay hidden until its own reply
// comes.
TEST_F(QuestRows, StayHiddenWhileTheirClaimIsPending) {
  auto quest = Quest(1, Consts::QuestStatus::complete);
  auto row = Row<NodeQuest>(quest);
  Frames(2);
  row->OnClickClaim();
  EXPECT_EQ(Asked(), " /quest/claim");
  auto next = Row<NodeQuest>(quest);  // redrawn by the reply to another claim
  EXPECT_EQ(next->objPanel->scale().x, 0);
  next->OnClickClaim();
  EXPECT_EQ(Asked(), "");
  Reply("/quest/claim", R"({"result": false})");
  next->SetData(quest);
  EXPECT_EQ(next->objPanel->scale().x, 1);
}

// The reward may have been claimed though the reply was lost.
TEST_F(QuestRows, RefetchAfterALostClaim) {
  Core::ui()->Popup<PopupQuest>();
  Pass(0.3);
  Reply("/quest/list", R"({"result": true})");
  server->Asked();
  for (bool lost : {false, true}) {
    Row<NodeQuest>(Quest(1, Consts::QuestStatus::complete))->OnClickClaim();
    if (lost)
      harness::Lose("/quest/claim");
    else
      Reply("/quest/claim", R"({"result": false})");
    EXPECT_EQ(Asked("/quest/list"), lost);
  }
}

// Some quests open another window, and some none.
TEST_F(QuestRows, KeepTheWindowOpenWithoutATarget) {
  for (auto [code, open] : {std::pair{3, false}, {4, true}, {5, false}}) {
    Core::ui()->Popup<PopupQuest>();
    Frames(2);
    Row<NodeQuest>(Quest(1, 1, code))->OnClickGo();
    Frames(2);
    EXPECT_EQ(bool(Core::ui()->Get<PopupQuest>()), open) << code;
    Core::ui()->ClearPopups();
    Frames(2);
  }
}

TEST_F(QuestRows, SeparateRepliesOfDailyAndWeeklyChests) {
  auto box = [](const char* name, int group) {
    auto chest =
        Core::res()->Instant(name, Ptr<Node>(FindNode("View")))->Get<NodeDailyQuestPointReward>();
    chest->SetGroup(group);
    chest->SetData(A<DailyQuestRewardData>(R"({"level": 1, "status": 2})"));
    return chest;
  };
  auto day = box("NodeDailyQuestPointReward", 11), week = box("NodeWeekyQuestPointReward", 12);
  Frames(2);
  Reply("/quest/claim/weekly/level", R"({"result": true, "level": 1})");
  EXPECT_EQ(week->data->status, 3);
  EXPECT_EQ(day->data->status, 2);
  Reply("/quest/claim/daily/level", R"({"result": false, "level": 1})");
  EXPECT_EQ(day->data->status, 2);
}

TEST_F(QuestRows, OpenAChestAfterTheWindowWasClosed) {
  auto state = SessionState<QuestState>();
  const char* board = R"({"rewards": [{"level": 1, "status": 2}, {"level": 2, "status": 2}]})";
  state->dailyQuest = A<DailyQuestData>(board);
  state->weeklyQuest = A<DailyQuestData>(board);
  Reply("/quest/claim/daily/level", R"({"result": true, "level": 1})");
  Reply("/quest/claim/weekly/level", R"({"result": true, "level": 2})");
  for (auto [chests, open] :
       {std::pair{state->dailyQuest->rewards, 0}, {state->weeklyQuest->rewards, 1}}) {
    EXPECT_EQ(chests[open]->status, 3);
    EXPECT_EQ(chests[1 - open]->status, 2);
  }
}

// The day's list is refetched when only the server knows it.
TEST_F(QuestRows, RefetchTheDaysQuests) {
  SessionState<QuestState>()->dailyQuest = A<DailyQuestData>(R"({"expired": "2026-03-11T00:00:00Z",
      "rewards": [{"level": 1, "status": 2}]})");
  Core::res()->Instant<PanelQuestDaily>(FindNode("View"));
  Pass(0.3);
  EXPECT_FALSE(Asked("/quest/list/daily"));
  Reply("/quest/claim/daily/level", R"({"result": false})");
  EXPECT_FALSE(Asked("/quest/list/daily"));
  Data()->NewDay();
  Pass(0.3);
  EXPECT_TRUE(Asked("/quest/list/daily"));
  Pass(0.3);
  EXPECT_FALSE(Asked("/quest/list/daily")) << "once";
  // The client's day began too early, so the reply has yesterday's quests.
  Reply("/quest/list/daily", R"({"result": true, "dailyQuest": {"expired":
      "2026-03-11T00:00:00Z", "rewards": [{"level": 1, "status": 2}]}})");
  Pass(0.3);
  EXPECT_FALSE(Asked("/quest/list/daily"));
  Data()->InitServerTime("2026-03-11T00:00:01.000Z");
  Pass(0.3);
  EXPECT_TRUE(Asked("/quest/list/daily"));
  Pass(0.3);
  EXPECT_FALSE(Asked("/quest/list/daily")) << "once";
}

// DOV and the items after it are for owners of dragons. Amounts depend on the castle's level.
TEST_F(QuestRows, ShowAChestsContentForThisKingdom) {
  for (auto [dragons, kinds] : {std::pair{0, 1}, {2, 3}}) {
    SessionState<QuestState>()->dailyQuest = Make<DailyQuestData>();
    SessionState<QuestState>()->dailyQuest->dragoCountSnap = dragons;
    auto chest =
        Row<NodeDailyQuestPointReward>(A<DailyQuestRewardData>(R"({"level": 1, "status": 1})"));
    chest->OnClickBox();
    Frames(2);
    auto shown = Core::ui()->Get<PopupItemsGain>();
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->lstItems->datas.Count(), kinds);
    int64_t food = 0;
    for (auto& item : shown->lstItems->datas)
      if (item.As<ItemData>()->code == 10100001) food = item.As<ItemData>()->amount;
    EXPECT_EQ(food, 7);
    shown->Hide();
    Frames(2);
  }
}

TEST_F(QuestRows, ShowTheExchangesPrice) {
  auto data = Data();
  const struct {
    int code, count, each, held;
    bool claim, all;
  } cases[] = {{11, 3, 3, 7, true, false},
               {11, 3, 3, 2, false, false},
               {12, 3, 1, 7, true, true},
               {12, 5, 1, 7, false, false}};
  for (auto& one : cases) {
    data->items = {A<ItemData>(R"({"_id": "b", "code": 10104132})")};
    data->items[0]->amount = one.held;
    auto row = Row<NodeEventTarget>(Target(one.code, 1, one.count, one.each));
    EXPECT_EQ(row->btnClaim->active(), one.claim) << one.code << " " << one.held;
    EXPECT_EQ(row->objBtnMultiUse->active(), one.all);
  }
}

}  // namespace ostravel

// The server's time, which all countdowns use.
#include "engine/core/loop.h"
#include "engine/data/text.h"
#include "state/player.h"
#include "state/quest_state.h"
#include "state/shop_records.h"

namespace ostravel {

struct ServerClock : Player {};

TEST_F(ServerClock, ContinuesFromTheServersTime) {
  EXPECT_EQ(data->GetServerTime(), clock::Wall()) << "before the server spoke";
  data->InitServerTime("2026-03-10T11:58:00.000Z");
  Pass(1.5);
  EXPECT_EQ(IsoTime(data->GetServerTime()), "2026-03-10T11:58:01.500Z");
  EXPECT_DOUBLE_EQ(data->GetTimeFromStart(), 1.5);
  data->InitServerTime("no time");
  EXPECT_EQ(IsoTime(data->GetServerTime()), "2026-03-10T11:58:01.500Z");
}

TEST_F(ServerClock, CountsWholeSeconds) {
  data->InitServerTime("2026-03-10T12:00:00.000Z");
  struct Case {
    double ahead;
    int remain, remain_of_text, flown;
  };
  for (const Case& c :
       {Case{0.5, 1, 0, 0}, {0, 1, 0, 0}, {-1.5, 0, -1, 1}, {-2.5, -1, -2, 2}, {90, 91, 90, -90}}) {
    Time time = data->GetServerTime() + c.ahead;
    EXPECT_EQ(data->GetRemainSec(time), c.remain) << c.ahead;
    EXPECT_EQ(data->GetRemainSec(IsoTime(time)), c.remain_of_text) << c.ahead;
    EXPECT_EQ(data->GetFlowSec(time), c.flown) << c.ahead;
    EXPECT_EQ(data->GetFlowSec(IsoTime(time)), c.flown) << c.ahead;
    EXPECT_FLOAT_EQ(data->GetRemainMS(time), float(c.ahead));
    EXPECT_FLOAT_EQ(data->GetFlowMs(time), float(-c.ahead));
  }
}

TEST_F(ServerClock, DropsDailyQuestsOnANewDay) {
  SessionState<QuestState>()->dailyQuest = Make<DailyQuestData>();
  SessionState<QuestState>()->weeklyQuest = Make<DailyQuestData>();
  Pass(12 * 3600 - 1);
  loop::Frame(0.1);
  EXPECT_TRUE(SessionState<QuestState>()->dailyQuest);
  Pass(1);
  loop::Frame(0.1);
  EXPECT_FALSE(SessionState<QuestState>()->dailyQuest);
  EXPECT_TRUE(SessionState<QuestState>()->weeklyQuest);
  SessionState<QuestState>()->dailyQuest = Make<DailyQuestData>();
  loop::Frame(0.1);
  EXPECT_TRUE(SessionState<QuestState>()->dailyQuest) << "once a day";
}

TEST_F(ServerClock, StartsADayWithTheServer) {
  data->InitServerTime("2026-03-10T21:00:00.000Z");  // the device's clock is nine hours behind
  loop::Frame(0.1);
  Kingdom(R"({"freeChest": {"silver": {"num": 5}}})");
  Pass(3 * 3600 - 1);
  loop::Frame(0.1);
  EXPECT_EQ(data->kingdom->freeChest->silver->num, 5);
  Pass(1);
  loop::Frame(0.1);
  EXPECT_EQ(data->kingdom->freeChest->silver->num, 0);
}

}  // namespace ostravel

// The tutorial: pointing hands, texts, and a way to skip it at any time.
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "services/common.h"
#include "shop/popup_items_gain.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_state.h"
#include "state/shop_records.h"
#include "tutorial/tutorial_control.h"
#include "ui/ui_app.h"

namespace ostravel {
namespace {

constexpr int kFarm = 40100202, kBarracks = 40100201, kFarming = 30102001, kLumberCamp = 70100004;

struct Lessons : testing::Test {
  harness::Play play;

  void SetUp() override {
    play.Tell("reset");
    ASSERT_TRUE(play.ToTitle());
    for (const char* button : {"goGuest", "btnCheck[0]", "btnCheck[1]"})
      ASSERT_TRUE(play.Tap(button));
    play.Tell("state", Json::Parse(R"({"tutorials": ["first_farm", "first_hunt"]})"));
    ASSERT_TRUE(play.Tap("btnGameStart"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("goTalk"); }));
  }
  void TearDown() override { play.Tell("reset"); }
  static bool Learning() { return UIApp::instance->IsTutorial(); }
  const std::string& Lesson() const { return Find<TutorialControl>()->code; }
  // Does what the step asks for. Returns false when the lesson is over.
  bool Step() {
    auto asks = [&] { return play.Sees("goTalk") || play.Sees("goArea"); };
    const bool more = play.Until([&] { return asks() || !Learning(); }, 60) && Learning();
    if (!more) return false;
    const char* what = play.Sees("goTalk") ? "goTalk" : "goArea";
    play.For(0.5);
    play.Picture("lesson_" + std::to_string(++steps));
    Touch(what);
    return true;
  }
  void Touch(const char* what) {
    const Vec2 at = Screen::ToPixels(play.Find(what)->WorldRect().center());
    pointer::QueuePress(0, at);
    play.For(0.05);
    pointer::QueueRelease(0, at);
    play.For(0.1);
  }
  void LoseLine() {
    play.Tell("stop", Json::Parse(R"({"channel": "kingdom"})"));
    play.For(2);
    play.Tell("start", Json::Parse(R"({"channel": "kingdom"})"));
    play.Until([&] { return !play.Sees("PopupServerReconnecting"); });
    play.For(1);  // the lesson starts over
  }
  int Asked(const char* path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
  // The result of the lesson exists, and the next quest is shown.
  void ExpectHome() {
    ASSERT_TRUE(play.Until([] {
      auto data = Data();
      auto quest = SessionState<QuestState>()->mainQuest;
      return !Learning() && Scenes::Active() != "Title" && !UIApp::instance->goInter->active() &&
             data->GetMostLvBuilding(kFarm) && quest && quest->code == kLumberCamp;
    }));
    EXPECT_TRUE(Data()->GetMostLvBuilding(kBarracks));
    EXPECT_EQ(Data()->kingdom->researches[0]->code, kFarming);
    EXPECT_TRUE(Data()->kingdomTasks.empty());
  }
  int steps = 0;
};

}  // namespace

TEST_F(Lessons, TeachBuildingAndHunting) {
  std::string promised;
  while (Step()) {
    if (play.Sees("PopupResearchInfo")) promised = play.TextOf("PopupResearchInfo/txtResearchTime");
    if (auto task = Data()->GetResearchTask()) {
      EXPECT_EQ(Common::ConvertSecToTimeString(task->time), promised) << "as the academy said";
    }
  }
  ExpectHome();
  play.For(2);
  play.Picture("lesson_home");
  EXPECT_EQ(Asked("/kingdom/building/build"), 0);
  EXPECT_EQ(Asked("/kingdom/tutorial/finish"), 3) << "two lessons and a beaten monster";
}

TEST_F(Lessons, ShowTheHandWithoutDelay) {
  for (int i = 0; i < 2; i++) ASSERT_TRUE(Step());
  ASSERT_TRUE(play.Until([&] { return play.Sees("btnBuild"); }));
  ASSERT_FALSE(play.Sees("goArea"));
  Touch("btnBuild");
  EXPECT_TRUE(Data()->GetMostLvBuilding(kFarm));
  const char* left = "lstNodeKingdomTask[0]/goTime";
  ASSERT_TRUE(play.Until([&] { return play.Sees(left) && play.Sees("btnSkip"); }));
  EXPECT_FALSE(play.Find("btnSkip")->WorldRect().Overlaps(play.Find(left)->WorldRect()));
}

// Invitations and wars are announced after the tutorial.
TEST_F(Lessons, AreNotInterrupted) {
  for (const char* news : {R"({"event": "/mail/new/v2", "data": {"mailInbox": {"type": 21}}})",
                           R"({"event": "/shrine/siege", "data": {"shrineCode": 1}})",
                           R"({"event": "/reddot/list", "data": [7]})"})
    play.Tell("push", Json::Parse(news));
  ASSERT_TRUE(play.Until([] { return Data()->reddots.Get(0) == 7; }));
  play.For(0.5);
  EXPECT_FALSE(play.Sees("PopupToast"));
}

struct Skipped : Lessons, testing::WithParamInterface<int> {};

TEST_P(Skipped, ReturnsToTheCity) {
  for (int i = 0; i < GetParam(); i++) ASSERT_TRUE(Step());
  while (Learning()) {
    ASSERT_TRUE(play.Tap("btnSkip"));
    play.For(0.5);
  }
  ExpectHome();
}
INSTANTIATE_TEST_SUITE_P(AfterSteps, Skipped, testing::Values(2, 10, 17));

// A late or refused report of a finished lesson doesn't hold the player.
struct Unheard : Lessons, testing::WithParamInterface<bool> {};

TEST_P(Unheard, EndsWithoutTheServersReply) {
  const Json refusal = Json::Object().Set("code", "closed");
  GetParam() ? play.Answer("/kingdom/tutorial/finish", "late", 1500, 2)
             : play.Answer("/kingdom/tutorial/finish", "refuse", refusal, 9);
  while (Learning()) {
    ASSERT_TRUE(play.Tap("btnSkip"));
    play.For(0.5);
  }
  play.For(4);
  EXPECT_FALSE(Learning());
  EXPECT_EQ(Asked("/kingdom/tutorial/finish"), 2);
}
INSTANTIATE_TEST_SUITE_P(LateOrRefused, Unheard, testing::Bool());

// After a lost connection, the lesson starts over, also on the map.
TEST_F(Lessons, RestartAfterALostConnection) {
  for (auto [lesson, done] : {std::pair{"first_farm", 6}, {"first_hunt", 4}}) {
    while (Lesson() != lesson) ASSERT_TRUE(Step());
    for (int i = 0; i < done; i++) ASSERT_TRUE(Step());
    LoseLine();
    ASSERT_TRUE(play.Until([&] { return play.Sees("goTalk"); }, 30)) << lesson;
    EXPECT_EQ(Lesson(), lesson);
  }
  for (int i = 0; i < 6; i++) ASSERT_TRUE(Step());  // the troops are marching
  // A finished lesson doesn't repeat when its report was lost.
  play.Answer("/kingdom/tutorial/finish", "lost", true, 2);
  ASSERT_TRUE(play.Tap("btnSkip"));
  ExpectHome();
  play.For(9);
  EXPECT_FALSE(Find<PopupItemsGain>()) << "a hunt that was broken off brings nothing home";
}

// The monster's reward comes only once.
TEST_F(Lessons, RewardTheFirstMonsterOnce) {
  while (Lesson() != "first_hunt") ASSERT_TRUE(Step());
  for (int i = 0; i < 6; i++) ASSERT_TRUE(Step());
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupItemsGain>()); }, 15));
  LoseLine();
  ExpectHome();
  EXPECT_FALSE(Find<PopupItemsGain>());
}

}  // namespace ostravel

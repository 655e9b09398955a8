// The first minute: naming the kingdom, the opening battle, and the city.
#include "engine/core/scenes.h"
#include "engine/draw/figure.h"
#include "engine/draw/screen.h"
#include "engine/host/sound.h"
#include "engine/ui/pointer.h"
#include "engine/ui/widgets.h"
#include "field/kingdom_tile.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "tutorial/tutorial_acting_control.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_app.h"

namespace ostravel {
namespace {

struct Opening : testing::Test {
  harness::Play play;

  explicit Opening(int width = 1920) : play({width, 1080, "en", ""}) {}
  void SetUp() override {
    play.Tell("reset");
    ASSERT_TRUE(play.ToTitle());
    for (const char* button : {"goGuest", "btnCheck[0]", "btnCheck[1]"})
      ASSERT_TRUE(play.Tap(button));
    Expect();
    ASSERT_TRUE(play.Tap("btnGameStart"));
    ASSERT_TRUE(play.Until([&] { return Stands("TutorialActing"); }));
  }
  void Expect() { play.Tell("state", Json::Parse(R"({"tutorials": ["prologue"]})")); }
  // Whether the scene is open, without clouds.
  static bool Stands(const char* scene) {
    return Scenes::Active() == scene && !UIApp::instance->goInter->active();
  }
  static Ptr<TutorialActingControl> Scene() { return Find<TutorialActingControl>(); }
  int Asked(const char* path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
  // Taps twice at once.
  void TapTwice(const char* button) {
    const Vec2 at = Screen::ToPixels(play.Find(button)->WorldRect().center());
    for (int finger : {0, 1}) pointer::QueuePress(finger, at);
    for (int finger : {0, 1}) pointer::QueueRelease(finger, at);
    play.For(0.1);
    if (play.Sees(button)) play.Tap(button);
  }
  bool AtHome() {
    return play.Until([] { return Stands("Kingdom") && !UIApp::instance->IsTutorial(); });
  }
  // Whether the battle's looping sounds have stopped.
  static bool IsQuiet() {
    for (auto& source : Core::sound()->node()->AllHereOrBelow<SoundSource>())
      if (source->IsPlaying() && source->loop && source->clip->name.starts_with("osv_effect"))
        return false;
    return true;
  }
};

struct OpeningOnTablet : Opening {
  OpeningOnTablet() : Opening(1440) {}
};

}  // namespace

TEST_F(OpeningOnTablet, ShowsAllAllies) {
  ASSERT_TRUE(play.Tap("btnKingdomName"));
  ASSERT_TRUE(play.Tap("goTalk"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("goTalk"); }));
  play.Picture("opening_tablet");
  for (auto& ally : Scene()->lstAllyKingdoms) {
    auto* castle = ally->spineTile->node()->Get<WorldFigure>();
    const Rect area = castle->LocalRect();
    for (const float edge : {area.x, area.right()}) {
      const float x = Camera::Main()->WorldToScreen(castle->node()->ToWorld() * Vec2{edge, 0}).x;
      EXPECT_TRUE(x >= 0 && x <= Screen::Size().x) << x;
    }
  }
}

TEST_F(Opening, LeadsFromTheNameToTheCity) {
  EXPECT_TRUE(Scene()->inputName->focused()) << "whoever types at once is heard";
  const auto type = [&](const std::string& name) {
    Scene()->inputName->Select(0, Scene()->inputName->text().size());
    Scene()->inputName->Type(name);
  };
  for (auto [name, reason] : {std::pair("[Oak]", "name_without_brackets"),
                              {"Fuckwood", "error_banned_word"},
                              {"Oa", "condition profile name"}}) {
    type(name);
    ASSERT_TRUE(play.Tap("btnKingdomName"));
    play.For(1);
    EXPECT_TRUE(play.Sees("btnKingdomName")) << "another name is asked for";
    const auto texts = FindAllActive<Text>();
    EXPECT_TRUE(std::any_of(texts.begin(), texts.end(), [&](const Ptr<Text>& text) {
      return text->text() == Common::GetI2Text(reason);
    })) << "which names would do is told";
  }
  play.Picture("opening_refused");
  type("Oakwood");
  TapTwice("btnKingdomName");
  ASSERT_TRUE(play.Until([&] { return !play.Sees("panelIntro"); }));
  EXPECT_EQ(Data()->kingdom->name, "Oakwood");
  EXPECT_EQ(Asked("/kingdom/profile/change/name"), 3);

  int talks = 0;
  while (play.Until([&] { return play.Sees("goTalk") || Scenes::Active() == "Kingdom"; }, 60) &&
         play.Sees("goTalk")) {
    play.Picture("opening_" + std::to_string(++talks));
    TapTwice("goTalk");
  }
  EXPECT_EQ(talks, 4);
  ASSERT_TRUE(AtHome());
  EXPECT_EQ(Asked("/kingdom/tutorial/finish"), 1);
  EXPECT_FALSE(Data()->IsTutorial());
}

TEST_F(Opening, ContinuesWhenTheReplyToTheNameIsLost) {
  play.Answer("/kingdom/profile/change/name", "unheard", true);
  Scene()->inputName->Focus();
  Scene()->inputName->Type("Oakwood");
  ASSERT_TRUE(play.Tap("btnKingdomName"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("panelIntro"); }));
  EXPECT_EQ(Asked("/kingdom/profile/change/name"), 1);
}

TEST_F(Opening, CanBeLeftAtAnyMoment) {
  for (const double moment : {0., 1., 6., 14., 30.}) {
    SCOPED_TRACE(moment);
    if (Scenes::Active() != "TutorialActing") {
      Expect();
      Data()->kingdom->tutorials = {"prologue"};
      UIApp::instance->StartTutorial("prologue");
      ASSERT_TRUE(play.Until([&] { return Stands("TutorialActing"); }));
    }
    if (moment > 1) {
      EXPECT_EQ(Scene()->inputName->text(), Data()->kingdom->name);
    }
    if (moment > 0) {
      ASSERT_TRUE(play.Tap("btnKingdomName"));  // the name stays in the field
    }
    for (double played = 0; played < moment; played += 1) {
      play.For(1);
      if (play.Sees("goTalk")) play.Tap("goTalk");
    }
    ASSERT_EQ(Scenes::Active(), "TutorialActing");
    TapTwice("btnSkip");
    ASSERT_TRUE(AtHome());
    EXPECT_TRUE(IsQuiet());
  }
}

TEST_F(Opening, CanBeLeftWhileTheNameIsSent) {
  play.Answer("/kingdom/profile/change/name", "late", 300);
  ASSERT_TRUE(play.Tap("btnKingdomName"));
  ASSERT_TRUE(play.Tap("btnSkip"));
  ASSERT_TRUE(AtHome());
  play.For(2);
  EXPECT_TRUE(IsQuiet());
}

// Another device has logged in.
TEST_F(Opening, EndsWithTheSession) {
  ASSERT_TRUE(play.Tap("btnKingdomName"));
  play.For(3);
  EXPECT_FALSE(IsQuiet());
  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.ToTitle());
  play.For(2);
  EXPECT_TRUE(IsQuiet());
  EXPECT_FALSE(UIApp::instance->IsTutorial());
}

}  // namespace ostravel

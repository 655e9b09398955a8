// Visits to the puzzle: entering it, winning and losing stages by touch, and returning to the city.
#include "end_to_end/in_city.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/world_change.h"
#include "harness/puzzler.h"
#include "puzzle/boost_icon.h"
#include "puzzle/gui_utils.h"
#include "puzzle/socket_io_mini_game.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "ui/app.h"
#include "ui/cloud_cover.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_toast.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Puzzle : InCity {
  void SetUp() override {
    InCity::SetUp();
    InCity::State(R"({"alliance": true})");  // otherwise an invitation could open
  }
  static GameState State() {
    return Scenes::Active() == "gameStatic" ? LevelManager::GetGameStatus() : GameState::Map;
  }
  bool IsPlaying() {
    return play.Until([] { return State() == GameState::Playing; });
  }
  void Enter() {
    ASSERT_TRUE(play.Tap("btnPuzzle"));
    ASSERT_TRUE(IsPlaying());
  }
  bool IsHome() {
    bool bare = false;  // whether the screen was ever empty while the game restarts
    const bool home = play.Until([&] {
      const bool there = Scenes::Active() == "Kingdom" && play.Sees("PanelTop");
      const bool clouds =
          CloudCover::IsShown() || (UIApp::instance && UIApp::instance->goInter->active());
      bare |= !there && !clouds && Scenes::Active() != "gameStatic";
      return there;
    });
    EXPECT_FALSE(bare);
    play.For(2);  // the clouds open
    return home;
  }

  void Push(const Move& move) {
    constexpr float kWay = 70;
    const Vec2 at = Screen::ToPixels(move.piece->node()->WorldPosition().xy());
    pointer::QueuePress(0, at);
    play.For(0.04);
    pointer::QueueMove(0, at + move.direction * kWay);
    play.For(0.08);
    pointer::QueueRelease(0, at + move.direction * kWay);
  }
  static std::string Music() {
    std::string all;
    for (const auto& name : {"Core", "_PuzzleSound"})
      if (Node* player = FindNode(name))
        if (auto* source = player->Get<SoundSource>();
            source && source->clip && source->IsPlaying())
          all += source->clip->name + " ";
    return all;
  }
  // Messages from the kingdom must not hide the prize or the buttons.
  void ExpectNewsAside() {
    Core::ui()->AddNotice("A lord has a new castle.");
    Core::ui()->AddToast("Troops are home.");
    play.For(0.5);
    play.Picture("puzzle_news");
    for (const char* part : {"imgReward", "txtValue", "txtName", "btnLeave", "btnClose"})
      for (const char* news : {"PopupToast", "PopupNotice"})
        EXPECT_FALSE(play.Find(std::string("MenuComplete/") + part)
                         ->WorldRect()
                         .Overlaps(play.Find(news)->WorldRect()))
            << news << " on " << part;
    EXPECT_FALSE(
        play.Find("PopupToast")->WorldRect().Overlaps(play.Find("PopupNotice")->WorldRect()));
  }
  // Plays until the stage has ended and its menu is open.
  void PlayStage(const std::string& name) {
    constexpr int kThumb = 7;  // rests on the screen's edge meanwhile
    const Vec2 edge = Screen::ToPixels({-940, -200});
    pointer::QueuePress(kThumb, edge);
    auto ended = [&] { return play.Sees("MenuComplete") || play.Sees("MenuFailed"); };
    for (int i = 0; i < 4000 && !ended(); i++) {
      const bool open = State() == GameState::Playing && !LevelManager::THIS->DragBlocked();
      if (const Move move = open ? harness::BestMove() : Move(); move.piece) Push(move);
      play.For(0.1);
      if (i % 30 == 9) play.Picture(name + "_" + std::to_string(i / 30));
    }
    pointer::QueueRelease(kThumb, edge);
    ASSERT_TRUE(ended());
    play.For(1.5);
    play.Picture(name + "_end");
  }
};

TEST_F(Puzzle, IsWonThriceAndLost) {
  Enter();
  play.For(1);
  play.Picture("puzzle_entered");
  EXPECT_EQ(BoostIcon::Count(BoostType::Bomb), 3);
  Core::sound()->CheckBgm(0);  // a task in the city ends
  play.For(2.5);
  EXPECT_EQ(Music(), "music ");
  for (int stage = 1; stage <= 3; stage++) {
    EXPECT_EQ(SocketIOMiniGame::StageInfo()->stage, stage);
    EXPECT_EQ(SocketIOMiniGame::StatusInfo()->life, 4);
    PlayStage("puzzle_stage" + std::to_string(stage));
    if (stage == 2) ExpectNewsAside();
    ASSERT_TRUE(play.Tap("MenuComplete/btnClose"));
    ASSERT_TRUE(IsPlaying());
  }
  LevelData::THIS->limit = 1;
  LevelData::THIS->star3 = 1'000'000;  // so that a lucky move can't win
  PlayStage("puzzle_lost");
  ASSERT_TRUE(play.Tap("MenuFailed/btnClose"));
  ASSERT_TRUE(IsHome());
  play.Picture("puzzle_home");
  EXPECT_EQ(Music(), "osv_bgm_kingdom ");
  Enter();
  EXPECT_EQ(SocketIOMiniGame::StageInfo()->stage, 4);
  EXPECT_EQ(SocketIOMiniGame::StatusInfo()->life, 3) << "what is won gives its life back";
}

TEST_F(Puzzle, ReportsAVictoryAfterAReconnect) {
  Enter();
  play.Tell("stop", Json::Object().Set("channel", "minigame"));
  LevelManager::Score = SocketIOMiniGame::StageInfo()->hp;
  PlayStage("puzzle_alone");
  ASSERT_TRUE(play.Tap("MenuComplete/btnClose"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("SystemMsg"); }));
  ASSERT_TRUE(play.Tap("SystemMsg/btnClose"));
  ASSERT_TRUE(IsHome());
  play.Tell("calm");
  const Json told = Json::Object().Set("event", "/puzzle/end");
  ASSERT_TRUE(play.Until([&] { return play.Tell("messages", told).Count() == 1; }));
  play.For(1);
  EXPECT_EQ(Scenes::Active(), "Kingdom") << "nobody is led back into the puzzle";
  Enter();
  EXPECT_EQ(SocketIOMiniGame::StageInfo()->stage, 2);
}

// No window of the city covers the board. Its messages wait until the player returns, except for
// attacks.
TEST_F(Puzzle, IsNotInterrupted) {
  Enter();
  play.Tell("push", Json::Parse(R"({"event": "/pkg/new", "data": {"_id": "new", "numRemain": 1,
      "package": {"code": 80802001, "type": 8, "costCode": 3}}})"));
  play.Tell("push", Json::Parse(R"({"event": "/lord/level/update",
      "data": {"oldLevel": 1, "newLevel": 2, "rewards": [{"code": 10100005, "amount": 20}]}})"));
  play.For(2);
  EXPECT_FALSE(Find<Popup>());
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  EXPECT_TRUE(play.Until([] {
    const auto toasts = FindAllActive<PopupToast>();
    return std::any_of(toasts.begin(), toasts.end(), [](const Ptr<PopupToast>& toast) {
      return UI::GetText(toast->txtMessage) == Common::GetI2Text("toast_attack_coming");
    });
  }));
  ASSERT_TRUE(play.Tap("btnBack"));
  ASSERT_TRUE(IsHome());
  play.Picture("puzzle_grown");
  EXPECT_TRUE(play.Sees("PopupLevelUpReward/btnOk"));
}

// When the session ends during a stage, the title opens without any channel of the city.
TEST_F(Puzzle, OpensTheTitleWhenTheSessionEnds) {
  Enter();
  play.Tell("answer",
            Json::Parse(R"({"path": "/auth/connect", "refuse": {"code": "ban_user_1"}})"));
  ASSERT_TRUE(play.Tap("btnBack"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("UITitle"); }));
  play.Tell("stop", Json::Object().Set("channel", "kingdom"));
  play.For(3);
  EXPECT_FALSE(Core::ui()->isServerReconnecting);
  play.Tell("calm");
}

// However a reply fails, the player can play or reads the reason, and can return.
TEST_F(Puzzle, CanBeLeftWhenItsServerFails) {
  harness::AllowFailure("push /puzzle/");  // invalid data
  auto decided = [&] {
    const bool home = Scenes::Active() == "Kingdom" && !play.Sees("Loading") &&
                      !SocketIOMiniGame::instance()->Waits() && !UIApp::instance->changing;
    return home || State() == GameState::Playing || play.Sees("SystemMsg/btnClose");
  };
  const struct {
    const char *path, *answer;
  } cases[] = {{"/puzzle/enter", R"({"unheard": true})"},
               {"/puzzle/enter", R"({"lie": 2})"},
               {"/puzzle/start", R"({"never": true})"},
               {"/puzzle/start", R"({"lost": true})"},
               {"/puzzle/start", R"({"unheard": true})"},
               {"/puzzle/start", R"({"broken": true})"},
               {"/puzzle/start", R"({"members": {"status": null}})"},
               {"/puzzle/end", R"({"unheard": true})"},
               {"/puzzle/end", R"({"lie": 1})"},
               {"/puzzle/end", R"({"members": {"status": null}})"}};
  for (const auto& [path, answer] : cases) {
    SCOPED_TRACE(std::string(path) + " " + answer);
    play.Tell("state", Json::Parse(R"({"puzzle": {"stageNum": 1, "life": 5}})"));
    play.Tell("answer", Json::Parse(answer).Set("path", path));
    ASSERT_TRUE(play.Tap("btnPuzzle"));
    ASSERT_TRUE(play.Until(decided));
    if (State() == GameState::Playing) {
      LevelManager::Score = SocketIOMiniGame::StageInfo()->hp;
      PlayStage("puzzle_disorder");
      ASSERT_TRUE(play.Tap("MenuComplete/btnClose"));
      ASSERT_TRUE(play.Until(decided));
    }
    if (Scenes::Active() == "gameStatic") {
      const bool told = play.Sees("SystemMsg/btnClose");
      ASSERT_TRUE(play.Tap(told ? "SystemMsg/btnClose" : "btnBack"));
    }
    ASSERT_TRUE(IsHome());
    play.Tell("calm");
  }
}

// Replies to the city's requests may come after the player has left it.
TEST_F(Puzzle, OpensDespiteARepeatedCityLogin) {
  ASSERT_TRUE(play.Tap("btnPuzzle"));
  ASSERT_TRUE(play.Until([] { return UIApp::instance->changing; }));
  GameSceneManager::EnterCityOrTutorial();
  EXPECT_TRUE(IsPlaying());
}

// On a slow server, the player may do something else meanwhile.
TEST_F(Puzzle, DoesntOpenWhenThePlayerHasMovedOn) {
  for (const char* other : {"btnInventory", "btnField"}) {
    play.Tell("answer", Json::Parse(R"({"path": "/puzzle/enter", "late": 1500})"));
    ASSERT_TRUE(play.Tap("btnPuzzle"));
    play.For(4);  // until another action is allowed
    ASSERT_TRUE(play.TapAtOnce(other));
    play.For(9);
    EXPECT_NE(Scenes::Active(), "gameStatic") << other;
    application::Back();
    play.For(1);
  }
  Enter();
}

// A pending visit to the map is dropped, since its clouds would never open.
TEST_F(Puzzle, ReturnsOnlyToTheCity) {
  Enter();
  WorldChange::VisitWorld(2, {});
  ASSERT_TRUE(play.Tap("btnBack"));
  ASSERT_TRUE(IsHome());
  play.For(3);
  EXPECT_FALSE(UIApp::instance->goInter->active());
  EXPECT_FALSE(Data()->isVisitWorld);
}

// The session ends on the way to the city.
TEST_F(Puzzle, OpensTheTitleOnce) {
  Enter();
  GUIUtils::THIS->EndPuzzleGame();
  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.Until([&] { return play.Sees("UITitle"); }));
  play.For(2);
  EXPECT_EQ(FindAllActive<App>().Count(), 1);
  EXPECT_EQ(FindAllActive<UIApp>().Count(), 1);
  EXPECT_FALSE(CloudCover::IsShown());
}

// A reply to an old request comes while the login is refused.
TEST_F(Puzzle, IgnoresStaleRepliesToTheLogin) {
  Enter();
  play.Tell("answer", Json::Parse(R"({"path": "/auth/connect", "late": 300,
                                      "refuse": {"code": "what_is_this"}})"));
  ASSERT_TRUE(play.Tap("btnBack"));
  ASSERT_TRUE(play.Until([] { return bool(UIApp::instance); }));
  GameSceneManager::EnterCityOrTutorial();
  EXPECT_TRUE(play.Until([&] { return play.Sees("UITitle"); }));
  EXPECT_EQ(Scenes::Active(), "Title");
  play.For(2);
  EXPECT_FALSE(UIApp::instance->goInter->active());
}

}  // namespace
}  // namespace ostravel

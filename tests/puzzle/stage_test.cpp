// A stage of the puzzle, from the server's reply to victory or defeat.
#include "harness/stage.h"

#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "puzzle/boost_icon.h"
#include "puzzle/gui_utils.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_menu.h"
#include "puzzle/socket_io_mini_game.h"
#include "services/common.h"
#include "state/rows.h"

namespace ostravel {
namespace {

struct PuzzleStage : Stage {
  PuzzleStage() { harness::LoadBundles({"puzzle", "ani"}); }
  Ptr<LevelManager> levels;

  void Open(int64_t hp, int turn) {
    auto stage = Make<JDStage>();
    stage->stage = 1;
    stage->hp = hp;
    stage->turn = turn;
    stage->damage_limit = 100;
    SocketIOMiniGame::instance()->stageInfo = stage;
    SocketIOMiniGame::instance()->puzzleDamage = 10;
    Scenes::Load("gameStatic");
    Frames(2);
    EventManager::TriggerEvent("s/puzzle/start", "/puzzle/start");
    levels = LevelManager::THIS;
    for (int i = 0; i < 200 && levels->gameStatus() != GameState::Playing; i++) Frames(1);
    ASSERT_EQ(levels->gameStatus(), GameState::Playing);
  }

  // Drags a piece slowly towards its neighbor.
  void RequestSwap(const Move& move) { Swipe(move.piece->node(), move.direction * 60); }
  void Swipe(const Node* from, Vec2 way) {
    const Vec2 at = Screen::ToPixels(from->WorldPosition().xy());
    pointer::QueuePress(0, at);
    for (int step = 0; step <= 12; step++) {
      Frames(1);
      pointer::QueueMove(0, at + way * (float(step) / 12));
    }
    Frames(1);
    pointer::QueueRelease(0, at + way);
  }

  GameState PlayOn() {
    auto ended = [&] {
      const GameState state = levels->gameStatus();
      return state == GameState::Win || state == GameState::GameOver;
    };
    for (double most = 300; !ended() && most > 0; most -= 0.2) {
      const bool open = levels->gameStatus() == GameState::Playing && !levels->DragBlocked();
      const List<Move> moves = FindMoves(levels->field());
      if (open && !moves.empty()) RequestSwap(moves[0]);
      Pass(0.2);
    }
    return levels->gameStatus();
  }
};

TEST_F(PuzzleStage, IsWonAndLost) {
  Open(300, 20);
  Picture("puzzle_opened");
  EXPECT_EQ(PlayOn(), GameState::Win);
  EXPECT_EQ(levels->stars, 3);
  int pressed = 0;
  const Ptr<Node> next = Find<MenuComplete>()->btnClose;
  next->Get<Button>()->OnClick.Add(Handler::Detached([&] { pressed++; }));
  Swipe(next.get(), {60, 0});  // started before the stage ended
  EXPECT_EQ(pressed, 0);
  Tap(next);
  EXPECT_EQ(pressed, 1);
  Open(1'000'000, 3);
  EXPECT_EQ(PlayOn(), GameState::GameOver);
  EXPECT_EQ(levels->moveID, 3);
}

// At the damage limit, more power doesn't help.
TEST_F(PuzzleStage, ShowsAHintAfterADefeat) {
  for (const auto& [damage, word] :
       {std::pair{10, "puzzle_fail_desc"}, std::pair{100, "puzzle_fail_line_desc"}}) {
    Open(1'000'000, 1);
    SocketIOMiniGame::instance()->puzzleDamage = damage;
    EXPECT_EQ(PlayOn(), GameState::GameOver);
    Pass(2);
    ASSERT_TRUE(Find<MenuFailed>());
    EXPECT_EQ(Find<MenuFailed>()->txtContent->text(), Common::GetI2Text(word, 1));
  }
}

TEST_F(PuzzleStage, EndsDespiteAPause) {
  for (const auto& [life, end] :
       {std::pair{1, GameState::PreWinAnimations}, std::pair{1'000'000, GameState::GameOver}}) {
    Open(life, 1);
    RequestSwap(FindMoves(levels->field())[0]);
    for (int i = 0; i < 2000 && levels->gameStatus() != end; i++) Frames(1);
    ASSERT_EQ(levels->gameStatus(), end);
    Tap(GUIUtils::THIS->btnPause);
    EXPECT_FALSE(Find<MenuPause>());
    Pass(2);
    EXPECT_TRUE(life == 1 ? bool(Find<MenuComplete>()) : bool(Find<MenuFailed>()));
  }
}

// Opened, closed and opened again quickly.
TEST_F(PuzzleStage, IsPausedByItsMenu) {
  Open(1'000'000, 3);
  const Ptr<PuzzleMenu> menu = GUIUtils::THIS->MenuPause->Get<PuzzleMenu>();
  menu->SetActive(true);
  Frames(3);
  menu->CloseMenu();
  menu->SetActive(true);
  Pass(0.5);
  EXPECT_EQ(menu->node()->Get<Group>()->alpha(), 1);
}

TEST_F(PuzzleStage, UsesBoostsOnce) {
  for (const char* boost : {"ExtraMoves", "FreeMove", "ExplodeArea", "Bomb", "Stripes"})
    settings::SetInt(boost, 3);
  Open(1'000'000, 20);
  auto icon = [&](BoostType type) {
    for (const auto& boost : levels->InGameBoosts)
      if (boost->type == type) return boost;
    return Ptr<BoostIcon>();
  };
  auto settle = [&] {
    Pass(0.6);
    for (double most = 60; levels->findMatchesStarted && most > 0; most -= 0.1) Pass(0.1);
  };
  for (int i = 0; i < 2; i++) icon(BoostType::ExtraMoves)->ActivateBoost();  // a double tap
  EXPECT_EQ(levels->levelData->limit, 25);
  EXPECT_EQ(BoostIcon::Count(BoostType::ExtraMoves), 2);

  for (auto [type, pieces] : {std::pair{BoostType::ExplodeArea, 9}, {BoostType::Bomb, 1}}) {
    for (int i = 0; i < 3; i++) {  // cancelled, and selected again
      icon(type)->ActivateBoost();
      Pass(0.4);
    }
    EXPECT_EQ(levels->ActivatedBoost(), type);
    const int64_t before = LevelManager::Score;
    Tap(levels->field()->GetSquare(3, 4)->item->node());
    settle();
    EXPECT_GE(LevelManager::Score - before, 10 * pieces);
    EXPECT_EQ(BoostIcon::Count(type), 2);
  }
  icon(BoostType::FreeMove)->ActivateBoost();
  RequestSwap(FindMoves(levels->field())[0]);
  levels->SetGameStatusIfAllowed(GameState::Pause);  // while two pieces are being swapped
  settle();
  levels->SetGameStatusIfAllowed(GameState::Playing);
  EXPECT_EQ(levels->levelData->limit, 25) << "none of them costs a move";
  EXPECT_EQ(BoostIcon::Count(BoostType::FreeMove), 2);
  EXPECT_EQ(levels->ActivatedBoost(), BoostType::None);

  // Selected while pieces fall: no boost is lost, and the last move doesn't end the stage yet.
  levels->levelData->limit = 1;
  RequestSwap(FindMoves(levels->field())[0]);
  Pass(0.1);
  for (BoostType type : {BoostType::Bomb, BoostType::ExplodeArea, BoostType::ExtraMoves}) {
    icon(type)->ActivateBoost();
    EXPECT_TRUE(icon(type)->imgCheck->active());
  }
  EXPECT_FALSE(icon(BoostType::Bomb)->imgCheck->active()) << "one tap serves one boost";
  EXPECT_EQ(BoostIcon::Count(BoostType::ExtraMoves), 2);
  settle();
  EXPECT_EQ(levels->gameStatus(), GameState::Playing);
  EXPECT_EQ(levels->levelData->limit, 5);
  EXPECT_EQ(BoostIcon::Count(BoostType::ExtraMoves), 1);
  EXPECT_EQ(levels->ActivatedBoost(), BoostType::ExplodeArea);
  icon(BoostType::ExplodeArea)->ActivateBoost();  // cancelled
  levels->NoMatches();
  icon(BoostType::ExtraMoves)->ActivateBoost();
  EXPECT_EQ(levels->levelData->limit, 5);
  Pass(4);
  EXPECT_EQ(levels->levelData->limit, 10) << "new pieces came first";

  LevelManager::BoostStriped = 2;  // selected for the next board
  for (const char* when : {"at first", "after the game was killed"}) {
    SCOPED_TRACE(when);
    Open(1'000'000, 20);
    EXPECT_EQ(levels->field()->GetAllExtaItems().Count(), 2);
    EXPECT_EQ(BoostIcon::Count(BoostType::Stripes), 2);
    EXPECT_EQ(LevelManager::BoostStriped, 0);
  }

  GUIUtils::THIS->EndPuzzleGame();  // before any damage, so the boosts are returned
  EXPECT_EQ(BoostIcon::Count(BoostType::Stripes), 3);
  EXPECT_EQ(LevelManager::BoostStriped, 2);

  Open(1'000'000, 20);
  RequestSwap(FindMoves(levels->field())[0]);
  settle();
  LevelManager::BoostStriped = 2;
  levels->NoMatches();  // the new pieces contain them
  Pass(4);
  Open(1'000'000, 20);
  EXPECT_TRUE(levels->field()->GetAllExtaItems().empty()) << "used";
  EXPECT_EQ(BoostIcon::Count(BoostType::Stripes), 1);
}

}  // namespace
}  // namespace ostravel

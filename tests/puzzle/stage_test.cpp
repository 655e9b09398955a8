// A stage as the player sees it: the scene, from the server's word to victory or defeat.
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

  // Pushes a piece towards its neighbour, as slowly as a careful finger.
  void Push(const Move& move) { Swipe(move.piece->node(), move.direction * 60); }
  void Swipe(const Node* from, Vec2 way) {
    const Vec2 at = Screen::ToPixels(from->WorldPosition().xy());
    pointer::Down(0, at);
    for (int step = 0; step <= 12; step++) {
      Frames(1);
      pointer::Move(0, at + way * (float(step) / 12));
    }
    Frames(1);
    pointer::Up(0, at + way);
  }

  GameState PlayOn() {
    auto ended = [&] {
      const GameState state = levels->gameStatus();
      return state == GameState::Win || state == GameState::GameOver;
    };
    for (double most = 300; !ended() && most > 0; most -= 0.2) {
      const bool open = levels->gameStatus() == GameState::Playing && !levels->DragBlocked();
      const List<Move> moves = FindMoves(levels->field());
      if (open && !moves.empty()) Push(moves[0]);
      Pass(0.2);
    }
    return levels->gameStatus();
  }
};

TEST_F(PuzzleStage, IsWonAndLostByFinger) {
  Open(300, 20);
  Picture("puzzle_opened");
  EXPECT_EQ(PlayOn(), GameState::Win);
  EXPECT_EQ(levels->stars, 3);
  int pressed = 0;
  const Ptr<Node> next = Find<MenuComplete>()->btnClose;
  next->Get<Button>()->OnClick.Add(Handler::Detached([&] { pressed++; }));
  Swipe(next.get(), {60, 0});  // it was still meant for the board
  EXPECT_EQ(pressed, 0);
  Tap(next);
  EXPECT_EQ(pressed, 1);
  Open(1'000'000, 3);
  EXPECT_EQ(PlayOn(), GameState::GameOver);
  EXPECT_EQ(levels->moveID, 3);
}

// Whoever hits as hard as the stage allows gains nothing by more power there.
TEST_F(PuzzleStage, IsLostWithAWordThatHelps) {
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

TEST_F(PuzzleStage, NoPauseStandsInTheWayOfItsEnd) {
  for (const auto& [life, end] :
       {std::pair{1, GameState::PreWinAnimations}, std::pair{1'000'000, GameState::GameOver}}) {
    Open(life, 1);
    Push(FindMoves(levels->field())[0]);
    for (int i = 0; i < 2000 && levels->gameStatus() != end; i++) Frames(1);
    ASSERT_EQ(levels->gameStatus(), end);
    Tap(GUIUtils::THIS->btnPause);
    EXPECT_FALSE(Find<MenuPause>());
    Pass(2);
    EXPECT_TRUE(life == 1 ? bool(Find<MenuComplete>()) : bool(Find<MenuFailed>()));
  }
}

// Opened, closed and opened by a quick finger
TEST_F(PuzzleStage, IsPausedByAMenuThatComesIntoViewWhole) {
  Open(1'000'000, 3);
  const Ptr<PuzzleMenu> menu = GUIUtils::THIS->MenuPause->Get<PuzzleMenu>();
  menu->SetActive(true);
  Frames(3);
  menu->CloseMenu();
  menu->SetActive(true);
  Pass(0.5);
  EXPECT_EQ(menu->node()->Get<Group>()->alpha(), 1);
}

TEST_F(PuzzleStage, BoostsActAndAreSpentOnce) {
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
    for (int i = 0; i < 3; i++) {  // no, and yes after all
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
  Push(FindMoves(levels->field())[0]);
  levels->SetGameStatus(GameState::Pause);  // while the pieces change places
  settle();
  levels->SetGameStatus(GameState::Playing);
  EXPECT_EQ(levels->levelData->limit, 25) << "none of them costs a move";
  EXPECT_EQ(BoostIcon::Count(BoostType::FreeMove), 2);
  EXPECT_EQ(levels->ActivatedBoost(), BoostType::None);

  // Ticked while pieces fall: none is lost, and the last move decides nothing yet.
  levels->levelData->limit = 1;
  Push(FindMoves(levels->field())[0]);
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
  icon(BoostType::ExplodeArea)->ActivateBoost();  // no
  levels->NoMatches();
  icon(BoostType::ExtraMoves)->ActivateBoost();
  EXPECT_EQ(levels->levelData->limit, 5);
  Pass(4);
  EXPECT_EQ(levels->levelData->limit, 10) << "new pieces came first";

  LevelManager::BoostStriped = 2;  // ticked for the next board
  for (const char* when : {"at first", "after the game was killed"}) {
    SCOPED_TRACE(when);
    Open(1'000'000, 20);
    EXPECT_EQ(levels->field()->GetAllExtaItems().Count(), 2);
    EXPECT_EQ(BoostIcon::Count(BoostType::Stripes), 2);
    EXPECT_EQ(LevelManager::BoostStriped, 0);
  }

  GUIUtils::THIS->EndPuzzleGame();  // before the first blow: they are there the next time
  EXPECT_EQ(BoostIcon::Count(BoostType::Stripes), 3);
  EXPECT_EQ(LevelManager::BoostStriped, 2);

  Open(1'000'000, 20);
  Push(FindMoves(levels->field())[0]);
  settle();
  LevelManager::BoostStriped = 2;
  levels->NoMatches();  // the new pieces have them
  Pass(4);
  Open(1'000'000, 20);
  EXPECT_TRUE(levels->field()->GetAllExtaItems().empty()) << "used";
  EXPECT_EQ(BoostIcon::Count(BoostType::Stripes), 1);
}

}  // namespace
}  // namespace ostravel

// A stage as the player sees it: the scene, from the server's word to victory or defeat.
#include "harness/stage.h"

#include "engine/core/scenes.h"
#include "puzzle/level_manager.h"
#include "puzzle/socket_io_mini_game.h"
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
    EXPECT_EQ(levels->gameStatus(), GameState::Playing);
  }
};

TEST_F(PuzzleStage, Opens) {
  Open(1000, 20);
  Picture("opened");
}

}  // namespace
}  // namespace ostravel

#include "puzzle/board.h"
#include "puzzle/socket_io_mini_game.h"
#include "state/rows.h"

namespace ostravel {
namespace {

// Damage of a wave by its number of pieces and its number within the move.
struct Damage : Board {
  Ref<JDStage> stage = Make<JDStage>();
  Damage() {
    Draw("r g\ng r");
    SocketIOMiniGame::instance()->stageInfo = stage;
  }

  int64_t Of(int pieces, int wave, int color, int damage) {
    SocketIOMiniGame::instance()->puzzleDamage = damage;
    LevelManager::Score = 0;
    levels->InitTurn();
    const List<Ptr<SweetItem>> none(size_t(pieces), nullptr);
    for (int i = 0; i < wave; i++) levels->CountDestoryItemColor(none);
    for (int i = 0; i < pieces; i++) levels->AddScore(color);
    return LevelManager::Score;
  }
};

TEST_F(Damage, GrowsWithWaveComboAndWeakness) {
  stage->damage_limit = 1000;
  stage->weak_1 = 3, stage->weak_2 = 2;      // light is weak to stars, water to sapphires
  stage->strong_1 = 4, stage->strong_2 = 2;  // earth resists pears, and water does, too
  const struct {
    int pieces, wave, color, damage;
    int64_t dealt;
  } cases[] = {
      {3, 1, 0, 100, 300}, {12, 1, 0, 100, 2400}, {3, 7, 0, 100, 600},
      {4, 2, 0, 7, 4 * 9}, {3, 1, 1, 100, 600},   {3, 1, 2, 100, 150},
      {3, 1, 4, 100, 150}, {3, 1, 0, 5000, 3000},  // limited by the stage
  };
  for (const auto& c : cases)
    EXPECT_EQ(Of(c.pieces, c.wave, c.color, c.damage), c.dealt)
        << c.pieces << " pieces, wave " << c.wave << ", colour " << c.color;
}

}  // namespace
}  // namespace ostravel

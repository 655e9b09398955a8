// The server's stages, played by choosing the best next move.
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/data/mapper.h"
#include "harness/puzzler.h"
#include "harness/source.h"
#include "puzzle/board.h"
#include "puzzle/socket_io_mini_game.h"
#include "state/resource_manager.h"
#include "state/rows.h"

namespace ostravel {
namespace {

struct Stages : Board {
  static Json All() {
    const std::string print = "node " + harness::Source("tests/puzzle/stages.js");
    std::string text;
    if (FILE* out = popen(print.c_str(), "r")) {
      for (int c; (c = std::fgetc(out)) != EOF;) text += char(c);
      pclose(out);
    }
    return Json::Parse(text);
  }

  bool IsWon(const Json& row, int chance) {
    random::Seed(uint64_t(chance));
    const auto stage = engine::Read<JDStage>(row["stage"]);
    ResourceManager::SetBuiltin(Files::Folder(harness::Source("out/builtin")));
    SocketIOMiniGame::instance()->stageInfo = stage;
    SocketIOMiniGame::instance()->puzzleDamage = row["damage"].Int();
    levels->SetGameStatusIfAllowed(GameState::PrepareGame);
    auto ended = [&] {
      const GameState state = levels->gameStatus();
      return state == GameState::PreWinAnimations || state == GameState::Win ||
             state == GameState::GameOver;
    };
    for (double left = 600; left > 0 && !ended(); left -= 0.02) {
      loop::Frame(0.02);
      if (levels->gameStatus() != GameState::Playing || levels->DragBlocked() ||
          levels->findMatchesStarted)
        continue;
      const Move move = harness::BestMove();
      if (!move.piece) continue;
      const Vec2 from = move.piece->square->GetPosition();
      Swap(from, from + Vec2{move.direction.x, -move.direction.y});
    }
    return levels->gameStatus() != GameState::GameOver;
  }
};

// Repeats lost stages while there are lives.
TEST_F(Stages, CanBeWonBySimpleMoves) {
  constexpr int kLives = 3;
  const Json stages = All();
  ASSERT_EQ(stages.Count(), 40);
  stages.Each([&](const std::string&, const Json& row) {
    int life = 1;
    while (life <= kLives && !IsWon(row, life)) life++;
    EXPECT_LE(life, kLives) << "stage " << row["stage"]["stage"].Int();
  });
}

}  // namespace
}  // namespace ostravel

// Whole stages played by chance: whatever happens, each ends, and no piece is lost.
#include <cstdlib>

#include "engine/core/random.h"
#include "puzzle/board.h"

namespace ostravel {
namespace {

struct Games : Board {
  int won = 0, lost = 0;

  Games() {
    LevelManager::OnWin.Add(Handler(levels.get(), [this] { won++; }));
    LevelManager::OnLose.Add(Handler(levels.get(), [this] { lost++; }));
  }

  void Begin(uint64_t seed) {
    random::Seed(seed);
    const auto level = Make<LevelData>();
    level->limit = random::Range(3, 15);
    level->star3 = 60 * random::Range(3, 15);
    level->target = Make<TargetContainer>();
    level->target->name = "Stars";
    level->fields = {Make<FieldData>()};
    level->fields[0]->maxRows = 9;
    level->fields[0]->maxCols = 8;
    Play(level);
  }

  // Something that does something, or now and then nothing.
  void Move() {
    const List<ostravel::Move> moves = FindMoves(levels->field());
    Ptr<SweetItem> piece = moves.empty() ? At(3, 3) : moves[random::Range(0, moves.Count())].piece;
    Vec2 way = moves.empty() ? Vec2{1, 0} : Vec2{};
    for (const auto& move : moves)
      if (move.piece == piece) way = move.direction;
    if (random::Range(0, 10) == 0) way = -way;
    const Vec2 from = piece->square->GetPosition(), to = from + Vec2{way.x, -way.y};
    if (levels->field()->GetSquare(to)) Swap(from, to);
  }

  // A pause may come at any moment, also in the middle of a turn.
  void Pause() {
    levels->SetGameStatus(GameState::Pause);
    Pass(random::Unit() * 3);
    levels->SetGameStatus(GameState::Playing);
  }

  void ExpectWhole() {
    for (const auto& square : levels->field()->GetSquares()) {
      ASSERT_TRUE(square->item) << "an empty cell\n" << Drawn();
      ASSERT_EQ(square->item->square, square) << Drawn();
      ASSERT_LT((square->item->place() - square->place()).Length(), 0.01f) << Drawn();
    }
  }
};

// OSTRAVEL_GAMES=1000 plays so many.
TEST_F(Games, EndAndLoseNoPiece) {
  const char* wanted = std::getenv("OSTRAVEL_GAMES");
  const int count = wanted ? std::atoi(wanted) : 20;
  for (int i = 0; i < count && !HasFailure(); i++) {
    SCOPED_TRACE("game " + std::to_string(i));
    Begin(uint64_t(i));
    for (int turn = 0; levels->gameStatus() == GameState::Playing; turn++) {
      ASSERT_LT(turn, 200);
      Move();
      if (random::Range(0, 10) == 0) Pause();
      for (double most = 5; levels->gameStatus() == GameState::RegenLevel && most > 0; most -= 0.1)
        Pass(0.1);
      if (levels->gameStatus() == GameState::Playing) ExpectWhole();
    }
    for (double most = 60; won + lost == i && most > 0; most -= 0.1) Pass(0.1);
    ASSERT_EQ(won + lost, i + 1) << "never decided";
    Pass(1);
    ASSERT_EQ(won + lost, i + 1) << "decided twice";
  }
  EXPECT_GT(won, 0);
  EXPECT_GT(lost, 0);
}

}  // namespace
}  // namespace ostravel

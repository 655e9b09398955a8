// Random games on random boards: none may hang or lose a piece.
#include "engine/core/random.h"
#include "puzzle/board.h"

namespace ostravel {
namespace {

struct Games : Board {
  static std::string RandomBoard() {
    const List<std::string> cells{"?H2", "?W", "S3", "T", "?J", "P",  "U",  "M2", "C",
                                  "_",   "&",  "@",  "*", "r-", "g|", "b#", "v^"};
    const int odd = random::Range(0, 30);  // percent of special cells
    std::string drawing;
    for (int row = 0; row < 9; row++)
      for (int col = 0; col < 8; col++) {
        const bool special = random::Range(0, 100) < odd;
        drawing += special ? cells[random::Range(0, cells.Count())] : "?";
        drawing += col < 7 ? " " : row < 8 ? "\n" : "";
      }
    return drawing;
  }

  // A goal whose pieces leave the board at the bottom.
  static Ref<TargetCounter> Ingredients() {
    const auto counter = Make<TargetCounter>();
    counter->targetLevel = Make<TargetContainer>();
    counter->targetLevel->collectAction = CollectingTypes::ReachBottom;
    counter->extraObjects = {"ingredient_01"};
    counter->count = 1000;
    return counter;
  }

  // Checks that each piece is in its cell, and no free cell stays empty.
  void Check() const {
    int pieces = 0;
    for (const auto& square : levels->field()->GetSquares()) {
      if (!square->item) continue;
      pieces++;
      ASSERT_EQ(square->item->square, square) << Drawn();
      ASSERT_LT((square->item->place() - square->place()).Length(), 0.01f)
          << square->col << " " << square->row << "\n"
          << Drawn();
      ASSERT_FALSE(square->item->destroying || square->item->falling) << Drawn();
      ASSERT_EQ(square->item->NextType, ItemsTypes::NONE) << "it would turn later, by itself";
    }
    ASSERT_EQ(levels->field()->GameField->AllHereOrBelow<SweetItem>().Count(), pieces) << Drawn();
    ASSERT_TRUE(levels->field()->GetEmptySquares().empty()) << Drawn();
    ASSERT_TRUE(GetCombines(levels->field()).empty()) << Drawn();
  }
};

// OSTRAVEL_GAMES=1000 plays more games.
TEST_F(Games, NeverHangOrLoseAPiece) {
  const char* more = std::getenv("OSTRAVEL_GAMES");
  const int games = more ? std::atoi(more) : 40;
  for (int game = 0; game < games; game++) {
    random::Seed(uint64_t(game));
    const std::string drawing = RandomBoard();
    SCOPED_TRACE("game " + std::to_string(game) + "\n" + drawing);
    Draw(drawing, true);
    LevelData::THIS->TargetCounters.Add(Ingredients());
    for (int turn = 0; turn < 20; turn++) {
      const List<Move> moves = FindMoves(levels->field());
      if (moves.empty()) break;
      const Move& move = moves[random::Range(0, moves.Count())];
      const Vec2 from = move.piece->square->GetPosition();
      Swap(from, from + Vec2{move.direction.x, -move.direction.y});
      ASSERT_NO_FATAL_FAILURE(Check()) << "turn " << turn;
      if (HasFailure()) return;
    }
  }
}

}  // namespace
}  // namespace ostravel

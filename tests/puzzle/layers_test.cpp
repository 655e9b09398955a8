#include "puzzle/board.h"

namespace ostravel {
namespace {

TEST_F(Board, ALineGoesAndTheBoardFillsUp) {
  Draw(
      "g b g b\n"
      "r g r r\n"
      "b r b g\n"
      "g b g b");
  Swap({1, 2}, {1, 1});
  EXPECT_EQ(levels->moveID, 1);
  EXPECT_EQ(levels->field()->GetItems().Count(), 16);
  EXPECT_GE(LevelManager::Score, 40);
  EXPECT_TRUE(GetCombines(levels->field()).empty()) << Drawn();
}

}  // namespace
}  // namespace ostravel

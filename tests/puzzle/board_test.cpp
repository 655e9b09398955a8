#include "puzzle/board.h"

#include "engine/core/random.h"

namespace ostravel {
namespace {

TEST_F(Board, StandsAsDrawn) {
  const std::string drawing =
      "_ r y _\n"
      "g- b| rH2 y#\n"
      "rW S3 * v^\n"
      "U M2 & g!";
  Draw(drawing);
  EXPECT_EQ(Drawn(), drawing);
}

TEST_F(Board, OpensWithoutReadyMatchesAndWithAMove) {
  for (int i = 0; i < 1000; i++) {
    random::Seed(uint64_t(i));
    auto level = Make<LevelData>();
    level->fields = {Make<FieldData>()};
    level->fields[0]->maxRows = 9;
    level->fields[0]->maxCols = 8;
    Play(level);
    ASSERT_TRUE(GetCombines(levels->field()).empty()) << i << "\n" << Drawn();
    ASSERT_EQ(levels->field()->GetItems().Count(), 72);
    ASSERT_FALSE(FindMoves(levels->field()).empty()) << i << "\n" << Drawn();
  }
}

}  // namespace
}  // namespace ostravel

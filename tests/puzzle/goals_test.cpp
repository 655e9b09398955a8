// Goals of a level, on one board and on several.
#include "puzzle/board.h"

namespace ostravel {
namespace {

struct Goals : Board {
  Ref<LevelData> level = Make<LevelData>();
  Goals() { level->limit = 10; }
  void Want(CollectingTypes action, SetCount from, const std::string& picture, int count = 0) {
    const auto counter = Make<TargetCounter>();
    counter->targetLevel = Make<TargetContainer>();
    counter->targetLevel->collectAction = action;
    counter->targetLevel->setCount = from;
    counter->extraObjects = {picture};
    counter->count = count;
    level->TargetCounters.Add(counter);
  }
  // The victory starts with an animation.
  bool Won() const {
    return levels->gameStatus() == GameState::PreWinAnimations ||
           levels->gameStatus() == GameState::Win;
  }
};

TEST_F(Goals, AreCountedOnAllBoards) {
  const char* drawing =
      "g b r b\n"
      "r r g v\n"
      "S b v g";
  level->fields = {Field(drawing), Field(drawing)};
  Want(CollectingTypes::Clear, SetCount::FromLevel, "solid");
  // there are none, so it isn't a goal
  Want(CollectingTypes::Clear, SetCount::FromLevel, "thriving");
  Play(level);
  EXPECT_EQ(LevelData::THIS->TargetCounters.Count(), 1);
  Swap({2, 0}, {2, 1});
  EXPECT_EQ(levels->gameStatus(), GameState::ChangeSubLevel);
  Pass(4);
  ASSERT_EQ(levels->gameStatus(), GameState::Playing);
  EXPECT_EQ(Drawn(), drawing);
  Swap({2, 0}, {2, 1});
  EXPECT_TRUE(Won());
}

TEST_F(Goals, CollectTheNumberOfTheLevelsDesign) {
  level->fields = {Field("r g r r b b\ng b v b y b\nb v g b g y")};
  Want(CollectingTypes::Destroy, SetCount::Manually, "item_01", 4);
  Play(level);
  Swap({0, 0}, {1, 0});
  EXPECT_EQ(LevelData::THIS->TargetCounters[0]->count, 1);
  EXPECT_EQ(levels->gameStatus(), GameState::Playing);
}

TEST_F(Goals, CollectIngredientsAtTheBottom) {
  level->fields = {Field("& b r b\nr r g v")};
  level->limit = 1;
  Want(CollectingTypes::ReachBottom, SetCount::Manually, "ingredient_01", 1);
  Play(level);
  Swap({2, 0}, {2, 1});
  EXPECT_TRUE(Won()) << Drawn();
}

TEST_F(Goals, SpreadTheCarpetByAColorBomb) {
  level->fields = {Field("*J y b v\ng b y g")};
  Want(CollectingTypes::Spread, SetCount::FromLevel, "jelly");
  Play(level);
  Swap({0, 0}, {1, 0});
  EXPECT_EQ(Cell(2, 1)->type, SquareTypes::JellyBlock) << Drawn();
  EXPECT_EQ(Cell(0, 1)->type, SquareTypes::EmptySquare) << Drawn();
}

}  // namespace
}  // namespace ostravel

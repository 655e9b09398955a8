// Boards, their first pieces, and matches.
#include "puzzle/board.h"

#include "engine/core/random.h"

namespace ostravel {
namespace {

TEST_F(Board, EqualsItsDrawing) {
  const std::string drawing =
      "_ r y _\n"
      "g- b| rH2 y#\n"
      "rW S3 * v^\n"
      "U M2 & g!";
  Draw(drawing);
  EXPECT_EQ(Drawn(), drawing);
  Picture("puzzle_board");
}

TEST_F(Board, StartsWithoutMatchesAndWithAMove) {
  auto level = Make<LevelData>();
  level->fields = {Make<FieldData>()};
  level->fields[0]->maxRows = 9;
  level->fields[0]->maxCols = 8;
  for (int seed = 0; seed < 1000; seed++) {
    random::Seed(uint64_t(seed));
    Play(level);
    ASSERT_EQ(levels->field()->GetItems().Count(), 72);
    ASSERT_TRUE(GetCombines(levels->field()).empty()) << seed << "\n" << Drawn();
    ASSERT_FALSE(FindMoves(levels->field()).empty()) << seed << "\n" << Drawn();
  }
}

// On such a board everything matches, whatever its color.
TEST_F(Board, StartsWithASingleColor) {
  auto level = Make<LevelData>();
  level->fields = {Field("? ? ?\n? ? ?")};
  level->colorLimit = 1;
  Play(level);
  EXPECT_EQ(Drawn(), "r r r\nr r r");
}

// Two random pieces are flying bonuses from the start. Those in the level's design stay as they
// are.
TEST_F(Board, StartsWithFlyingPieces) {
  auto level = Make<LevelData>();
  level->fields = {Field("r g b\ng b ?\nb ? ?")};
  level->enableMarmalade = true;
  Play(level);
  const std::string drawn = Drawn();
  EXPECT_EQ(std::count(drawn.begin(), drawn.end(), '^'), 2) << drawn;
  EXPECT_EQ(drawn.substr(0, 9), "r g b\ng b") << drawn;
}

// Pieces in these cells get one color, and all others differ.
TEST_F(Board, CreatesABonusForEachShape) {
  const struct {
    const char* name;
    std::vector<Vec2> places;
    // the bonus of each match, and its number of pieces
    std::vector<std::pair<ItemsTypes, int>> combines;
  } cases[] = {
      {"two", {{0, 0}, {1, 0}}, {}},
      {"three around a corner", {{0, 0}, {1, 0}, {1, 1}}, {}},
      {"a line", {{0, 0}, {1, 0}, {2, 0}}, {{ItemsTypes::NONE, 3}}},
      {"a line of four, down",
       {{2, 0}, {2, 1}, {2, 2}, {2, 3}},
       {{ItemsTypes::VERTICAL_STRIPED, 4}}},
      {"a line of five", {{0, 4}, {1, 4}, {2, 4}, {3, 4}, {4, 4}}, {{ItemsTypes::MULTICOLOR, 5}}},
      {"an L", {{0, 0}, {0, 1}, {0, 2}, {1, 2}, {2, 2}}, {{ItemsTypes::PACKAGE, 5}}},
      {"a T, lying", {{0, 0}, {0, 1}, {0, 2}, {1, 1}, {2, 1}}, {{ItemsTypes::PACKAGE, 5}}},
      {"a square", {{3, 3}, {4, 3}, {3, 4}, {4, 4}}, {{ItemsTypes::MARMALADE, 4}}},
      {"two lines that touch",
       {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {3, 1}, {4, 1}},
       {{ItemsTypes::NONE, 3}, {ItemsTypes::NONE, 3}}},
      {"a staircase", {{0, 0}, {0, 1}, {1, 1}, {1, 2}, {2, 2}, {2, 3}}, {}},
  };
  Draw("? ? ? ? ?\n? ? ? ? ?\n? ? ? ? ?\n? ? ? ? ?\n? ? ? ? ?");
  for (const auto& c : cases) {
    for (const auto& square : levels->field()->GetSquares())
      square->item->SetColor(1 + (square->col + 2 * square->row) % 4);
    for (Vec2 place : c.places) levels->field()->GetSquare(place)->item->SetColor(0);
    std::vector<std::pair<ItemsTypes, int>> found;
    for (const auto& combine : GetCombines(levels->field()))
      found.emplace_back(combine->nextType, combine->items.Count());
    EXPECT_EQ(found, c.combines) << c.name << "\n" << Drawn();
  }
}

// --- hints

// Whether any swap makes a line or a square, by brute force.
bool HasMove(std::vector<std::string> colors) {
  const int rows = int(colors.size()), cols = int(colors[0].size());
  auto same = [&](int x, int y, std::initializer_list<Vec2> others) {
    for (Vec2 o : others) {
      const int ox = x + int(o.x), oy = y + int(o.y);
      if (ox >= cols || oy >= rows ||
          colors[size_t(oy)][size_t(ox)] != colors[size_t(y)][size_t(x)])
        return false;
    }
    return true;
  };
  auto matches = [&] {
    for (int y = 0; y < rows; y++)
      for (int x = 0; x < cols; x++)
        if (same(x, y, {{1, 0}, {2, 0}}) || same(x, y, {{0, 1}, {0, 2}}) ||
            same(x, y, {{1, 0}, {0, 1}, {1, 1}}))
          return true;
    return false;
  };
  for (size_t y = 0; y < colors.size(); y++)
    for (size_t x = 0; x < colors[0].size(); x++)
      for (size_t down : {0, 1}) {
        if (y + down >= colors.size() || x + 1 - down >= colors[0].size()) continue;
        char &a = colors[y][x], &b = colors[y + down][x + 1 - down];
        std::swap(a, b);
        const bool found = matches();
        std::swap(a, b);
        if (found) return true;
      }
  return false;
}

TEST_F(Board, FindsAMoveIfThereIsOne) {
  Draw("? ? ? ?\n? ? ? ?\n? ? ? ?\n? ? ? ?", true);
  int with = 0, without = 0;
  for (int i = 0; i < 1000; i++) {
    levels->field()->RegenItems(false);
    levels->field()->ChangeFoundCombines();
    std::vector<std::string> colors(4, "....");
    for (const auto& square : levels->field()->GetSquares())
      colors[size_t(square->row)][size_t(square->col)] = char('0' + square->item->color());
    const bool expected = HasMove(colors);
    (expected ? with : without)++;
    ASSERT_EQ(!FindMoves(levels->field()).empty(), expected) << Drawn();
  }
  EXPECT_GT(with, 50);
  EXPECT_GT(without, 50);
}

TEST_F(Board, IsShuffledWithoutAMove) {
  Draw("r g b\ng b r\nb r g", true);
  Pass(10);
  EXPECT_EQ(levels->gameStatus(), GameState::Playing);
  EXPECT_FALSE(FindMoves(levels->field()).empty()) << Drawn();
  EXPECT_TRUE(GetCombines(levels->field()).empty()) << Drawn();
}

TEST_F(Board, KnowsWhichSwapsHaveAnEffect) {
  const struct {
    const char* name;
    const char* drawing;
    int moves;
  } cases[] = {
      {"a line", "r g r r", 1},
      {"its piece is chained", "rW g r r", 0},
      {"so is the one in its way", "r gW r r", 0},
      {"a chained piece counts in the line", "r g rW r", 1},
      {"a crate lies between", "r S r r", 0},
      {"a colour bomb takes any colour", "r * g", 2},
      {"but no ingredient and no shell", "& * @", 0},
      {"nor a time bomb", "r! * @", 0},
      {"two bonus pieces", "r- g# b", 1},
      {"a bonus piece alone does nothing", "r- g b", 0},
      {"two time bombs do nothing", "r! g! b", 0},
      {"none", "r g b\ng b r\nb r g", 0},
  };
  for (const auto& c : cases) {
    Draw(c.drawing);
    EXPECT_EQ(FindMoves(levels->field()).Count(), c.moves) << c.name;
  }
}

}  // namespace
}  // namespace ostravel

// Layers on the cells, and how pieces fall.
#include "puzzle/board.h"

namespace ostravel {
namespace {

TEST_F(Board, PiecesFallAfterAMatch) {
  Draw(
      "g b v b\n"
      "v g y g\n"
      "r y r b\n"
      "b r b g");
  Swap({1, 3}, {1, 2});
  EXPECT_EQ(Drawn(),
            "? ? ? b\n"
            "g b v g\n"
            "v g y b\n"
            "b y b g");
}

TEST_F(Board, AMatchDamagesLayersAroundIt) {
  const struct {
    const char* name;
    std::string before;
    bool inLine;  // in the match, or below it
    std::string layers;
    bool stays;  // whether its piece stays
  } cases[] = {
      {"a crate loses a layer", "S3", false, "S2", false},
      {"the last one opens the cell", "S", false, "", false},
      {"so does cream", "M2", false, "M", false},
      {"brambles are cut", "T", false, "", false},
      {"treacle is scraped off", "C", false, "", false},
      {"an old wall stays", "U", false, "U", false},
      {"a shell falls out of its stone", "P", false, "@", false},
      {"and goes with a match beside it", "@", false, "", false},
      {"honey goes with the piece on it", "rH2", true, "H", false},
      {"but not with a neighbour", "gH2", false, "H2", true},
      {"chains break, and their piece stays", "rW", true, "", true},
      {"no neighbour breaks them", "gW", false, "W", true},
      {"the carpet stays", "rJ", true, "J", false},
  };
  for (const auto& c : cases) {
    Draw("g b r b\n" + (c.inLine ? c.before : "r") + " r g v\n" + (c.inLine ? "y" : c.before) +
         " v b g");
    const Ptr<Square> cell = Cell(0, c.inLine ? 1 : 2);
    const Ptr<SweetItem> piece = cell->item;
    Swap({2, 0}, {2, 1});
    std::string layers;
    for (char sign : Drawn(*cell))
      if (std::isupper(sign) || std::isdigit(sign) || sign == '@') layers += sign;
    EXPECT_EQ(layers, c.layers) << c.name << "\n" << Drawn();
    EXPECT_EQ(bool(piece), c.stays) << c.name << "\n" << Drawn();
    EXPECT_EQ(bool(cell->item), cell->CanGoInto()) << c.name << "\n" << Drawn();
  }
}

TEST_F(Board, ANestOpensAllItsCells) {
  Draw(
      "g b r b v\n"
      "r r g v g\n"
      "B2 . y g b\n"
      ". . v b y");
  EXPECT_EQ(Drawn(*Cell(1, 3)), "B2");
  Swap({2, 0}, {2, 1});  // two cells of the nest are hit at once, which counts once
  EXPECT_EQ(Drawn(*Cell(1, 3)), "B");
  Cell(1, 3)->DestroyBlock();
  Settle();
  for (Vec2 place : {Vec2{0, 2}, {1, 2}, {0, 3}, {1, 3}})
    EXPECT_TRUE(levels->field()->GetSquare(place)->item) << Drawn();
}

// Brambles spread after a move that destroyed none of them, treacle after every move.
TEST_F(Board, BramblesAndTreacleSpread) {
  auto count = [&](SquareTypes type) {
    const auto& squares = levels->field()->GetSquares();
    return std::count_if(squares.begin(), squares.end(),
                         [&](const auto& square) { return square->type == type; });
  };
  Draw(
      "r g r r T b\n"
      "g b v g b v\n"
      "b v g b v C");
  Swap({0, 0}, {1, 0});
  EXPECT_EQ(count(SquareTypes::ThrivingBlock), 0) << Drawn();  // one was destroyed
  EXPECT_EQ(count(SquareTypes::ChocoSpread), 2) << Drawn();
  Draw(
      "r g r r b b\n"
      "g b v g b v\n"
      "b v g b v T");
  Swap({0, 0}, {1, 0});
  EXPECT_EQ(count(SquareTypes::ThrivingBlock), 2) << Drawn();
}

// --- how pieces fall

// Plays a board with changed cells, and destroys the given pieces one after the other.
struct Ways : Board {
  Ref<LevelData> level = Make<LevelData>();
  SquareBlocks& Draw(const std::string& drawing, int cell) {
    if (level->fields.empty()) level->fields = {Field(drawing)};
    return *level->fields[0]->levelSquares[cell];
  }
  void Take(int col, int row) {
    At(col, row)->DestroyItem();
    Settle();
  }
};

TEST_F(Ways, APortalMovesPieces) {
  const char* drawing =
      "r _\n"
      "g _\n"
      "_ b\n"
      "_ v";
  Draw(drawing, 2).teleportCoordinatesLinked = {1, 2};
  Draw(drawing, 5).enterSquare = false;
  Play(level);
  Take(1, 3);
  EXPECT_EQ(Drawn(), "? _\nr _\n_ g\n_ b");
}

TEST_F(Ways, PiecesFallInTheDirectionOfTheirCells) {
  const char* drawing = "r g b v";
  for (int i = 0; i < 4; i++) {
    Draw(drawing, i).direction = {1, 0};
    Draw(drawing, i).enterSquare = i == 0;
  }
  Play(level);
  Take(3, 0);
  EXPECT_EQ(Drawn(), "? r g b");
}

TEST_F(Ways, ARingOfCellsDoesntHang) {
  const char* drawing = "r g\nb v";
  const Vec2 ways[] = {{1, 0}, {0, -1}, {0, 1}, {-1, 0}};
  for (int i = 0; i < 4; i++) Draw(drawing, i).direction = ways[i];
  for (int i = 0; i < 4; i++) Draw(drawing, i).enterSquare = false;
  Play(level);
  EXPECT_EQ(Drawn(), drawing);
}

TEST_F(Ways, WallsSeparatePieces) {
  const char* drawing =
      "b r r\n"
      "r g b\n"
      "g v y";
  Draw(drawing, 0).separatorIndexes = {1, 0, 0, 0};  // below
  Play(level);
  EXPECT_TRUE(FindMoves(levels->field()).empty());
  Take(0, 2);
  EXPECT_EQ(Drawn(*Cell(0, 0)), "b") << Drawn();
}

// When nothing falls from above, pieces slide in from the side.
TEST_F(Ways, ACellUnderACrateIsFilledFromTheSide) {
  Board::Draw(
      "r g\n"
      "S b\n"
      "v y\n"
      "b v");
  Take(0, 3);
  EXPECT_EQ(Drawn(),
            "r ?\n"
            "S g\n"
            "b y\n"
            "v v");
}

}  // namespace
}  // namespace ostravel

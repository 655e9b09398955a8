// A board of the puzzle, set up from a drawing and played without a window.
//
//   Draw("r g b y\n"
//        "g r r* -\n"
//        "b . S2 gW");
//
// A cell is a piece, its kind and what lies on the cell. Cells stand apart by spaces.
//
//   pieces  r apple, y star, g pear, v grapes, b sapphire, o amber; ? any colour
//   kinds   - striped across, | striped down, # package, ^ flying, ! time bomb; alone: * colour
//           bomb, & and % ingredients, @ shell
//   layers  H honey, W chains, S crate, T brambles, J carpet, P shell in a stone, U old wall, B
//   nest
//           (its upper left cell), M cream, C treacle; a number follows where there are several
//   _       no cell; pieces enter from the first cell of each column
//
// Pieces that come in have colours of their own, so nothing matches by chance; they are drawn as ?.
#pragma once

#include "harness/basic.h"
#include "harness/screen.h"
#include "puzzle/level_manager.h"

namespace ostravel {

struct Board : testing::Test {
  Board();
  ~Board() override;

  // Creates a board and starts the game. Matches in the drawing are removed first. With `chance`,
  // pieces are random, in five colors.
  void Draw(const std::string& drawing, bool chance = false);
  // The two steps of Draw, to set what the drawing can't express. Several fields make several
  // boards.
  static Ref<FieldData> Field(const std::string& drawing);
  void Play(const Ref<LevelData>& level, bool chance = false);

  std::string Drawn() const;  // the board as it is now
  static std::string Drawn(const Square& cell);
  Ptr<SweetItem> At(int col, int row) const { return Cell(col, row)->item; }
  Ptr<Square> Cell(int col, int row) const { return levels->field()->GetSquare(col, row); }
  // Swaps a piece with its neighbor by a drag, and waits until nothing moves.
  void Swap(Vec2 from, Vec2 to);
  void Settle(double most = 60);
  void Pass(double seconds);

  // saved in the folder OSTRAVEL_PICTURES
  void Picture(const std::string& name) { harness::Picture(name); }

  Ptr<LevelManager> levels;
};

}  // namespace ostravel

// A cell of the puzzle's board: its layers, its neighbours, and the way in which pieces fall
// through it.
#pragma once

#include "engine/core/node.h"
#include "puzzle/level_data.h"

namespace ostravel {

class ColorGenerator;
class FieldBoard;

class Square : public Component {
 public:
  int row = 0, col = 0;                  // row 0 is the top one
  SquareTypes type = SquareTypes::NONE;  // of the top layer
  Ptr<SweetItem> item;                   // set it by SetItem
  List<Ptr<Square>> subSquares;          // layers upon the cell, bottom first
  bool canMoveIn = true, canMoveOut = true;
  bool cannotBeDestroy = false, undestroyable = false;
  int score = 0;
  Vec2 sizeInSquares{1, 1};
  bool aboveItem = false;
  Vec2 direction{0, -1};
  bool isEnterPoint = false, linkedEnterSquare = false;
  Ptr<Square> enterSquare, nextSquare;
  int orderInSequence = 0;  // 0 is the bottom
  List<Ptr<Square>> sequence, sequenceBeforeThisSquare;
  Vec2 teleportDestinationCoord{-1, -1};
  Ptr<Square> teleportDestination, teleportOrigin;
  bool isSpawnerPoint = false, SpawnOneByOne = false;
  int SpawnPersentage = 0, SpawnPersentage_2 = 0, CurrentIngredientType = 0;
  Ptr<Square> mainSquare, mainSquareInGrid;
  List<Ptr<Square>> squaresGroup;  // the fall chain, or the cells of a big block
  bool isSquareToClear = false, destroyedTarget = false;
  int destroyIteration = 0;
  List<Vec2> directionRestriction;  // walls
  Ptr<FieldBoard> field;
  Ref<ColorGenerator> colorGenerator;

  Vec2 GetPosition() const { return {float(col), float(row)}; }
  Vec2 place() const;  // where a piece rests, in the board's own units
  Ptr<Square> GetSubSquare();
  bool CanGoOut();
  bool CanGoInto();
  bool IsObstacle();
  bool IsFree() { return !IsNone() && !IsObstacle(); }
  bool IsNone() const { return type == SquareTypes::NONE; }
  bool IsAvailable();
  bool IsBottom() const { return orderInSequence == 0; }

  Ptr<Square> GetNeighborTop(bool considerRestrictions = true, bool safe = false);
  Ptr<Square> GetNeighborBottom(bool considerRestrictions = true, bool safe = false);
  Ptr<Square> GetNeighborLeft(bool considerRestrictions = true, bool safe = false);
  Ptr<Square> GetNeighborRight(bool considerRestrictions = true, bool safe = false);
  List<Ptr<Square>> GetAllNeghborsCross();
  Vec2 GetReverseDirection() const { return -direction; }

  Ptr<SweetItem> GetItemAbove();
  bool IsItemAbove();
  Ptr<Square> GetNextSquare() const { return nextSquare; }
  Ptr<Square> GetNextSquareRecursively(const Ptr<Square>& origin);
  // How many pieces of the colour stand in a line beside this cell.
  int GetMatchColorAround(int color);

  void SetItem(const Ptr<SweetItem>& piece);
  // None where the cell can't be entered. Colour -1 draws one.
  Ptr<SweetItem> GenItem(bool falling, ItemsTypes itemType = ItemsTypes::NONE, int color = -1,
                         const Ref<ItemForEditor>& squareBlockItem = nullptr, bool noAnim = false);
  List<Ptr<SweetItem>> FindMatchesAround(int matches = 3);
  void CheckFallOut();
  void SetType(SquareTypes layer, int layers = 1);
  void DestroyBlock(bool destroyTarget = false);
  void CheckBigBlockCleared();
};

}  // namespace ostravel

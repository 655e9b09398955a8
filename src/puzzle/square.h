// A cell of the puzzle's board: its layers, its neighbours, and the way in which pieces fall
// through it.
#pragma once

#include "engine/core/node.h"
#include "puzzle/level_data.h"

namespace ostravel {

class FieldBoard;

// What a layer of a cell lets through, and whether it can be destroyed.
struct LayerKind {
  const char* picture;  // "solid"; a number follows where a layer has several pictures
  int pictures;         // how many pictures there are: one for each number of layers
  bool canMoveIn, canMoveOut;
  bool undestroyable;
  bool aboveItem;  // the layer is drawn over the piece
  int score;       // the damage dealt when the layer is destroyed
};
const LayerKind& KindOf(SquareTypes layer);

class Square : public Component {
 public:
  int row = 0, col = 0;                  // row 0 is the top one
  SquareTypes type = SquareTypes::NONE;  // of the top layer
  Ptr<SweetItem> item;                   // the piece on the cell; change it by SetItem
  List<SquareTypes> layers;              // upon the cell, bottom first
  Vec2 direction{0, -1};
  bool isEnterPoint = false;
  bool linkedEnterSquare = false;  // pieces reach this cell from an entry point
  Ptr<Square> enterSquare, nextSquare;
  int orderInSequence = 0;                     // 0 is the bottom
  List<Ptr<Square>> sequenceBeforeThisSquare;  // the cells that feed this one, nearest first
  int squaresGroup = 0;                        // the same for all cells of a fall chain
  Ptr<Square> teleportDestination, teleportOrigin;
  List<Ptr<Square>> bigBlock;       // all cells under the big block that lies on this cell
  List<Vec2> directionRestriction;  // walls
  Ref<SquareBlocks> authored;
  Ptr<FieldBoard> field;

  Vec2 GetPosition() const { return {float(col), float(row)}; }
  Vec2 place() const;  // where a piece rests, in the board's own units

  // --- what the top layer allows
  const LayerKind& kind() const { return KindOf(type); }
  bool CanGoOut() const { return kind().canMoveOut; }
  bool CanGoInto() const { return kind().canMoveIn; }
  bool IsObstacle() const { return !CanGoInto() || !CanGoOut(); }
  bool IsFree() const { return !IsNone() && !IsObstacle(); }
  bool IsNone() const { return type == SquareTypes::NONE; }
  bool IsAvailable() const { return !IsNone() && !kind().undestroyable; }
  bool IsBottom() const { return orderInSequence == 0; }

  // --- neighbours; none behind a wall, unless walls don't count
  Ptr<Square> GetNeighbor(Vec2 direction, bool considerRestrictions = true) const;
  Ptr<Square> GetNeighborTop(bool walls = true) const { return GetNeighbor({0, 1}, walls); }
  Ptr<Square> GetNeighborBottom(bool walls = true) const { return GetNeighbor({0, -1}, walls); }
  Ptr<Square> GetNeighborLeft(bool walls = true) const { return GetNeighbor({-1, 0}, walls); }
  Ptr<Square> GetNeighborRight(bool walls = true) const { return GetNeighbor({1, 0}, walls); }
  List<Ptr<Square>> GetAllNeghborsCross() const;  // only real cells
  Vec2 GetReverseDirection() const { return -direction; }

  // --- the way down
  // The piece that falls into this cell next, if nothing stops it.
  Ptr<SweetItem> GetItemAbove() const;
  bool IsItemAbove() const { return bool(GetItemAbove()); }
  bool IsBlockAbove() const;                     // something on the way lets nothing through
  Ptr<Square> GetNextSquareRecursively() const;  // the farthest free cell below, or none
  void CheckFallOut();

  // --- pieces
  void SetItem(const Ptr<SweetItem>& piece);
  // Makes a piece on this cell; none where no piece can enter. Colour -1: any colour.
  Ptr<SweetItem> GenItem(bool falling, ItemsTypes itemType = ItemsTypes::NONE, int color = -1);
  // The length of the longest line that a piece of this colour would make here.
  int GetMatchColorAround(int color) const;
  // All pieces that hang together with this cell's piece and have its colour; none when there are
  // fewer than `matches`.
  List<Ptr<SweetItem>> FindMatchesAround(int matches = 3) const;

  // --- layers
  void SetType(SquareTypes layer, int count = 1);  // puts the layers on top
  void DestroyBlock();

 private:
  double destroyedAt = -1;   // one blow takes one layer, however many pieces strike at once
  List<Ptr<Node>> pictures;  // of the layers
  void RemoveLayer();
  void ShowLayers();
};

}  // namespace ostravel

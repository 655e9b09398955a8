// A cell of the board: its layers, its neighbours, and the path of falling pieces.
#pragma once

#include "engine/core/node.h"
#include "puzzle/level_data.h"

namespace ostravel {

class FieldBoard;

// Properties of a layer: what it lets through, and whether it can be destroyed.
struct LayerKind {
  const char* picture;  // "solid"; with several pictures, a number follows
  int pictures;         // number of pictures, one for each number of layers
  bool canMoveIn, canMoveOut;
  bool undestroyable;
  bool aboveItem;  // drawn above the piece
  int score;       // damage when it is destroyed
};
const LayerKind& KindOf(SquareTypes layer);

class Square : public Component {
 public:
  int row = 0, col = 0;                  // row 0 is at the top
  SquareTypes type = SquareTypes::NONE;  // type of the top layer
  Ptr<SweetItem> item;                   // change it with SetItem
  List<SquareTypes> layers;              // bottom first
  Vec2 direction{0, -1};
  bool isEnterPoint = false;
  bool linkedEnterSquare = false;  // pieces from an entry cell reach this one
  Ptr<Square> enterSquare, nextSquare;
  int orderInSequence = 0;                     // 0 at the bottom
  List<Ptr<Square>> sequenceBeforeThisSquare;  // the cells above in the fall chain, nearest first
  int squaresGroup = 0;                        // the same for all cells of a fall chain
  Ptr<Square> teleportDestination, teleportOrigin;
  List<Ptr<Square>> bigBlock;       // all cells under a block that covers several
  List<Vec2> directionRestriction;  // walls
  Ref<SquareBlocks> authored;
  Ptr<FieldBoard> field;

  Vec2 GetPosition() const { return {float(col), float(row)}; }
  Vec2 place() const;  // position of a piece at rest, in the board's units

  // --- properties of the top layer
  const LayerKind& kind() const { return KindOf(type); }
  bool CanGoOut() const { return kind().canMoveOut; }
  bool CanGoInto() const { return kind().canMoveIn; }
  bool IsObstacle() const { return !CanGoInto() || !CanGoOut(); }
  bool IsFree() const { return !IsNone() && !IsObstacle(); }
  bool IsNone() const { return type == SquareTypes::NONE; }
  bool IsAvailable() const { return !IsNone() && !kind().undestroyable; }
  bool IsBottom() const { return orderInSequence == 0; }

  // --- neighbours; null behind a wall, unless walls are ignored
  Ptr<Square> GetNeighbor(Vec2 direction, bool considerRestrictions = true) const;
  Ptr<Square> GetNeighborTop(bool walls = true) const { return GetNeighbor({0, 1}, walls); }
  Ptr<Square> GetNeighborBottom(bool walls = true) const { return GetNeighbor({0, -1}, walls); }
  Ptr<Square> GetNeighborLeft(bool walls = true) const { return GetNeighbor({-1, 0}, walls); }
  Ptr<Square> GetNeighborRight(bool walls = true) const { return GetNeighbor({1, 0}, walls); }
  List<Ptr<Square>> GetAllNeghborsCross() const;  // without those outside the board
  Vec2 GetReverseDirection() const { return -direction; }

  // --- falling
  // The next piece for this cell, if nothing stops it.
  Ptr<SweetItem> GetItemAbove() const;
  bool IsItemAbove() const { return bool(GetItemAbove()); }
  bool IsFallPathBlocked() const;                // something above lets no piece through
  Ptr<Square> GetNextSquareRecursively() const;  // the farthest free cell below, or null
  void CheckFallOut();

  // --- pieces
  void SetItem(const Ptr<SweetItem>& piece);
  // Creates a piece on this cell; null if pieces can't be there. Colour -1 is random.
  Ptr<SweetItem> GenItem(bool falling, ItemsTypes itemType = ItemsTypes::NONE, int color = -1);
  // Length of the longest line that a piece of this colour would complete here.
  int GetMatchColorAround(int color) const;
  // The connected pieces of this cell's colour; empty if there are fewer than `matches`.
  List<Ptr<SweetItem>> FindMatchesAround(int matches = 3) const;

  // --- layers
  void SetType(SquareTypes layer, int count = 1);  // adds layers on top
  void DestroyBlock();

 private:
  double destroyedAt = -1;   // a blow removes one layer, even if several pieces hit at once
  List<Ptr<Node>> pictures;  // of the layers
  void PopLayer();
  void UpdateTypeAndPictures();
};

}  // namespace ostravel

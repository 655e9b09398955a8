// A level from its file: boards, cells, limits and the goal. Stages use a copy with their own
// number of moves, and with the monster's health as the required score.
#pragma once

#include "puzzle/kinds.h"
#include "state/forward.h"

namespace ostravel {

class SweetItem;
class Square;
class LevelData;

// A piece that the level file puts on a cell.
struct ItemForEditor : Record {
  int32_t Color = 0;
  ItemsTypes ItemType = ItemsTypes::NONE;
  std::string Texture;  // if it isn't empty, there is a piece, maybe a plain one
  bool placed() const { return !Texture.empty() || ItemType != ItemsTypes::NONE; }
};

struct SquareLayer : Record {
  SquareTypes type = SquareTypes::NONE;
  int32_t layer = 1;  // number of layers of this type
};

// The pieces that come from an entry cell, besides plain ones.
struct SpawnerSettings : Record {
  int32_t ingredient = 0;  // ingredient_01 0, ingredient_02 1
  int32_t share = 0;       // percent
  bool oneByOne = false;   // only one ingredient at a time
};

struct SquareBlocks : Record {
  SquareTypes block = SquareTypes::EmptySquare;  // NONE: no cell
  List<Ref<SquareLayer>> blocks;                 // layers, bottom first
  List<Ref<SpawnerSettings>> spawners;
  Vec2 direction{0, -1};     // direction in which pieces leave the cell
  bool enterSquare = false;  // pieces enter the board here
  // Column and row of the other end of a teleport.
  Vec2 teleportCoordinatesLinked{-1, -1};
  Ref<ItemForEditor> item;
  List<uint8_t> separatorIndexes;  // walls: below, above, left, right
};

struct FieldData : Record {
  int32_t maxRows = 0, maxCols = 0;
  bool noRegenLevel = false;
  // by rows; empty if all cells are open and pieces enter from above
  List<Ref<SquareBlocks>> levelSquares;
  int32_t bombTimer = 0;
  bool switchSublevelNoMatch = false;
};

// A kind of goal.
struct TargetContainer : Record {
  std::string name;  // "Stars"
  CollectingTypes collectAction = CollectingTypes::Destroy;
  SetCount setCount = SetCount::Manually;
  bool CanSwithSublevel = false;
};

// Something that a goal counts.
class TargetCounter : public Record {
 public:
  int32_t count = 0;               // remaining number
  List<std::string> extraObjects;  // pictures of the counted things: "item_01", "solid", "jelly"
  Ref<TargetContainer> targetLevel;
  bool NotFinishUntilMoveOut = false;

  CollectingTypes action() const { return targetLevel->collectAction; }
  // The remaining number, on the current board or on all boards.
  int GetCount(bool subLevel = false) const;
  void Count(const std::string& picture);  // something with this picture was destroyed
  void CheckBottom();  // removes ingredients that have arrived in the bottom row
  bool IsTargetReachedSublevel() const;
  bool IsTotalTargetReached() const;
};

class LevelData : public Record {
 public:
  static Ref<LevelData> THIS;  // the current one

  std::string Name;
  int32_t levelNum = 1;
  List<Ref<FieldData>> fields;
  int32_t currentSublevelIndex = 0;
  // "Stars": the score is the damage, and the goal the monster's health
  Ref<TargetContainer> target;
  List<Ref<TargetCounter>> TargetCounters;
  LIMIT limitType = LIMIT::MOVES;
  int32_t limit = 20;  // remaining moves or seconds
  int32_t colorLimit = 5;
  int64_t star1 = 0, star2 = 0, star3 = 0;  // a monster's health may exceed 32 bits
  bool enableMarmalade = false;

  Ref<FieldData> GetField() const { return fields[currentSublevelIndex]; }
  List<Ref<TargetCounter>> GetTargetsByAction(CollectingTypes action) const;
  void CheckItems(const List<Ptr<SweetItem>>& items);   // these pieces were destroyed
  void CheckSquares(const List<Ptr<Square>>& squares);  // a layer has spread over these cells
  // Called when an ingredient may have reached the bottom row.
  void CheckBottom() const;
  bool IsTotalTargetReached() const;
  bool IsTargetReachedSublevel() const;
  bool WaitForMoveOut() const;
};

namespace LoadingManager {
// A copy of the level with the moves and monster of the current stage; null if there is no file.
Ref<LevelData> LoadForPlay(int level);
}  // namespace LoadingManager

}  // namespace ostravel

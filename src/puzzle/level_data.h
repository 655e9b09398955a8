// A level as its file describes it: boards, cells, limits and the goal. Stages play a copy, with
// their own moves and the monster's life as the score to reach.
#pragma once

#include "puzzle/kinds.h"
#include "state/forward.h"

namespace ostravel {

class SweetItem;
class Square;
class LevelData;

// A piece that the level's author has put into a cell.
struct ItemForEditor : Record {
  int32_t Color = 0;
  ItemsTypes ItemType = ItemsTypes::NONE;
  std::string Texture;  // not empty: the cell has a piece, though it may be a plain one
  bool placed() const { return !Texture.empty() || ItemType != ItemsTypes::NONE; }
};

struct SquareLayer : Record {
  SquareTypes type = SquareTypes::NONE;
  int32_t layer = 1;  // how many layers of this type lie on the cell
};

// What an entry cell sends into the board besides plain pieces.
struct SpawnerSettings : Record {
  int32_t ingredient = 0;  // ingredient_01 0, ingredient_02 1
  int32_t share = 0;       // percent
  bool oneByOne = false;   // the next ingredient comes when the last has left the board
};

struct SquareBlocks : Record {
  SquareTypes block = SquareTypes::EmptySquare;  // NONE: no cell
  List<Ref<SquareLayer>> blocks;                 // on the cell, bottom first
  List<Ref<SpawnerSettings>> spawners;
  Vec2 direction{0, -1};     // pieces fall this way out of the cell
  bool enterSquare = false;  // pieces come into the board here
  // A teleport: column and row of the cell in which pieces come out again.
  Vec2 teleportCoordinatesLinked{-1, -1};
  Ref<ItemForEditor> item;
  List<uint8_t> separatorIndexes;  // walls below, above, on the left, on the right
};

struct FieldData : Record {
  int32_t maxRows = 0, maxCols = 0;
  bool noRegenLevel = false;
  List<Ref<SquareBlocks>> levelSquares;  // row after row; none: all are open, entered from above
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

// One thing that a goal counts.
class TargetCounter : public Record {
 public:
  int32_t count = 0;               // still wanted
  List<std::string> extraObjects;  // pictures of what is counted: "item_01", "solid", "jelly"
  Ref<TargetContainer> targetLevel;
  bool NotFinishUntilMoveOut = false;

  CollectingTypes action() const { return targetLevel->collectAction; }
  // How many are still wanted, on the board in play or on all boards.
  int GetCount(bool subLevel = false) const;
  void Count(const std::string& picture);  // a thing with this picture was destroyed
  void Spread(const List<Ptr<Square>>& squares) const;
  void CheckBottom();  // takes what has arrived in the bottom row
  bool IsTargetReachedSublevel() const;
  bool IsTotalTargetReached() const;
};

class LevelData : public Record {
 public:
  static Ref<LevelData> THIS;  // in play

  std::string Name;
  int32_t levelNum = 1;
  List<Ref<FieldData>> fields;
  int32_t currentSublevelIndex = 0;
  Ref<TargetContainer> target;  // "Stars": the monster's life, for damage is the score
  List<Ref<TargetCounter>> TargetCounters;
  LIMIT limitType = LIMIT::MOVES;
  int32_t limit = 20;  // moves or seconds left
  int32_t colorLimit = 5;
  int64_t star1 = 0, star2 = 0, star3 = 0;  // a monster's life can be longer than 32 bits
  bool enableMarmalade = false;

  Ref<FieldData> GetField() const { return fields[currentSublevelIndex]; }
  List<Ref<TargetCounter>> GetTargetsByAction(CollectingTypes action) const;
  void CheckItems(const List<Ptr<SweetItem>>& items);   // these pieces were destroyed
  void CheckSquares(const List<Ptr<Square>>& squares);  // the carpet spreads over these cells
  // Called when an ingredient may have arrived in the bottom row.
  void CheckBottom() const;
  bool IsTotalTargetReached() const;
  bool IsTargetReachedSublevel() const;
  bool WaitForMoveOut() const;
};

namespace LoadingManager {
// A copy of the level to play, with the moves and the monster's life of the current stage; none
// when no file has it.
Ref<LevelData> LoadForPlay(int level);
}  // namespace LoadingManager

}  // namespace ostravel

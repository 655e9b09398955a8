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
  std::string Texture;  // set: there is a piece, also a plain one
  bool placed() const { return !Texture.empty() || ItemType != ItemsTypes::NONE; }
};

struct SquareLayer : Record {
  SquareTypes type = SquareTypes::NONE;
  int32_t layer = 1;  // how many of them lie there
};

// What an entry cell sends into the board besides plain pieces.
struct SpawnerSettings : Record {
  int32_t ingredient = 0;         // ingredient_01 0, ingredient_02 1
  int32_t share = 0, share2 = 0;  // percent
  bool oneByOne = false;
};

struct SquareBlocks : Record {
  List<Ref<SquareLayer>> blocks;  // bottom first
  List<Ref<SpawnerSettings>> spawners;
  SquareTypes block = SquareTypes::EmptySquare;
  int32_t blockLayer = 1;
  SquareTypes obstacle = SquareTypes::NONE;
  int32_t obstacleLayer = 0;
  Vec2 position;             // column, row
  Vec2 direction{0, -1};     // pieces fall this way out of the cell
  bool enterSquare = false;  // pieces come into the board here
  bool isEnterTeleport = false;
  Vec2 teleportCoordinatesLinked{-1, -1}, teleportCoordinatesLinkedBack{-1, -1};
  Ref<ItemForEditor> item;
  List<uint8_t> separatorIndexes;  // walls below, above, on the left, on the right
};

struct FieldData : Record {
  int32_t subLevel = 0;
  int32_t maxRows = 0, maxCols = 0;
  bool noRegenLevel = false;
  bool scrollLevel = false;
  List<Ref<SquareBlocks>> levelSquares;  // row after row
  int32_t row = 0, bombTimer = 0, layers = 0;
  bool switchSublevelNoMatch = false;
};

// A kind of goal.
struct TargetContainer : Record {
  std::string name;  // "Stars"
  std::string localization;
  CollectingTypes collectAction = CollectingTypes::Destroy;
  SetCount setCount = SetCount::Manually;
  bool CanSwithSublevel = false;
};

// One thing that a goal counts.
class TargetCounter : public Record {
 public:
  std::string targetPrefab;  // the kind of object: a piece's or a layer's name
  int32_t count = 0;         // still wanted
  int32_t Savecount = 0, preCount = 0;
  List<std::string> extraObjects;  // pictures of what is counted
  int32_t color = -1;
  Ref<TargetContainer> targetLevel;
  CollectingTypes collectingAction = CollectingTypes::Destroy;
  bool NotFinishUntilMoveOut = false;
  bool showScores = false;
  int32_t countALlsquares = 0;

  int GetCount(bool game) const;
  int GetCountForSquares(bool subLevel) const;
  void CheckTarget(const List<Ptr<SweetItem>>& items);
  void CheckTarget(const List<Ptr<Square>>& squares, bool afterDestroy);
  void CheckBottom();
  bool IsTargetReachedSublevel() const;
  bool IsTotalTargetReached() const;
};

// The level's goal as a whole. The monster's is its life: damage is the score.
class Target : public Record {
 public:
  int32_t amount = 0, destAmount = 0;
  std::string description;
  virtual void CheckItems(const List<Ptr<SweetItem>>& items);
  virtual void CheckSquares(const List<Ptr<Square>>& squares);
  virtual bool IsTotalTargetReached() const;
  virtual bool IsTargetReachedSublevel() const;
  virtual int64_t GetDestinationCount() const { return destAmount; }
};

class Stars : public Target {
 public:
  bool IsTotalTargetReached() const override;
  bool IsTargetReachedSublevel() const override;
  int64_t GetDestinationCount() const override;
};

class LevelData : public Record {
 public:
  static Ref<LevelData> THIS;  // in play

  std::string Name;
  int32_t levelNum = 1;
  List<Ref<FieldData>> fields;
  int32_t currentSublevelIndex = 0;
  Ref<TargetContainer> target;
  Ref<Target> targetObject;
  int32_t targetIndex = 0;
  List<Ref<TargetCounter>> TargetCounters;
  List<Ref<TargetCounter>> subTargetsContainers;  // as the author wants them
  LIMIT limitType = LIMIT::MOVES;
  int32_t limit = 20;  // moves or seconds left
  int32_t colorLimit = 5;
  int64_t star1 = 0, star2 = 0, star3 = 0;  // a monster's life can be longer than 32 bits
  List<int32_t> ingrCountTarget;
  bool enableMarmalade = false;
  bool generateIngredientOnlyFromSpawner = false;
  bool SpawnerExits = false;

  Ref<FieldData> GetField() const { return fields[currentSublevelIndex]; }
  int maxRows() const { return GetField()->maxRows; }
  int maxCols() const { return GetField()->maxCols; }
  List<Ref<TargetCounter>> GetTargetsByAction(CollectingTypes action) const;
  void SetItemTarget(const Ptr<SweetItem>& item);
  void LoadTargetObject();
  void InitTargetObjects();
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

#include "puzzle/level_data.h"

#include "engine/data/mapper.h"
#include "puzzle/socket_io_mini_game.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "state/rows.h"

namespace ostravel {

FIELDS(ItemForEditor, Root, Color, ItemType, Texture)
FIELDS(SquareLayer, Root, type, layer)
FIELDS(SpawnerSettings, Root, ingredient, share, oneByOne)
FIELDS(SquareBlocks, Root, block, blocks, spawners, direction, enterSquare,
       teleportCoordinatesLinked, item, separatorIndexes)
FIELDS(FieldData, Root, maxRows, maxCols, noRegenLevel, levelSquares, bombTimer,
       switchSublevelNoMatch)
FIELDS(TargetContainer, Root, name, collectAction, setCount, CanSwithSublevel)
FIELDS(TargetCounter, Root, count, extraObjects, targetLevel, NotFinishUntilMoveOut)
FIELDS(LevelData, Root, Name, levelNum, fields, target, TargetCounters, limitType, limit,
       colorLimit, star1, star2, star3, enableMarmalade)

Ref<LevelData> LevelData::THIS;

// Creates plain cells for a board without any in its file.
static void AddPlainCellsIfEmpty(FieldData& field) {
  if (!field.levelSquares.empty()) return;
  for (int i = 0; i < field.maxRows * field.maxCols; i++) {
    field.levelSquares.Add(Make<SquareBlocks>());
    field.levelSquares[i]->enterSquare = i < field.maxCols;
  }
}

Ref<LevelData> LoadingManager::LoadForPlay(int level) {
  Ref<LevelData> data;
  for (const std::string& name : {std::string("base"), std::to_string(level)})
    if (!data) data = Read<LevelData>(Json::Parse(Core::res()->Read("levels/level_" + name)));
  if (!data) return nullptr;
  for (const auto& field : data->fields) AddPlainCellsIfEmpty(*field);
  data->levelNum = level;
  if (auto stage = SocketIOMiniGame::StageInfo()) {
    data->star2 = data->star3 = stage->hp;
    data->limit = stage->turn;
  }
  return LevelData::THIS = data;
}

}  // namespace ostravel

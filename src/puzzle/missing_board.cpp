// What the board still lacks: each body moves to its own file when it is written.
#include "puzzle/level_manager.h"

namespace ostravel {

FIELDS(ItemForEditor, Root, Color, ItemType, Texture)
FIELDS(SquareLayer, Root, type, layer)
FIELDS(SpawnerSettings, Root, ingredient, share, share2, oneByOne)
FIELDS(SquareBlocks, Root, blocks, spawners, block, blockLayer, obstacle, obstacleLayer, position,
       direction, enterSquare, isEnterTeleport, teleportCoordinatesLinked,
       teleportCoordinatesLinkedBack, item, separatorIndexes)
FIELDS(FieldData, Root, subLevel, maxRows, maxCols, noRegenLevel, scrollLevel, levelSquares, row,
       bombTimer, layers, switchSublevelNoMatch)
FIELDS(TargetContainer, Root, name, localization, collectAction, setCount, CanSwithSublevel)
FIELDS(TargetCounter, Root, targetPrefab, count, Savecount, preCount, extraObjects, color,
       targetLevel, collectingAction, NotFinishUntilMoveOut, showScores, countALlsquares)
FIELDS(Target, Root, amount, destAmount, description)
FIELDS(Stars, Target)
FIELDS(LevelData, Root, Name, levelNum, fields, target, targetIndex, subTargetsContainers,
       limitType, limit, colorLimit, star1, star2, star3, ingrCountTarget, enableMarmalade,
       generateIngredientOnlyFromSpawner, SpawnerExits)
FIELDS(Square, Root)
FIELDS(FieldBoard, Root)
FIELDS(AI, Root)

int TargetCounter::GetCount(bool) const { return count; }
int TargetCounter::GetCountForSquares(bool) const { return count; }
void TargetCounter::CheckTarget(const List<Ptr<SweetItem>>&) {}
void TargetCounter::CheckTarget(const List<Ptr<Square>>&, bool) {}
void TargetCounter::CheckBottom() {}
bool TargetCounter::IsTargetReachedSublevel() const { return false; }
bool TargetCounter::IsTotalTargetReached() const { return false; }
void Target::CheckItems(const List<Ptr<SweetItem>>&) {}
void Target::CheckSquares(const List<Ptr<Square>>&) {}
bool Target::IsTotalTargetReached() const { return false; }
bool Target::IsTargetReachedSublevel() const { return false; }
bool Stars::IsTotalTargetReached() const { return false; }
bool Stars::IsTargetReachedSublevel() const { return false; }
int64_t Stars::GetDestinationCount() const { return 0; }

Ref<LevelData> LevelData::THIS;
List<Ref<TargetCounter>> LevelData::GetTargetsByAction(CollectingTypes) const { return {}; }
void LevelData::SetItemTarget(const Ptr<SweetItem>&) {}
void LevelData::LoadTargetObject() {}
void LevelData::InitTargetObjects() {}
bool LevelData::IsTotalTargetReached() const { return false; }
bool LevelData::IsTargetReachedSublevel() const { return false; }
bool LevelData::WaitForMoveOut() const { return false; }
Ref<LevelData> LoadingManager::LoadForPlay(int) { return nullptr; }

Vec2 Square::place() const { return {}; }
Ptr<Square> Square::GetSubSquare() { return this; }
bool Square::CanGoOut() { return true; }
bool Square::CanGoInto() { return true; }
bool Square::IsObstacle() { return false; }
bool Square::IsAvailable() { return true; }
Ptr<Square> Square::GetNeighborTop(bool, bool) { return nullptr; }
Ptr<Square> Square::GetNeighborBottom(bool, bool) { return nullptr; }
Ptr<Square> Square::GetNeighborLeft(bool, bool) { return nullptr; }
Ptr<Square> Square::GetNeighborRight(bool, bool) { return nullptr; }
List<Ptr<Square>> Square::GetAllNeghborsCross() { return {}; }
Ptr<SweetItem> Square::GetItemAbove() { return nullptr; }
bool Square::IsItemAbove() { return false; }
Ptr<Square> Square::GetNextSquareRecursively(const Ptr<Square>&) { return nullptr; }
int Square::GetMatchColorAround(int) { return 0; }
void Square::SetItem(const Ptr<SweetItem>& piece) { item = piece; }
Ptr<SweetItem> Square::GenItem(bool, ItemsTypes, int, const Ref<ItemForEditor>&, bool) {
  return nullptr;
}
List<Ptr<SweetItem>> Square::FindMatchesAround(int) { return {}; }
void Square::CheckFallOut() {}
void Square::SetType(SquareTypes, int) {}
void Square::DestroyBlock(bool) {}
void Square::CheckBigBlockCleared() {}

Ptr<Square> FieldBoard::GetSquare(int, int, bool) const { return nullptr; }
Ptr<Square> FieldBoard::GetSquare(Vec2) const { return nullptr; }
void FieldBoard::CreateField(const Ref<ColorGenerator>&) {}
List<Ptr<SweetItem>> FieldBoard::GetItems(bool, const List<Ptr<SweetItem>>&, bool) const {
  return {};
}
List<Ptr<Square>> FieldBoard::GetEmptySquares() const { return {}; }
List<Ptr<SweetItem>> FieldBoard::GetRandomItems(int) const { return {}; }
List<Ptr<SweetItem>> FieldBoard::GetAllExtaItems() const { return {}; }
bool FieldBoard::DestroyingItemsExist() const { return false; }
void FieldBoard::RegenItems(bool) {}
List<Waypoint> FieldBoard::GetWaypoints(const Ptr<Square>&, const Ptr<Square>&) const { return {}; }
void FieldBoard::GenerateNewItems(bool) {}
Sequence FieldBoard::DeleteMatches() { co_return; }
void FieldBoard::CreateMarmalade() {}

Ref<Combine> Combine::ConvertToCombine(const List<Ptr<SweetItem>>&) { return nullptr; }
List<Ref<Combine>> CombineManager::GetCombines(const Ptr<FieldBoard>&, ItemsTypes) { return {}; }
List<List<Ptr<SweetItem>>> CombineManager::GetCombinedItems(const Ptr<FieldBoard>&, bool) {
  return {};
}
List<Ref<Combine>> CombineManager::CheckCombines(const List<Ref<Combine>>& found) { return found; }
Ptr<AI> AI::THIS;
void AI::Wake() { THIS = this; }
void AI::CheckPossibleCombines() {}
List<Ptr<SweetItem>> AI::GetMarmaladeCombines() { return {}; }

Ptr<Square> LevelManager::GetSquare(int, int, bool) const { return nullptr; }
List<Ptr<Square>> LevelManager::GetRowSquare(int) const { return {}; }
List<Ptr<Square>> LevelManager::GetColumnSquare(int) const { return {}; }
List<Ptr<SweetItem>> LevelManager::GetRow(const Ptr<Square>&) const { return {}; }
List<Ptr<SweetItem>> LevelManager::GetColumn(const Ptr<Square>&) const { return {}; }
List<Ptr<SweetItem>> LevelManager::GetColumn(int) const { return {}; }
List<Ptr<Square>> LevelManager::GetSquaresAroundSquare(const Ptr<Square>&) const { return {}; }
List<Ptr<SweetItem>> LevelManager::GetItemsAround8(const Ptr<Square>&) const { return {}; }
List<Ptr<SweetItem>> LevelManager::GetItemsAround9(const Ptr<Square>&) const { return {}; }
void LevelManager::CheckBigBlocksCleared() {}
std::string LevelManager::SubScribeChocoSpread() { return {}; }
void LevelManager::UnSubscribeChocoSpread(const std::string&) {}
void LevelManager::GenerateRandom() {}
void LevelManager::GenerateLevel(const Ref<ColorGenerator>&) {}
void LevelManager::AnimateField() {}
void LevelManager::GameStart() {}
Sequence LevelManager::SlideIn() { co_return; }

}  // namespace ostravel

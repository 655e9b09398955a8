// The goals of a level: damage to a monster, or pieces and layers to remove.
#include "puzzle/level_manager.h"

namespace ostravel {

// --- counters

int TargetCounter::GetCount(bool subLevel) const {
  // A manual counter relies on the calls of Count. The others are counted afresh from the boards,
  // so their result follows the present state.
  if (targetLevel->setCount == SetCount::Manually) return count;
  int found = 0;
  for (const auto& board : LevelManager::THIS->fieldBoards) {
    if (subLevel && board != LevelManager::THIS->field()) continue;
    for (const auto& square : board->GetSquares()) {
      if (action() == CollectingTypes::Spread) {
        // The goal is to cover the board, so what remains is the number of free cells without
        // jelly at any depth.
        found += square->IsFree() && !square->layers.Contains(SquareTypes::JellyBlock);
        continue;
      }
      // Each layer counts separately: a cell with two layers of a wanted kind adds 2, and a wanted
      // piece on it adds 1 more.
      for (SquareTypes layer : square->layers)
        found += extraObjects.Contains(KindOf(layer).picture);
      if (square->item) found += extraObjects.Contains(square->item->GetSprite());
    }
  }
  return found;
}

void TargetCounter::Count(const std::string& picture) {
  // Stops at 0, so surplus pieces don't make the count negative.
  if (count > 0 && extraObjects.Contains(picture)) count--;
}

static void CoverWithJelly(const List<Ptr<Square>>& squares) {
  // Cells that have jelly under another layer are skipped as well, so jelly is never stacked here.
  for (const auto& square : squares)
    if (square->IsFree() && !square->layers.Contains(SquareTypes::JellyBlock))
      square->SetType(SquareTypes::JellyBlock);
}

void TargetCounter::CheckBottom() {
  for (const auto& square : LevelManager::THIS->field()->GetSquares()) {
    const Ptr<SweetItem> piece = square->item;
    // Only a piece that has landed in the lowest cell of its fall chain is collected. One that is
    // still falling is left for a later call.
    if (!square->IsBottom() || !piece || piece->falling) continue;
    if (!extraObjects.Contains(piece->GetSprite())) continue;
    // Counted before the removal, while the piece still has its kind and colour.
    Count(piece->GetSprite());
    piece->DestroyBehaviour();
  }
}

bool TargetCounter::IsTargetReachedSublevel() const {
  // A counter with CanSwithSublevel never holds up the change of board. For the others, nothing
  // may be left on the current board.
  return targetLevel->CanSwithSublevel || GetCount(true) < 1;
}
bool TargetCounter::IsTotalTargetReached() const { return GetCount() < 1; }

// --- the level

List<Ref<TargetCounter>> LevelData::GetTargetsByAction(CollectingTypes action) const {
  List<Ref<TargetCounter>> found;
  for (const auto& counter : TargetCounters)
    if (counter->action() == action) found.Add(counter);
  return found;
}

void LevelData::CheckItems(const List<Ptr<SweetItem>>& items) {
  // Layers aren't counted here, because DestroyBlock reports them itself. A piece counts for each
  // counter that lists its picture.
  for (const auto& counter : GetTargetsByAction(CollectingTypes::Destroy))
    for (const auto& piece : items) counter->Count(piece->GetSprite());
}

void LevelData::CheckSquares(const List<Ptr<Square>>& squares) {
  if (!GetTargetsByAction(CollectingTypes::Spread).empty()) CoverWithJelly(squares);
}

void LevelData::CheckBottom() const {
  for (const auto& counter : GetTargetsByAction(CollectingTypes::ReachBottom))
    counter->CheckBottom();
}

static bool IsMonsterAlive(const LevelData& level) {
  // The score is the damage done: if star3 is 1000, the monster is alive at 999 and beaten at
  // 1000. Levels with another target have no monster.
  return level.target && level.target->name == "Stars" && LevelManager::Score < level.star3;
}

bool LevelData::IsTotalTargetReached() const {
  // Without counters, all_of is true, so the monster alone decides.
  return !IsMonsterAlive(*this) &&
         std::all_of(TargetCounters.begin(), TargetCounters.end(),
                     [](const auto& counter) { return counter->IsTotalTargetReached(); });
}
bool LevelData::IsTargetReachedSublevel() const {
  return !IsMonsterAlive(*this) &&
         std::all_of(TargetCounters.begin(), TargetCounters.end(),
                     [](const auto& counter) { return counter->IsTargetReachedSublevel(); });
}
bool LevelData::WaitForMoveOut() const {
  return std::any_of(TargetCounters.begin(), TargetCounters.end(),
                     [](const auto& counter) { return counter->NotFinishUntilMoveOut; });
}

}  // namespace ostravel

// Swaps two neighbours, and back if that has no effect.
#include "engine/core/loop.h"
#include "engine/ui/tween.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/waits.h"

namespace ostravel {
namespace {

constexpr float kSwap = 0.2f;  // seconds

void SwapSquares(const Ptr<SweetItem>& a, const Ptr<SweetItem>& b) {
  const Ptr<Square> from = a->square, to = b->square;
  from->SetItem(b);
  to->SetItem(a);
}

// Moves both pieces to their new cells, the first one in front.
Sequence MoveBoth(Ptr<SweetItem> a, Ptr<SweetItem> b) {
  a->node()->SetLast();
  for (const auto& piece : {a, b})
    tween::Move(piece->node(), piece->square->place(), kSwap).Ease(Easing::kInOutQuad);
  co_await Seconds(kSwap);
  for (const auto& piece : {a, b})
    if (piece) tween::Kill(piece->node(), true);
}

bool HasKind(const SweetItem& a, const SweetItem& b, ItemsTypes type) {
  return a.currentType == type || b.currentType == type;
}

// With a free move, pieces may be swapped without a match, but not two that look the same: the move
// would be spent, and nothing change.
bool FreeMoveAllowsSwap(const SweetItem& a, const SweetItem& b) {
  if (LevelManager::THIS->ActivatedBoost() != BoostType::FreeMove) return false;
  if (a.GetSprite() == b.GetSprite()) return false;
  const bool bonus = IsBonus(a.currentType) || IsBonus(b.currentType);
  const bool rigid = !a.CombinableWithBonus() || !b.CombinableWithBonus() ||
                     HasKind(a, b, ItemsTypes::INGREDIENT) || HasKind(a, b, ItemsTypes::SPIRAL);
  const bool bombs = a.currentType == ItemsTypes::TimeBomb && a.currentType == b.currentType;
  return !(bonus && rigid) && !bombs;
}

void SpendMoveOrBoost() {
  const auto& levels = LevelManager::THIS;
  if (levels->ActivatedBoost() == BoostType::FreeMove) return levels->SpendAndDeselectBoost();
  levels->moveID++;
  if (levels->levelData->limitType != LIMIT::MOVES) return;
  levels->levelData->limit--;
  levels->InitTurn();
}

// If the match gives a bonus piece, it replaces the dragged piece, if that is part of the match.
void ChooseBonusPieces(const List<Ref<Combine>>& combines, const Ptr<SweetItem>& dragged,
                       const Ptr<SweetItem>& other) {
  for (const auto& combine : combines)
    for (const auto& piece : {other, dragged})
      if (piece && combine->nextType != ItemsTypes::NONE && combine->items.Contains(piece))
        piece->NextType = combine->nextType;
}

Sequence Switching(Ptr<SweetItem> dragged, Ptr<SweetItem> other) {
  const Ptr<LevelManager> levels = LevelManager::THIS;
  SwapSquares(dragged, other);
  List<Ref<Combine>> combines = dragged->GetMatchesAround();
  for (const auto& combine : other->GetMatchesAround()) combines.Add(combine);
  dragged->switching = other->switching = true;
  co_await MoveBoth(dragged, other);
  if (combines.empty() && !dragged->IsSwitchBonus(*other) &&
      !FreeMoveAllowsSwap(*dragged, *other)) {
    PuzzleSound::Play("wrongMatch");
    SwapSquares(dragged, other);
    co_await MoveBoth(dragged, other);
    dragged->switching = other->switching = false;
    levels->SetDragBlocked(false);
    levels->RunQueuedBoostsAndSwap();
    co_return;
  }
  dragged->switching = other->switching = false;
  SpendMoveOrBoost();
  const bool together = dragged->currentType != ItemsTypes::NONE &&
                        other->currentType != ItemsTypes::NONE && dragged->CombinableWithBonus() &&
                        other->CombinableWithBonus();
  dragged->kind().Check(*dragged, other);
  ChooseBonusPieces(combines, dragged, other);
  levels->FindMatches();
  if (!together && !combines.empty()) {
    List<Ptr<SweetItem>> pieces;
    for (const auto& combine : combines)
      for (const auto& piece : combine->items)
        if (piece) pieces.Add(piece);
    levels->CountDestoryItemColor(pieces);
    co_await WaitWhileDestroyPipeline(pieces);
  }
  LevelData::THIS->CheckBottom();
  SweetItem::CheckAndChangeTypes();
}

}  // namespace

bool SweetItem::IsSwitchBonus(const SweetItem& other) const {
  if (!CombinableWithBonus() || !other.CombinableWithBonus()) return false;
  if (HasKind(*this, other, ItemsTypes::MULTICOLOR)) return true;
  return !HasKind(*this, other, ItemsTypes::NONE) && Combinable() && other.Combinable();
}

void SweetItem::SwitchDirection(Vec2 delta) {
  if (std::abs(delta.x) == std::abs(delta.y) || !square->CanGoOut()) return;
  const bool across = std::abs(delta.x) > std::abs(delta.y);
  const Vec2 way = across ? Vec2{delta.x > 0 ? -1.f : 1.f, 0} : Vec2{0, delta.y > 0 ? -1.f : 1.f};
  const Ptr<Square> next = square->GetNeighbor(way);
  dragThis = false;
  if (!next || !next->item || !next->CanGoOut()) return;
  LevelManager::THIS->SetDragBlocked(true);
  LevelManager::THIS->Run(Switching(this, next->item));
}

}  // namespace ostravel

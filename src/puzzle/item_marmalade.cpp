// A winged piece sends three copies to the most useful cells. Swapped with another bonus piece,
// they carry copies of that piece.
#include "engine/core/random.h"
#include "puzzle/effects.h"
#include "puzzle/item_kinds.h"
#include "puzzle/level_manager.h"
#include "puzzle/waits.h"

namespace ostravel {
namespace {

bool IsWanted(const Square& square) {
  for (const auto& counter : LevelData::THIS->TargetCounters) {
    if (counter->GetCount() < 1) continue;
    if (!square.layers.empty() && counter->extraObjects.Contains(square.kind().picture))
      return true;
    if (square.item && counter->extraObjects.Contains(square.item->GetSprite())) return true;
  }
  return false;
}

bool HasNoMatchingNeighbour(const Square& square) {
  const auto around = square.GetAllNeghborsCross();
  return std::none_of(around.begin(), around.end(), [&](const auto& next) {
    return next->item && next->item->color() == square.item->color();
  });
}

// The rank of a cell as a target: lowest first, below 0 never.
int TargetPenaltyOrMinusOne(const Square& square) {
  const Ptr<SweetItem>& piece = square.item;
  if (!square.IsAvailable() || (!piece && square.layers.empty())) return -1;
  if (piece && (piece->destroying || piece->marmaladeTarget || !piece->Explodable())) return -1;
  if (IsWanted(square)) return 0;
  if (piece && (square.type == SquareTypes::WireBlock || HasNoMatchingNeighbour(square))) return 1;
  if (!piece) return square.type == SquareTypes::ChocoSpread ? 4 : 2;
  return 3;
}

Ptr<Square> Target(const SweetItem& from) {
  List<Ptr<Square>> best;
  int rank = 100;
  for (const auto& square : from.field->GetSquares()) {
    const int now = TargetPenaltyOrMinusOne(*square);
    if (now < 0 || now > rank) continue;
    if (now < rank) best.clear();
    rank = now;
    best.Add(square);
  }
  return best.empty() ? nullptr : best[random::Range(0, best.Count())];
}

Sequence HitAfterFlight(Ptr<Square> to, Ptr<SweetItem> target, ItemsTypes carried, bool jelly) {
  constexpr float kWay = 0.6f;
  const PendingHit open;
  co_await Seconds(kWay);
  // The target may have fallen to another cell. If it was destroyed, the old cell is hit.
  if (target && target->marmaladeTarget && target->square) to = target->square;
  if (jelly) LevelData::THIS->CheckSquares({to});
  const Ptr<SweetItem> piece = to->item;
  if (!piece) {
    to->DestroyBlock();
    co_return;
  }
  if (carried != ItemsTypes::NONE && piece->currentType == ItemsTypes::NONE) {
    piece->SetType(carried, {}, false);
    to->item->marmaladeTarget = LevelManager::THIS;
  }
  to->item->DestroyItem();
  if (to->item) to->item->marmaladeTarget = nullptr;
}

void SendWingsToHitTargets(SweetItem& piece, ItemsTypes carried) {
  constexpr int kWings = 3;
  constexpr float kWay = 0.6f;
  const bool jelly = piece.square->type == SquareTypes::JellyBlock;
  for (int i = 0; i < kWings; i++) {
    const Ptr<Square> to = Target(piece);
    if (!to) return;
    if (to->item) to->item->marmaladeTarget = LevelManager::THIS;
    effects::Wings(&piece, carried, to, kWay);
    LevelManager::THIS->Run(HitAfterFlight(to, to->item, carried, jelly));
  }
}

struct Marmalade : ItemKind {
  void Destroy(SweetItem& piece, const Ptr<SweetItem>&) const override {
    SendWingsToHitTargets(piece, ItemsTypes::NONE);
    piece.square->DestroyBlock();
    piece.DestroyBehaviour();
  }

  void Check(SweetItem& piece, const Ptr<SweetItem>& other) const override {
    const ItemsTypes type = other->currentType;
    if (type == ItemsTypes::NONE) return;
    if (type == ItemsTypes::MULTICOLOR) return other->kind().Check(*other, &piece);
    if (!IsBonus(type)) return piece.DestroyItem(other);
    piece.destroying = true;  // excludes it from the targets
    other->DestroyItem(&piece);
    SendWingsToHitTargets(piece, type == ItemsTypes::MARMALADE ? ItemsTypes::NONE : type);
    DestroyWithScore(piece);
    LevelManager::THIS->FindMatches();
  }
};

}  // namespace

const ItemKind& MarmaladeKind() {
  static const Marmalade kind;
  return kind;
}

}  // namespace ostravel

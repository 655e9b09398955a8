// A striped piece clears its row or column.
#include "puzzle/effects.h"
#include "puzzle/item_kinds.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"

namespace ostravel {
namespace {

void ClearLine(const Ptr<Square>& from, bool horizontal, SweetItem& by) {
  PuzzleSound::Play("strippedExplosion");
  effects::Stripe(from, horizontal, by.COLOR);
  const auto& levels = LevelManager::THIS;
  HitSquares(horizontal ? levels->GetRowSquare(from) : levels->GetColumnSquare(from), by);
}

// Clears three rows and three columns around the cell.
void ClearThreeRowsAndColumns(const Ptr<Square>& middle, SweetItem& by) {
  for (Vec2 side : {Vec2{0, 0}, {0, 1}, {0, -1}})
    if (auto from = middle->GetNeighbor(side, false)) ClearLine(from, true, by);
  for (Vec2 side : {Vec2{0, 0}, {1, 0}, {-1, 0}})
    if (auto from = middle->GetNeighbor(side, false)) ClearLine(from, false, by);
}

struct Striped : ItemKind {
  void Destroy(SweetItem& piece, const Ptr<SweetItem>&) const override {
    piece.square->DestroyBlock();
    ClearLine(piece.square, piece.currentType == ItemsTypes::HORIZONTAL_STRIPED, piece);
    piece.SmoothDestroy();
  }

  void Check(SweetItem& piece, const Ptr<SweetItem>& other) const override {
    const ItemsTypes type = other->currentType;
    if (type == ItemsTypes::MULTICOLOR || type == ItemsTypes::MARMALADE)
      return other->kind().Check(*other, &piece);
    if (!IsStriped(type) && type != ItemsTypes::PACKAGE) return;
    const Ptr<Square> middle = type == ItemsTypes::PACKAGE ? other->square : piece.square;
    DestroyWithScore(piece);
    DestroyWithScore(*other);
    if (type == ItemsTypes::PACKAGE) return ClearThreeRowsAndColumns(middle, piece);
    ClearLine(middle, true, piece);
    ClearLine(middle, false, piece);
  }
};

}  // namespace

const ItemKind& StripedKind() {
  static const Striped kind;
  return kind;
}

}  // namespace ostravel

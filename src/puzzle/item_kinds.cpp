#include "puzzle/item_kinds.h"

#include "puzzle/level_manager.h"

namespace ostravel {
namespace {

struct Simple : ItemKind {
  void Destroy(SweetItem& piece, const Ptr<SweetItem>&) const override {
    piece.square->DestroyBlock();
    piece.DestroyBehaviour();
  }
  void Check(SweetItem& piece, const Ptr<SweetItem>& other) const override {
    if (other->currentType != ItemsTypes::NONE) other->kind().Check(*other, &piece);
  }
};

// An ingredient, which leaves the board only at the bottom.
struct Ingredient : Simple {
  Ingredient() { Combinable = CombinableWithBonus = ActivateByExplosion = colored = false; }
  void Check(SweetItem&, const Ptr<SweetItem>&) const override {}
  void OnStopFall(SweetItem&) const override { LevelData::THIS->CheckBottom(); }
};

struct Shell : Simple {
  Shell() {
    Combinable = CombinableWithBonus = colored = false;
    DestroyByNeighbour = true;
  }
  void Check(SweetItem&, const Ptr<SweetItem>&) const override {}
};

}  // namespace

void ItemKind::Check(SweetItem&, const Ptr<SweetItem>&) const {}

const ItemKind& SweetItem::kind() const {
  static const Simple simple;
  static const Ingredient ingredient;
  static const Shell shell;
  switch (currentType) {
    case ItemsTypes::MULTICOLOR:
      return MulticolorKind();
    case ItemsTypes::MARMALADE:
      return MarmaladeKind();
    case ItemsTypes::PACKAGE:
      return PackageKind();
    case ItemsTypes::VERTICAL_STRIPED:
    case ItemsTypes::HORIZONTAL_STRIPED:
      return StripedKind();
    case ItemsTypes::INGREDIENT:
      return ingredient;
    case ItemsTypes::SPIRAL:
      return shell;
    case ItemsTypes::TimeBomb:
      return TimeBombKind();
    default:
      return simple;
  }
}

void HitSquares(const List<Ptr<Square>>& squares, SweetItem& by) {
  if (std::any_of(squares.begin(), squares.end(),
                  [](const auto& square) { return square->type == SquareTypes::JellyBlock; }))
    LevelData::THIS->CheckSquares(squares);
  for (const auto& square : squares)
    if (!square->item)
      square->DestroyBlock();
    else if (square->item.get() != &by)
      square->item->DestroyItem(&by);
}

void DestroyWithScore(SweetItem& piece) {
  piece.destroying = piece.destroySequenceStarted = true;
  piece.NextType = ItemsTypes::NONE;
  piece.square->DestroyBlock();
  LevelManager::THIS->AddScore(piece.color());
  piece.SmoothDestroy();
}

}  // namespace ostravel

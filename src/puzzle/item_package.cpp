// A package destroys the pieces around it. Nothing falls until then.
#include "puzzle/effects.h"
#include "puzzle/item_kinds.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"

namespace ostravel {
namespace {

Sequence Explode(Ptr<SweetItem> piece) {
  constexpr float kFuse = 0.35f, kSmoke = 0.2f;
  const GameBlocker blocker;
  PuzzleSound::Play("explosion");
  effects::Explosion(piece->square);
  co_await Seconds(kFuse);
  const List<Ptr<Square>> around = LevelManager::THIS->GetSquaresAroundSquare(piece->square);
  HitSquares(around, *piece);
  for (const auto& square : around) square->DestroyBlock();  // also under pieces that remain
  co_await Seconds(kSmoke);
  piece->DestroyBehaviour();
}

struct Package : ItemKind {
  void Destroy(SweetItem& piece, const Ptr<SweetItem>&) const override {
    piece.Run(Explode(&piece));
  }

  void Check(SweetItem& piece, const Ptr<SweetItem>& other) const override {
    if (other->currentType == ItemsTypes::NONE) return;
    if (other->currentType != ItemsTypes::PACKAGE) return other->kind().Check(*other, &piece);
    piece.DestroyItem(other);
    other->DestroyItem(&piece);
  }
};

}  // namespace

const ItemKind& PackageKind() {
  static const Package kind;
  return kind;
}

}  // namespace ostravel

// A colour bomb destroys all pieces of a colour. With a bonus piece it turns them into such pieces
// first, and two of them clear the board.
#include "engine/core/random.h"
#include "puzzle/effects.h"
#include "puzzle/item_kinds.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/waits.h"

namespace ostravel {
namespace {

constexpr float kBeat = 0.2f;  // seconds for two pieces

List<Ptr<SweetItem>> PiecesOfColor(const Ptr<SweetItem>& bomb, int color, bool onlySimple) {
  auto pieces = bomb->field->GetItems(onlySimple, {bomb});
  std::erase_if(pieces, [&](const auto& piece) { return piece->color() != color; });
  return pieces;
}

// Whether a piece is still on the board and has this colour: pieces fall and are destroyed in the
// meantime.
bool IsStillThere(const Ptr<SweetItem>& piece, int color) {
  return piece && piece->node()->ActiveInTree() && !piece->destroying && piece->color() == color;
}

bool IsOnJelly(const SweetItem& piece) { return piece.square->type == SquareTypes::JellyBlock; }

Sequence DestroyColor(Ptr<SweetItem> bomb, int color, bool jelly) {
  const PendingHit open;
  const List<Ptr<SweetItem>> pieces = PiecesOfColor(bomb, color, false);
  PuzzleSound::Play("colorBombExpl");
  int struck = 0;
  for (const auto& piece : pieces) {
    if (!IsStillThere(piece, color)) continue;
    effects::Lightning(bomb->square, piece->square);
    if (jelly) LevelData::THIS->CheckSquares({piece->square});
    piece->DestroyItem(bomb);
    if (++struck % 2 == 0) co_await Seconds(kBeat);
  }
  co_await Seconds(kBeat);
  bomb->square->DestroyBlock();
  bomb->SmoothDestroy();
}

Sequence SetTypeByColor(Ptr<SweetItem> bomb, ItemsTypes type, int color, bool jelly) {
  const PendingHit open;
  const List<Ptr<SweetItem>> pieces = PiecesOfColor(bomb, color, true);
  int struck = 0;
  for (const auto& piece : pieces) {
    if (!IsStillThere(piece, color)) continue;
    effects::Lightning(bomb->square, piece->square);
    const bool across = random::Range(0, 2) == 0;
    piece->SetType(!IsStriped(type) ? type
                   : across         ? ItemsTypes::HORIZONTAL_STRIPED
                                    : ItemsTypes::VERTICAL_STRIPED,
                   {}, false);
    if (++struck % 2 == 0) co_await Seconds(kBeat);
  }
  co_await Seconds(kBeat);
  co_await DestroyColor(bomb, color, jelly);
}

Sequence ClearBoard(Ptr<SweetItem> bomb, bool jelly) {
  constexpr float kColumn = 0.1f;
  const PendingHit open;
  PuzzleSound::Play("colorBombExpl");
  for (int col = 0; col < bomb->field->fieldData->maxCols; col++) {
    List<Ptr<Square>> squares;
    for (const auto& square : bomb->field->GetSquares())
      if (square->col == col && !square->IsNone()) squares.Add(square);
    for (const auto& square : squares)
      if (square->item != bomb) effects::Lightning(bomb->square, square);
    if (jelly) LevelData::THIS->CheckSquares(squares);
    HitSquares(squares, *bomb);
    co_await Seconds(kColumn);
  }
  bomb->square->DestroyBlock();
  bomb->SmoothDestroy();
}

struct Multicolor : ItemKind {
  Multicolor() { colored = false; }

  // If another piece has set off the bomb, uses that piece's colour, or any but the last one.
  static int ColorOfHittingPieceOrRandom(const SweetItem& bomb) {
    const Ptr<SweetItem> by = bomb.explodedItem;
    const List<Ptr<SweetItem>> plain = bomb.field->GetItems(true);
    const bool show = LevelManager::GetGameStatus() == GameState::PreWinAnimations;
    if (show && !plain.empty()) return plain[0]->color();
    if (by && by->kind().colored) return by->color();
    return random::Range(0, LevelData::THIS->colorLimit - 1);
  }
  void Destroy(SweetItem& bomb, const Ptr<SweetItem>&) const override {
    bomb.Run(DestroyColor(&bomb, ColorOfHittingPieceOrRandom(bomb), IsOnJelly(bomb)));
  }

  void Check(SweetItem& bomb, const Ptr<SweetItem>& other) const override {
    const ItemsTypes type = other->currentType;
    if (!other->CombinableWithBonus()) return;
    const int color = other->color();
    const bool jelly = IsOnJelly(bomb) || IsOnJelly(*other);
    bomb.destroying = bomb.destroySequenceStarted = true;
    LevelManager::THIS->FindMatches();
    if (type == ItemsTypes::MULTICOLOR) {
      other->square->DestroyBlock();
      other->SmoothDestroy();
      bomb.Run(ClearBoard(&bomb, jelly));
    } else if (IsBonus(type)) {
      other->DestroyItem(&bomb);
      bomb.Run(SetTypeByColor(&bomb, type, color, jelly));
    } else {
      bomb.Run(DestroyColor(&bomb, color, jelly));
    }
  }
};

}  // namespace

const ItemKind& MulticolorKind() {
  static const Multicolor kind;
  return kind;
}

}  // namespace ostravel

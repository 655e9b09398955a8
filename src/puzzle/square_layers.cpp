// The layers on cells: honey, chains, crates, brambles and others.
#include "engine/core/loop.h"
#include "engine/draw/canvas.h"
#include "puzzle/effects.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

// The table is indexed by the enum's integer value, so its rows must stay in the order of
// SquareTypes, and a new layer needs its row at the same position.
const LayerKind& KindOf(SquareTypes layer) {
  constexpr int kScore = 10;
  // picture, number;  in, out;    lasts, above; damage
  static constexpr LayerKind kinds[] = {
      {"", 0, false, false, false, false, 0},                    // no cell
      {"", 0, true, true, false, false, 0},                      // an open cell
      {"sugar", 2, true, true, false, false, kScore},            // removed with the piece on it
      {"wire", 0, true, false, false, true, kScore},             // locks its piece
      {"solid", 3, false, false, false, false, kScore},          // removed by a match beside it
      {"thriving", 0, false, false, false, false, kScore},       // grows if none was removed
      {"jelly", 0, true, true, false, false, 0},                 // spreads with matches
      {"spiral_square", 0, false, false, false, false, kScore},  // with a shell inside
      {"undestr", 0, false, false, true, false, 0},
      {"big", 2, false, false, false, false, kScore},  // covers four cells
      {"marshmello", 3, false, false, false, false, kScore},
      {"choco", 0, false, false, false, false, kScore},  // spreads with every turn
  };
  return kinds[int(layer)];
}

static Ptr<Node> CreatePicture(const Ptr<Node>& parent, const std::string& name, Vec2 place,
                               Vec2 size) {
  const Ptr<Node> node = Node::Create(name, parent.get());
  node->SetSize(size);
  node->SetPosition(place);
  node->Add<Image>()->SetSprite(Core::res()->Get<Sprite>("Puzzle/Squares/" + name));
  return node;
}

// Shows several layers of a kind as one picture.
void Square::UpdateTypeAndPictures() {
  // All pictures are rebuilt on each change, so `layers` is the only state to maintain, and
  // changing it must be followed by this call.
  for (const auto& picture : pictures) picture->Destroy();
  pictures.clear();
  // A cell without layers becomes an open cell, not NONE.
  type = layers.empty() ? SquareTypes::EmptySquare : layers.back();
  const Vec2 size{FieldBoard::squareWidth, FieldBoard::squareHeight};
  // `count` is the length of the current run of equal layers. For solid, solid, jelly, the first
  // pass is skipped, the second draws "solid_2", and the reset to 0 makes the count 1 again for
  // the jelly.
  for (int i = 0, count = 1; i < layers.Count(); i++, count++) {
    if (layers.Get(i + 1) == layers[i]) continue;
    const LayerKind& kind = KindOf(layers[i]);
    const bool big = layers[i] == SquareTypes::BigBlock;
    std::string name = kind.picture;
    if (kind.pictures) {
      // A run longer than the number of pictures shows the highest number. A big block counts
      // backwards: one layer gives "big_2", two give "big_1".
      const int shown = std::min(count, kind.pictures);
      // the pictures are in reverse order
      name += "_" + std::to_string(big ? kind.pictures + 1 - shown : shown);
    }
    count = 0;
    // Only the first cell of a big block draws it, at double size and shifted by half a cell to
    // the middle of the four.
    if (big && bigBlock.Get(0) != Ptr<Square>(this)) continue;
    pictures.Add(CreatePicture(kind.aboveItem ? field->above : field->cells, name,
                               big ? place() + size * Vec2{0.5f, -0.5f} : place(),
                               big ? size * 2 : size));
  }
}

void Square::SetType(SquareTypes layer, int count) {
  // At least one layer is added, even for a count of 0 or less.
  layers.insert(layers.end(), size_t(std::max(count, 1)), layer);
  UpdateTypeAndPictures();
}

void Square::PopLayer() {
  layers.pop_back();
  UpdateTypeAndPictures();
}

void Square::DestroyBlock() {
  constexpr double kBlow = 0.2;
  if (clock::Now() < destroyedAt + kBlow) return;
  const List<Ptr<Square>> all = bigBlock.empty() ? List<Ptr<Square>>{this} : bigBlock;
  // The time is set on all cells of the block before the blow spreads. Neighbours can pass the
  // blow back here, and the check above then ends the recursion.
  for (const auto& square : all) square->destroyedAt = clock::Now();

  // Only a cell that pieces can enter passes the blow on, so a crate that is hit doesn't damage
  // the crate beside it.
  if (CanGoInto())
    for (const auto& next : GetAllNeghborsCross())
      if (!next->CanGoInto() || (next->item && next->item->kind().DestroyByNeighbour))
        next->DestroyBlock();
  // Such a piece takes the whole blow, and the layers of its cell stay.
  if (item && item->kind().DestroyByNeighbour) return item->DestroyItem();
  if (layers.empty() || type == SquareTypes::JellyBlock || kind().undestroyable) return;

  // PopLayer changes `type`, and kind() with it, so the score and the counters must be handled
  // before the layers are removed. A big block scores once, though all its cells lose a layer.
  const SquareTypes gone = type;
  PuzzleSound::Play("block_destroy");
  LevelManager::Score += kind().score;
  effects::Score(this, kind().score, 0);
  for (const auto& counter : LevelData::THIS->TargetCounters) counter->Count(kind().picture);
  for (const auto& square : all) square->PopLayer();
  if (gone == SquareTypes::ThrivingBlock) field->thrivingBlockDestroyed = true;
  // The shell can be created only now, because the removed layer let no piece in.
  if (gone == SquareTypes::SpiralBlock) GenItem(false, ItemsTypes::SPIRAL, 0);
  if (gone == SquareTypes::BigBlock && !layers.Contains(gone))
    for (const auto& square : all) square->bigBlock.clear();
}

}  // namespace ostravel

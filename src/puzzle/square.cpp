/*
 * A cell of the board, which holds at most one piece and knows its neighbours and its fall path.
 * CheckFallOut sends a resting piece along the nextSquare links, and GenItem fills the cell from
 * the object pool. Matches are judged in two ways: GetMatchColorAround counts straight lines,
 * while FindMatchesAround collects a connected group of any shape.
 */
#include "puzzle/square.h"

#include "engine/core/random.h"
#include "puzzle/level_manager.h"
#include "puzzle/waits.h"

namespace ostravel {

FIELDS(Square, Root)

Vec2 Square::place() const {
  const FieldData& data = *field->fieldData;
  // The board is centred on the origin: with 9 columns, column 0 lies 4 widths to the left and
  // column 8 as far to the right. Rows count downwards while y points up.
  return {(float(col) - float(data.maxCols - 1) / 2) * FieldBoard::squareWidth,
          (float(data.maxRows - 1) / 2 - float(row)) * FieldBoard::squareHeight};
}

// --- neighbours

Ptr<Square> Square::GetNeighbor(Vec2 to, bool considerRestrictions) const {
  if (considerRestrictions && directionRestriction.Contains(to)) return nullptr;
  return field->GetSquare(col + int(to.x), row - int(to.y));
}

List<Ptr<Square>> Square::GetAllNeghborsCross() const {
  List<Ptr<Square>> found;
  for (const auto& next :
       {GetNeighborBottom(), GetNeighborTop(), GetNeighborLeft(), GetNeighborRight()})
    if (next && !next->IsNone()) found.Add(next);
  return found;
}

// --- falling

Ptr<SweetItem> Square::GetItemAbove() const {
  // The first piece in the sequence counts, but a square that isn't free hides whatever comes
  // after it.
  for (const auto& before : sequenceBeforeThisSquare) {
    if (!before->IsFree()) return nullptr;
    if (before->item) return before->item;
  }
  return nullptr;
}

bool Square::IsFallPathBlocked() const {
  return std::any_of(sequenceBeforeThisSquare.begin(), sequenceBeforeThisSquare.end(),
                     [](const auto& before) { return !before->IsFree(); });
}

Ptr<Square> Square::GetNextSquareRecursively() const {
  Ptr<Square> farthest;
  // Stops before the first occupied or blocked square, so a piece can't pass another. The result
  // is null if the very next square is unavailable.
  for (Ptr<Square> next = nextSquare; next && next->IsFree() && !next->item;
       next = next->nextSquare)
    farthest = next;
  return farthest;
}

void Square::CheckFallOut() {
  if (!item || !CanGoOut() || LevelManager::THIS->StopFall()) return;
  constexpr float kArrived = 0.3f;
  // A piece still on its way here must come close to the centre before it gets a new target.
  if ((item->place() - place()).Length() > kArrived) return;
  if (auto next = GetNextSquareRecursively()) item->ReplaceCurrentSquareToFalling(next);
}

// --- pieces

void Square::SetItem(const Ptr<SweetItem>& piece) {
  // Links only this square and the new piece; a square that held the piece before isn't cleared
  // here.
  item = piece;
  if (piece) piece->square = this;
}

// Required ingredients are mixed in with the other pieces.
static int IngredientToSpawnOrMinusOne(const Square& square) {
  if (LevelData::THIS->GetTargetsByAction(CollectingTypes::ReachBottom).empty()) return -1;
  for (const auto& spawner : square.authored->spawners) {
    const auto pieces = square.field->GetItems();
    const bool there = std::any_of(pieces.begin(), pieces.end(), [](const auto& piece) {
      return piece->currentType == ItemsTypes::INGREDIENT;
    });
    if (spawner->oneByOne && there) continue;
    // Spawners roll one after another, so a later one gets its chance only if the earlier ones
    // fail: with two shares of 50, the second wins about a quarter of the time.
    if (random::Range(0, 100) < spawner->share) return spawner->ingredient;
  }
  return -1;
}

Ptr<SweetItem> Square::GenItem(bool falling, ItemsTypes itemType, int color) {
  if (!CanGoInto()) return nullptr;
  // Only a request without type and colour can become an ingredient, whose number is then passed
  // on as the colour.
  if (itemType == ItemsTypes::NONE && color < 0 && isEnterPoint && IsFree())
    if (int ingredient = IngredientToSpawnOrMinusOne(*this); ingredient >= 0)
      itemType = ItemsTypes::INGREDIENT, color = ingredient;
  const Ptr<Node> object = ObjectPooler::Instance->GetPooledObject(NameOf(itemType));
  object->SetParent(field->GameField.get());
  const Ptr<SweetItem> piece = object->Get<SweetItem>();
  piece->field = field;
  SetItem(piece);
  piece->kind().InitItem(*piece);
  if (color < 0)
    piece->GenColor(field->colorGenerator);
  else
    piece->SetColor(color);
  if (itemType != ItemsTypes::NONE) piece->PlayAnimation(SweetItem::Motion::kAppear);
  piece->SetPlace(place());
  if (falling) piece->StartFalling();
  return piece;
}

static bool Matches(const Ptr<SweetItem>& piece, int color) {
  return piece && piece->CanMatch() && piece->color() == color;
}

int Square::GetMatchColorAround(int color) const {
  auto run = [&](Vec2 way) {
    int count = 0;
    for (Ptr<Square> next = GetNeighbor(way); next && Matches(next->item, color);
         next = next->GetNeighbor(way))
      count++;
    return count;
  };
  // The square itself isn't counted, and the directions aren't added up: two matches to the left,
  // one to the right and one above give 3.
  return std::max(run({-1, 0}) + run({1, 0}), run({0, -1}) + run({0, 1}));
}

List<Ptr<SweetItem>> Square::FindMatchesAround(int matches) const {
  if (!item || !item->CanMatch()) return {};
  List<Ptr<SweetItem>> found{item};
  // The list grows while it is walked, so neighbours of neighbours are reached too; the Contains
  // check keeps a piece from being added twice and ends the search.
  for (int i = 0; i < found.Count(); i++)
    for (const auto& next : found[i]->square->GetAllNeghborsCross())
      if (Matches(next->item, item->color()) && !found.Contains(next->item)) found.Add(next->item);
  // The starting piece counts, so a minimum of 3 needs two others.
  return found.Count() < matches ? List<Ptr<SweetItem>>() : found;
}

}  // namespace ostravel

#include "puzzle/field_board.h"

#include "engine/core/random.h"
#include "puzzle/item_kinds.h"
#include "puzzle/level_manager.h"

namespace ostravel {

FIELDS(FieldBoard, Root)

void FieldBoard::Wake() { LevelManager::OnTurnEnd.Add({this, &FieldBoard::OnTurnEnd}); }

// --- cells

Ptr<Square> FieldBoard::GetSquare(int col, int row, bool safe) const {
  const int cols = fieldData->maxCols, rows = fieldData->maxRows;
  if (safe) col = std::clamp(col, 0, cols - 1), row = std::clamp(row, 0, rows - 1);
  if (col < 0 || col >= cols || row < 0 || row >= rows) return nullptr;
  return squaresArray.Get(row * cols + col);
}

Ptr<Square> FieldBoard::GetSquare(Vec2 position) const {
  return GetSquare(int(std::lround(position.x)), int(std::lround(position.y)));
}

Ptr<Square> FieldBoard::SquareAt(Vec2 place) const {
  const Vec2 first = squaresArray[0]->place();
  return GetSquare({(place.x - first.x) / squareWidth, (first.y - place.y) / squareHeight});
}

List<Ptr<Square>> FieldBoard::GetEmptySquares() const {
  List<Ptr<Square>> found;
  for (const auto& square : squaresArray)
    if (square->IsFree() && !square->item && square->linkedEnterSquare &&
        !square->IsFallPathBlocked())
      found.Add(square);
  return found;
}

List<Waypoint> FieldBoard::GetWaypoints(const Ptr<Square>& start, const Ptr<Square>& dest) const {
  List<Waypoint> way;
  for (Ptr<Square> at = start; at && way.size() <= squaresArray.size(); at = at->nextSquare) {
    if (at != start && !at->IsFree()) break;
    way.Add({at->place(), at, bool(at->teleportOrigin)});
    if (at == dest) return way;
  }
  return {};
}

// --- pieces

List<Ptr<SweetItem>> FieldBoard::GetItems(bool onlySimple, const List<Ptr<SweetItem>>& exceptItems,
                                          bool nonDestroying) const {
  List<Ptr<SweetItem>> found;
  for (const auto& square : squaresArray) {
    const SweetItem* piece = square->item.get();
    if (!piece || (nonDestroying && piece->destroying)) continue;
    if (onlySimple &&
        (piece->currentType != ItemsTypes::NONE || piece->NextType != ItemsTypes::NONE))
      continue;
    if (!exceptItems.Contains(square->item)) found.Add(square->item);
  }
  return found;
}

List<Ptr<SweetItem>> FieldBoard::GetRandomItems(int count) const {
  List<Ptr<SweetItem>> all = GetItems(true), chosen;
  for (; count > 0 && !all.empty(); count--) {
    const int i = random::Range(0, all.Count());
    chosen.Add(all[i]);
    all.RemoveAt(i);
  }
  return chosen;
}

List<Ptr<SweetItem>> FieldBoard::GetAllExtaItems() const {
  List<Ptr<SweetItem>> found;
  for (const auto& piece : GetItems())
    if (piece->currentType != ItemsTypes::NONE && piece->Combinable()) found.Add(piece);
  return found;
}

bool FieldBoard::DestroyingItemsExist() const {
  return std::any_of(squaresArray.begin(), squaresArray.end(),
                     [](const auto& square) { return square->item && square->item->destroying; });
}

void FieldBoard::RegenItems(bool all) {
  for (const auto& piece : GetItems(true))
    if (all || !piece->square->IsFallPathBlocked()) piece->GenColor(colorGenerator);
}

void FieldBoard::FixedFrame() {
  const auto& levels = LevelManager::THIS;
  if (!levels->levelLoaded || levels->field() != Ptr<FieldBoard>(this)) return;
  if (levels->gameStatus() == GameState::RegenLevel) return;
  for (const auto& square : squaresArray)
    if (square->isEnterPoint && !square->item && square->IsFree()) square->GenItem(true);
}

// --- spreading layers

void FieldBoard::OnTurnEnd() {
  if (LevelManager::THIS->field() != Ptr<FieldBoard>(this)) return;
  CountDownBombs(*this);
  if (!std::exchange(thrivingBlockDestroyed, false)) SpreadLayer(SquareTypes::ThrivingBlock);
  SpreadLayer(SquareTypes::ChocoSpread);
}

// A random cell with this layer spreads to an open neighbour with a plain piece.
void FieldBoard::SpreadLayer(SquareTypes layer) {
  List<Ptr<Square>> open;
  for (const auto& square : squaresArray)
    if (square->type == layer)
      for (const auto& next : square->GetAllNeghborsCross())
        if (next->layers.empty() && next->item && next->item->currentType == ItemsTypes::NONE &&
            !next->item->destroying)
          open.Add(next);
  if (open.empty()) return;
  const Ptr<Square> next = open[random::Range(0, open.Count())];
  next->item->DestroyBehaviour();
  next->SetType(layer);
}

}  // namespace ostravel

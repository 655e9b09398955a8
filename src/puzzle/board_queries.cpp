// What lies where on the board in play.
#include "puzzle/level_manager.h"

namespace ostravel {
namespace {

void Walk(const Ptr<Square>& from, Vec2 way, List<Ptr<Square>>& found) {
  for (Ptr<Square> next = from->GetNeighbor(way, false); next;
       next = next->GetNeighbor(way, false)) {
    if (next->kind().undestroyable) return;
    if (!next->IsNone()) found.Add(next);
  }
}

List<Ptr<SweetItem>> PiecesOn(const List<Ptr<Square>>& squares) {
  List<Ptr<SweetItem>> found;
  for (const auto& square : squares)
    if (square->item) found.Add(square->item);
  return found;
}

}  // namespace

Ptr<FieldBoard> LevelManager::field() const { return fieldBoards.Get(currentSubLevel - 1); }

Ptr<Square> LevelManager::GetSquare(int col, int row, bool safe) const {
  return field()->GetSquare(col, row, safe);
}

List<Ptr<Square>> LevelManager::GetRowSquare(const Ptr<Square>& square) const {
  List<Ptr<Square>> found{square};
  Walk(square, {-1, 0}, found);
  Walk(square, {1, 0}, found);
  return found;
}

List<Ptr<Square>> LevelManager::GetColumnSquare(const Ptr<Square>& square) const {
  List<Ptr<Square>> found{square};
  Walk(square, {0, -1}, found);
  Walk(square, {0, 1}, found);
  return found;
}

List<Ptr<SweetItem>> LevelManager::GetRow(const Ptr<Square>& square) const {
  return PiecesOn(GetRowSquare(square));
}
List<Ptr<SweetItem>> LevelManager::GetColumn(const Ptr<Square>& square) const {
  return PiecesOn(GetColumnSquare(square));
}

List<Ptr<SweetItem>> LevelManager::GetColumn(int col) const {
  List<Ptr<Square>> squares;
  for (int row = 0; row < field()->fieldData->maxRows; row++) squares.Add(GetSquare(col, row));
  return PiecesOn(squares);
}

List<Ptr<Square>> LevelManager::GetSquaresAroundSquare(const Ptr<Square>& square) const {
  List<Ptr<Square>> found;
  for (int row = square->row - 1; row <= square->row + 1; row++)
    for (int col = square->col - 1; col <= square->col + 1; col++)
      if (auto near = GetSquare(col, row); near && !near->IsNone()) found.Add(near);
  return found;
}

List<Ptr<SweetItem>> LevelManager::GetItemsAround9(const Ptr<Square>& square) const {
  return PiecesOn(GetSquaresAroundSquare(square));
}

}  // namespace ostravel

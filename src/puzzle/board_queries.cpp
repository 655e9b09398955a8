// Looks up cells and pieces on the current board.
#include "puzzle/level_manager.h"

namespace ostravel {
namespace {

void AddSquaresUntilIndestructible(const Ptr<Square>& from, Vec2 way, List<Ptr<Square>>& found) {
  for (Ptr<Square> next = from->GetNeighbor(way, false); next;
       next = next->GetNeighbor(way, false)) {
    if (next->kind().undestroyable) return;
    if (!next->IsNone()) found.Add(next);
  }
}

}  // namespace

Ptr<FieldBoard> LevelManager::field() const { return fieldBoards.Get(currentSubLevel - 1); }

Ptr<Square> LevelManager::GetSquare(int col, int row, bool safe) const {
  return field()->GetSquare(col, row, safe);
}

List<Ptr<Square>> LevelManager::GetRowSquare(const Ptr<Square>& square) const {
  List<Ptr<Square>> found{square};
  AddSquaresUntilIndestructible(square, {-1, 0}, found);
  AddSquaresUntilIndestructible(square, {1, 0}, found);
  return found;
}

List<Ptr<Square>> LevelManager::GetColumnSquare(const Ptr<Square>& square) const {
  List<Ptr<Square>> found{square};
  AddSquaresUntilIndestructible(square, {0, -1}, found);
  AddSquaresUntilIndestructible(square, {0, 1}, found);
  return found;
}

List<Ptr<Square>> LevelManager::GetSquaresAroundSquare(const Ptr<Square>& square) const {
  List<Ptr<Square>> found;
  for (int row = square->row - 1; row <= square->row + 1; row++)
    for (int col = square->col - 1; col <= square->col + 1; col++)
      if (auto near = GetSquare(col, row); near && !near->IsNone()) found.Add(near);
  return found;
}

}  // namespace ostravel

#include "puzzle/combine_manager.h"

#include "puzzle/level_manager.h"

namespace ostravel {
namespace {

// The shapes and their bonus pieces, best first. A group of pieces is searched for them in this
// order; each shape may be rotated.
constexpr struct {
  ItemsTypes leaves;
  const char* cells;  // row by row
} kShapes[] = {
    {ItemsTypes::MULTICOLOR, "xxxxx"},        {ItemsTypes::PACKAGE, "xxx x.. x.."},
    {ItemsTypes::PACKAGE, "xxx .x. .x."},     {ItemsTypes::PACKAGE, ".x. xxx .x."},
    {ItemsTypes::HORIZONTAL_STRIPED, "xxxx"},  // four in a column give VERTICAL_STRIPED
    {ItemsTypes::MARMALADE, "xx xx"},         {ItemsTypes::NONE, "xxx"},
};

struct Cell {
  int col, row;
  auto operator<=>(const Cell&) const = default;
};
struct Shape {
  ItemsTypes leaves;
  std::vector<Cell> cells;  // relative to the first one
};

std::vector<Shape> RotatedShapes() {
  std::vector<Shape> all;
  for (const auto& shape : kShapes) {
    std::vector<Cell> cells;
    Cell at{0, 0};
    for (const char* c = shape.cells; *c; c++) {
      if (*c == 'x') cells.push_back(at);
      at = *c == ' ' ? Cell{0, at.row + 1} : Cell{at.col + 1, at.row};
    }
    for (int turn = 0; turn < 4; turn++) {
      for (Cell& cell : cells) cell = {-cell.row, cell.col};
      std::sort(cells.begin(), cells.end());
      const bool stands = shape.leaves == ItemsTypes::HORIZONTAL_STRIPED && turn % 2 == 0;
      Shape turned{stands ? ItemsTypes::VERTICAL_STRIPED : shape.leaves, cells};
      for (Cell& cell : turned.cells) cell.col -= cells[0].col, cell.row -= cells[0].row;
      const bool known = std::any_of(all.begin(), all.end(), [&](const Shape& other) {
        return other.leaves == turned.leaves && other.cells == turned.cells;
      });
      if (!known) all.push_back(std::move(turned));
    }
  }
  return all;
}

using Group = std::map<Cell, Ptr<SweetItem>>;

List<Ptr<SweetItem>> PiecesInShape(const Group& group, const Shape& shape, Cell from) {
  List<Ptr<SweetItem>> pieces;
  for (const Cell& cell : shape.cells) {
    const auto found = group.find({from.col + cell.col, from.row + cell.row});
    if (found == group.end()) return {};
    pieces.Add(found->second);
  }
  return pieces;
}

Ref<Combine> BestCombine(const Group& group, const Ptr<SweetItem>& moved) {
  static const std::vector<Shape> shapes = RotatedShapes();
  Ref<Combine> best;
  for (const Shape& shape : shapes) {
    const bool alike = best && IsStriped(best->nextType) && IsStriped(shape.leaves);
    if (best && best->nextType != shape.leaves && !alike) break;
    for (const auto& [from, piece] : group) {
      auto pieces = PiecesInShape(group, shape, from);
      const bool with_moved = moved && pieces.Contains(moved);
      if (pieces.empty() || (best && !with_moved)) continue;
      best = Make<Combine>();
      best->items = std::move(pieces);
      best->color = piece->color();
      best->nextType = shape.leaves;
      if (with_moved || !moved) return best;
    }
  }
  return best;
}

void SortLargestFirst(List<Ref<Combine>>& combines) {
  std::stable_sort(combines.begin(), combines.end(),
                   [](const auto& a, const auto& b) { return a->items.size() > b->items.size(); });
}

}  // namespace

List<Ref<Combine>> Combine::FindCombines(const List<Ptr<SweetItem>>& pieces,
                                         const Ptr<SweetItem>& moved) {
  Group group;
  for (const auto& piece : pieces) group[{piece->square->col, piece->square->row}] = piece;
  List<Ref<Combine>> found;
  while (group.size() > 2) {
    const Ref<Combine> combine = BestCombine(group, moved);
    if (!combine) break;
    for (const auto& piece : combine->items) group.erase({piece->square->col, piece->square->row});
    found.Add(combine);
  }
  SortLargestFirst(found);
  return found;
}

List<Ref<Combine>> GetCombines(const Ptr<FieldBoard>& field) {
  List<Ref<Combine>> found;
  std::vector<const SweetItem*> seen;
  for (const auto& square : field->GetSquares()) {
    if (!square->item || std::count(seen.begin(), seen.end(), square->item.get())) continue;
    const auto group = square->FindMatchesAround();
    for (const auto& piece : group) seen.push_back(piece.get());
    for (const auto& combine : Combine::FindCombines(group)) found.Add(combine);
  }
  SortLargestFirst(found);
  return found;
}

List<Ref<Combine>> SweetItem::GetMatchesAround() {
  return Combine::FindCombines(square->FindMatchesAround(), this);
}

}  // namespace ostravel

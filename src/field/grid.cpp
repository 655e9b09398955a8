#include "field/grid.h"

#include "state/contest_records.h"

namespace ostravel {

int Grid::MAP_SIZE = 2048;
int Grid::ZW = 32;
int Grid::ZH = 32;
int Grid::ZN = 64;
Vec2 Grid::center;

void Grid::SetCenter(int x, int y) { center = {float(x), float(y)}; }

std::map<int, Ref<FieldObject>> Grid::foIndexMap;

int Grid::CodeAt(int x, int y) {
  auto it = foIndexMap.find(GetIndex(x, y));
  return it == foIndexMap.end() ? 0 : it->second->code;
}

Vec2 Grid::Center() { return center; }

}  // namespace ostravel

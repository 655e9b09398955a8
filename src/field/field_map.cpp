#include "field/field_map.h"

#include <cmath>
#include <unordered_map>

#include "field/grid.h"
#include "field/layers.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(FieldMap, Root)

Ptr<FieldMap> FieldMap::instance;

void FieldMap::Wake() { instance = this; }

void FieldMap::Start() {
  terrain.Load("FieldMap");
  PrepareTiles();
  Grid::OnCenterChanged.Add(Handler(this, &FieldMap::ScheduleVegetationUpdate));
}

void FieldMap::OnDestroy() {
  if (instance == Ptr<FieldMap>(this)) instance = nullptr;
}

void FieldMap::PrepareTiles() {
  static const List<std::string> kHome{"fo_501", "fo_502", "fo_503", "fo_504",
                                       "fo_505", "fo_601", "fo_602", "fo_603"},
      kWar{"fo_604", "fo_605", "fo_606"};
  Clear();
  war = Data()->IsInBF();
  int type = 0;
  for (const std::string& name : war ? kWar : kHome) {
    factory[type] = {type,   Core::res()->Get<Sprite>("Image/Tiles/Forest/" + name),
                     node(), layers::kThings,
                     {},     {}};
    type++;
  }
}

void FieldMap::Generate(int x, int y) {
  if (!Grid::IsOnMap(x, y)) return;
  auto kind = factory.find(GetType(x, y));
  if (kind == factory.end()) return;
  auto tile = kind->second.Get();
  tile->SetGrid(x, y);
  // Spreads trees irregularly, so that they don't look planted.
  const unsigned any = unsigned(x) * 73856093u ^ unsigned(y) * 19349663u;
  const Vec2 shift{float(any % 61) - 30, float(any / 61 % 47) - 23};
  tile->node()->SetPosition(Vec3(Grid::GetPos(x, y) + shift, shift.y));
  tile->flip_x = any / 4099 % 2;
  tileMap[Grid::GetIndex(x, y)] = tile;
}

void FieldMap::Release(int index) {
  auto tile = tileMap.find(index);
  if (tile == tileMap.end()) return;
  factory[tile->second->type].Release(tile->second);
  tileMap.erase(tile);
}

void FieldMap::LateFrame() {
  if (!std::exchange(stale, false)) return;
  if (war != Data()->IsInBF()) PrepareTiles();
  PlaceVegetationInView();
}

void FieldMap::PlaceVegetationInView() {
  const Bound& view = Grid::gbound;
  const int left = int(view.l) - EDGE, right = int(view.r) + EDGE, bottom = int(view.b) - EDGE,
            top = int(view.t) + EDGE;
  List<int> gone;
  for (auto& [index, tile] : tileMap)
    if (tile->x < left || tile->x > right || tile->y < bottom || tile->y > top ||
        Grid::foIndexMap.contains(index))
      gone.Add(index);
  for (int index : gone) Release(index);
  for (int x = left; x <= right; x++)
    for (int y = bottom; y <= top; y++) {
      const int index = Grid::GetIndex(x, y);
      if (!tileMap.contains(index) && !Grid::foIndexMap.contains(index)) Generate(x, y);
    }
}

void FieldMap::Clear() {
  tileMap.clear();
  factory.clear();
  while (node()->ChildCount()) node()->Child(0)->DestroyNow();
}

}  // namespace ostravel

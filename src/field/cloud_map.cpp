#include "field/cloud_map.h"

#include <cmath>
#include <set>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/core/redraw_later.h"
#include "field/grid.h"
#include "field/layers.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(CloudMap, Root, v)

void CloudMap::Wake() {
  position = {random::Range(0.f, 256.f) * Grid::GW, 0};
  COUNT = std::max(1, int(std::nearbyint(-Grid::GW / v)));
}

void CloudMap::Start() {
  node()->SetPosition(position);
  terrain.Load("FieldMap");
  const Color cloud = Color().Alpha(0.86f);
  auto shadow = Core::res()->Get<Sprite>("cloud_shadow");
  for (int i = 0; i < 3; i++) {
    auto sprite = Core::res()->Get<Sprite>("cloud_" + std::to_string(i + 1));
    factory[i] = {i, sprite, node(), layers::kSky + 1, cloud, {}};
    shadowFactory[i] = {i, shadow, node(), layers::kSky, {}, {}};
  }
  Grid::OnCenterChanged.Add(Handler(this, &CloudMap::OnCenterChanged));
}

void CloudMap::Frame() {
  if (behind::Has(node())) return;
  const RedrawLater pace;
  position.x += v * float(clock::Delta());
  node()->SetPosition(position);
  if (++frame % COUNT == 0) OnCenterChanged();
}

void CloudMap::Generate(int x, int y) {
  constexpr int kApart = 3;  // cells between clouds
  if (!Grid::IsOnMap(x, y) || x % kApart || y % kApart) return;
  const int type = GetType(x, y);
  if (!factory.contains(type)) return;
  auto cloud = factory[type].Get(), shadow = shadowFactory[type].Get();
  const float scale = 3 + float(x * y / 9 % 10) * 0.1f;
  cloud->SetGrid(x, y);
  cloud->node()->SetScale({scale, scale, 1});
  const Vec2 size = cloud->LocalRect().size() * scale;
  shadow->SetGrid(x, y);
  shadow->node()->SetPosition(cloud->node()->position().xy() - Vec2{size.x * 0.5f, size.y * 0.3f});
  shadow->node()->SetScale({scale / 2, scale / 2, 1});
  tileMap[{x, y}] = cloud;
  shadowMap[{x, y}] = shadow;
}

void CloudMap::Release(const Cell& cell) {
  for (auto [map, pools] : {std::pair{&tileMap, &factory}, {&shadowMap, &shadowFactory}}) {
    auto tile = map->find(cell);
    if (tile == map->end()) continue;
    (*pools)[tile->second->type].Release(tile->second);
    map->erase(tile);
  }
}

// Clouds come from the right, so more of them are created on that side.
void CloudMap::OnCenterChanged() {
  const bool clear = Data()->IsInBF();  // also while visiting one
  const int drift = int(Grid::GetGrid(position.xy()).x);
  const Bound& view = Grid::gbound;
  std::set<Cell> stale;
  for (auto& [cell, cloud] : tileMap) stale.insert(cell);
  for (int x = int(view.l) - 5; x <= int(view.r) + 8 && !clear; x++)
    for (int y = int(view.b) - 3; y <= int(view.t) + 3; y++) {
      const Cell cell{x - drift, y};
      stale.erase(cell);
      if (!tileMap.contains(cell)) Generate(cell.first, cell.second);
    }
  for (const Cell& cell : stale) Release(cell);
}

void CloudMap::Clear() {
  tileMap.clear();
  shadowMap.clear();
  while (node()->ChildCount()) node()->Child(0)->DestroyNow();
}

}  // namespace ostravel

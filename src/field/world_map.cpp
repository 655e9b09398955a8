#include "field/world_map.h"

#include <cmath>

#include "field/grid.h"
#include "services/core.h"
#include "services/resource_manager.h"
#include "state/data_manager.h"

namespace ostravel {

FIELDS(WorldMap, Root)
FIELDS(Ground, WorldSprite, land)

namespace {

bool IsWar() { return DataManager::instance->IsInBF(); }

}  // namespace

void WorldMap::Start() {
  container = Node::Create("World", node());
  Grid::OnCenterChanged.Add(Handler(this, &WorldMap::OnCenterChanged));
  PrepareTiles();
  OnCenterChanged();
}

void WorldMap::PrepareTiles() {
  if (!container) return;  // it starts soon, and finds out by itself
  war = IsWar();
  while (container->ChildCount()) container->Child(0)->DestroyNow();
  for (int x = -SIZE; x <= SIZE; x++)
    for (int y = -SIZE; y <= SIZE; y++) tiles[x + SIZE][y + SIZE] = GenerateTile(x, y);
}

Ptr<Node> WorldMap::GenerateTile(int x, int y) {
  Ptr<Node> tile = Core::res()->Instant(war ? "battleworld" : "world", container);
  tile->name = "Tile";
  tile->SetPosition(Vec2{GW * float(x), GH * float(y)});
  return tile;
}

void WorldMap::OnCenterChanged() {
  if (war != IsWar()) PrepareTiles();  // a visit leads to another kind of world
  SetCenter(Grid::pos.xy());
}

void WorldMap::SetCenter(Vec2 pos) {
  container->SetPosition(Vec2{GW * std::nearbyint(pos.x / GW), GH * std::nearbyint(pos.y / GH)});
}

void Ground::Wake() {
  for (int i = 0; i < CUT * CUT; i++)
    parts.Add(Core::res()->Get<Sprite>(land + "_" + std::to_string(i)));
}

void Ground::Paint(Painter& painter) {
  constexpr float kSide = WorldMap::GW / CUT;
  for (int i = 0; i < parts.Count(); i++) {
    const Vec2 at{kSide * float(i % CUT) - WorldMap::GW / 2,
                  WorldMap::GH / 2 - kSide * float(i / CUT + 1)};
    if (parts[i]) painter.Sprite(*parts[i], {at.x, at.y, kSide, kSide});
  }
}

}  // namespace ostravel

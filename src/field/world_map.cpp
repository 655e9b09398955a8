#include "field/world_map.h"

#include <cmath>

#include "engine/draw/ahead.h"
#include "field/grid.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/worlds.h"

namespace ostravel {

FIELDS(WorldMap, Root, vcloud, hcloud)
FIELDS(Ground, WorldSprite, land)
FIELDS(EdgeCloud, WorldSprite)

namespace {

bool InBattlefieldOrWar() { return Data()->IsInBF(); }

}  // namespace

void WorldMap::Start() {
  container = Node::Create("World", node());
  Grid::OnCenterChanged.Add(Handler(this, &WorldMap::OnCenterChanged));
  PrepareTiles();
  OnCenterChanged();
}

void WorldMap::PrepareTiles() {
  if (!container) return;  // still loading: Start will call this function
  war = InBattlefieldOrWar();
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
  if (war != InBattlefieldOrWar()) PrepareTiles();  // a visit may lead to another kind of world
  SetCenter(Grid::pos.xy());
}

void WorldMap::SetCenter(Vec2 pos) {
  container->SetPosition(Vec2{GW * std::nearbyint(pos.x / GW), GH * std::nearbyint(pos.y / GH)});
  for (auto& ground : container->AllHereOrBelow<Ground>()) ground->PrefetchPictures();
  constexpr float kReach = 600;  // distance at which an edge may become visible
  // One cell more on each side, so that objects at the edge are visible.
  const float begin = -Grid::GW, end = Grid::GW * float(Grid::MAP_SIZE);
  const Bound& view = Grid::bound;
  const bool right = pos.x > end / 2, upper = pos.y > end / 2;
  vcloud->SetActive(view.l < kReach || view.r > end - kReach);
  vcloud->SetRotation(right ? 90 : -90);
  vcloud->SetPosition(Vec2{right ? end : begin, CGH * std::nearbyint(pos.y / CGH)});
  hcloud->SetActive(view.b < kReach || view.t > end - kReach);
  hcloud->SetRotation(upper ? 180 : 0);
  hcloud->SetPosition(Vec2{CGW * std::nearbyint(pos.x / CGW), upper ? end : begin});
}

void Ground::Wake() {
  for (int i = 0; i < CUT * CUT; i++)
    parts.Add(Core::res()->Get<Sprite>(land + "_" + std::to_string(i)));
}

Rect Ground::PlaceOf(int part) const {
  constexpr float kSide = WorldMap::GW / CUT;
  return {kSide * float(part % CUT) - WorldMap::GW / 2,
          WorldMap::GH / 2 - kSide * float(part / CUT + 1), kSide, kSide};
}

void Ground::Paint(Painter& painter) {
  for (int i = 0; i < parts.Count(); i++)
    if (parts[i]) painter.Sprite(*parts[i], PlaceOf(i));
  auto data = Data();
  if (Worlds::IsWarInView() && !data->isVisitWorld && data->kingdom->loc.Count() > 2)
    DarkenAllButHomeBlock(painter);
}

void Ground::PrefetchPictures() const {
  constexpr float kSoon = 600;
  const Vec2 middle = node()->position().xy() + node()->parent()->position().xy();
  const Rect view = Grid::bound.rect();
  const Rect soon{view.x - kSoon, view.y - kSoon, view.w + 2 * kSoon, view.h + 2 * kSoon};
  for (int i = 0; i < parts.Count(); i++) {
    Rect part = PlaceOf(i);
    part.x += middle.x, part.y += middle.y;
    if (part.Overlaps(soon)) ahead::Prefetch(parts[i]);
  }
}

void Ground::DarkenAllButHomeBlock(Painter& painter) const {
  constexpr int kBlock = 400;  // cells a side
  const Color shade{0, 0, 0, 0.45f};
  const List<int>& home = Data()->kingdom->loc;
  const Vec2 middle = node()->position().xy() + node()->parent()->position().xy();
  const Vec2 low = Grid::GetPos(home[1] / kBlock * kBlock, home[2] / kBlock * kBlock) - middle;
  const Rect tile{-WorldMap::GW / 2, -WorldMap::GH / 2, WorldMap::GW, WorldMap::GH};
  const Rect own = Rect{low.x, low.y, Grid::GW * kBlock, Grid::GH * kBlock}.Common(tile);
  if (own.w <= 0 || own.h <= 0) return painter.Fill(tile, shade);
  for (const Rect& beyond : {Rect{tile.x, tile.y, own.x - tile.x, tile.h},
                             Rect{own.right(), tile.y, tile.right() - own.right(), tile.h},
                             Rect{own.x, tile.y, own.w, own.y - tile.y},
                             Rect{own.x, own.top(), own.w, tile.top() - own.top()}})
    if (beyond.w > 0 && beyond.h > 0) painter.Fill(beyond, shade);
}

void EdgeCloud::Paint(Painter& painter) {
  if (!sprite()) return;
  constexpr int kSteps = 8;       // to each side
  constexpr float kInward = 170;  // how far it covers the world
  constexpr float kDepth = 2600;  // more than any screen shows beyond the edge
  const Color white = Color::Rgb(0xF6FAFD);
  const Vec2 size = sprite()->size;
  const float low = kInward - size.y;
  painter.Fill({-kSteps * size.x, low - kDepth, 2 * kSteps * size.x, kDepth}, white);
  for (float row = 0; row < kDepth; row += size.y * 0.9f)
    for (int i = -kSteps; i < kSteps; i++)
      painter.Sprite(*sprite(), {(float(i) + row / kDepth) * size.x, low - row, size.x, size.y});
}

}  // namespace ostravel

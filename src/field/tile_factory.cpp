#include "field/tile_factory.h"

#include "field/grid.h"
#include "field/label_tile.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(Tile, WorldSprite)

void Tile::SetTile(int t, const Ref<Sprite>& s) {
  type = t;
  SetSprite(s);
}

void Tile::SetGrid(int gx, int gy) {
  x = gx;
  y = gy;
  node()->name = std::to_string(gx) + "_" + std::to_string(gy);
  node()->SetPosition(Grid::GetPos(gx, gy));
  sorting_order = LabelTile::SortOrderOf(gy);
  node()->SetActive(true);
}

Ptr<Tile> TileFactory::Get() {
  if (reserve.empty()) return Create();
  auto tile = reserve.back();
  reserve.pop_back();
  return tile;
}

Ptr<Tile> TileFactory::Create() {
  Node* node = Node::Create("Tile", parent.get());
  node->SetActive(false);
  Ptr<Tile> tile = node->Add<Tile>();
  tile->SetTile(type, sprite);
  tile->SetLayer(layer);
  tile->SetColor(color);
  return tile;
}

void TileFactory::Release(const Ptr<Tile>& t) {
  if (!t) return;
  t->node()->SetActive(false);
  reserve.Add(t);
}

void TerrainBytes::Load(const std::string& file) {
  for (auto& [name, files] : Core::res()->bundleMap)
    if (bytes.empty()) bytes = files->Bytes("data/" + file + ".bytes");
}

int TerrainBytes::GetType(int x, int y) const {
  const int place = x % SIZE + SIZE * (y % SIZE);
  return place >= 0 && place < int(bytes.size()) ? uint8_t(bytes[size_t(place)]) : 0;
}

}  // namespace ostravel

// Pools of sprites for things that are on hundreds of cells, such as trees and clouds. A sprite is
// reused when its cell leaves the view.
#pragma once

#include "state/forward.h"
#include "ui/ui.h"

namespace ostravel {

class Tile : public WorldSprite {
 public:
  int x = 0, y = 0;  // cell
  int type = 0;      // number of its sprite in the layer

  void SetTile(int t, const Ref<Sprite>& s);
  void SetGrid(int gx, int gy);  // also shows the tile
  void SetLayer(int layer) { sorting_layer = layer; }
};

// The tiles for one sprite of a layer.
struct TileFactory {
  int type;
  Ref<Sprite> sprite;
  Ptr<Node> parent;
  int layer;
  Color color;
  List<Ptr<Tile>> reserve;

  Ptr<Tile> Get();
  Ptr<Tile> Create();
  void Release(const Ptr<Tile>& t);
};

// The sprite of each cell, in a pattern that repeats every 256 cells.
struct TerrainBytes {
  static constexpr int SIZE = 256;
  std::string bytes;

  void Load(const std::string& file);
  int GetType(int x, int y) const;  // 0 if unknown
};

}  // namespace ostravel

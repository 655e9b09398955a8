// Pictures that stand on the map's cells by the hundred, such as trees and clouds: lent for a cell
// while it is in view, and used again for another.
#pragma once

#include "state/forward.h"
#include "ui/ui.h"

namespace ostravel {

class Tile : public WorldSprite {
 public:
  int x = 0, y = 0;  // cell
  int type = 0;      // the number of its sprite in the layer

  void SetTile(int t, const Ref<Sprite>& s);
  void SetGrid(int gx, int gy);  // also shows the tile
  void SetLayer(int layer) { sorting_layer = layer; }
};

// All tiles that show the same sprite of a layer.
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

// Which sprite a cell has, by layers that repeat every 256 cells.
struct TerrainBytes {
  static constexpr int SIZE = 256;
  std::string bytes;

  void Load(const std::string& file);
  int GetType(int x, int y) const;  // 0 where nothing is known
};

}  // namespace ostravel

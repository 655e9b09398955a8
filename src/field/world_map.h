// The ground of the world map: nine large tiles that move along with the view, and clouds at the
// edge of the world.
#pragma once

#include "state/forward.h"
#include "ui/ui.h"

namespace ostravel {

class WorldMap : public Component {
 public:
  static constexpr int SIZE = 1;                // tiles on each side of the middle one
  static constexpr float GW = 4096, GH = 4096;  // a tile
  static constexpr float CGW = 512, CGH = 512;  // size of the cloud pattern at the edges
  // Clouds beside the world, and those above and below it.
  Ptr<Node> vcloud, hcloud;
  Ptr<Node> container;  // parent of the tiles
  Ptr<Node> tiles[2 * SIZE + 1][2 * SIZE + 1];

  void PrepareTiles();  // grass, or scorched earth in the worlds of a contest
  Ptr<Node> GenerateTile(int x, int y);
  void OnCenterChanged();
  void SetCenter(Vec2 pos);
  void Start() override;

 private:
  bool war = false;
};

// A tile of the ground, made of several pictures, since a single one would be too large for many
// phones. In the war of continents, the ground outside the player's own block is dark.
class Ground : public WorldSprite {
 public:
  static constexpr int CUT = 4;  // pictures on each side
  std::string land;
  void Wake() override;
  void Paint(Painter& painter) override;
  void PrefetchPictures() const;  // prefetches pictures that will soon be visible

 private:
  Rect PlaceOf(int part) const;
  void DarkenAllButHomeBlock(Painter& painter) const;
  List<Ref<Sprite>> parts;
};

// Clouds that hide everything below their upper edge.
class EdgeCloud : public WorldSprite {
 public:
  void Paint(Painter& painter) override;
};

}  // namespace ostravel

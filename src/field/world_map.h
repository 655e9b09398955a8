// The ground of the world map: nine large tiles that go along with the view, and clouds where the
// world ends.
#pragma once

#include "state/forward.h"
#include "ui/ui.h"

namespace ostravel {

class WorldMap : public Component {
 public:
  static constexpr int SIZE = 1;                // tiles on each side of the middle one
  static constexpr float GW = 4096, GH = 4096;  // a tile
  static constexpr float CGW = 512, CGH = 512;  // the pattern of the clouds at the world's edges
  // The clouds beside the world, and those below or above it.
  Ptr<Node> vcloud, hcloud;
  Ptr<Node> container;  // of the tiles
  Ptr<Node> tiles[2 * SIZE + 1][2 * SIZE + 1];

  void PrepareTiles();  // grass, or scorched earth in the worlds of a contest
  Ptr<Node> GenerateTile(int x, int y);
  void OnCenterChanged();
  void SetCenter(Vec2 pos);
  void Start() override;

 private:
  bool war = false;
};

// A tile of the ground, put together from several pictures, as one picture would be too large for
// many phones. In the war of continents the ground beyond the player's own block is dark.
class Ground : public WorldSprite {
 public:
  static constexpr int CUT = 4;  // pictures a side
  std::string land;
  void Wake() override;
  void Paint(Painter& painter) override;
  void Expect() const;  // what comes into view soon

 private:
  Rect PlaceOf(int part) const;
  void Dim(Painter& painter) const;
  List<Ref<Sprite>> parts;
};

// A bank of clouds that hides all below its upper edge.
class EdgeCloud : public WorldSprite {
 public:
  void Paint(Painter& painter) override;
};

}  // namespace ostravel

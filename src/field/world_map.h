// The ground of the world map: nine large tiles that go along with the view.
#pragma once

#include "state/forward.h"
#include "ui/ui.h"

namespace ostravel {

class WorldMap : public Component {
 public:
  static constexpr int SIZE = 1;                // tiles on each side of the middle one
  static constexpr float GW = 4096, GH = 4096;  // a tile
  Ptr<Node> container;                          // of the tiles
  Ptr<Node> tiles[2 * SIZE + 1][2 * SIZE + 1];

  void PrepareTiles();  // grass, or scorched earth in the worlds of a contest
  Ptr<Node> GenerateTile(int x, int y);
  void OnCenterChanged();
  void SetCenter(Vec2 pos);
  void Start() override;

 private:
  bool war = false;
};

// One tile of it, put together from pictures that every phone can hold.
class Ground : public WorldSprite {
 public:
  static constexpr int CUT = 2;  // pictures a side
  std::string land;
  void Wake() override;
  void Paint(Painter& painter) override;

 private:
  List<Ref<Sprite>> parts;
};

}  // namespace ostravel

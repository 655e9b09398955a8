// Clouds and their shadows over the world map, except in the worlds of a contest.
#pragma once

#include "field/tile_factory.h"

namespace ostravel {

class CloudMap : public Component {
 public:
  float v = -40;    // map units a second
  int COUNT = 100;  // frames between two checks for clouds that have come into view
  int frame = 0;
  Vec3 position;  // how far the clouds have moved
  std::map<int, TileFactory> factory, shadowFactory;

  int GetType(int x, int y) const { return terrain.GetType(x, y); }
  void Generate(int x, int y);
  void OnCenterChanged();
  void Clear();

  void Wake() override;
  void Start() override;
  void Frame() override;

 private:
  using Cell = std::pair<int, int>;
  void Release(const Cell& cell);
  std::map<Cell, Ptr<Tile>> tileMap, shadowMap;
  TerrainBytes terrain;
};

}  // namespace ostravel

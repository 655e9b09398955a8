// Vegetation of the world map: woods, hills and ponds on free cells.
#pragma once

#include "field/tile_factory.h"

namespace ostravel {

class FieldMap : public Component {
 public:
  static Ptr<FieldMap> instance;
  static constexpr int EDGE = 2;  // cells around the visible ones
  std::map<int, TileFactory> factory;
  std::unordered_map<int, Ptr<Tile>> tileMap;  // by cell

  void ScheduleVegetationUpdate() {
    stale = true;
  }  // call when the view or the objects have changed
  int GetType(int x, int y) const { return terrain.GetType(x, y); }
  void Generate(int x, int y);
  void Release(int index);
  void Clear();

  void Wake() override;
  void Start() override;
  void LateFrame() override;
  void OnDestroy() override;

 private:
  void PrepareTiles();
  void PlaceVegetationInView();
  TerrainBytes terrain;
  bool war = false, stale = true;
};

}  // namespace ostravel

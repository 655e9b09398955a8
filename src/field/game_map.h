// Manages the objects of the map: fetches the zones around the view, drops others, and assigns
// tiles to visible objects.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class GameMap : public Component {
 public:
  static Ptr<GameMap> instance;
  std::map<int, List<Ptr<LabelTile>>> factory;  // unused tiles by object code

  void UpdateZone();  // the view has reached another zone
  void RemoveZone(int zone);
  void CheckMarchRemove();
  Ptr<LabelTile> GetTile(int type);  // inactive; null for an unknown code
  // Like GetTile, but with a limit for each frame. An object without a tile is rendered again soon.
  Ptr<LabelTile> GetTileWithinFrameLimit(int type);
  Ptr<LabelTile> CreateTile(int type);
  static std::string GetTileType(int type);
  void Release(const Ptr<LabelTile>& t);
  void Clear();

  void Wake() override;
  void Start() override;
  void LateFrame() override;
  void OnDestroy() override;

 private:
  int made = 0;  // tiles created in this frame
  bool wanted = false;
};

}  // namespace ostravel

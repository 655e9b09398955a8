// The objects of the map: asks for the zones around the view, drops those left behind, and lends
// every visible object a tile.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class GameMap : public Component {
 public:
  static Ptr<GameMap> instance;
  std::map<int, List<Ptr<LabelTile>>> factory;  // idle tiles by object code

  void UpdateZone();  // the view reached another zone
  void RemoveZone(int zone);
  void CheckMarchRemove();
  Ptr<LabelTile> GetTile(int type);  // inactive; none for a code that the map can't draw
  // As GetTile, but a frame makes only a few new tiles: an object that gets none is drawn anew
  // soon.
  Ptr<LabelTile> LendTile(int type);
  Ptr<LabelTile> CreateTile(int type);
  static std::string GetTileType(int type);
  void Release(const Ptr<LabelTile>& t);
  void Clear();

  void Wake() override;
  void Start() override;
  void LateFrame() override;
  void OnDestroy() override;

 private:
  int made = 0;  // in this frame
  bool wanted = false;
};

}  // namespace ostravel

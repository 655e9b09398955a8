// The map of a whole world in a window: fingers move and zoom the map, and a tap goes to the tapped
// place, or to what the tapped mark stands for.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class MapPopup : public Popup {
 public:
  const float ZOOM_MIN, ZOOM_MAX;
  const float SCALE;  // units a cell
  const Vec2 CENTER;  // half of the map
  float zoom = 1;
  Ptr<Node> container, map, btnClose;
  Ptr<Node> objHudMap;  // where the player looks

  MapPopup(float scale, Vec2 center, float least, float most)
      : ZOOM_MIN(least), ZOOM_MAX(most), SCALE(scale), CENTER(center) {}
  void SetPos(Vec2 pos);
  void SetZoom(Vec3 point, float next);
  void OnDrag();
  void OnZoom();
  void OnMapClick();
  void GoTo(Vec2 cell);  // closes the window
  // Goes to what the tapped one of these marks stands for, the last of them first. False when the
  // tap meets none.
  bool FollowMark(const std::vector<Node*>& marks);
  void Start() override;
  void Enabled() override;
  void OnDestroy() override;

 protected:
  virtual void OnMoved() {}
  virtual std::vector<Node*> Marks() const { return {}; }

 private:
  Vec2 CellAt(Vec2 onScreen) const;
};

}  // namespace ostravel

// A window with the map of a whole world, which can be moved and zoomed. A tap opens the tapped
// place, or the object of a tapped mark.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class MapPopup : public Popup {
 public:
  const float ZOOM_MIN, ZOOM_MAX;
  const float SCALE;  // units for a cell
  const Vec2 CENTER;  // half the size of the map
  float zoom = 1;
  Ptr<Node> container, map, btnClose;
  Ptr<Node> objHudMap;  // marks the current view

  MapPopup(float scale, Vec2 center, float least, float most)
      : ZOOM_MIN(least), ZOOM_MAX(most), SCALE(scale), CENTER(center) {}
  void SetPos(Vec2 pos);
  void SetZoom(Vec3 point, float next);
  void OnDrag();
  void OnZoom();
  void OnMapClick();
  void GoTo(Vec2 cell);  // closes the window
  // Opens the object of the tapped mark; of several, the last one. False if no mark was tapped.
  bool CloseAndGoToTappedMark(const std::vector<Node*>& marks);
  void Start() override;
  void Enabled() override;
  void OnDestroy() override;

 protected:
  virtual void OnViewChanged() {}
  virtual std::vector<Node*> TappableMarks() const { return {}; }

 private:
  Vec2 CellAt(Vec2 onScreen) const;
};

}  // namespace ostravel

// The world map. The camera is fixed: this page carries the map, follows the finger and is scaled
// by the zoom.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class FieldMenu;
struct TweenAction;

class FieldControl : public Page {
 public:
  static Ptr<FieldControl> instance;
  static Vec3 DRAG_MIN, DRAG_MAX;  // limits of the page's position at zoom 1
  static constexpr float ZOOM_LEVEL = 7;
  const float ZOOM_MIN, ZOOM_MAX;  // limits, in steps of 1.1
  Vec3 origin;                     // the view before it moved to an object
  Ptr<FieldMenu> menu;
  Ptr<Node> words;  // canvas for texts on the map

  FieldControl();

  void SetPos(Vec3 pos);
  void SetGrid(Vec2 grid);  // jumps there
  void LookAt(Vec3 place);
  void MoveGrid(Vec2 grid);  // moves there within half a second
  void HideMarchMenu();
  void MovePos(Vec3 pos, float time);
  void MoveAndZoom(Vec3 pos, float scale, float duration, bool sync);
  void SetZoom(Vec3 point, float before, float zoom, bool sync);
  void UpdateVisibleZones();  // tells the map which part of it is in view
  Vec2 GetWorldMousePosition() const;
  bool ShowGridMenu(Vec2 grid);  // handles a tap on a cell; false if it is empty
  void ShowMarchMenu(const Ref<MarchObject>& mo);
  void PrepareTiles();  // creates the ground for this kind of world

  void Wake() override;
  void Start() override;
  void OnFront() override;
  void OnBehind() override;
  void Frame() override;
  void OnDestroy() override;

 private:
  void OnDrag();
  void OnZoom();
  void FitView();  // to the screen
  void RedrawMap();
  // The view moves by itself for so many seconds: keeps the frame rate high, and loads the zones
  // along the way.
  void MarkMoving(bool load_zones, float seconds);
  void StopCamera();
  void StoreZoomAfterPinch();
  Ref<TweenAction> moving, zooming;
  bool pinched = false;  // the zoom has changed since it was saved
  bool front = false;    // no window covers the map
  double moves_until = 0;
  bool syncs = false;  // also update the map while the view moves
};

// Takes the taps on the map: objects on the cell first, then marches.
class FieldPanel : public UI {
 public:
  static constexpr int GRID = 0, MARCH = 1;
  void OnClick();
  void Start() override;
};

}  // namespace ostravel

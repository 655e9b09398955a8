// The world map that the player sees. The camera stands still: this page carries the map, moves
// under the finger and grows with the zoom.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class FieldMenu;
struct TweenAction;

class FieldControl : public Page {
 public:
  static Ptr<FieldControl> instance;
  static Vec3 DRAG_MIN, DRAG_MAX;  // the page's place at zoom 1
  static constexpr float ZOOM_LEVEL = 7;
  const float ZOOM_MIN, ZOOM_MAX;  // so many steps of 1.1 each way
  Vec3 origin;                     // where the view was before it went to an object
  Ptr<FieldMenu> menu;
  Ptr<Node> words;  // the canvas of what is written on the map

  FieldControl();

  void SetPos(Vec3 pos);
  void SetGrid(Vec2 grid);  // at once
  void LookAt(Vec3 place);
  void MoveGrid(Vec2 grid);  // within half a second
  void LeaveMarch();
  void MovePos(Vec3 pos, float time);
  void MoveAndZoom(Vec3 pos, float scale, float duration, bool sync);
  void SetZoom(Vec3 point, float before, float zoom, bool sync);
  void Sync();  // tells the map which part of it is in view
  Vec2 GetWorldMousePosition() const;
  bool ShowGridMenu(Vec2 grid);  // a tap on a cell; false where nothing stands
  void ShowMarchMenu(const Ref<MarchObject>& mo);
  void PrepareTiles();  // the ground of this kind of world

  void Wake() override;
  void Start() override;
  void OnFront() override;
  void OnBehind() override;
  void Frame() override;
  void OnDestroy() override;

 private:
  void OnDrag();
  void OnZoom();
  void Fit();  // to the screen
  void ShowAll();
  void Keep(bool sync, float time);  // smooth, while the view moves by itself
  void StopMoving();
  void StoreZoom();
  Ref<TweenAction> moving, zooming;
  bool pinched = false;  // since the zoom was stored
  bool front = false;    // no window lies over the map
  double moves_until = 0;
  bool syncs = false;  // tell the map also while the view moves
};

// Takes the taps on the map: what stands on the cell comes first, then the marches.
class FieldPanel : public UI {
 public:
  static constexpr int GRID = 0, MARCH = 1;
  void OnClick();
  void Start() override;
};

}  // namespace ostravel

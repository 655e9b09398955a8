// Drags with inertia, and pinches, which move the city and the maps.
#pragma once

#include "engine/ui/pointer.h"
#include "services/words.h"

namespace ostravel {

class InputManager : public Component {
 public:
  Event<> OnZoom;  // every frame while two fingers are down
  Event<> OnDrag;  // for each step of a drag or glide: `direct` has the step

  static constexpr const char* BlockInputManager = "BlockInputManager";  // a tag
  static constexpr Vec2 OUTTED{10000, 10000};
  static constexpr float ZOOM_LEVEL = 1.1f, ZOOM_MIN = 10, ZOOM_UNIT = 80;

  Vec2 zoomCenter = OUTTED;
  bool zooming = false;
  bool blocked = false;
  bool moving = false;  // this touch has dragged
  Vec3 direct;
  bool easing = false, started = false;
  Vec3 last;

  // Positions are in game units, with 0, 0 in the middle of the screen.
  static Vec2 GetWorldPosition(Vec2 screen);
  Vec2 GetTouchPosition() const;
  Vec2 GetTouchPositionBegin() const { return TouchPosition(Touch::Phase::kBegan); }
  Vec2 GetTouchPositionEnd() const { return TouchPosition(Touch::Phase::kEnded); }
  bool IsTouch() const;
  bool IsTouchStart() const;
  bool IsTouchNonblockStart() const;
  bool IsTouchEnd() const;
  bool IsZoom();
  float GetZoom() const { return zoom; }  // the factor of this frame
  Vec3 GetZoomPosition() const { return zoomCenter; }
  Vec3 GetDrag() const { return direct; }
  // True while a finger of the pinch is down. A finger that comes right after it, or while the
  // wheel still turns, taps and drags as usual.
  bool IsZooming() const;
  // city and maps ignore taps on their buttons
  bool IsDraggingOrZooming() const { return moving || IsZooming(); }
  bool IsDisable() const { return moving || blocked; }  // taps are ignored
  static bool HasRaycastTag(const std::string& tag) { return pointer::IsOverTag(tag); }
  static bool IsRaycast(const Ptr<Node>& object) { return pointer::Over(object.get()); }

  // Called by city and map in every frame while they are in front. Lowers the frame rate between
  // touches, unless the view itself moves (`moves`).
  void UpdateFrameRate(bool moves);

  // Whether something else uses the finger, such as an open march menu.
  std::function<bool()> busy;

  void Start() override;

 private:
  Vec2 TouchPosition(Touch::Phase phase) const;
  bool HasTouch(Touch::Phase phase) const;
  List<int> pinching;  // the fingers
  float zoom = 1;
  float spread = 0;         // the part of the fingers' movement that the view hasn't followed yet
  double smooth_until = 0;  // a tap may start an animation
  void Process();
  void ProcessMove();
  void ProcessZoom();
  void UpdateZoomFactorFromPinch();
};

}  // namespace ostravel

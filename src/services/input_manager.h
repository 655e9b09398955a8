// Drags that glide on, and pinches: what moves the city and the maps.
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

  // Places are in units of the game: the screen's middle is 0, 0.
  static Vec2 GetWorldPosition(Vec2 screen);
  Vec2 GetTouchPosition() const;
  Vec2 GetTouchPositionBegin() const { return PositionOf(Touch::Phase::kBegan); }
  Vec2 GetTouchPositionEnd() const { return PositionOf(Touch::Phase::kEnded); }
  bool IsTouch() const;
  bool IsTouchStart() const;
  bool IsTouchNonblockStart() const;
  bool IsTouchEnd() const;
  bool IsZoom();
  float GetZoom() const { return zoom; }  // the factor of this frame
  Vec3 GetZoomPosition() const { return zoomCenter; }
  Vec3 GetDrag() const { return direct; }
  // As long as a finger of the pinch is down. One that comes right after it, or while the mouse's
  // wheel still turns, taps and drags.
  bool IsZooming() const;
  bool IsDragging() const { return moving || IsZooming(); }  // city and maps: their buttons rest
  bool IsDisable() const { return moving || blocked; }       // a tap now is none
  static bool HasRaycastTag(const std::string& tag) { return pointer::OverTag(tag); }
  static bool IsRaycast(const Ptr<Node>& object) { return pointer::Over(object.get()); }

  // City and map call Pace in every frame while they are in front. Between touches they are drawn
  // less often, as long as the view itself doesn't move (`moves`).
  void UpdateFrameRate(bool moves);

  // Something else has the finger: an open march menu.
  std::function<bool()> busy;

  void Start() override;

 private:
  Vec2 PositionOf(Touch::Phase phase) const;
  bool Any(Touch::Phase phase) const;
  List<int> pinching;  // the fingers
  float zoom = 1;
  float spread = 0;         // so much farther apart they are than the view has followed
  double smooth_until = 0;  // what a tap brings up moves for a moment
  void Process();
  void ProcessMove();
  void ProcessZoom();
  void Pinch();
};

}  // namespace ostravel

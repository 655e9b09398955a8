// Touches. The mouse is a single touch; the wheel, or the mouse with Ctrl, simulates a second one,
// so that pinching works on a desktop.
#pragma once

#include "engine/draw/canvas.h"
#include "engine/draw/screen.h"

namespace engine {

struct Touch {
  enum class Phase : uint8_t { kBegan, kMoved, kStill, kEnded, kCancelled };
  int id = 0;
  Phase phase = Phase::kBegan;
  Vec2 at;     // pixels from the lower left corner
  Vec2 delta;  // since the last frame
  Vec2 begun;  // start of the touch
};

namespace pointer {
const List<Touch>& Touches();  // of this frame
Vec2 Position();               // of the first touch; without any, of the last one
// All touchable objects at a point, topmost first. Groups that ignore touches are skipped.
List<Ptr<Node>> Under(Vec2 pixel);
bool Over(Node* node);  // the node itself is under the finger, not only one of its children
bool IsOverTag(std::string_view tag);
// Converts a position on the screen to the object's own space.
Vec2 ToLocal(const Node* node, Vec2 pixel);
Vec2 MovedSinceStart(const Touch& touch);  // distance from the start, in units
// Whether the touch has moved far enough in this direction to be a drag.
bool IsDrag(Vec2 moved, bool vertical);

// Events of the window, or of tests. They take effect in the next frame; a touch that began and
// ended between two frames still begins in one and ends in a later one. Positions are in pixels
// from the lower left corner.
// The opposite finger mirrors every movement, for a pinch.
void QueuePress(int id, Vec2 at, bool with_opposite_finger = false);
void QueueMove(int id, Vec2 at);
void QueueRelease(int id, Vec2 at);
void QueueCancel();
void ScrollOrZoom(Vec2 at, float wheel_steps);  // up scrolls to the top, or zooms in
// Sets the receiver of typed text.
void SetTyping(std::function<void(const InputEvent&)> take);
}  // namespace pointer

// Receives touches that begin on its object, or on a child without a Touchable of its own. Only one
// finger at a time.
class Touchable : public Component {
 public:
  // If false, touches go to the next Touchable above in the tree.
  virtual bool AcceptsTouches() const { return true; }
  // If false, this touch goes to another object, because it is beside the active area.
  virtual bool Wants(const Touch&) const { return true; }
  virtual void OnDown(const Touch&) {}
  virtual void OnMove(const Touch&) {}  // every frame during a touch
  virtual void OnUp(const Touch&, bool /*inside*/) {}
  // The touch was taken over by another Touchable (a list that began to scroll), or became a pinch.
  virtual void OnLost() {}

  // The object's priority for a touch on it or its children that has moved by this distance (in
  // units; 0 at the start). The highest priority gets the touch; if two are equal, the inner object
  // does. 0: doesn't take it.
  virtual int TouchPriority([[maybe_unused]] Vec2 moved) const { return 0; }
  // The wheel was turned over this object or its children. If false, the next Touchable above gets
  // it.
  virtual bool OnWheel(float /*steps*/) { return false; }
};

}  // namespace engine

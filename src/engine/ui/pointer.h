// Fingers on the screen. The mouse is one touch; the wheel, or the mouse with Ctrl held, makes the
// second one, so that pinching works on a desktop.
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
  Vec2 begun;  // where it came down
};

namespace pointer {
const List<Touch>& Touches();  // of this frame
Vec2 Position();               // of the first touch, or where the last one was
// Everything touchable under a point, topmost first; groups that let touches through are skipped.
List<Ptr<Node>> Under(Vec2 pixel);
bool Over(Node* node);  // one of the hits at the current position is exactly this one
bool OverTag(std::string_view tag);
// Where a point of the screen lies in the object's own space.
Vec2 Inside(const Node* node, Vec2 pixel);
Vec2 Moved(const Touch& touch);  // since it came down, in units
// Far enough, and rather upwards or downwards (or sideways) than across: no longer a tap.
bool Along(Vec2 moved, bool vertical);

// What the window reports, and what tests play: it counts from the next frame on, and a touch that
// came and went between two frames still begins in one and ends in another. Positions in pixels
// from the lower left corner.
void Down(int id, Vec2 at, bool two = false);  // two: a second finger moves opposite to it
void Move(int id, Vec2 at);
void Up(int id, Vec2 at);
void Cancel();
void Wheel(Vec2 at, float steps);  // up: scrolls to the top, or zooms in
// What is typed, for the field that has the focus.
void SetTyping(std::function<void(const InputEvent&)> take);
}  // namespace pointer

// Gets the touches that begin on its object or on what lies on it without a taker of its own. It
// has one finger at a time.
class Touchable : public Component {
 public:
  // False: touches go to the next one above it in the tree.
  virtual bool Takes() const { return true; }
  virtual void OnDown(const Touch&) {}
  virtual void OnMove(const Touch&) {}  // every frame while the finger is down
  virtual void OnUp(const Touch&, bool /*inside*/) {}
  // Another taker (a list that began to scroll) took the touch over, or it became a pinch.
  virtual void OnLost() {}

  // How much it wants a finger on it or on its children that has moved so far (units; 0 when it
  // came down). The highest bid takes the touch over, the inner one of two equals; 0 is none.
  virtual int Bid(Vec2 /*moved*/) const { return 0; }
  // The mouse wheel turned on it or on its children. False: the next one above may use it.
  virtual bool OnWheel(float /*steps*/) { return false; }
};

}  // namespace engine

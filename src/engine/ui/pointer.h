// Fingers on the screen. The mouse is one touch; the wheel, or the mouse with Ctrl held, makes a
// second touch, so that pinching works on a desktop.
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
  Vec2 begun;  // where the finger came down
};

namespace pointer {
const List<Touch>& Touches();  // of this frame
Vec2 Position();               // of the first touch; without any, where the last touch was
// Everything touchable under a point, topmost first; groups that let touches through are skipped.
List<Ptr<Node>> Under(Vec2 pixel);
bool Over(Node* node);  // this very node, not only one of its children, is under the finger
bool OverTag(std::string_view tag);
// Where a point of the screen lies in the object's own space.
Vec2 Inside(const Node* node, Vec2 pixel);
Vec2 Moved(const Touch& touch);  // since the finger came down, in units
// Far enough, and rather upwards or downwards (or sideways) than across: no longer a tap.
bool Along(Vec2 moved, bool vertical);

// What the window reports, and what tests play. Both count from the next frame on, and a touch that
// came and went between two frames still begins in one frame and ends in a later one. Positions in
// pixels from the lower left corner.
void Down(int id, Vec2 at, bool two = false);  // two: a second finger moves opposite to it
void Move(int id, Vec2 at);
void Up(int id, Vec2 at);
void Cancel();
void Wheel(Vec2 at, float steps);  // up: scrolls to the top, or zooms in
// What is typed, for the field that has the focus.
void SetTyping(std::function<void(const InputEvent&)> take);
}  // namespace pointer

// Gets the touches that begin on its object, or on a child without a Touchable of its own. Only one
// finger at a time counts.
class Touchable : public Component {
 public:
  // False: touches go to the next Touchable above this one in the tree.
  virtual bool Takes() const { return true; }
  // False: this finger came down beside what it could take here, and leaves room for another one.
  virtual bool Wants(const Touch&) const { return true; }
  virtual void OnDown(const Touch&) {}
  virtual void OnMove(const Touch&) {}  // every frame while the finger is down
  virtual void OnUp(const Touch&, bool /*inside*/) {}
  // Another Touchable (a list that began to scroll) took the touch over, or the touch became a
  // pinch.
  virtual void OnLost() {}

  // How much this object wants a finger that is on it or its children and has moved so far (units;
  // 0 when the finger came down). The highest bid takes the touch over, and of two equal bids the
  // inner object's; 0 is no bid.
  virtual int Bid(Vec2 /*moved*/) const { return 0; }
  // The mouse wheel turned over this object or its children. False: the next Touchable above may
  // use the wheel.
  virtual bool OnWheel(float /*steps*/) { return false; }
};

}  // namespace engine

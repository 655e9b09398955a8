// Fingers on the screen. The mouse is one touch; the wheel, or the mouse with Ctrl held, makes the
// second one, so that pinching works on a desktop.
#pragma once

#include "engine/draw/canvas.h"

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

// What the window reports, and what tests play. Positions in pixels from the lower left corner.
void Down(int id, Vec2 at);
void Move(int id, Vec2 at);
void Up(int id, Vec2 at);
void Cancel();
void Wheel(Vec2 at, float steps);
}  // namespace pointer

// Gets the touches that begin on its object or on what lies on it without a taker of its own.
class Touchable : public Component {
 public:
  virtual void OnDown(const Touch&) {}
  virtual void OnMove(const Touch&) {}
  virtual void OnUp(const Touch&, bool /*inside*/) {}
  // Another taker (a list that began to scroll) took the touch over.
  virtual void OnLost() {}
};

}  // namespace engine

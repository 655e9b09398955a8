// Animations:
//
//   tween::Scale(node, 1.1f, 0.15f).Ease(Easing::kOutBack).Then(Handler(this, &Popup::Shown));
//
// An animation belongs to its node and ends with it.
#pragma once

#include "engine/draw/canvas.h"

namespace engine {

enum class Easing : uint8_t {
  kLinear,
  kInQuad,
  kOutQuad,
  kInOutQuad,
  kInCubic,
  kOutCubic,
  kInOutCubic,
  kInSine,
  kOutSine,
  kInOutSine,
  kInBack,
  kOutBack,
  kInOutBack,
  kOutBounce,
  kInCirc,
  kOutElastic,
  kOutExpo,
};
float Eased(Easing easing, float share);

class Tween {
 public:
  Tween& Ease(Easing easing);  // default: kOutQuad
  Tween& Delay(float seconds);
  Tween& Loops(int count, bool ping_pong = false);  // -1 for endless
  Tween& RealTime();
  Tween& Reverse();           // from the given value to the current one
  Tween& Then(Handler done);  // not called after Kill

  struct State;
  explicit Tween(Ref<State> state);

 private:
  Ref<State> state_;
};

namespace tween {
Tween Move(Node* node, Vec2 place, float seconds);  // the local position
Tween MoveWorld(Node* node, Vec2 place, float seconds);
Tween Scale(Node* node, float scale, float seconds);
Tween Scale(Node* node, Vec2 scale, float seconds);
// uses the object's Group, which is added if it is missing
Tween Fade(Node* node, float alpha, float seconds);
Tween Number(Node* owner, float from, float to, float seconds, std::function<void(float)> set);
// Swings around the current scale by the share `amount`.
Tween PunchScale(Node* node, float amount, float seconds);
// Ends all animations of an object: at their current state, or with `jump_to_end_and_notify` at
// their end, and then calls what `Then` has set.
void Kill(Node* node, bool jump_to_end_and_notify = false);
bool IsRunning(Node* node);
}  // namespace tween

}  // namespace engine

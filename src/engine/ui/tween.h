// Movements for looks:
//
//   tween::Scale(node, 1.1f, 0.15f).Ease(Easing::kOutBack).Then(Handler(this, &Popup::Shown));
//
// A movement belongs to its target and is gone with it.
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
  Tween& Ease(Easing easing);  // kOutQuad where none is given
  Tween& Delay(float seconds);
  Tween& Loops(int count, bool ping_pong = false);  // -1: endless
  Tween& RealTime();
  Tween& From();              // runs from the given value to the current one
  Tween& Then(Handler done);  // not called when Kill stops the movement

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
Tween Fade(Node* node, float alpha, float seconds);  // by the object's Group, added when missing
Tween Number(Node* owner, float from, float to, float seconds, std::function<void(float)> set);
// Swings around the current scale by `amount`, as a share of that scale, and comes to rest.
Tween PunchScale(Node* node, float amount, float seconds);
// Ends all movements of an object: they stop where they are, or with `finish` jump to their end.
void Kill(Node* node, bool finish = false);
bool Running(Node* node);
}  // namespace tween

}  // namespace engine

#include <numbers>

#include "engine/ui/tween.h"

namespace engine {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kBack = 1.70158f;  // overshoots by a tenth

float Bounce(float t) {
  constexpr float k = 7.5625f;
  if (t < 1 / 2.75f) return k * t * t;
  float middle = t < 2 / 2.75f ? 1.5f : t < 2.5f / 2.75f ? 2.25f : 2.625f;
  float floor = t < 2 / 2.75f ? 0.75f : t < 2.5f / 2.75f ? 0.9375f : 0.984375f;
  t -= middle / 2.75f;
  return k * t * t + floor;
}

float EaseIn(Easing easing, float t) {
  switch (easing) {
    case Easing::kInQuad:
      return t * t;
    case Easing::kInCubic:
      return t * t * t;
    case Easing::kInSine:
      return 1 - std::cos(t * kPi / 2);
    case Easing::kInCirc:
      return 1 - std::sqrt(1 - t * t);
    case Easing::kInBack:
      return t * t * ((kBack + 1) * t - kBack);
    default:
      return t;
  }
}
float EaseOut(Easing in, float t) { return 1 - EaseIn(in, 1 - t); }
float EaseInOut(Easing in, float t) {
  return t < 0.5f ? EaseIn(in, 2 * t) / 2 : 0.5f + EaseOut(in, 2 * t - 1) / 2;
}

}  // namespace

float Eased(Easing easing, float share) {
  float t = std::clamp(share, 0.f, 1.f);
  if (t == 0 || t == 1) return t;
  switch (easing) {
    case Easing::kOutQuad:
      return EaseOut(Easing::kInQuad, t);
    case Easing::kInOutQuad:
      return EaseInOut(Easing::kInQuad, t);
    case Easing::kOutCubic:
      return EaseOut(Easing::kInCubic, t);
    case Easing::kInOutCubic:
      return EaseInOut(Easing::kInCubic, t);
    case Easing::kOutSine:
      return EaseOut(Easing::kInSine, t);
    case Easing::kInOutSine:
      return EaseInOut(Easing::kInSine, t);
    case Easing::kOutBack:
      return EaseOut(Easing::kInBack, t);
    case Easing::kInOutBack:
      return EaseInOut(Easing::kInBack, t);
    case Easing::kOutBounce:
      return Bounce(t);
    case Easing::kOutElastic:
      return std::exp2(-10 * t) * std::sin((t * 10 - 0.75f) * 2 * kPi / 3) + 1;
    case Easing::kOutExpo:
      return 1 - std::exp2(-10 * t);
    default:
      return EaseIn(easing, t);
  }
}

}  // namespace engine

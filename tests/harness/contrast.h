// Minimum contrast of readable text: 4.5 to 1. With an outline, a text must be nearly white, very
// large, or have 3 to 1.
#pragma once

#include <cmath>

#include "engine/draw/text.h"

namespace harness {

using engine::Color;

inline Color Over(const Color& top, const Color& below) {
  auto mix = [&](float a, float b) { return a * top.a + b * (1 - top.a); };
  return {mix(top.r, below.r), mix(top.g, below.g), mix(top.b, below.b), 1};
}

inline double Light(const Color& color) {
  auto part = [](float share) {
    return share <= 0.04045 ? share / 12.92 : std::pow((share + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * part(color.r) + 0.7152 * part(color.g) + 0.0722 * part(color.b);
}

inline double Contrast(const Color& text, const Color& ground) {
  const double one = Light(Over(text, ground)) + 0.05, other = Light(ground) + 0.05;
  return one > other ? one / other : other / one;
}

// Returns " reads at 2.1 to 1" if the contrast is too low, and "" otherwise. `color` is the color
// of the text or a part of it, and `spare` a factor for the minimum.
inline std::string Illegible(const engine::Text& text, const Color& color, const Color& ground,
                             double spare = 1) {
  constexpr double kEnough = 4.5, kOutlined = 3, kNearlyWhite = 0.7;
  constexpr float kVeryLarge = 60;
  const bool outlined = text.style().outline > 0;
  if (outlined && (Light(color) > kNearlyWhite || text.size() > kVeryLarge)) return "";
  const double contrast = Contrast(color, ground);
  if (contrast >= (outlined ? kOutlined : kEnough) * spare) return "";
  char problem[32];
  std::snprintf(problem, sizeof problem, " reads at %.1f to 1", contrast);
  return problem;
}

}  // namespace harness

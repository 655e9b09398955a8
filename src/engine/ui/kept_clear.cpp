#include "engine/ui/kept_clear.h"

#include "engine/draw/text.h"

namespace engine {

FIELDS(KeptClear, Root)

Rect KeptClear::Area() const {
  const auto* label = node()->Get<Text>();
  if (!label) return node()->WorldRect();
  const auto lines = label->LineRects(0, label->text().size());
  if (lines.empty()) return {};
  const float air = lines[0].h / 4;  // space above the letters of a line
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Rect& line : lines) {
    low = {std::min(low.x, line.x), std::min(low.y, line.y)};
    high = {std::max(high.x, line.right()), std::max(high.y, line.top() - air)};
  }
  const Matrix& world = node()->ToWorld();
  low = world * low, high = world * high;
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace engine

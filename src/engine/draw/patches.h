// Finds the parts of the screen that look different than before: a frame needn't draw the others.
#pragma once

#include <SDL_rect.h>

#include <vector>

#include "engine/core/geometry.h"

namespace engine {

// The screen is a board of small tiles, and each has a sum of all that lies on it, from back to
// front.
class Patches {
 public:
  void Begin(Vec2 pixels);
  // Something lies in the box, above all that was added before; `look` is one number for all that
  // its pixels depend on. Nothing shines through it where it `hides` the rest.
  void Add(const Rect& box, uint64_t look, const Rect& hides);
  // The parts that changed since the last call, as few boxes that don't overlap; none: nothing did.
  std::vector<SDL_Rect> Changed();
  float Share(const std::vector<SDL_Rect>& parts) const;  // of the screen
  void Forget();                                          // the screen lost its picture
  // Where every frame is drawn whole, it is enough to know whether anything changed at all.
  void KeepWhole(bool whole) { tile_ = whole ? 1 << 20 : kTile, Forget(); }

 private:
  struct Box {  // of tiles
    int left = 0, top = 0, right = 0, bottom = 0;
    int Area() const { return (right - left) * (bottom - top); }
  };
  void Cut(const Box& box, std::vector<SDL_Rect>& parts) const;

  static constexpr int kTile = 16;  // pixels
  int tile_ = kTile, columns_ = 0, rows_ = 0;
  Vec2 size_;
  std::vector<uint64_t> sums_, shown_;
  std::vector<uint8_t> changed_;
};

}  // namespace engine

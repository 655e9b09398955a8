// Finds the parts of the screen that have changed, so that only these are drawn.
#pragma once

#include <SDL_rect.h>

#include <vector>

#include "engine/core/geometry.h"

namespace engine {

// The screen is divided into small tiles. Each has a hash of everything in it, from back to front.
class Patches {
 public:
  void Begin(Vec2 pixels);
  // Adds something above all that was added before. `look` is a hash of everything that determines
  // its pixels; within `hides`, nothing below it is visible.
  void Add(const Rect& box, uint64_t look, const Rect& hides);
  // The parts that have changed since the last call, as a few boxes without overlap. Empty if
  // nothing has.
  std::vector<SDL_Rect> Changed();
  float Share(const std::vector<SDL_Rect>& parts) const;  // share of the screen
  void Forget();                                          // the screen has lost its picture

 private:
  struct Box {  // in tiles
    int left = 0, top = 0, right = 0, bottom = 0;
    int Area() const { return (right - left) * (bottom - top); }
  };
  void Cut(const Box& box, std::vector<SDL_Rect>& parts) const;

  int columns_ = 0, rows_ = 0;
  Vec2 size_;
  std::vector<uint64_t> sums_, shown_;
  std::vector<uint8_t> changed_;
};

}  // namespace engine

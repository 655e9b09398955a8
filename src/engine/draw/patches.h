// Finds the parts of the screen that have changed, so that only these are drawn.
#pragma once

#include <SDL_rect.h>

#include <vector>

#include "engine/core/geometry.h"

namespace engine {

// The screen is divided into small tiles. Each has a hash of everything in it, from back to front.
//
// Most of what lies below something that moves stays the same. So there is a second picture, the
// background, which has in each tile the things below the first one that has changed.
class Patches {
 public:
  void BeginFrame(Vec2 pixels);
  // Adds something above all that was added before. `look` is a hash of everything that determines
  // its pixels; within `hides`, nothing below it is visible. The background only contains things
  // that are `plain`: drawn directly, not through a mask.
  void Add(const Rect& box, uint64_t look, const Rect& hides, bool plain = true);
  // The parts that have changed since the last call, as a few boxes without overlap. Empty if
  // nothing has.
  std::vector<SDL_Rect> TakeChanges();
  float Share(const std::vector<SDL_Rect>& parts) const;  // share of the screen
  void Invalidate();                                      // the screen has lost its picture

  // After TakeChanges, if only the changes are drawn: decides which tiles of the background must be
  // drawn again first. False if there are none.
  bool PlanBackgroundRedraw();
  enum class Target : uint8_t { kBackground, kScreen };
  // Where the thing that was added as number `i` must be drawn: all of it, or only these parts.
  struct Areas {
    std::vector<SDL_Rect> parts;
    bool all = false;
  };
  void Find(Target target, int i, const Rect& box, Areas& areas) const;
  // Areas that are copied from the background, and those where nothing hides the old picture.
  std::vector<SDL_Rect> AreasToCopyFromBackground() const;
  std::vector<SDL_Rect> AreasToClear(Target target) const;

 private:
  struct Box {  // in tiles
    int left = 0, top = 0, right = 0, bottom = 0;
    int TileCount() const { return (right - left) * (bottom - top); }
  };
  struct Range {  // of numbers, without the last one
    int from = 0, to = 0;
    bool Has(int i) const { return i >= from && i < to; }
  };
  struct Tile {
    // The visible things of this frame: number of the first, how many there are, and whether the
    // first one hides everything below.
    int first = 0, count = 0;
    bool hidden = false;
    // The things below the first one that is new in this frame. `end` is its number, or -1.
    int end = -1, still = 0;
    uint64_t still_sum = 0;
    // Content of the background, and the number of the first thing above it; -1 if it's outdated.
    int kept = 0, above = -1;
    uint64_t kept_sum = 0;
    int low = 0;  // changes in a row for which the background could have contained more
    // The things to draw on the background and on the screen
    Range below, over;
    bool copied = false;
  };
  Box TilesOf(const Rect& box) const;
  SDL_Rect PixelsOf(const Box& box) const;
  template <class F>
  void CollectParts(const Box& box, const F& has, std::vector<SDL_Rect>& parts) const;
  void CollectChangedParts(const Box& box, std::vector<SDL_Rect>& parts) const;

  int columns_ = 0, rows_ = 0;
  Vec2 size_;
  int added_ = 0;
  std::vector<uint64_t> looks_, last_looks_;  // the latter are sorted
  std::vector<Tile> tiles_;
  std::vector<uint64_t> sums_, shown_;
  std::vector<uint8_t> changed_;
};

}  // namespace engine

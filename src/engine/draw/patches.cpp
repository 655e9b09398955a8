#include "engine/draw/patches.h"

#include <algorithm>
#include <array>

namespace engine {
namespace {

constexpr int kTile = 16;  // pixels
constexpr int kPart = 40;  // unchanged tiles that a part may include before two parts are cheaper
constexpr uint64_t kOdd = 0x9E3779B97F4A7C15;

}  // namespace

void Patches::BeginFrame(Vec2 pixels) {
  if (pixels != size_) Invalidate();
  size_ = pixels;
  columns_ = (int(pixels.x) + kTile - 1) / kTile, rows_ = (int(pixels.y) + kTile - 1) / kTile;
  sums_.assign(size_t(columns_ * rows_), 0);
  tiles_.resize(sums_.size());
  for (Tile& tile : tiles_)
    tile.first = tile.count = 0, tile.hidden = false, tile.end = tile.above = -1;
  last_looks_.swap(looks_);
  std::sort(last_looks_.begin(), last_looks_.end());
  looks_.clear();
  added_ = 0;
}

// The tiles that a rectangle touches, with one more pixel on each side for the renderer's rounding.
Patches::Box Patches::TilesOf(const Rect& box) const {
  const auto tile = [](float pixel, int last) {
    return pixel > 0 ? int(std::min(pixel / float(kTile), float(last))) : 0;
  };
  if (box.right() < -1 || box.top() < -1 || box.x > size_.x || box.y > size_.y) return {};
  return {tile(box.x - 1, columns_ - 1), tile(box.y - 1, rows_ - 1),
          tile(box.right() + 1, columns_ - 1) + 1, tile(box.top() + 1, rows_ - 1) + 1};
}

void Patches::Add(const Rect& box, uint64_t look, const Rect& hides, bool plain) {
  const int number = added_++;
  const Box on = TilesOf(box);
  auto hidden = [&](int row, int column) {
    const float x = float(column * kTile), y = float(row * kTile);
    return hides.x <= x && hides.y <= y && hides.right() >= std::min(x + float(kTile), size_.x) &&
           hides.top() >= std::min(y + float(kTile), size_.y);
  };
  looks_.push_back(look);
  const bool is_new = !plain || !std::binary_search(last_looks_.begin(), last_looks_.end(), look);
  for (int row = on.top; row < on.bottom; row++)
    for (int column = on.left; column < on.right; column++) {
      uint64_t& sum = sums_[size_t(row * columns_ + column)];
      Tile& tile = tiles_[size_t(row * columns_ + column)];
      if (hidden(row, column)) {
        sum = 0;
        tile.first = number, tile.count = 0, tile.hidden = true, tile.end = tile.above = -1;
      }
      if (is_new && tile.end < 0) tile.end = number, tile.still = tile.count, tile.still_sum = sum;
      sum = (sum ^ look) * kOdd;
      sum ^= sum >> 32;
      tile.count++;
      if (tile.end < 0 && tile.count == tile.kept && sum == tile.kept_sum) tile.above = number + 1;
    }
}

void Patches::Invalidate() {
  shown_.clear();
  for (Tile& tile : tiles_) tile.kept = 0, tile.above = -1;
}

bool Patches::PlanBackgroundRedraw() {
  constexpr int kMany = 8;  // changes after which the background is drawn with more things
  bool some = false;
  for (size_t i = 0; i < tiles_.size(); i++) {
    Tile& tile = tiles_[i];
    tile.below = tile.over = {}, tile.copied = false;
    if (!changed_[i]) continue;
    if (tile.end < 0) tile.end = added_, tile.still = tile.count, tile.still_sum = shown_[i];
    tile.low = tile.above >= 0 && tile.still > tile.kept ? tile.low + 1 : 0;
    if ((tile.above < 0 || tile.low > kMany) && tile.still > 0) {
      some = true;
      tile.below = {tile.first, tile.end};
      tile.above = tile.end, tile.kept = tile.still, tile.kept_sum = tile.still_sum, tile.low = 0;
    }
    tile.copied = tile.above >= 0;
    tile.over = {tile.copied ? tile.above : tile.first, added_};
  }
  return some;
}

SDL_Rect Patches::PixelsOf(const Box& box) const {
  const int right = std::min(box.right * kTile, int(size_.x)),
            bottom = std::min(box.bottom * kTile, int(size_.y));
  return {box.left * kTile, box.top * kTile, right - box.left * kTile, bottom - box.top * kTile};
}

// Adds rectangles with the tiles of the box for which `has` is true.
template <class F>
void Patches::CollectParts(const Box& box, const F& has, std::vector<SDL_Rect>& parts) const {
  std::vector<Box> open, next;  // rectangles that end at the current row
  for (int row = box.top; row <= box.bottom; row++) {
    for (int column = box.left; row < box.bottom && column < box.right; column++) {
      if (!has(size_t(row * columns_ + column))) continue;
      Box line{column, row, column + 1, row + 1};
      while (line.right < box.right && has(size_t(row * columns_ + line.right))) line.right++;
      column = line.right;
      for (Box& above : open)
        if (above.left == line.left && above.right == line.right)
          line.top = above.top, above.right = above.left;
      next.push_back(line);
    }
    for (const Box& above : open)
      if (above.TileCount()) parts.push_back(PixelsOf(above));
    open.swap(next);
    next.clear();
  }
}

void Patches::Find(Target target, int i, const Rect& box, Areas& areas) const {
  areas.parts.clear();
  areas.all = true;
  const Box on = TilesOf(box);
  const auto has = [&](size_t at) {
    return (target == Target::kScreen ? tiles_[at].over : tiles_[at].below).Has(i);
  };
  bool some = false;
  for (int row = on.top; row < on.bottom; row++)
    for (int column = on.left; column < on.right; column++) {
      const bool here = has(size_t(row * columns_ + column));
      some |= here, areas.all &= here;
    }
  if (some && !areas.all) CollectParts(on, has, areas.parts);
  if (!some) areas.all = false;
}

std::vector<SDL_Rect> Patches::AreasToCopyFromBackground() const {
  std::vector<SDL_Rect> parts;
  CollectParts(
      {0, 0, columns_, rows_}, [this](size_t i) { return tiles_[i].copied; }, parts);
  return parts;
}

std::vector<SDL_Rect> Patches::AreasToClear(Target target) const {
  std::vector<SDL_Rect> parts;
  const auto is_bare = [&](size_t i) {
    const Tile& tile = tiles_[i];
    if (tile.hidden) return false;
    return target == Target::kBackground ? tile.below.to > 0 : changed_[i] && !tile.copied;
  };
  CollectParts({0, 0, columns_, rows_}, is_bare, parts);
  return parts;
}

std::vector<SDL_Rect> Patches::TakeChanges() {
  std::vector<SDL_Rect> parts;
  const bool lost = shown_.size() != sums_.size();
  changed_.resize(sums_.size());
  for (size_t i = 0; i < sums_.size(); i++) changed_[i] = lost || sums_[i] != shown_[i];
  shown_.swap(sums_);
  CollectChangedParts({0, 0, columns_, rows_}, parts);
  return parts;
}

float Patches::Share(const std::vector<SDL_Rect>& parts) const {
  float area = 0;
  for (const SDL_Rect& part : parts) area += float(part.w * part.h);
  return area / (size_.x * size_.y);
}

// Splits the box into two parts, each as small as its changed tiles allow, choosing the split that
// leaves the fewest tiles.
void Patches::CollectChangedParts(const Box& box, std::vector<SDL_Rect>& parts) const {
  auto add = [](Box& to, const Box& more) {
    if (!more.TileCount()) return;
    to = !to.TileCount() ? more
                         : Box{std::min(to.left, more.left), std::min(to.top, more.top),
                               std::max(to.right, more.right), std::max(to.bottom, more.bottom)};
  };
  // The changed tiles of each column and row, and then their union before and after each.
  std::vector<Box> lines[2]{std::vector<Box>(size_t(box.right - box.left)),
                            std::vector<Box>(size_t(box.bottom - box.top))};
  for (int row = box.top; row < box.bottom; row++)
    for (int column = box.left; column < box.right; column++) {
      if (!changed_[size_t(row * columns_ + column)]) continue;
      const Box tile{column, row, column + 1, row + 1};
      add(lines[0][size_t(column - box.left)], tile);
      add(lines[1][size_t(row - box.top)], tile);
    }
  Box all;
  for (const Box& line : lines[0]) add(all, line);
  if (!all.TileCount()) return;
  std::array<Box, 2> best;
  int fewest = all.TileCount() - kPart;
  for (std::vector<Box>& from : lines) {
    std::vector<Box> after(from.size() + 1);
    for (size_t i = from.size(); i-- > 0;) add(after[i] = after[i + 1], from[i]);
    Box before;
    for (size_t i = 0; i < from.size(); i++) {
      if (const int left = before.TileCount() + after[i].TileCount();
          before.TileCount() && left < fewest)
        fewest = left, best = {before, after[i]};
      add(before, from[i]);
    }
  }
  if (best[0].TileCount()) {
    for (const Box& half : best) CollectChangedParts(half, parts);
    return;
  }
  parts.push_back(PixelsOf(all));
}

}  // namespace engine

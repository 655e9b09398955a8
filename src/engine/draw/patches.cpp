#include "engine/draw/patches.h"

#include <algorithm>
#include <array>

namespace engine {
namespace {

constexpr int kTile = 16;  // pixels
constexpr int kPart = 40;  // unchanged tiles that a part may include before two parts are cheaper
constexpr uint64_t kOdd = 0x9E3779B97F4A7C15;

}  // namespace

void Patches::Begin(Vec2 pixels) {
  if (pixels != size_) Forget();
  size_ = pixels;
  columns_ = (int(pixels.x) + kTile - 1) / kTile, rows_ = (int(pixels.y) + kTile - 1) / kTile;
  sums_.assign(size_t(columns_ * rows_), 0);
}

void Patches::Add(const Rect& box, uint64_t look, const Rect& hides) {
  // One more pixel on each side, for the renderer's rounding.
  auto tile = [this](float pixel, int last) {
    return pixel > 0 ? int(std::min(pixel / float(kTile), float(last))) : 0;
  };
  if (box.right() < -1 || box.top() < -1 || box.x > size_.x || box.y > size_.y) return;
  const int left = tile(box.x - 1, columns_ - 1), right = tile(box.right() + 1, columns_ - 1);
  const int bottom = tile(box.top() + 1, rows_ - 1);
  auto hidden = [&](int row, int column) {
    const float x = float(column * kTile), y = float(row * kTile);
    return hides.x <= x && hides.y <= y && hides.right() >= std::min(x + float(kTile), size_.x) &&
           hides.top() >= std::min(y + float(kTile), size_.y);
  };
  for (int row = tile(box.y - 1, rows_ - 1); row <= bottom; row++)
    for (int column = left; column <= right; column++) {
      uint64_t& sum = sums_[size_t(row * columns_ + column)];
      if (hidden(row, column)) sum = 0;
      sum = (sum ^ look) * kOdd;
      sum ^= sum >> 32;
    }
}

void Patches::Forget() { shown_.clear(); }

std::vector<SDL_Rect> Patches::Changed() {
  std::vector<SDL_Rect> parts;
  const bool lost = shown_.size() != sums_.size();
  changed_.resize(sums_.size());
  for (size_t i = 0; i < sums_.size(); i++) changed_[i] = lost || sums_[i] != shown_[i];
  shown_.swap(sums_);
  Cut({0, 0, columns_, rows_}, parts);
  return parts;
}

float Patches::Share(const std::vector<SDL_Rect>& parts) const {
  float area = 0;
  for (const SDL_Rect& part : parts) area += float(part.w * part.h);
  return area / (size_.x * size_.y);
}

// Splits the box into two parts, each as small as its changed tiles allow, choosing the split that
// leaves the fewest tiles.
void Patches::Cut(const Box& box, std::vector<SDL_Rect>& parts) const {
  auto add = [](Box& to, const Box& more) {
    if (!more.Area()) return;
    to = !to.Area() ? more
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
  if (!all.Area()) return;
  std::array<Box, 2> best;
  int fewest = all.Area() - kPart;
  for (std::vector<Box>& from : lines) {
    std::vector<Box> after(from.size() + 1);
    for (size_t i = from.size(); i-- > 0;) add(after[i] = after[i + 1], from[i]);
    Box before;
    for (size_t i = 0; i < from.size(); i++) {
      if (const int left = before.Area() + after[i].Area(); before.Area() && left < fewest)
        fewest = left, best = {before, after[i]};
      add(before, from[i]);
    }
  }
  if (best[0].Area()) {
    for (const Box& half : best) Cut(half, parts);
    return;
  }
  const int right = std::min(all.right * kTile, int(size_.x)),
            bottom = std::min(all.bottom * kTile, int(size_.y));
  parts.push_back(
      {all.left * kTile, all.top * kTile, right - all.left * kTile, bottom - all.top * kTile});
}

}  // namespace engine

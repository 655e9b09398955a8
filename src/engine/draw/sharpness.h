// Chooses the resolution of the world without a graphics card, where the time for a frame depends
// on its pixels: while the view moves, smoothness is more important than details. The interface
// above it, and a view at rest, always have the full resolution.
#pragma once

#include <algorithm>
#include <array>

namespace engine {

class Sharpness {
 public:
  // Relative to the screen, in each direction.
  float RelativeResolution() const { return kSteps[step_]; }

  // Called with the duration of the last frame.
  void AddFrameTime(double seconds) {
    late_ = std::max(0.0, late_ + seconds - kGood);
    if (late_ > kPatience) return Go(std::min(step_ + 1, kSteps.size() - 1));
    const float more = step_ ? kSteps[step_ - 1] / kSteps[step_] : 1;
    spare_ = step_ && seconds * more * more < kEasy ? spare_ + 1 : 0;
    if (spare_ > kSure) Go(step_ - 1);
  }

 private:
  static constexpr std::array<float, 3> kSteps{1, 0.75f, 0.5f};
  static constexpr double kGood = 0.036, kEasy = 0.03;  // seconds for a frame
  // total delay before the resolution is reduced
  static constexpr double kPatience = 0.1;
  static constexpr int kSure = 30;  // fast frames before it is raised

  void Go(size_t step) { step_ = step, late_ = 0, spare_ = 0; }

  size_t step_ = 0;
  double late_ = 0;
  int spare_ = 0;
};

}  // namespace engine

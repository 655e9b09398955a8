// How many pixels of the world a frame draws. Where the processor draws, a frame takes as long as
// it has pixels, and a city that moves is worth more than its finest lines. The interface above it
// is always sharp, and so is all that stands still.
#pragma once

#include <algorithm>
#include <array>

namespace engine {

class Sharpness {
 public:
  float Now() const { return kSteps[step_]; }  // pixels for each pixel of the screen, in a row

  // The last frame, from its first pixel until it was on the screen.
  void Took(double seconds) {
    late_ = std::max(0.0, late_ + seconds - kGood);
    if (late_ > kPatience) return Go(std::min(step_ + 1, kSteps.size() - 1));
    const float more = step_ ? kSteps[step_ - 1] / kSteps[step_] : 1;
    spare_ = step_ && seconds * more * more < kEasy ? spare_ + 1 : 0;
    if (spare_ > kSure) Go(step_ - 1);
  }

 private:
  static constexpr std::array<float, 3> kSteps{1, 0.75f, 0.5f};
  static constexpr double kGood = 0.036, kEasy = 0.03;  // seconds a frame
  static constexpr double kPatience = 0.1;              // that frames may be late in all
  static constexpr int kSure = 30;                      // frames that leave time for more pixels

  void Go(size_t step) { step_ = step, late_ = 0, spare_ = 0; }

  size_t step_ = 0;
  double late_ = 0;
  int spare_ = 0;
};

}  // namespace engine

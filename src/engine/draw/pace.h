// The frame rate of the window while something moves.
#pragma once

namespace engine::pace {

constexpr double kSmooth = 60, kCalm = 30;  // frames a second

// The lower rate is enough while nothing follows a finger, and saves battery.
void Set(double frames_a_second);
double MaxFramesPerSecond();

}  // namespace engine::pace

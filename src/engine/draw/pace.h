// How often the window draws while something moves.
#pragma once

namespace engine::pace {

constexpr double kSmooth = 60, kCalm = 30;  // frames a second

// Calm is enough where nothing follows a finger, and keeps a phone cool.
void Set(double frames_a_second);
double Now();

}  // namespace engine::pace

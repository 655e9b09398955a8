// The game's only random numbers. Tests seed them.
#pragma once

#include <cstdint>

namespace engine::random {
void Seed(uint64_t seed);
double Unit();                   // 0 <= x < 1
int Range(int from, int below);  // from when the range is empty
float Range(float from, float to);
}  // namespace engine::random

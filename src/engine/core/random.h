// The game's only random numbers. Tests seed them, but for the secret ones.
#pragma once

#include <cstdint>
#include <string>

namespace engine::random {
void Seed(uint64_t seed);
double Unit();                   // 0 <= x < 1
int Range(int from, int below);  // from when the range is empty
float Range(float from, float to);
// So many digits, 0 to f, for keys: from the system's own source, so that nobody can guess them.
std::string Secret(size_t digits);
}  // namespace engine::random

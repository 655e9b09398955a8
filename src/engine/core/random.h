// All random numbers of the game. Tests can seed them, except the secret ones.
#pragma once

#include <cstdint>
#include <string>

namespace engine::random {
void Seed(uint64_t seed);
double Unit();                   // 0 <= x < 1
int Range(int from, int below);  // returns `from` if the range is empty
float Range(float from, float to);
// Random hexadecimal digits for keys, from the system's secure source.
std::string Secret(size_t digits);
}  // namespace engine::random

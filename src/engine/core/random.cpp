#include "engine/core/random.h"

#include <random>

namespace engine::random {
namespace {

std::mt19937_64& Source() {
  static std::mt19937_64 source(std::random_device{}());
  return source;
}

}  // namespace

void Seed(uint64_t seed) { Source().seed(seed); }

double Unit() { return double(Source()() >> 11) * 0x1p-53; }

int Range(int from, int below) {
  if (below <= from) return from;
  return int(from + int64_t(Unit() * (double(below) - from)));
}

float Range(float from, float to) { return from + float(Unit()) * (to - from); }

}  // namespace engine::random

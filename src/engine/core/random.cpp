#include "engine/core/random.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <random>
#include <system_error>

namespace engine::random {
namespace {

std::mt19937_64& Generator() {
  static std::mt19937_64 source(std::random_device{}());
  return source;
}

}  // namespace

void Seed(uint64_t seed) { Generator().seed(seed); }

double Unit() { return double(Generator()() >> 11) * 0x1p-53; }

int Range(int from, int below) {
  if (below <= from) return from;
  return int(from + int64_t(Unit() * (double(below) - from)));
}

float Range(float from, float to) { return from + float(Unit()) * (to - from); }

std::string Secret(size_t digits) {
  std::string text(digits, '\0');
  constexpr size_t kMost = 256;  // limit of a system call
  for (size_t i = 0; i < digits; i += kMost)
    if (getentropy(&text[i], std::min(kMost, digits - i)) != 0)
      throw std::system_error(errno, std::generic_category(), "no secret digits");
  for (char& c : text) c = "0123456789abcdef"[c & 15];
  return text;
}

}  // namespace engine::random

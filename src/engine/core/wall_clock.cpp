#include "engine/core/wall_clock.h"

#include <chrono>
#include <ctime>

#ifndef CLOCK_BOOTTIME
#define CLOCK_BOOTTIME CLOCK_MONOTONIC  // which counts sleep where the other is missing
#endif

namespace engine::clock {
namespace {

Time fixed;

}  // namespace

Time Wall() {
  using namespace std::chrono;
  if (fixed) return fixed;
  return {duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count()};
}

Time Running() {
  if (fixed) return fixed;
  timespec ran{};
  clock_gettime(CLOCK_BOOTTIME, &ran);
  return {int64_t(ran.tv_sec) * 1000 + ran.tv_nsec / 1000000};
}

void SetWall(Time now) { fixed = now; }

}  // namespace engine::clock

#include "engine/core/wall_clock.h"

#include <chrono>
#include <ctime>

#ifndef CLOCK_BOOTTIME
#define CLOCK_BOOTTIME CLOCK_MONOTONIC  // which includes sleep on systems without CLOCK_BOOTTIME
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

double SinceBoot() {
  timespec ran{};
  clock_gettime(CLOCK_BOOTTIME, &ran);
  return double(ran.tv_sec) + double(ran.tv_nsec) / 1e9;
}

Time Monotonic() { return fixed ? fixed : Time{int64_t(SinceBoot() * 1000)}; }

void FreezeAt(Time now) { fixed = now; }

}  // namespace engine::clock

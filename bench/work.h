// CPU time of the game's thread in milliseconds. `inDriver` is the part spent in the graphics
// driver, which is measured separately: without a graphics card, it is most of the time.
#pragma once

#include <ctime>

inline double inDriver = 0;

inline double CpuMs() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) * 1e-6;
}

inline double CpuMsWithoutDriver() { return CpuMs() - inDriver; }

// Milliseconds of the game's own thread. A machine without a graphics card draws on others, and
// what goes to the driver is counted apart.
#pragma once

#include <ctime>

inline double drawn = 0;  // for the driver

inline double Worked() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) * 1e-6;
}

inline double Own() { return Worked() - drawn; }

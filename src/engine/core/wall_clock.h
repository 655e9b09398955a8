// The system's time, or that of a test.
#pragma once

#include "engine/core/fields.h"

namespace engine::clock {
Time Wall();
Time Monotonic();        // time since the device was started, including sleep; nobody can change it
void FreezeAt(Time now);  // stops both clocks for a test; "not set" restores the system's
double SinceBoot();  // the time of `Monotonic` in seconds, for the network; not affected by tests
}  // namespace engine::clock

// The time of day, and the time that passes: the system's, unless a test sets its own.
#pragma once

#include "engine/core/fields.h"

namespace engine::clock {
Time Wall();
Time Monotonic();        // how long the device has run and slept: nobody can set that
void SetWall(Time now);  // stands still from then on; "not set" gives the system's back
double SinceBoot();      // Running in seconds, for the network, whose time no test sets
}  // namespace engine::clock

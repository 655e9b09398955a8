// The time of day: the system's, unless a test sets its own.
#pragma once

#include "engine/core/fields.h"

namespace engine::clock {
Time Wall();
void SetWall(Time now);  // stands still from then on; "not set" gives the system's back
}  // namespace engine::clock

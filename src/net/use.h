// Orders that use up a pile of one kind, such as speed-ups or chests. Quick taps may repeat them,
// while whatever else was paid for is left alone until the player has seen what came of it.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

// Says so of a request that was just queued, and returns it.
Sent Use(const Sent& queued);

}  // namespace ostravel::APIService

// Orders that use up a pile of one kind, such as speed-ups or chests. Quick taps may repeat them,
// while whatever else was paid for is left alone until the player has seen what came of it. And
// claims, which cost nothing: they go on as fast as the prizes come.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

// Says so of a request that was just queued, and returns it.
Sent Use(const Sent& queued);
// Makes an order of it, too; none when the same prize is on its way.
Sent Claim(const Sent& queued);

}  // namespace ostravel::APIService

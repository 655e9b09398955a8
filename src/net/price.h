// Orders whose price may change while they are on their way, as when a bonus ends: nobody pays more
// than he has read. When the server would take more, it refuses, and the player reads the new
// price.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

// Says so of a request that was just queued, and returns it. `goods`: what it takes besides
// crystals.
Sent Priced(const Sent& queued, int64_t crystals, const List<Ref<NeedsItems>>& goods = {});

}  // namespace ostravel::APIService

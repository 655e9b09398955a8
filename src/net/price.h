// Mutations whose price may change before the server handles them, as when a bonus ends. They carry
// the price that the player saw; the server refuses to take more, and the window shows the new
// price.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

// Adds the shown price to a request that was just queued, and returns it. `goods`: what it costs
// besides crystals.
Sent Priced(const Sent& queued, int64_t crystals, const List<Ref<NeedsItems>>& goods = {});

}  // namespace ostravel::APIService

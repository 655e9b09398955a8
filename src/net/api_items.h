// Requests about the bag: what the player has and uses. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent ItemList();
Sent ItemUse(int code, int amount, const std::optional<std::string>& param = {});
Sent ItemBuyUse(int code, int amount);
Sent ItemFreechest(int type);
Sent UseDevPoint(int landId, int code, int amount);

}  // namespace ostravel::APIService

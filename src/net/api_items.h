// Requests about the bag: what the player has and uses. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query ItemList();
Mutation ItemUse(int code, int amount, const std::optional<std::string>& param = {});
Mutation ItemBuyUse(int code, int amount);
Mutation ItemFreechest(int type);
Mutation UseDevPoint(int landId, int code, int amount);

}  // namespace ostravel::APIService

// Requests about the lord's treasures. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query TreasureList(const std::optional<std::string>& kingdomId = {});
Mutation TreasurePage(int page);
Mutation TreasureEquip(const std::string& itemId, bool equip);
Mutation TreasureCompose(int itemCode);
Mutation TreasureExchange(int itemCode, int amount);
Mutation TreasureSkillUpgrade(const std::string& itemId, int skillIdx);

}  // namespace ostravel::APIService

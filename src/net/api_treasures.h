// Requests about the lord's treasures. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent TreasureList(const std::optional<std::string>& kingdomId = {});
Sent TreasurePage(int page);
Sent TreasureEquip(const std::string& itemId, bool equip);
Sent TreasureCompose(int itemCode);
Sent TreasureExchange(int itemCode, int amount);
Sent TreasureSkillUpgrade(const std::string& itemId, int skillIdx);

}  // namespace ostravel::APIService

#include "net/api_treasures.h"

namespace ostravel::APIService {

Sent TreasureList(const std::optional<std::string>& kingdomId) {
  return Post("/kingdom/treasure/list", {{"kingdomId", Given(kingdomId)}});
}

Sent TreasurePage(int page) { return Post("/kingdom/treasure/page", {{"page", page}}); }

Sent TreasureEquip(const std::string& itemId, bool equip) {
  return Post("/kingdom/treasure/equip", {{"itemId", itemId}, {"equip", equip}});
}

Sent TreasureCompose(int itemCode) {
  return Post("/kingdom/treasure/upgrade", {{"itemCode", itemCode}});
}

Sent TreasureExchange(int itemCode, int amount) {
  return Post("/kingdom/treasure/exchange", {{"itemCode", itemCode}, {"amount", amount}});
}

Sent TreasureSkillUpgrade(const std::string& itemId, int skillIdx) {
  return Post("/kingdom/treasure/skill/upgrade", {{"itemId", itemId}, {"skillIdx", skillIdx}});
}

}  // namespace ostravel::APIService

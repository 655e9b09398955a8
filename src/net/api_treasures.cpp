#include "net/api_treasures.h"

namespace ostravel::APIService {

Query TreasureList(const std::optional<std::string>& kingdomId) {
  return SendQuery("/kingdom/treasure/list", {{"kingdomId", OptionalText(kingdomId)}});
}

Mutation TreasurePage(int page) {
  return SendMutation("/kingdom/treasure/page", {{"page", page}}, cRequest::kRepeatable);
}

Mutation TreasureEquip(const std::string& itemId, bool equip) {
  return SendMutation("/kingdom/treasure/equip", {{"itemId", itemId}, {"equip", equip}});
}

Mutation TreasureCompose(int itemCode) {
  return SendMutation("/kingdom/treasure/upgrade", {{"itemCode", itemCode}});
}

Mutation TreasureExchange(int itemCode, int amount) {
  return SendMutation("/kingdom/treasure/exchange", {{"itemCode", itemCode}, {"amount", amount}});
}

Mutation TreasureSkillUpgrade(const std::string& itemId, int skillIdx) {
  return SendMutation("/kingdom/treasure/skill/upgrade",
                      {{"itemId", itemId}, {"skillIdx", skillIdx}});
}

}  // namespace ostravel::APIService

#include "net/api_shrines.h"

namespace ostravel::APIService {

Query FieldShrineInfo(const std::string& foId) {
  return PostQuery("/field/shrine/info", {{"foId", foId}});
}

Query ShrineHistory(const std::string& foId) {
  return PostQuery("/field/shrine/history", {{"foId", foId}});
}

Query ShrineMedalShopList(const std::string& foId) {
  return PostQuery("/field/shrine/medalshop/list", {{"foId", foId}});
}

Mutation ShrineMedalShopBuy(const std::string& foId, int code) {
  return PostMutation("/field/shrine/medalshop/buy", {{"foId", foId}, {"code", code}});
}

Query AllianceShrineList() { return PostQuery("/alliance/shrine/list"); }

Query ShrineSupportList(const std::string& foId) {
  return PostQuery("/alliance/shrine/support/list", {{"foId", foId}});
}

Mutation ShrineSupportTroopsReturn(const std::string& moId) {
  return PostMutation("/alliance/shrine/support/return", {{"moId", moId}});
}

Mutation ShrineSupportSetLeader(const std::string& foId, const std::string& moId) {
  return PostMutation("/alliance/shrine/support/setleader", {{"foId", foId}, {"moId", moId}});
}

Mutation ShrineTaxChange(int tax) { return PostMutation("/shrine/tax/change", {{"tax", tax}}); }

Query ShrineTitle() { return PostQuery("/shrine/title"); }

Mutation ShrineTitleChange(int code, const std::string& targetKingdomId) {
  return PostMutation("/shrine/title/change",
                      {{"code", code}, {"targetKingdomId", targetKingdomId}});
}

Query ShrineBounty() { return PostQuery("/shrine/bounty"); }

Query ShrineBountyHistory(int code) {
  return PostQuery("/shrine/bounty/history", {{"code", code}});
}

Mutation ShrineBountyGive(int code, const std::string& id) {
  return PostMutation("/shrine/bounty/give", {{"code", code}, {"targetKingdomId", id}});
}

Query ShrineSkill() { return PostQuery("/shrine/skill"); }

Mutation ShrineSkillUse(int code) { return PostMutation("/shrine/skill/use", {{"code", code}}); }

Query GetLimitPower() { return PostQuery("/shrine/getLimitPower"); }

Mutation SetLimitPower(int idx) {
  return PostMutation("/shrine/setLimitPower", {{"limitPowerCode", idx}});
}

}  // namespace ostravel::APIService

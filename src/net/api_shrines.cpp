/*
 * Maps shrine calls to server paths, with SendQuery for reading and SendMutation for changes. The
 * result is returned to the caller, and nothing is stored between calls. The member names are what
 * the server sees, and in two functions they differ from the parameter's name. Paths fall under
 * three roots, /field/shrine, /alliance/shrine and /shrine, so a path can't be derived from the
 * function's name.
 */
#include "net/api_shrines.h"

namespace ostravel::APIService {

Query FieldShrineInfo(const std::string& foId) {
  return SendQuery("/field/shrine/info", {{"foId", foId}});
}

Query ShrineHistory(const std::string& foId) {
  return SendQuery("/field/shrine/history", {{"foId", foId}});
}

Query ShrineMedalShopList(const std::string& foId) {
  return SendQuery("/field/shrine/medalshop/list", {{"foId", foId}});
}

Mutation ShrineMedalShopBuy(const std::string& foId, int code) {
  return SendMutation("/field/shrine/medalshop/buy", {{"foId", foId}, {"code", code}});
}

Query AllianceShrineList() { return SendQuery("/alliance/shrine/list"); }

Query ShrineSupportList(const std::string& foId) {
  return SendQuery("/alliance/shrine/support/list", {{"foId", foId}});
}

Mutation ShrineSupportTroopsReturn(const std::string& moId) {
  return SendMutation("/alliance/shrine/support/return", {{"moId", moId}});
}

// Both ids are sent, each under its own name, so the order of the members doesn't matter but the
// order of the arguments does.
Mutation ShrineSupportSetLeader(const std::string& foId, const std::string& moId) {
  return SendMutation("/alliance/shrine/support/setleader", {{"foId", foId}, {"moId", moId}});
}

Mutation ShrineTaxChange(int tax) { return SendMutation("/shrine/tax/change", {{"tax", tax}}); }

Query ShrineTitle() { return SendQuery("/shrine/title"); }

Mutation ShrineTitleChange(int code, const std::string& targetKingdomId) {
  return SendMutation("/shrine/title/change",
                      {{"code", code}, {"targetKingdomId", targetKingdomId}});
}

Query ShrineBounty() { return SendQuery("/shrine/bounty"); }

Query ShrineBountyHistory(int code) {
  return SendQuery("/shrine/bounty/history", {{"code", code}});
}

// The id goes out as targetKingdomId, so pass a kingdom's id, as for ShrineTitleChange.
Mutation ShrineBountyGive(int code, const std::string& id) {
  return SendMutation("/shrine/bounty/give", {{"code", code}, {"targetKingdomId", id}});
}

Query ShrineSkill() { return SendQuery("/shrine/skill"); }

Mutation ShrineSkillUse(int code) { return SendMutation("/shrine/skill/use", {{"code", code}}); }

Query GetLimitPower() { return SendQuery("/shrine/getLimitPower"); }

// The idx is sent unchanged as limitPowerCode: SetLimitPower(3) sends 3, with no shift or lookup.
Mutation SetLimitPower(int idx) {
  return SendMutation("/shrine/setLimitPower", {{"limitPowerCode", idx}});
}

}  // namespace ostravel::APIService

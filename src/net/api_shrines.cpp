#include "net/api_shrines.h"

namespace ostravel::APIService {

Sent FieldShrineInfo(const std::string& foId) {
  return Post("/field/shrine/info", {{"foId", foId}});
}

Sent ShrineHistory(const std::string& foId) {
  return Post("/field/shrine/history", {{"foId", foId}});
}

Sent ShrineMedalShopList(const std::string& foId) {
  return Post("/field/shrine/medalshop/list", {{"foId", foId}});
}

Sent ShrineMedalShopBuy(const std::string& foId, int code) {
  return Post("/field/shrine/medalshop/buy", {{"foId", foId}, {"code", code}});
}

Sent AllianceShrineList() { return Post("/alliance/shrine/list"); }

Sent ShrineSupportList(const std::string& foId) {
  return Post("/alliance/shrine/support/list", {{"foId", foId}});
}

Sent ShrineSupportTroopsReturn(const std::string& moId) {
  return Order("/alliance/shrine/support/return", {{"moId", moId}});
}

Sent ShrineSupportSetLeader(const std::string& foId, const std::string& moId) {
  return Order("/alliance/shrine/support/setleader", {{"foId", foId}, {"moId", moId}});
}

Sent ShrineTaxChange(int tax) { return Post("/shrine/tax/change", {{"tax", tax}}); }

Sent ShrineTitle() { return Post("/shrine/title"); }

Sent ShrineTitleChange(int code, const std::string& targetKingdomId) {
  return Post("/shrine/title/change", {{"code", code}, {"targetKingdomId", targetKingdomId}});
}

Sent ShrineBounty() { return Post("/shrine/bounty"); }

Sent ShrineBountyHistory(int code) { return Post("/shrine/bounty/history", {{"code", code}}); }

Sent ShrineBountyGive(int code, const std::string& id) {
  return Post("/shrine/bounty/give", {{"code", code}, {"targetKingdomId", id}});
}

Sent ShrineSkill() { return Post("/shrine/skill"); }

Sent ShrineSkillUse(int code) { return Post("/shrine/skill/use", {{"code", code}}); }

Sent GetLimitPower() { return Post("/shrine/getLimitPower"); }

Sent SetLimitPower(int idx) { return Post("/shrine/setLimitPower", {{"limitPowerCode", idx}}); }

}  // namespace ostravel::APIService

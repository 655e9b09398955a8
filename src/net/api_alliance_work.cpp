#include "net/api_alliance_work.h"

#include "engine/data/mapper.h"

namespace ostravel::APIService {

Query AllianceHelpList() { return PostQuery("/alliance/help/list"); }

Mutation AllianceHelpAll() { return PostMutation("/alliance/help/all"); }

Query AllianceShopList() { return PostQuery("/alliance/shop/list"); }

Mutation AllianceShopBuy(int code, int amount) {
  return PostMutation("/alliance/shop/buy", {{"code", code}, {"amount", amount}});
}

Query AllianceShopSupplyList() { return PostQuery("/alliance/shop/supply/list"); }

Mutation AllianceShopSupply(int code, int amount) {
  return PostMutation("/alliance/shop/supply", {{"code", code}, {"amount", amount}});
}

Query AllianceResearchList() { return PostQuery("/alliance/research/list"); }

Query AllianceResearchInfo(int researchCode) {
  return PostQuery("/alliance/research/info", {{"researchCode", researchCode}});
}

Mutation AllianceResearchDonate(int code, int method) {
  return PostMutation("/alliance/research/donate", {{"code", code}, {"method", method}});
}

Mutation AllianceResearchDonateAll(int code) {
  return PostMutation("/alliance/research/donateAll", {{"code", code}});
}

Mutation AllianceResearchRecommend(int researchCode) {
  return PostMutation("/alliance/research/recommend", {{"researchCode", researchCode}});
}

Query AllianceGiftList() { return PostQuery("/alliance/gift/list"); }

Mutation AllianceGiftClaim(const std::string& giftId) {
  return PostMutation("/alliance/gift/claim", {{"giftId", giftId}}, cRequest::kClaims);
}

Mutation AllianceGiftClaimAll() { return PostMutation("/alliance/gift/claim/all"); }

Mutation AllianceGiftDeleteAll() { return PostMutation("/alliance/gift/delete/all"); }

Query AllianceMedalList() { return PostQuery("/alliance/medal/list"); }

Mutation AllianceMedalDistribute(const List<Ref<AllianceMedalData>>& list) {
  return PostMutation("/alliance/medal/distribute", {{"members", Write(list)}});
}

Query AllianceMedalHistory() { return PostQuery("/alliance/medal/history"); }

Query AllianceBattleList() { return PostQuery("/alliance/battle/list/v2"); }

Query AllianceBattleInfo(const std::string& rallyMoId) {
  return PostQuery("/alliance/battle/info", {{"rallyMoId", rallyMoId}});
}

Query AllianceBuildingList() { return PostQuery("/alliance/building/list"); }

Mutation AllianceBuildingBuild(int code, int x, int y) {
  return PostMutation("/alliance/building/build", {{"code", code}, {"loc", Location(x, y)}});
}

Mutation AllianceBuildingDestroy(const std::string& buildingId) {
  return PostMutation("/alliance/building/destroy", {{"buildingId", buildingId}});
}

Mutation AlliancePollCreate(const std::string& subject, const List<std::string>& options,
                            int processTime) {
  return PostMutation(
      "/alliance/poll/create",
      {{"subject", subject}, {"options", Write(options)}, {"processTime", processTime}});
}

Query AlliancePollList() { return PostQuery("/alliance/poll/list"); }

Query AlliancePoll(const std::string& pollId) {
  return PostQuery("/alliance/poll", {{"pollId", pollId}});
}

Mutation AlliancePollVote(const std::string& pollId, int optionIdx) {
  return PostMutation("/alliance/poll/vote", {{"pollId", pollId}, {"optionIdx", optionIdx}});
}

}  // namespace ostravel::APIService

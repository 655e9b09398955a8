#include "net/api_alliance_work.h"

#include "engine/data/mapper.h"
#include "net/use.h"

namespace ostravel::APIService {

Sent AllianceHelpList() { return Post("/alliance/help/list"); }

Sent AllianceHelpAll() { return Order("/alliance/help/all"); }

Sent AllianceShopList() { return Post("/alliance/shop/list"); }

Sent AllianceShopBuy(int code, int amount) {
  return Post("/alliance/shop/buy", {{"code", code}, {"amount", amount}});
}

Sent AllianceShopSupplyList() { return Post("/alliance/shop/supply/list"); }

Sent AllianceShopSupply(int code, int amount) {
  return Post("/alliance/shop/supply", {{"code", code}, {"amount", amount}});
}

Sent AllianceResearchList() { return Post("/alliance/research/list"); }

Sent AllianceResearchInfo(int researchCode) {
  return Post("/alliance/research/info", {{"researchCode", researchCode}});
}

Sent AllianceResearchDonate(int code, int method) {
  return Post("/alliance/research/donate", {{"code", code}, {"method", method}});
}

Sent AllianceResearchDonateAll(int code) {
  return Post("/alliance/research/donateAll", {{"code", code}});
}

Sent AllianceResearchRecommend(int researchCode) {
  return Post("/alliance/research/recommend", {{"researchCode", researchCode}});
}

Sent AllianceGiftList() { return Post("/alliance/gift/list"); }

Sent AllianceGiftClaim(const std::string& giftId) {
  return Claim(Post("/alliance/gift/claim", {{"giftId", giftId}}));
}

Sent AllianceGiftClaimAll() { return Post("/alliance/gift/claim/all"); }

Sent AllianceGiftDeleteAll() { return Post("/alliance/gift/delete/all"); }

Sent AllianceMedalList() { return Post("/alliance/medal/list"); }

Sent AllianceMedalDistribute(const List<Ref<AllianceMedalData>>& list) {
  return Post("/alliance/medal/distribute", {{"members", Write(list)}});
}

Sent AllianceMedalHistory() { return Post("/alliance/medal/history"); }

Sent AllianceBattleList() { return Post("/alliance/battle/list/v2"); }

Sent AllianceBattleInfo(const std::string& rallyMoId) {
  return Post("/alliance/battle/info", {{"rallyMoId", rallyMoId}});
}

Sent AllianceBuildingList() { return Post("/alliance/building/list"); }

Sent AllianceBuildingBuild(int code, int x, int y) {
  return Post("/alliance/building/build", {{"code", code}, {"loc", Location(x, y)}});
}

Sent AllianceBuildingDestroy(const std::string& buildingId) {
  return Post("/alliance/building/destroy", {{"buildingId", buildingId}});
}

Sent AlliancePollCreate(const std::string& subject, const List<std::string>& options,
                        int processTime) {
  return Post("/alliance/poll/create",
              {{"subject", subject}, {"options", Write(options)}, {"processTime", processTime}});
}

Sent AlliancePollList() { return Post("/alliance/poll/list"); }

Sent AlliancePoll(const std::string& pollId) {
  return Post("/alliance/poll", {{"pollId", pollId}});
}

Sent AlliancePollVote(const std::string& pollId, int optionIdx) {
  return Post("/alliance/poll/vote", {{"pollId", pollId}, {"optionIdx", optionIdx}});
}

}  // namespace ostravel::APIService

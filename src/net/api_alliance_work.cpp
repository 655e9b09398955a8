/*
 * Builds the requests for shared alliance activities, each function pairing one path with one JSON
 * body. Plain numbers and strings go in directly, while lists and map positions are first
 * converted to JSON by a helper. A claim of a single gift also passes a request kind as a third
 * argument; the other calls leave that argument out. Nothing is stored here, so a caller that
 * changes something and wants fresh data has to use the matching list or info query itself.
 */
#include "net/api_alliance_work.h"

#include "engine/data/mapper.h"

namespace ostravel::APIService {

Query AllianceHelpList() { return SendQuery("/alliance/help/list"); }

Mutation AllianceHelpAll() { return SendMutation("/alliance/help/all"); }

Query AllianceShopList() { return SendQuery("/alliance/shop/list"); }

// AllianceShopSupply sends the same two fields to another path, so the path alone tells buying
// from supplying.
Mutation AllianceShopBuy(int code, int amount) {
  return SendMutation("/alliance/shop/buy", {{"code", code}, {"amount", amount}});
}

Query AllianceShopSupplyList() { return SendQuery("/alliance/shop/supply/list"); }

Mutation AllianceShopSupply(int code, int amount) {
  return SendMutation("/alliance/shop/supply", {{"code", code}, {"amount", amount}});
}

Query AllianceResearchList() { return SendQuery("/alliance/research/list"); }

Query AllianceResearchInfo(int researchCode) {
  return SendQuery("/alliance/research/info", {{"researchCode", researchCode}});
}

// The research number goes under "code" here and in AllianceResearchDonateAll, but under
// "researchCode" in the info and recommend requests. Keep each key with its path.
Mutation AllianceResearchDonate(int code, int method) {
  return SendMutation("/alliance/research/donate", {{"code", code}, {"method", method}});
}

Mutation AllianceResearchDonateAll(int code) {
  return SendMutation("/alliance/research/donateAll", {{"code", code}});
}

Mutation AllianceResearchRecommend(int researchCode) {
  return SendMutation("/alliance/research/recommend", {{"researchCode", researchCode}});
}

Query AllianceGiftList() { return SendQuery("/alliance/gift/list"); }

// A claim of one gift is marked kClaims, the kind that the harvest and task claims in the city
// requests also use.
Mutation AllianceGiftClaim(const std::string& giftId) {
  return SendMutation("/alliance/gift/claim", {{"giftId", giftId}}, cRequest::kClaims);
}

// Unlike the claim of one gift, this passes neither an id nor a request kind, so it goes out with
// the default handling of SendMutation.
Mutation AllianceGiftClaimAll() { return SendMutation("/alliance/gift/claim/all"); }

Mutation AllianceGiftDeleteAll() { return SendMutation("/alliance/gift/delete/all"); }

Query AllianceMedalList() { return SendQuery("/alliance/medal/list"); }

// The whole list goes out as one "members" array, so several awards need only one request. An
// empty list is not filtered out and is still sent.
Mutation AllianceMedalDistribute(const List<Ref<AllianceMedalData>>& list) {
  return SendMutation("/alliance/medal/distribute", {{"members", Write(list)}});
}

Query AllianceMedalHistory() { return SendQuery("/alliance/medal/history"); }

// The version suffix belongs to this path only; AllianceBattleInfo has none.
Query AllianceBattleList() { return SendQuery("/alliance/battle/list/v2"); }

Query AllianceBattleInfo(const std::string& rallyMoId) {
  return SendQuery("/alliance/battle/info", {{"rallyMoId", rallyMoId}});
}

Query AllianceBuildingList() { return SendQuery("/alliance/building/list"); }

// The two coordinates become one "loc" value through LocationInCurrentWorld, which is why the
// caller passes no world number.
Mutation AllianceBuildingBuild(int code, int x, int y) {
  return SendMutation("/alliance/building/build",
                      {{"code", code}, {"loc", LocationInCurrentWorld(x, y)}});
}

Mutation AllianceBuildingDestroy(const std::string& buildingId) {
  return SendMutation("/alliance/building/destroy", {{"buildingId", buildingId}});
}

// Write turns the options into a JSON array in the order given. AlliancePollVote later names an
// option by index, so that order matters.
Mutation AlliancePollCreate(const std::string& subject, const List<std::string>& options,
                            int processTime) {
  return SendMutation(
      "/alliance/poll/create",
      {{"subject", subject}, {"options", Write(options)}, {"processTime", processTime}});
}

Query AlliancePollList() { return SendQuery("/alliance/poll/list"); }

Query AlliancePoll(const std::string& pollId) {
  return SendQuery("/alliance/poll", {{"pollId", pollId}});
}

Mutation AlliancePollVote(const std::string& pollId, int optionIdx) {
  return SendMutation("/alliance/poll/vote", {{"pollId", pollId}, {"optionIdx", optionIdx}});
}

}  // namespace ostravel::APIService

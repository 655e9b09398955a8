#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "services/core.h"
#include "services/sound_manager.h"

namespace ostravel {

void APIService::AllianceHelpList() { Post("/alliance/help/list"); }

void APIService::AllianceHelpAll() {
  Core::sound()->Effect("osv_effect_alliance_help");
  Post("/alliance/help/all");
}

void APIService::AllianceShopList() { Post("/alliance/shop/list"); }

void APIService::AllianceShopBuy(int code, int amount) {
  Core::sound()->Effect("osv_effect_buy");
  Post("/alliance/shop/buy", {{"code", code}, {"amount", amount}});
}

void APIService::AllianceShopSupplyList() { Post("/alliance/shop/supply/list"); }

void APIService::AllianceShopSupply(int code, int amount) {
  Post("/alliance/shop/supply", {{"code", code}, {"amount", amount}});
}

void APIService::AllianceResearchList() { Post("/alliance/research/list"); }

void APIService::AllianceResearchInfo(int researchCode) {
  Post("/alliance/research/info", {{"researchCode", researchCode}});
}

void APIService::AllianceResearchDonate(int code, int method) {
  Post("/alliance/research/donate", {{"code", code}, {"method", method}});
}

void APIService::AllianceResearchDonateAll(int code) {
  Post("/alliance/research/donateAll", {{"code", code}});
}

void APIService::AllianceResearchRecommend(int researchCode) {
  Post("/alliance/research/recommend", {{"researchCode", researchCode}});
}

void APIService::AllianceGiftList() { Post("/alliance/gift/list"); }

void APIService::AllianceGiftClaim(const std::string& giftId) {
  Post("/alliance/gift/claim", {{"giftId", giftId}});
}

void APIService::AllianceGiftClaimAll() { Post("/alliance/gift/claim/all"); }

void APIService::AllianceGiftDeleteAll() { Post("/alliance/gift/delete/all"); }

void APIService::AllianceMedalList() { Post("/alliance/medal/list"); }

void APIService::AllianceMedalDistribute(const List<Ref<AllianceMedalData>>& list) {
  Post("/alliance/medal/distribute", {{"members", Write(list)}});
}

void APIService::AllianceMedalHistory() { Post("/alliance/medal/history"); }

void APIService::AllianceBattleList() { Post("/alliance/battle/list/v2"); }

void APIService::AllianceBattleInfo(const std::string& rallyMoId) {
  Post("/alliance/battle/info", {{"rallyMoId", rallyMoId}});
}

void APIService::AllianceBuildingList() { Post("/alliance/building/list"); }

void APIService::AllianceBuildingBuild(int code, int x, int y) {
  Post("/alliance/building/build", {{"code", code}, {"loc", Location(x, y)}});
}

void APIService::AllianceBuildingDestroy(const std::string& buildingId) {
  Post("/alliance/building/destroy", {{"buildingId", buildingId}});
}

void APIService::AlliancePollCreate(const std::string& subject, const List<std::string>& options,
                                    int processTime) {
  Post("/alliance/poll/create",
       {{"subject", subject}, {"options", Write(options)}, {"processTime", processTime}});
}

void APIService::AlliancePollList() { Post("/alliance/poll/list"); }

void APIService::AlliancePoll(const std::string& pollId) {
  Post("/alliance/poll", {{"pollId", pollId}});
}

void APIService::AlliancePollVote(const std::string& pollId, int optionIdx) {
  Post("/alliance/poll/vote", {{"pollId", pollId}, {"optionIdx", optionIdx}});
}

}  // namespace ostravel

// Requests about what allies do together: help, shop, research, gifts, battles, buildings and
// polls. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent AllianceHelpList();
Sent AllianceHelpAll();
Sent AllianceShopList();
Sent AllianceShopBuy(int code, int amount);
Sent AllianceShopSupplyList();
Sent AllianceShopSupply(int code, int amount);
Sent AllianceResearchList();
Sent AllianceResearchInfo(int researchCode);
Sent AllianceResearchDonate(int code, int method);
Sent AllianceResearchDonateAll(int code);
Sent AllianceResearchRecommend(int researchCode);
Sent AllianceGiftList();
Sent AllianceGiftClaim(const std::string& giftId);
Sent AllianceGiftClaimAll();
Sent AllianceGiftDeleteAll();
Sent AllianceMedalList();
Sent AllianceMedalDistribute(const List<Ref<AllianceMedalData>>& list);
Sent AllianceMedalHistory();
Sent AllianceBattleList();
Sent AllianceBattleInfo(const std::string& rallyMoId);
Sent AllianceBuildingList();
Sent AllianceBuildingBuild(int code, int x, int y);
Sent AllianceBuildingDestroy(const std::string& buildingId);
Sent AlliancePollCreate(const std::string& subject, const List<std::string>& options,
                        int processTime);
Sent AlliancePollList();
Sent AlliancePoll(const std::string& pollId);
Sent AlliancePollVote(const std::string& pollId, int optionIdx);

}  // namespace ostravel::APIService

// Requests about what allies do together: help, shop, research, gifts, battles, buildings and
// polls. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query AllianceHelpList();
Mutation AllianceHelpAll();
Query AllianceShopList();
// Code and amount are both ints, so a swap compiles: (7, 2) means code 7 and amount 2.
Mutation AllianceShopBuy(int code, int amount);
Query AllianceShopSupplyList();
Mutation AllianceShopSupply(int code, int amount);
Query AllianceResearchList();
Query AllianceResearchInfo(int researchCode);
// The method has to be chosen for this request, whereas AllianceResearchDonateAll takes only the
// code.
Mutation AllianceResearchDonate(int code, int method);
Mutation AllianceResearchDonateAll(int code);
Mutation AllianceResearchRecommend(int researchCode);
Query AllianceGiftList();
Mutation AllianceGiftClaim(const std::string& giftId);
Mutation AllianceGiftClaimAll();
Mutation AllianceGiftDeleteAll();
Query AllianceMedalList();
// Put all the awards into one list instead of calling once for each member; the request carries an
// array.
Mutation AllianceMedalDistribute(const List<Ref<AllianceMedalData>>& list);
Query AllianceMedalHistory();
Query AllianceBattleList();
Query AllianceBattleInfo(const std::string& rallyMoId);
Query AllianceBuildingList();
// Pass x and y alone. The location is built during the call, so the current world must already be
// the intended one.
Mutation AllianceBuildingBuild(int code, int x, int y);
Mutation AllianceBuildingDestroy(const std::string& buildingId);
Mutation AlliancePollCreate(const std::string& subject, const List<std::string>& options,
                            int processTime);
Query AlliancePollList();
Query AlliancePoll(const std::string& pollId);
// The vote is a position among the poll's options, not the text of an option.
Mutation AlliancePollVote(const std::string& pollId, int optionIdx);

}  // namespace ostravel::APIService

// Requests about the alliance's members, invitations and settings. `net/api.h` tells what they have
// in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query AllianceInfo(const std::string& id);
Query AllianceInfoMy();
// Several of these choices can be changed later by a request of their own: allowType by
// AllianceChangeAllowType, langCode by AllianceChangeLanguage and NftIdx by AllianceChangeNft.
Mutation AllianceCreate(const std::string& tag, const std::string& name, const std::string& desc,
                        const Ref<AllianceFlagData>& flagData, const std::string& langCode,
                        int allowType, int NftIdx);
Mutation AllianceJoin(const std::string& allianceId);
Query AllianceSearch(const std::string& keyword, int page);
Query AllianceRecommend();
Query AllianceMembersList(const std::string& allianceId);
// Both numbers are plain ints, so a swap still compiles: rank comes first, then title.
Mutation AllianceMemberRank(const std::string& memberKingdomId, int rank, int title);
Mutation AllianceMemberDisband(const std::string& memberKingdomId);
Query AllianceMemberFO(const std::string& targetId);
Query AllianceRankingDashboard();
Query AllianceRankingList(const std::string& type);
Query AllianceRequestList();
Mutation AllianceRequestAccept(const std::string& kingdomId);
Mutation AllianceRequestDeny(const std::string& kingdomId);
Query AllianceInviteList();
Query AllianceInviteSearch(const std::string& name);
Mutation AllianceInvite(const std::string& kingdomId);
Mutation AllianceInviteCancel(const std::string& kingdomId);
// Both ids are strings, so the compiler cannot catch a swap. The alliance id comes first and the
// mail id second, as in AllianceInviteDeny.
Mutation AllianceInviteAccept(const std::string& allianceId, const std::string& mailId);
Mutation AllianceInviteDeny(const std::string& allianceId, const std::string& mailId);
Mutation AllianceDestroy();
// Each of the AllianceChange requests carries one setting. Changing both tag and name therefore
// takes two calls, and one may succeed while the other fails.
Mutation AllianceChangeTag(const std::string& tag);
Mutation AllianceChangeName(const std::string& name);
Mutation AllianceChangeDesc(const std::string& desc);
Mutation AllianceChangeAllowType(int allowType);
Mutation AllianceChangeLanguage(const std::string& language);
Mutation AllianceChangeFlag(int backShape, int patternShape, const std::string& image);
Mutation AllianceChangeNft(int nftIdx);
Query GetAllianceWelcome();
Mutation EditAllianceWelcome(const std::string& welcome);

}  // namespace ostravel::APIService

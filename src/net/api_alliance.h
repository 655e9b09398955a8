// Requests about the alliance's members, invitations and settings. `net/api.h` tells what they have
// in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent AllianceInfo(const std::string& id);
Sent AllianceInfoMy();
Sent AllianceCreate(const std::string& tag, const std::string& name, const std::string& desc,
                    const Ref<AllianceFlagData>& flagData, const std::string& langCode,
                    int allowType, int NftIdx);
Sent AllianceJoin(const std::string& allianceId);
Sent AllianceSearch(const std::string& keyword, int page);
Sent AllianceRecommend();
Sent AllianceMembersList(const std::string& allianceId);
Sent AllianceMemberRank(const std::string& memberKingdomId, int rank, int title);
Sent AllianceMemberDisband(const std::string& memberKingdomId);
Sent AllianceMemberFO(const std::string& targetId);
Sent AllianceRankingDashboard();
Sent AllianceRankingList(const std::string& type);
Sent AllianceRequestList();
Sent AllianceRequestAccept(const std::string& kingdomId);
Sent AllianceRequestDeny(const std::string& kingdomId);
Sent AllianceInviteList();
Sent AllianceInviteSearch(const std::string& name);
Sent AllianceInvite(const std::string& kingdomId);
Sent AllianceInviteCancel(const std::string& kingdomId);
Sent AllianceInviteAccept(const std::string& allianceId, const std::string& mailId);
Sent AllianceInviteDeny(const std::string& allianceId, const std::string& mailId);
Sent AllianceDestroy();
Sent AllianceChangeTag(const std::string& tag);
Sent AllianceChangeName(const std::string& name);
Sent AllianceChangeDesc(const std::string& desc);
Sent AllianceChangeAllowType(int allowType);
Sent AllianceChangeLanguage(const std::string& language);
Sent AllianceChangeFlag(int backShape, int patternShape, const std::string& image);
Sent AllianceChangeNft(int nftIdx);
Sent GetAllianceWelcome();
Sent EditAllianceWelcome(const std::string& welcome);

}  // namespace ostravel::APIService

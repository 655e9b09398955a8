#include "net/api_alliance.h"

#include "engine/data/mapper.h"
#include "state/core_records.h"

namespace ostravel::APIService {

Query AllianceInfo(const std::string& id) {
  return PostQuery("/alliance/info", {{"allianceId", id}});
}

Query AllianceInfoMy() { return PostQuery("/alliance/info/my"); }

Mutation AllianceCreate(const std::string& tag, const std::string& name, const std::string& desc,
                        const Ref<AllianceFlagData>& flagData, const std::string& langCode,
                        int allowType, int NftIdx) {
  Json option = Json::Object();
  option.Set("allowType", allowType).Set("minPower", 0).Set("minLevel", 1);
  return PostMutation("/alliance/create", {{"tag", tag},
                                           {"name", name},
                                           {"desc", desc},
                                           {"langCode", langCode},
                                           {"flag", Write(flagData)},
                                           {"option", option},
                                           {"nftIndex", NftIdx}});
}

Mutation AllianceJoin(const std::string& allianceId) {
  return PostMutation("/alliance/join", {{"allianceId", allianceId}});
}

Query AllianceSearch(const std::string& keyword, int page) {
  return PostQuery("/alliance/search", {{"keyword", keyword}, {"page", page}});
}

Query AllianceRecommend() { return PostQuery("/alliance/recommend"); }

Query AllianceMembersList(const std::string& allianceId) {
  return PostQuery("/alliance/members/list", {{"allianceId", allianceId}});
}

Mutation AllianceMemberRank(const std::string& memberKingdomId, int rank, int title) {
  return PostMutation("/alliance/member/rank",
                      {{"memberKingdomId", memberKingdomId}, {"rank", rank}, {"title", title}});
}

Mutation AllianceMemberDisband(const std::string& memberKingdomId) {
  return PostMutation("/alliance/member/disband", {{"memberKingdomId", memberKingdomId}});
}

Query AllianceMemberFO(const std::string& targetId) {
  return PostQuery("/alliance/member/fo", {{"targetId", targetId}});
}

Query AllianceRankingDashboard() { return PostQuery("/alliance/ranking/dashboard"); }

Query AllianceRankingList(const std::string& type) {
  return PostQuery("/alliance/ranking/list", {{"type", type}});
}

Query AllianceRequestList() { return PostQuery("/alliance/request/list"); }

Mutation AllianceRequestAccept(const std::string& kingdomId) {
  return PostMutation("/alliance/request/accept", {{"kingdomId", kingdomId}});
}

Mutation AllianceRequestDeny(const std::string& kingdomId) {
  return PostMutation("/alliance/request/deny", {{"kingdomId", kingdomId}});
}

Query AllianceInviteList() { return PostQuery("/alliance/invite/list"); }

Query AllianceInviteSearch(const std::string& name) {
  return PostQuery("/alliance/invite/search", {{"name", name}});
}

Mutation AllianceInvite(const std::string& kingdomId) {
  return PostMutation("/alliance/invite", {{"kingdomId", kingdomId}});
}

Mutation AllianceInviteCancel(const std::string& kingdomId) {
  return PostMutation("/alliance/invite/cancel", {{"kingdomId", kingdomId}});
}

Mutation AllianceInviteAccept(const std::string& allianceId, const std::string& mailId) {
  return PostMutation("/alliance/invite/accept", {{"allianceId", allianceId}, {"mailId", mailId}});
}

Mutation AllianceInviteDeny(const std::string& allianceId, const std::string& mailId) {
  return PostMutation("/alliance/invite/deny", {{"allianceId", allianceId}, {"mailId", mailId}});
}

Mutation AllianceDestroy() { return PostMutation("/alliance/destroy"); }

Mutation AllianceChangeTag(const std::string& tag) {
  return PostMutation("/alliance/change/tag", {{"tag", tag}});
}

Mutation AllianceChangeName(const std::string& name) {
  return PostMutation("/alliance/change/name", {{"name", name}});
}

Mutation AllianceChangeDesc(const std::string& desc) {
  return PostMutation("/alliance/change/desc", {{"desc", desc}});
}

Mutation AllianceChangeAllowType(int allowType) {
  return PostMutation("/alliance/change/allowType", {{"allowType", allowType}});
}

Mutation AllianceChangeLanguage(const std::string& language) {
  return PostMutation("/alliance/change/language", {{"language", language}});
}

Mutation AllianceChangeFlag(int backShape, int patternShape, const std::string& image) {
  return PostMutation("/alliance/change/flag",
                      {{"backShape", backShape}, {"patternShape", patternShape}, {"image", image}});
}

Mutation AllianceChangeNft(int nftIdx) {
  return PostMutation("/alliance/change/nft", {{"nftIndex", nftIdx}});
}

Query GetAllianceWelcome() { return PostQuery("/alliance/welcome"); }

Mutation EditAllianceWelcome(const std::string& welcome) {
  return PostMutation("/alliance/welcome/edit", {{"welcome", welcome}});
}

}  // namespace ostravel::APIService

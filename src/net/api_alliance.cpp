#include "net/api_alliance.h"

#include "engine/data/mapper.h"
#include "state/core_records.h"

namespace ostravel::APIService {

Sent AllianceInfo(const std::string& id) { return Post("/alliance/info", {{"allianceId", id}}); }

Sent AllianceInfoMy() { return Post("/alliance/info/my"); }

Sent AllianceCreate(const std::string& tag, const std::string& name, const std::string& desc,
                    const Ref<AllianceFlagData>& flagData, const std::string& langCode,
                    int allowType, int NftIdx) {
  Json option = Json::Object();
  option.Set("allowType", allowType).Set("minPower", 0).Set("minLevel", 1);
  return Post("/alliance/create", {{"tag", tag},
                                   {"name", name},
                                   {"desc", desc},
                                   {"langCode", langCode},
                                   {"flag", Write(flagData)},
                                   {"option", option},
                                   {"nftIndex", NftIdx}});
}

Sent AllianceJoin(const std::string& allianceId) {
  return Post("/alliance/join", {{"allianceId", allianceId}});
}

Sent AllianceSearch(const std::string& keyword, int page) {
  return Post("/alliance/search", {{"keyword", keyword}, {"page", page}});
}

Sent AllianceRecommend() { return Post("/alliance/recommend"); }

Sent AllianceMembersList(const std::string& allianceId) {
  return Post("/alliance/members/list", {{"allianceId", allianceId}});
}

Sent AllianceMemberRank(const std::string& memberKingdomId, int rank, int title) {
  return Post("/alliance/member/rank",
              {{"memberKingdomId", memberKingdomId}, {"rank", rank}, {"title", title}});
}

Sent AllianceMemberDisband(const std::string& memberKingdomId) {
  return Post("/alliance/member/disband", {{"memberKingdomId", memberKingdomId}});
}

Sent AllianceMemberFO(const std::string& targetId) {
  return Post("/alliance/member/fo", {{"targetId", targetId}});
}

Sent AllianceRankingDashboard() { return Post("/alliance/ranking/dashboard"); }

Sent AllianceRankingList(const std::string& type) {
  return Post("/alliance/ranking/list", {{"type", type}});
}

Sent AllianceRequestList() { return Post("/alliance/request/list"); }

Sent AllianceRequestAccept(const std::string& kingdomId) {
  return Post("/alliance/request/accept", {{"kingdomId", kingdomId}});
}

Sent AllianceRequestDeny(const std::string& kingdomId) {
  return Post("/alliance/request/deny", {{"kingdomId", kingdomId}});
}

Sent AllianceInviteList() { return Post("/alliance/invite/list"); }

Sent AllianceInviteSearch(const std::string& name) {
  return Post("/alliance/invite/search", {{"name", name}});
}

Sent AllianceInvite(const std::string& kingdomId) {
  return Post("/alliance/invite", {{"kingdomId", kingdomId}});
}

Sent AllianceInviteCancel(const std::string& kingdomId) {
  return Post("/alliance/invite/cancel", {{"kingdomId", kingdomId}});
}

Sent AllianceInviteAccept(const std::string& allianceId, const std::string& mailId) {
  return Post("/alliance/invite/accept", {{"allianceId", allianceId}, {"mailId", mailId}});
}

Sent AllianceInviteDeny(const std::string& allianceId, const std::string& mailId) {
  return Post("/alliance/invite/deny", {{"allianceId", allianceId}, {"mailId", mailId}});
}

Sent AllianceDestroy() { return Post("/alliance/destroy"); }

Sent AllianceChangeTag(const std::string& tag) {
  return Post("/alliance/change/tag", {{"tag", tag}});
}

Sent AllianceChangeName(const std::string& name) {
  return Post("/alliance/change/name", {{"name", name}});
}

Sent AllianceChangeDesc(const std::string& desc) {
  return Post("/alliance/change/desc", {{"desc", desc}});
}

Sent AllianceChangeAllowType(int allowType) {
  return Post("/alliance/change/allowType", {{"allowType", allowType}});
}

Sent AllianceChangeLanguage(const std::string& language) {
  return Post("/alliance/change/language", {{"language", language}});
}

Sent AllianceChangeFlag(int backShape, int patternShape, const std::string& image) {
  return Post("/alliance/change/flag",
              {{"backShape", backShape}, {"patternShape", patternShape}, {"image", image}});
}

Sent AllianceChangeNft(int nftIdx) { return Post("/alliance/change/nft", {{"nftIndex", nftIdx}}); }

Sent GetAllianceWelcome() { return Post("/alliance/welcome"); }

Sent EditAllianceWelcome(const std::string& welcome) {
  return Post("/alliance/welcome/edit", {{"welcome", welcome}});
}

}  // namespace ostravel::APIService

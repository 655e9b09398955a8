#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "state/core_records.h"

namespace ostravel {

void APIService::AllianceInfo(const std::string& id) {
  Post("/alliance/info", {{"allianceId", id}});
}

void APIService::AllianceInfoMy() { Post("/alliance/info/my"); }

void APIService::AllianceCreate(const std::string& tag, const std::string& name,
                                const std::string& desc, const Ref<AllianceFlagData>& flagData,
                                const std::string& langCode, int allowType, int NftIdx) {
  Json option = Json::Object();
  option.Set("allowType", allowType).Set("minPower", 0).Set("minLevel", 1);
  Post("/alliance/create", {{"tag", tag},
                            {"name", name},
                            {"desc", desc},
                            {"langCode", langCode},
                            {"flag", Write(flagData)},
                            {"option", option},
                            {"nftIndex", NftIdx}});
}

void APIService::AllianceJoin(const std::string& allianceId) {
  Post("/alliance/join", {{"allianceId", allianceId}});
}

void APIService::AllianceSearch(const std::string& keyword, int page) {
  Post("/alliance/search", {{"keyword", keyword}, {"page", page}});
}

void APIService::AllianceRecommend() { Post("/alliance/recommend"); }

void APIService::AllianceMembersList(const std::string& allianceId) {
  Post("/alliance/members/list", {{"allianceId", allianceId}});
}

void APIService::AllianceMemberRank(const std::string& memberKingdomId, int rank, int title) {
  Post("/alliance/member/rank",
       {{"memberKingdomId", memberKingdomId}, {"rank", rank}, {"title", title}});
}

void APIService::AllianceMemberDisband(const std::string& memberKingdomId) {
  Post("/alliance/member/disband", {{"memberKingdomId", memberKingdomId}});
}

void APIService::AllianceMemberFO(const std::string& targetId) {
  Post("/alliance/member/fo", {{"targetId", targetId}});
}

void APIService::AllianceRankingDashboard() { Post("/alliance/ranking/dashboard"); }

void APIService::AllianceRankingList(const std::string& type) {
  Post("/alliance/ranking/list", {{"type", type}});
}

void APIService::AllianceRequestList() { Post("/alliance/request/list"); }

void APIService::AllianceRequestAccept(const std::string& kingdomId) {
  Post("/alliance/request/accept", {{"kingdomId", kingdomId}});
}

void APIService::AllianceRequestDeny(const std::string& kingdomId) {
  Post("/alliance/request/deny", {{"kingdomId", kingdomId}});
}

void APIService::AllianceInviteList() { Post("/alliance/invite/list"); }

void APIService::AllianceInviteSearch(const std::string& name) {
  Post("/alliance/invite/search", {{"name", name}});
}

void APIService::AllianceInvite(const std::string& kingdomId) {
  Post("/alliance/invite", {{"kingdomId", kingdomId}});
}

void APIService::AllianceInviteCancel(const std::string& kingdomId) {
  Post("/alliance/invite/cancel", {{"kingdomId", kingdomId}});
}

void APIService::AllianceInviteAccept(const std::string& allianceId, const std::string& mailId) {
  Post("/alliance/invite/accept", {{"allianceId", allianceId}, {"mailId", mailId}});
}

void APIService::AllianceInviteDeny(const std::string& allianceId, const std::string& mailId) {
  Post("/alliance/invite/deny", {{"allianceId", allianceId}, {"mailId", mailId}});
}

void APIService::AllianceDestroy() { Post("/alliance/destroy"); }

void APIService::AllianceChangeTag(const std::string& tag) {
  Post("/alliance/change/tag", {{"tag", tag}});
}

void APIService::AllianceChangeName(const std::string& name) {
  Post("/alliance/change/name", {{"name", name}});
}

void APIService::AllianceChangeDesc(const std::string& desc) {
  Post("/alliance/change/desc", {{"desc", desc}});
}

void APIService::AllianceChangeAllowType(int allowType) {
  Post("/alliance/change/allowType", {{"allowType", allowType}});
}

void APIService::AllianceChangeLanguage(const std::string& language) {
  Post("/alliance/change/language", {{"language", language}});
}

void APIService::AllianceChangeFlag(int backShape, int patternShape, const std::string& image) {
  Post("/alliance/change/flag",
       {{"backShape", backShape}, {"patternShape", patternShape}, {"image", image}});
}

void APIService::AllianceChangeNft(int nftIdx) {
  Post("/alliance/change/nft", {{"nftIndex", nftIdx}});
}

void APIService::GetAllianceWelcome() { Post("/alliance/welcome"); }

void APIService::EditAllianceWelcome(const std::string& welcome) {
  Post("/alliance/welcome/edit", {{"welcome", welcome}});
}

}  // namespace ostravel

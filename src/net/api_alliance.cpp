/*
 * Turns each alliance action into one request: a function names a path, packs its arguments under
 * fixed JSON keys and returns what the send helper gives back. Reads go through SendQuery and
 * changes through SendMutation, so the return type tells a caller which kind it holds. The
 * functions keep no state and do not call one another. Arguments go out as given, with no range or
 * empty check here. Some keys differ from the parameter names, so go by the key when tracing a
 * field.
 */
#include "net/api_alliance.h"

#include "engine/data/mapper.h"
#include "state/core_records.h"

namespace ostravel::APIService {

Query AllianceInfo(const std::string& id) {
  return SendQuery("/alliance/info", {{"allianceId", id}});
}

// No id goes out, so the body does not say which alliance is meant. AllianceInfo is the one that
// names an alliance.
Query AllianceInfoMy() { return SendQuery("/alliance/info/my"); }

Mutation AllianceCreate(const std::string& tag, const std::string& name, const std::string& desc,
                        const Ref<AllianceFlagData>& flagData, const std::string& langCode,
                        int allowType, int NftIdx) {
  // Only allowType comes from the caller; the two minimums are fixed. With allowType 1 the object
  // becomes {"allowType": 1, "minPower": 0, "minLevel": 1}.
  Json option = Json::Object();
  option.Set("allowType", allowType).Set("minPower", 0).Set("minLevel", 1);
  // The flag record must become a JSON value first, which WriteNonEmptyFields does. The entry
  // rules travel as a nested object under "option", not as fields of the body itself.
  return SendMutation("/alliance/create", {{"tag", tag},
                                           {"name", name},
                                           {"desc", desc},
                                           {"langCode", langCode},
                                           {"flag", WriteNonEmptyFields(flagData)},
                                           {"option", option},
                                           {"nftIndex", NftIdx}});
}

Mutation AllianceJoin(const std::string& allianceId) {
  return SendMutation("/alliance/join", {{"allianceId", allianceId}});
}

// No page position is kept between calls, so the caller counts the pages and repeats the same
// keyword for each one.
Query AllianceSearch(const std::string& keyword, int page) {
  return SendQuery("/alliance/search", {{"keyword", keyword}, {"page", page}});
}

Query AllianceRecommend() { return SendQuery("/alliance/recommend"); }

Query AllianceMembersList(const std::string& allianceId) {
  return SendQuery("/alliance/members/list", {{"allianceId", allianceId}});
}

// Rank and title travel together in each request. A caller that means to change one must still
// supply a value for the other.
Mutation AllianceMemberRank(const std::string& memberKingdomId, int rank, int title) {
  return SendMutation("/alliance/member/rank",
                      {{"memberKingdomId", memberKingdomId}, {"rank", rank}, {"title", title}});
}

Mutation AllianceMemberDisband(const std::string& memberKingdomId) {
  return SendMutation("/alliance/member/disband", {{"memberKingdomId", memberKingdomId}});
}

Query AllianceMemberFO(const std::string& targetId) {
  return SendQuery("/alliance/member/fo", {{"targetId", targetId}});
}

Query AllianceRankingDashboard() { return SendQuery("/alliance/ranking/dashboard"); }

Query AllianceRankingList(const std::string& type) {
  return SendQuery("/alliance/ranking/list", {{"type", type}});
}

Query AllianceRequestList() { return SendQuery("/alliance/request/list"); }

Mutation AllianceRequestAccept(const std::string& kingdomId) {
  return SendMutation("/alliance/request/accept", {{"kingdomId", kingdomId}});
}

Mutation AllianceRequestDeny(const std::string& kingdomId) {
  return SendMutation("/alliance/request/deny", {{"kingdomId", kingdomId}});
}

Query AllianceInviteList() { return SendQuery("/alliance/invite/list"); }

// The search goes by name, but AllianceInvite and AllianceInviteCancel take a kingdom id, so a
// name alone is not enough to invite.
Query AllianceInviteSearch(const std::string& name) {
  return SendQuery("/alliance/invite/search", {{"name", name}});
}

Mutation AllianceInvite(const std::string& kingdomId) {
  return SendMutation("/alliance/invite", {{"kingdomId", kingdomId}});
}

Mutation AllianceInviteCancel(const std::string& kingdomId) {
  return SendMutation("/alliance/invite/cancel", {{"kingdomId", kingdomId}});
}

// An invitation is answered with two ids, the alliance and the mail, while a join request is
// answered with the kingdom id alone.
Mutation AllianceInviteAccept(const std::string& allianceId, const std::string& mailId) {
  return SendMutation("/alliance/invite/accept", {{"allianceId", allianceId}, {"mailId", mailId}});
}

Mutation AllianceInviteDeny(const std::string& allianceId, const std::string& mailId) {
  return SendMutation("/alliance/invite/deny", {{"allianceId", allianceId}, {"mailId", mailId}});
}

// There is no argument and no question asked here, so any confirmation belongs before the call.
Mutation AllianceDestroy() { return SendMutation("/alliance/destroy"); }

Mutation AllianceChangeTag(const std::string& tag) {
  return SendMutation("/alliance/change/tag", {{"tag", tag}});
}

Mutation AllianceChangeName(const std::string& name) {
  return SendMutation("/alliance/change/name", {{"name", name}});
}

Mutation AllianceChangeDesc(const std::string& desc) {
  return SendMutation("/alliance/change/desc", {{"desc", desc}});
}

// Here allowType sits at the top of the body, whereas AllianceCreate nests it inside "option". The
// two forms are not interchangeable.
Mutation AllianceChangeAllowType(int allowType) {
  return SendMutation("/alliance/change/allowType", {{"allowType", allowType}});
}

// The key is "language" here but "langCode" in AllianceCreate, so the two bodies cannot share one
// helper as they stand.
Mutation AllianceChangeLanguage(const std::string& language) {
  return SendMutation("/alliance/change/language", {{"language", language}});
}

// The parts of the flag are separate fields here, not the single "flag" object that AllianceCreate
// sends. All three go out even if only one has changed.
Mutation AllianceChangeFlag(int backShape, int patternShape, const std::string& image) {
  return SendMutation("/alliance/change/flag",
                      {{"backShape", backShape}, {"patternShape", patternShape}, {"image", image}});
}

Mutation AllianceChangeNft(int nftIdx) {
  return SendMutation("/alliance/change/nft", {{"nftIndex", nftIdx}});
}

Query GetAllianceWelcome() { return SendQuery("/alliance/welcome"); }

Mutation EditAllianceWelcome(const std::string& welcome) {
  return SendMutation("/alliance/welcome/edit", {{"welcome", welcome}});
}

}  // namespace ostravel::APIService

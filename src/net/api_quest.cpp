#include "net/api_quest.h"

namespace ostravel::APIService {

Query QuestList() { return PostQuery("/quest/list"); }

Mutation QuestClaim(const std::string& questId, int code) {
  return PostMutation("/quest/claim", {{"questId", questId}, {"code", code}}, cRequest::kClaims);
}

Query DailyQuestList() { return PostQuery("/quest/list/daily"); }

Mutation DailyQuestClaim(const std::string& questId, int code) {
  return PostMutation("/quest/claim/daily", {{"questId", questId}, {"code", code}},
                      cRequest::kClaims);
}

Mutation DailyQuestLevelClaim(int level) {
  return PostMutation("/quest/claim/daily/level", {{"level", level}}, cRequest::kClaims);
}

Query WeeklyQuestList() { return PostQuery("/quest/list/weekly"); }

Mutation WeeklyQuestClaim(const std::string& questId, int code) {
  return PostMutation("/quest/claim/weekly", {{"questId", questId}, {"code", code}},
                      cRequest::kClaims);
}

Mutation WeeklyQuestLevelClaim(int level) {
  return PostMutation("/quest/claim/weekly/level", {{"level", level}}, cRequest::kClaims);
}

Query MainQuest() { return PostQuery("/quest/main"); }

Query EventList() { return PostQuery("/event/list"); }

Query EventListClosed() { return PostQuery("/event/list/closed"); }

Query EventInfo(const std::string& rootEventId) {
  return PostQuery("/event/info", {{"rootEventId", rootEventId}});
}

Mutation EventClaim(const std::string& eventId, const std::string& eventTargetId, int code) {
  return PostMutation("/event/claim",
                      {{"eventId", eventId}, {"eventTargetId", eventTargetId}, {"code", code}},
                      cRequest::kClaims);
}

Mutation EventExchange(const std::string& eventId, const std::string& eventTargetId, int code,
                       const std::optional<int>& amount) {
  return PostMutation("/event/claim",
                      {{"eventId", eventId},
                       {"eventTargetId", eventTargetId},
                       {"code", code},
                       {"amount", amount ? Json(*amount) : Json()}},
                      cRequest::kConsumes);
}

Query EventRanking(const std::string& rootEventId, int idx, int type) {
  return PostQuery("/event/ranking", {{"rootEventId", rootEventId}, {"idx", idx}, {"type", type}});
}

Query RouletteOpen() { return PostQuery("/event/roulette/open"); }

Query RouletteDashboard() { return PostQuery("/event/roulette/dashboard"); }

Mutation RouletteSpin() { return PostMutation("/event/roulette/spin"); }

Mutation RouletteCheck(const std::string& url, const std::string& type) {
  return PostMutation("/event/roulette/checkShare", {{"url", url}, {"type", type}});
}

Query GatheringEventDashboard() { return PostQuery("/event/gathering/dashboard"); }

Mutation GatheringEventUse(int amount) {
  return PostMutation("/event/gathering/use", {{"amount", amount}}, cRequest::kConsumes);
}

Mutation GatheringEventClaim(int level, int slot) {
  return PostMutation("/event/gathering/claim", {{"level", level}, {"slot", slot}},
                      cRequest::kClaims);
}

Mutation GatheringEventClaimAll() { return PostMutation("/event/gathering/claim/all"); }

Mutation GatheringEventUnlockPremium() { return PostMutation("/event/gathering/unlock/premium"); }

Query GatheringEventBonusRewards() { return PostQuery("/event/gathering/bonusRewards"); }

Mutation GatheringEventBonusRewardsClaim(int level) {
  return PostMutation("/event/gathering/bonusRewards/claim", {{"level", level}}, cRequest::kClaims);
}

Query TreasureHuntOpen() { return PostQuery("/event/treasureHunt/open"); }

Query TreasureHuntDashboard() { return PostQuery("/event/treasureHunt/dashboard"); }

Mutation TreasureHuntSpin(int idx, int pkgCode) {
  return PostMutation("/event/treasureHunt/spin", {{"idx", idx}, {"pkgCode", pkgCode}});
}

Mutation TreasureHuntSpinAll(int pkgCode) {
  return PostMutation("/event/treasureHunt/spinAll", {{"pkgCode", pkgCode}});
}

Mutation TreasureHuntReset(int pkgCode) {
  return PostMutation("/event/treasureHunt/reset", {{"pkgCode", pkgCode}});
}

Mutation TreasureHuntKey(int pkgCode) {
  return PostMutation("/event/treasureHunt/key", {{"pkgCode", pkgCode}});
}

Mutation TreasureHuntBonus(int pkgCode, int bonusIdx) {
  return PostMutation("/event/treasureHunt/bonus", {{"pkgCode", pkgCode}, {"bonusIdx", bonusIdx}});
}

Mutation KlaytnWithdraw() { return PostMutation("/event/klaytn/withdraw"); }

}  // namespace ostravel::APIService

/*
 * Builds the requests for quests, events, the roulette, the gathering event and the treasure hunt.
 * Lists and dashboards go out as queries, and whatever claims, spends or plays goes out as a
 * mutation. Many mutations also carry a kind: kClaims for taking one named reward, kConsumes for
 * spending an amount, and the default for the rest. A new request should be given its kind with
 * the same care, since it is the one thing besides path and fields that SendMutation is told.
 */
#include "net/api_quest.h"

namespace ostravel::APIService {

Query QuestList() { return SendQuery("/quest/list"); }

// Sends both the quest's id and its code. The daily and weekly claims use the same two fields and
// differ in their path.
Mutation QuestClaim(const std::string& questId, int code) {
  return SendMutation("/quest/claim", {{"questId", questId}, {"code", code}}, cRequest::kClaims);
}

Query DailyQuestList() { return SendQuery("/quest/list/daily"); }

Mutation DailyQuestClaim(const std::string& questId, int code) {
  return SendMutation("/quest/claim/daily", {{"questId", questId}, {"code", code}},
                      cRequest::kClaims);
}

// A level's reward has no quest behind it, so the level alone is sent.
Mutation DailyQuestLevelClaim(int level) {
  return SendMutation("/quest/claim/daily/level", {{"level", level}}, cRequest::kClaims);
}

Query WeeklyQuestList() { return SendQuery("/quest/list/weekly"); }

Mutation WeeklyQuestClaim(const std::string& questId, int code) {
  return SendMutation("/quest/claim/weekly", {{"questId", questId}, {"code", code}},
                      cRequest::kClaims);
}

Mutation WeeklyQuestLevelClaim(int level) {
  return SendMutation("/quest/claim/weekly/level", {{"level", level}}, cRequest::kClaims);
}

Query MainQuest() { return SendQuery("/quest/main"); }

Query EventList() { return SendQuery("/event/list"); }

Query EventListClosed() { return SendQuery("/event/list/closed"); }

Query EventInfo(const std::string& rootEventId) {
  return SendQuery("/event/info", {{"rootEventId", rootEventId}});
}

// Shares its path with EventExchange. This request has no `amount` field at all and is marked as a
// claim.
Mutation EventClaim(const std::string& eventId, const std::string& eventTargetId, int code) {
  return SendMutation("/event/claim",
                      {{"eventId", eventId}, {"eventTargetId", eventTargetId}, {"code", code}},
                      cRequest::kClaims);
}

Mutation EventExchange(const std::string& eventId, const std::string& eventTargetId, int code,
                       const std::optional<int>& amount) {
  // The field `amount` is present in any case, and holds an empty Json when the caller gave no
  // number. The test asks whether there is a value and not whether it is zero, so an amount of 0
  // is sent as 0. The request is marked as consuming, though its path is the one EventClaim uses.
  return SendMutation("/event/claim",
                      {{"eventId", eventId},
                       {"eventTargetId", eventTargetId},
                       {"code", code},
                       {"amount", amount ? Json(*amount) : Json()}},
                      cRequest::kConsumes);
}

// `idx` and `type` are both ints and stand side by side, so take care with their order.
Query EventRanking(const std::string& rootEventId, int idx, int type) {
  return SendQuery("/event/ranking", {{"rootEventId", rootEventId}, {"idx", idx}, {"type", type}});
}

Query RouletteOpen() { return SendQuery("/event/roulette/open"); }

Query RouletteDashboard() { return SendQuery("/event/roulette/dashboard"); }

// Takes no arguments and has the default kind, so the request itself does not tell one spin from
// another.
Mutation RouletteSpin() { return SendMutation("/event/roulette/spin"); }

Mutation RouletteCheck(const std::string& url, const std::string& type) {
  return SendMutation("/event/roulette/checkShare", {{"url", url}, {"type", type}});
}

Query GatheringEventDashboard() { return SendQuery("/event/gathering/dashboard"); }

// Marked as consuming because it uses up an amount, where the gathering claims below take a
// reward.
Mutation GatheringEventUse(int amount) {
  return SendMutation("/event/gathering/use", {{"amount", amount}}, cRequest::kConsumes);
}

// A reward is found by its level and slot together. GatheringEventBonusRewardsClaim goes by level
// alone, on a path of its own.
Mutation GatheringEventClaim(int level, int slot) {
  return SendMutation("/event/gathering/claim", {{"level", level}, {"slot", slot}},
                      cRequest::kClaims);
}

// Unlike the claim of a single slot, this goes out with the default kind and names no reward.
Mutation GatheringEventClaimAll() { return SendMutation("/event/gathering/claim/all"); }

Mutation GatheringEventUnlockPremium() { return SendMutation("/event/gathering/unlock/premium"); }

Query GatheringEventBonusRewards() { return SendQuery("/event/gathering/bonusRewards"); }

Mutation GatheringEventBonusRewardsClaim(int level) {
  return SendMutation("/event/gathering/bonusRewards/claim", {{"level", level}}, cRequest::kClaims);
}

Query TreasureHuntOpen() { return SendQuery("/event/treasureHunt/open"); }

Query TreasureHuntDashboard() { return SendQuery("/event/treasureHunt/dashboard"); }

// Spins one `idx`, while TreasureHuntSpinAll sends just the package code. The hunt's mutations all
// carry `pkgCode`, so the caller must keep the code of the hunt it shows.
Mutation TreasureHuntSpin(int idx, int pkgCode) {
  return SendMutation("/event/treasureHunt/spin", {{"idx", idx}, {"pkgCode", pkgCode}});
}

Mutation TreasureHuntSpinAll(int pkgCode) {
  return SendMutation("/event/treasureHunt/spinAll", {{"pkgCode", pkgCode}});
}

Mutation TreasureHuntReset(int pkgCode) {
  return SendMutation("/event/treasureHunt/reset", {{"pkgCode", pkgCode}});
}

Mutation TreasureHuntKey(int pkgCode) {
  return SendMutation("/event/treasureHunt/key", {{"pkgCode", pkgCode}});
}

// The package code comes first here, but second in TreasureHuntSpin; both arguments are ints, so a
// swap goes unnoticed.
Mutation TreasureHuntBonus(int pkgCode, int bonusIdx) {
  return SendMutation("/event/treasureHunt/bonus", {{"pkgCode", pkgCode}, {"bonusIdx", bonusIdx}});
}

Mutation KlaytnWithdraw() { return SendMutation("/event/klaytn/withdraw"); }

}  // namespace ostravel::APIService

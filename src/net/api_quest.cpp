#include "net/api_quest.h"

#include "net/use.h"

namespace ostravel::APIService {

Sent QuestList() { return Post("/quest/list"); }

Sent QuestClaim(const std::string& questId, int code) {
  return Claim(Post("/quest/claim", {{"questId", questId}, {"code", code}}));
}

Sent DailyQuestList() { return Post("/quest/list/daily"); }

Sent DailyQuestClaim(const std::string& questId, int code) {
  return Claim(Post("/quest/claim/daily", {{"questId", questId}, {"code", code}}));
}

Sent DailyQuestLevelClaim(int level) {
  return Claim(Post("/quest/claim/daily/level", {{"level", level}}));
}

Sent WeeklyQuestList() { return Post("/quest/list/weekly"); }

Sent WeeklyQuestClaim(const std::string& questId, int code) {
  return Claim(Post("/quest/claim/weekly", {{"questId", questId}, {"code", code}}));
}

Sent WeeklyQuestLevelClaim(int level) {
  return Claim(Post("/quest/claim/weekly/level", {{"level", level}}));
}

Sent MainQuest() { return Post("/quest/main"); }

Sent EventList() { return Post("/event/list"); }

Sent EventListClosed() { return Post("/event/list/closed"); }

Sent EventInfo(const std::string& rootEventId) {
  return Post("/event/info", {{"rootEventId", rootEventId}});
}

Sent EventClaim(const std::string& eventId, const std::string& eventTargetId, int code) {
  return Post("/event/claim",
              {{"eventId", eventId}, {"eventTargetId", eventTargetId}, {"code", code}});
}

Sent EventClaim(const std::string& eventId, const std::string& eventTargetId, int code,
                int amount) {
  return Post(
      "/event/claim",
      {{"eventId", eventId}, {"eventTargetId", eventTargetId}, {"code", code}, {"amount", amount}});
}

Sent EventRanking(const std::string& rootEventId, int idx, int type) {
  return Post("/event/ranking", {{"rootEventId", rootEventId}, {"idx", idx}, {"type", type}});
}

Sent RouletteOpen() { return Post("/event/roulette/open"); }

Sent RouletteDashboard() { return Post("/event/roulette/dashboard"); }

Sent RouletteSpin() { return Post("/event/roulette/spin"); }

Sent RouletteCheck(const std::string& url, const std::string& type) {
  return Post("/event/roulette/checkShare", {{"url", url}, {"type", type}});
}

Sent GatheringEventDashboard() { return Post("/event/gathering/dashboard"); }

Sent GatheringEventUse(int amount) {
  return Use(Post("/event/gathering/use", {{"amount", amount}}));
}

Sent GatheringEventClaim(int level, int slot) {
  return Claim(Post("/event/gathering/claim", {{"level", level}, {"slot", slot}}));
}

Sent GatheringEventClaimAll() { return Post("/event/gathering/claim/all"); }

Sent GatheringEventUnlockPremium() { return Post("/event/gathering/unlock/premium"); }

Sent GatheringEventBonusRewards() { return Post("/event/gathering/bonusRewards"); }

Sent GatheringEventBonusRewardsClaim(int level) {
  return Claim(Post("/event/gathering/bonusRewards/claim", {{"level", level}}));
}

Sent TreasureHuntOpen() { return Post("/event/treasureHunt/open"); }

Sent TreasureHuntDashboard() { return Post("/event/treasureHunt/dashboard"); }

Sent TreasureHuntSpin(int idx, int pkgCode) {
  return Order("/event/treasureHunt/spin", {{"idx", idx}, {"pkgCode", pkgCode}});
}

Sent TreasureHuntSpinAll(int pkgCode) {
  return Post("/event/treasureHunt/spinAll", {{"pkgCode", pkgCode}});
}

Sent TreasureHuntReset(int pkgCode) {
  return Post("/event/treasureHunt/reset", {{"pkgCode", pkgCode}});
}

Sent TreasureHuntKey(int pkgCode) {
  return Order("/event/treasureHunt/key", {{"pkgCode", pkgCode}});
}

Sent TreasureHuntBonus(int pkgCode, int bonusIdx) {
  return Order("/event/treasureHunt/bonus", {{"pkgCode", pkgCode}, {"bonusIdx", bonusIdx}});
}

Sent KlaytnWithdraw() { return Post("/event/klaytn/withdraw"); }

}  // namespace ostravel::APIService

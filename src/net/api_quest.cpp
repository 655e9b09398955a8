#include "net/api_service.h"
#include "services/core.h"
#include "services/sound_manager.h"

namespace ostravel {

void APIService::QuestList() { Post("/quest/list"); }

void APIService::QuestClaim(const std::string& questId, int code) {
  Core::sound()->Effect("osv_effect_quest_done");
  Post("/quest/claim", {{"questId", questId}, {"code", code}});
}

void APIService::DailyQuestList() { Post("/quest/list/daily"); }

void APIService::DailyQuestClaim(const std::string& questId, int code) {
  Core::sound()->Effect("osv_effect_quest_done");
  Post("/quest/claim/daily", {{"questId", questId}, {"code", code}});
}

void APIService::DailyQuestLevelClaim(int level) {
  Post("/quest/claim/daily/level", {{"level", level}});
}

void APIService::WeeklyQuestList() { Post("/quest/list/weekly"); }

void APIService::WeeklyQuestClaim(const std::string& questId, int code) {
  Core::sound()->Effect("osv_effect_quest_done");
  Post("/quest/claim/weekly", {{"questId", questId}, {"code", code}});
}

void APIService::WeeklyQuestLevelClaim(int level) {
  Post("/quest/claim/weekly/level", {{"level", level}});
}

void APIService::MainQuest() { Post("/quest/main"); }

void APIService::EventList() { Post("/event/list"); }

void APIService::EventListClosed() { Post("/event/list/closed"); }

void APIService::EventInfo(const std::string& rootEventId) {
  Post("/event/info", {{"rootEventId", rootEventId}});
}

void APIService::EventClaim(const std::string& eventId, const std::string& eventTargetId,
                            int code) {
  Post("/event/claim", {{"eventId", eventId}, {"eventTargetId", eventTargetId}, {"code", code}});
}

void APIService::EventClaim(const std::string& eventId, const std::string& eventTargetId, int code,
                            int amount) {
  Post(
      "/event/claim",
      {{"eventId", eventId}, {"eventTargetId", eventTargetId}, {"code", code}, {"amount", amount}});
}

void APIService::EventRanking(const std::string& rootEventId, int idx, int type) {
  Post("/event/ranking", {{"rootEventId", rootEventId}, {"idx", idx}, {"type", type}});
}

void APIService::RouletteOpen() { Post("/event/roulette/open"); }

void APIService::RouletteDashboard() { Post("/event/roulette/dashboard"); }

void APIService::RouletteSpin() { Post("/event/roulette/spin"); }

void APIService::RouletteCheck(const std::string& url, const std::string& type) {
  Post("/event/roulette/checkShare", {{"url", url}, {"type", type}});
}

void APIService::GatheringEventDashboard() { Post("/event/gathering/dashboard"); }

void APIService::GatheringEventUse(int amount) {
  Post("/event/gathering/use", {{"amount", amount}});
}

void APIService::GatheringEventClaim(int level, int slot) {
  Post("/event/gathering/claim", {{"level", level}, {"slot", slot}});
}

void APIService::GatheringEventClaimAll() { Post("/event/gathering/claim/all"); }

void APIService::GatheringEventUnlockPremium() { Post("/event/gathering/unlock/premium"); }

void APIService::GatheringEventBonusRewards() { Post("/event/gathering/bonusRewards"); }

void APIService::GatheringEventBonusRewardsClaim(int level) {
  Post("/event/gathering/bonusRewards/claim", {{"level", level}});
}

void APIService::TreasureHuntOpen() { Post("/event/treasureHunt/open"); }

void APIService::TreasureHuntDashboard() { Post("/event/treasureHunt/dashboard"); }

void APIService::TreasureHuntSpin(int idx, int pkgCode) {
  Post("/event/treasureHunt/spin", {{"idx", idx}, {"pkgCode", pkgCode}});
}

void APIService::TreasureHuntSpinAll(int pkgCode) {
  Post("/event/treasureHunt/spinAll", {{"pkgCode", pkgCode}});
}

void APIService::TreasureHuntReset(int pkgCode) {
  Post("/event/treasureHunt/reset", {{"pkgCode", pkgCode}});
}

void APIService::TreasureHuntKey(int pkgCode) {
  Post("/event/treasureHunt/key", {{"pkgCode", pkgCode}});
}

void APIService::TreasureHuntBonus(int pkgCode, int bonusIdx) {
  Post("/event/treasureHunt/bonus", {{"pkgCode", pkgCode}, {"bonusIdx", bonusIdx}});
}

void APIService::KlaytnWithdraw() { Post("/event/klaytn/withdraw"); }

}  // namespace ostravel

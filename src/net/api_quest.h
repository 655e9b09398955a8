// Requests about quests, events and games of chance. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent QuestList();
Sent QuestClaim(const std::string& questId, int code);
Sent DailyQuestList();
Sent DailyQuestClaim(const std::string& questId, int code);
Sent DailyQuestLevelClaim(int level);
Sent WeeklyQuestList();
Sent WeeklyQuestClaim(const std::string& questId, int code);
Sent WeeklyQuestLevelClaim(int level);
Sent MainQuest();
Sent EventList();
Sent EventListClosed();
Sent EventInfo(const std::string& rootEventId);
Sent EventClaim(const std::string& eventId, const std::string& eventTargetId, int code);
Sent EventClaim(const std::string& eventId, const std::string& eventTargetId, int code, int amount);
Sent EventRanking(const std::string& rootEventId, int idx, int type);
Sent RouletteOpen();
Sent RouletteDashboard();
Sent RouletteSpin();
Sent RouletteCheck(const std::string& url, const std::string& type);
Sent GatheringEventDashboard();
Sent GatheringEventUse(int amount);
Sent GatheringEventClaim(int level, int slot);
Sent GatheringEventClaimAll();
Sent GatheringEventUnlockPremium();
Sent GatheringEventBonusRewards();
Sent GatheringEventBonusRewardsClaim(int level);
Sent TreasureHuntOpen();
Sent TreasureHuntDashboard();
Sent TreasureHuntSpin(int idx, int pkgCode);
Sent TreasureHuntSpinAll(int pkgCode);
Sent TreasureHuntReset(int pkgCode);
Sent TreasureHuntKey(int pkgCode);
Sent TreasureHuntBonus(int pkgCode, int bonusIdx);
Sent KlaytnWithdraw();

}  // namespace ostravel::APIService

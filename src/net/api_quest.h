// Requests about quests, events and games of chance. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query QuestList();
Mutation QuestClaim(const std::string& questId, int code);
Query DailyQuestList();
Mutation DailyQuestClaim(const std::string& questId, int code);
// Takes the level, not a quest's id; the rewards of single quests go through DailyQuestClaim.
Mutation DailyQuestLevelClaim(int level);
Query WeeklyQuestList();
Mutation WeeklyQuestClaim(const std::string& questId, int code);
Mutation WeeklyQuestLevelClaim(int level);
Query MainQuest();
Query EventList();
Query EventListClosed();
Query EventInfo(const std::string& rootEventId);
// For rewards taken without an amount; use EventExchange where the player gives items for them.
Mutation EventClaim(const std::string& eventId, const std::string& eventTargetId, int code);
// Exchanges items for a reward: once, or as often as `amount` allows.
Mutation EventExchange(const std::string& eventId, const std::string& eventTargetId, int code,
                       const std::optional<int>& amount);
// Goes by `rootEventId`, as EventInfo does, and not by the `eventId` that claims use.
Query EventRanking(const std::string& rootEventId, int idx, int type);
Query RouletteOpen();
Query RouletteDashboard();
Mutation RouletteSpin();
Mutation RouletteCheck(const std::string& url, const std::string& type);
Query GatheringEventDashboard();
// The amount is passed on unchecked, so zero or a negative number would be sent too.
Mutation GatheringEventUse(int amount);
// Level first, then slot; both are ints and easy to swap.
Mutation GatheringEventClaim(int level, int slot);
Mutation GatheringEventClaimAll();
Mutation GatheringEventUnlockPremium();
Query GatheringEventBonusRewards();
// Belongs to the list from GatheringEventBonusRewards and needs no slot.
Mutation GatheringEventBonusRewardsClaim(int level);
Query TreasureHuntOpen();
Query TreasureHuntDashboard();
// The index comes before the package code, the reverse of TreasureHuntBonus.
Mutation TreasureHuntSpin(int idx, int pkgCode);
Mutation TreasureHuntSpinAll(int pkgCode);
// Reset and TreasureHuntKey take the same single argument and differ in their path.
Mutation TreasureHuntReset(int pkgCode);
Mutation TreasureHuntKey(int pkgCode);
Mutation TreasureHuntBonus(int pkgCode, int bonusIdx);
Mutation KlaytnWithdraw();

}  // namespace ostravel::APIService

#include "state/contest_records.h"

#include "state/data_manager.h"
#include "state/worlds.h"

namespace ostravel {

FIELDS(CVCNextData, Root, tier, next)
FIELDS(BFDashboard, Root, fixtures)
FIELDS(BFDashboardFixtureData, Root, started, ended, round, bfWorldId, worlds, result)
FIELDS(BFDashboardResultData, Root, points, winner)
FIELDS(BFEventOpenData, Root, _id, isOpen, isOnline, startDate, endDate, time, alarm)
FIELDS(BFRankingData, Root, worldId, side, total, siege, kill, gathering, monster)
FIELDS(BFResultData, Root, rank, worldId, baseRewards, bonusRewards)
FIELDS(BFSiegeData, Root, worldId, started, isBase)
FIELDS(condition, Root, no_march, no_alliance, no_wounded, has_crystal, limit_time)
FIELDS(CvCDashboard, Root, cvc, schedule, rewards)
FIELDS(CvCDashboardData, Root, cvcWorldId, started, ended, time, timeToStart)
FIELDS(CvCPointRewardData, Root, eventId, type, level, status)
FIELDS(CvCRewardData, Root, code, rewards)
FIELDS(FieldEnter, Root, loc, kingdom, dbTime, map, bfWorlds)
FIELDS(FieldMapData, Root, width, height)
FIELDS(MedalShopItemData, Root, code, remain, max, cost, sort)
FIELDS(ShrineBountyData, Root, bountyCode, remain, max, items)
FIELDS(ShrineBountyHistory, Root, kingdom, awarded)
FIELDS(ShrineBountyItemData, Root, code, amount)
FIELDS(ShrineData, Root, code, fieldObjectId, troops, allianceId, shield, medals, siegeBonus,
       territoryBonus, fo, siege, maxTroops, power, tax, taxMedal, firstRewards, point1, point2)
FIELDS(ShrineHistoryData, Root, alliance, round, logDate)
FIELDS(ShrineResult, Root, king, congress, shrineA, shrineB, shrineC)
FIELDS(ShrineShieldData, Root, started, ended, next)
FIELDS(ShrineSiegeData, Root, shrineCode, allianceName, oldAllianceName)
FIELDS(ShrineSkillData, Root, skillCode, abilities, coolTime, duration, needMedal, nextSkillTime,
       endTime)
FIELDS(ShrineTitleData, Root, code, name, ability_1, ability_type_1, ability_value_1, ability_2,
       ability_type_2, ability_value_2, ability_3, ability_type_3, ability_value_3, kingdom)
FIELDS(WorldListData, Root, worldId, current, king, tier, cvc)
FIELDS(ZoneData, Root, zone, objects)

BFEventOpenData::Stage BFEventOpenData::GetStage() const {
  auto clock = Data();
  if (Worlds::IsCastleOut()) return kOver;
  if (clock->GetRemainSec(startDate) > 0) return kBefore;
  return clock->GetRemainSec(endDate) >= 0 ? kRunning : kOver;
}

}  // namespace ostravel

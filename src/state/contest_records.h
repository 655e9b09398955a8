// Shrines, battlefields, the continent war and the zones of the world map.
#pragma once

#include "state/field_object.h"
#include "state/march_object.h"

namespace ostravel {

struct CVCNextData : Record {
  int tier = 0;
  Time next;
};

struct BFDashboard : Record {
  List<Ref<BFDashboardFixtureData>> fixtures;
};

struct BFDashboardFixtureData : Record {
  Time started, ended;
  int round = 0, bfWorldId = 0;
  List<int> worlds;
  Ref<BFDashboardResultData> result;
};

struct BFDashboardResultData : Record {
  List<int64_t> points;
  int winner = 0;
};

struct BFEventOpenData : Record {
  enum Stage { kBefore, kRunning, kOver };
  std::string _id;
  bool isOpen = false, isOnline = false;
  Time startDate, endDate;
  int time = 0;
  bool alarm = false;

  Stage GetStage() const;  // of a battle: kOver also for players inside a battlefield
};

struct BFRankingData : Record {
  int worldId = 0, side = 0;
  int64_t total = 0, siege = 0, kill = 0, gathering = 0, monster = 0;
};

struct BFResultData : Record {
  int rank = 0, worldId = 0;
  List<Ref<ItemData>> baseRewards, bonusRewards;
};

struct BFSiegeData : Record {
  int worldId = 0;
  Time started;
  bool isBase = false;
};

struct condition : Record {
  bool no_march = false, no_alliance = false, no_wounded = false, has_crystal = false,
       limit_time = false;
};

struct CvCDashboard : Record {
  Ref<CvCDashboardData> cvc;
  List<int> schedule;
  List<Ref<CvCRewardData>> rewards;
};

struct CvCDashboardData : Record {
  int cvcWorldId = 0;
  Time started, ended;
  int time = 0, timeToStart = 0;
};

struct CvCPointRewardData : Record {
  std::string eventId;
  int type = 0, level = 0, status = 0;
};

struct CvCRewardData : Record {
  std::string code;
  List<Ref<ItemData>> rewards;
};

struct FieldEnter : Record {
  List<int> loc;
  Ref<FieldObject> kingdom;
  std::string dbTime;
  Ref<FieldMapData> map;
  List<int> bfWorlds;
};

struct FieldMapData : Record {
  int width = 0, height = 0;
};

struct MedalShopItemData : Record {
  int code = 0, remain = 0, max = 0, cost = 0, sort = 0;
};

struct ShrineBountyData : Record {
  int bountyCode = 0, remain = 0, max = 0;
  List<Ref<ShrineBountyItemData>> items;
};

struct ShrineBountyHistory : Record {
  Ref<KingdomData> kingdom;
  Time awarded;
};

struct ShrineBountyItemData : Record {
  int code = 0, amount = 0;
};

struct ShrineData : Record {
  int code = 0;
  std::string fieldObjectId;
  List<Ref<TroopsData>> troops;
  std::string allianceId;
  Ref<ShrineShieldData> shield;
  int medals = 0;
  List<List<float>> siegeBonus, territoryBonus;
  Ref<FieldObject> fo;
  Ref<AllianceData> siege;
  int maxTroops = 0, power = 0, tax = 0, taxMedal = 0;
  List<Ref<ItemData>> firstRewards;
  int64_t point1 = 0, point2 = 0;
};

struct ShrineHistoryData : Record {
  Ref<AllianceData> alliance;
  int round = 0;
  Time logDate;
};

struct ShrineResult : Record {
  List<Ref<KingdomData>> king;
  List<Ref<ShrineData>> congress, shrineA, shrineB, shrineC;
};

struct ShrineShieldData : Record {
  Time started, ended, next;
};

struct ShrineSiegeData : Record {
  int shrineCode = 0;
  std::string allianceName, oldAllianceName;
};

struct ShrineSkillData : Record {
  int skillCode = 0;
  List<List<float>> abilities;
  int coolTime = 0, duration = 0, needMedal = 0;
  Time nextSkillTime, endTime;
};

struct ShrineTitleData : Record {
  int code = 0;
  std::string name;
  int ability_1 = 0, ability_type_1 = 0;
  float ability_value_1 = 0;
  int ability_2 = 0, ability_type_2 = 0;
  float ability_value_2 = 0;
  int ability_3 = 0, ability_type_3 = 0;
  float ability_value_3 = 0;
  Ref<KingdomData> kingdom;
};

struct WorldListData : Record {
  int worldId = 0;
  bool current = false;
  Ref<KingdomData> king;
  int tier = 0;
  Ref<CVCNextData> cvc;
};

struct ZoneData : Record {
  int zone = 0;
  List<Ref<FieldObject>> objects;
};

}  // namespace ostravel

// Buildings, wall, research and what they need.
#pragma once

#include "state/core_records.h"

namespace ostravel {

struct Buildings : Record {
  std::string _id;
  int position = 0, code = 0, state = 0, level = 0;
  Time builded, lastUpgraded, lastHarvested;
  int harvested = 0;
  Ref<BuildingParam> param;
};

struct BuildingParam : Record {
  int prod = 0, cap = 0;
  List<List<Ref<NeedsItems>>> wounded, cured;
};

struct BuildingUpgradeInfo : Record {
  Ref<NeedsBuildingUpgrade> needs;
  List<Ref<Abilities>> abilities;
  int instantCrystal = 0;
};

struct APUpdate : Record {
  int deltaAP = 0, afterAP = 0;
};

struct BarrackTrainInfo : Record {
  int status = 0, maxAmount = 0, amount = 0;
  Ref<Needs> needs;
  int instantCrystal = 0;
};

struct CrystalUpdate : Record {
  int delta = 0;
  int64_t value = 0;
  std::string code;
};

struct Harvested : Record {
  int position = 0, harvested = 0;
  Time lastHarvested;
};

struct HarvestResource : Record {
  List<int> deltaResource;
  List<Ref<Harvested>> harvested;
};

struct HealSpeedUpData : Record {
  List<List<Ref<HospitalData>>> wounded;
  Time healStartTime;
};

struct HospitalData : ItemData {
  float time = 0;
  Time startTime;
};

struct Needs : Record {
  List<Ref<NeedsItems>> items;
  int time = 0;
};

struct NeedsBuildingUpgrade : Needs {
  List<Ref<NeedsBuildings>> buildings;
};

struct NeedsResearchUpgrade : NeedsBuildingUpgrade {
  List<Ref<NeedsResearch>> pre;
};

struct NeedsAllianceResearch : NeedsResearchUpgrade {
  int rp = 0;
};

struct NeedsBuildings : Record {
  int code = 0, level = 0;
};

struct NeedsResearch : Record {
  int code = 0, level = 0;
};

struct PowerUpdate : Record {
  int delta = 0, power = 0;
};

struct ReddotUpdate : Record {
  int reddotIdx = 0, count = 0;
};

struct ResearchInfo : Record {
  int status = 0, level = 0;
  Ref<NeedsResearchUpgrade> needs;
  List<Ref<Abilities>> abilities;
  int instantCrystal = 0;
};

struct ResearchList : Record {
  List<Ref<Research>> researches;
};

struct ResourceUpdate : Record {
  int resourceIdx = 0;
  int64_t delta = 0, value = 0;
  List<int64_t> values;
};

struct TransportData : Record {
  std::string kingdomId;
  List<int> resources;
};

struct WallData : Record {
  int maxDurability = 0, durability = 0;
  Time lastRepairDate, lastFireDate, lastCheckDate;
  float atkBuf = 0, defBuf = 0;
  int costForExtinguish = 0, dmgByFire = 0, fireTime = 0, fireType = 0;
};

struct WallInfo : Record {
  int oldDurability = 0, newDurability = 0;
};

struct WallUpdate : Record {
  Ref<WallData> wall;
};

// A row of the speed-up list. With an amount of 0, the player can buy the item for `cost` crystals.
struct BoostItemData : NeedsItems {
  int cost = 0;
};

}  // namespace ostravel

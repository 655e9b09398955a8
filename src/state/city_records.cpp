#include "state/city_records.h"

namespace ostravel {

FIELDS(Buildings, Root, _id, position, code, state, level, builded, lastUpgraded, lastHarvested,
       harvested, param)
FIELDS(BuildingParam, Root, prod, cap, wounded, cured)
FIELDS(BuildingUpgradeInfo, Root, needs, abilities, instantCrystal)
FIELDS(APUpdate, Root, deltaAP, afterAP)
FIELDS(BarrackTrainInfo, Root, status, maxAmount, amount, needs, instantCrystal)
FIELDS(CrystalUpdate, Root, delta, value, code)
FIELDS(Harvested, Root, position, harvested, lastHarvested)
FIELDS(HarvestResource, Root, deltaResource, harvested)
FIELDS(HealSpeedUpData, Root, wounded, healStartTime)
FIELDS(HospitalData, ItemData, time, startTime)
FIELDS(Needs, Root, items, time)
FIELDS(NeedsBuildingUpgrade, Needs, buildings)
FIELDS(NeedsResearchUpgrade, NeedsBuildingUpgrade, pre)
FIELDS(NeedsAllianceResearch, NeedsResearchUpgrade, rp)
FIELDS(NeedsBuildings, Root, code, level)
FIELDS(NeedsResearch, Root, code, level)
FIELDS(PowerUpdate, Root, delta, power)
FIELDS(ReddotUpdate, Root, reddotIdx, count)
FIELDS(ResearchInfo, Root, status, level, needs, abilities, instantCrystal)
FIELDS(ResearchList, Root, researches)
FIELDS(ResourceUpdate, Root, resourceIdx, delta, value, values)
FIELDS(TransportData, Root, kingdomId, resources)
FIELDS(WallData, Root, maxDurability, durability, lastRepairDate, lastFireDate, lastCheckDate,
       atkBuf, defBuf, costForExtinguish, dmgByFire, fireTime, fireType)
FIELDS(WallInfo, Root, oldDurability, newDurability)
FIELDS(WallUpdate, Root, wall)
FIELDS(BoostItemData, NeedsItems, cost)

}  // namespace ostravel

// Requests about buildings, research, barracks, hospital and wall. `net/api.h` tells what they have
// in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent KingdomStatus();
Sent BuildingInfo(int position);
Sent BuildBuildingInfo(int buildingCode);
Sent BuildBuilding(int position, int buildingCode, int instant);
Sent UpgradeBuildingInfo(int position);
Sent UpgradeBuilding(int position, int instant, int level);
Sent BuildingDemolish(int position);
Sent BuildingRecommend();
Sent HarvestResource(int position);
Sent TaskCancel(const std::string& strId);
Sent TaskClaim(int position);
Sent TaskSpeedUpInfo(const std::string& strId);
Sent TaskSpeedUp(const std::string& strId, int code, int amount, bool isBuy);
Sent TrainBarrackInfo(int troopCode, int amount);
Sent TrainBarrack(int troopCode, int amount, int instant);
Sent PromoteBarrack(int troopCode, int amount, int instant);
Sent HospitalWounded();
Sent HospitalRecover();
Sent HealSpeedUpInfo();
Sent HealSpeedUp(int code, int amount, bool isBuy);
Sent HealInstant();
Sent ResearchList();
Sent ResearchInfo(int researchCode);
Sent Research(int researchCode, int instant);
Sent KingdomSupportTroops();
Sent KingdomSupportTroopsReturn(const std::string& moId);
Sent WallInfo();
Sent WallRepair();
Sent WallExtinguish();
Sent StartSearch(int searchType, int time);
Sent PackageAddGold();

}  // namespace ostravel::APIService

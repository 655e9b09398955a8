// Requests about buildings, research, barracks, hospital and wall. `net/api.h` tells what they have
// in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query KingdomStatus();
Query BuildingInfo(int position);
Query BuildBuildingInfo(int buildingCode);
// Position comes before buildingCode. All three parameters are ints, so a wrong order compiles.
Mutation BuildBuilding(int position, int buildingCode, int instant);
Query UpgradeBuildingInfo(int position);
// The order differs from BuildBuilding: here instant is second and level last.
Mutation UpgradeBuilding(int position, int instant, int level);
Mutation BuildingDemolish(int position);
Query BuildingRecommend();
Mutation HarvestResource(int position);
Mutation TaskCancel(const std::string& strId);
Mutation TaskClaim(int position);
Query TaskSpeedUpInfo(const std::string& strId);
// Set isBuy to true only if the player agreed to pay, since it also selects the kPays request
// kind.
Mutation TaskSpeedUp(const std::string& strId, int code, int amount, bool isBuy);
// Pass -1 to ask without naming an amount; TrainBarrack and PromoteBarrack do not offer this.
Query TrainBarrackInfo(int troopCode, int amount);
Mutation TrainBarrack(int troopCode, int amount, int instant);
Mutation PromoteBarrack(int troopCode, int amount, int instant);
Query HospitalWounded();
Mutation HospitalRecover();
Query HealSpeedUpInfo();
// It takes the same code, amount and isBuy as TaskSpeedUp, but without a task id.
Mutation HealSpeedUp(int code, int amount, bool isBuy);
Mutation HealInstant();
Query ResearchList();
Query ResearchInfo(int researchCode);
Mutation Research(int researchCode, int instant);
Query KingdomSupportTroops();
Mutation KingdomSupportTroopsReturn(const std::string& moId);
Query WallInfo();
Mutation WallRepair();
Mutation WallExtinguish();
Mutation StartSearch(int searchType, int time);
Mutation PackageAddGold();

}  // namespace ostravel::APIService

#include "net/api_city.h"

namespace ostravel::APIService {

Query KingdomStatus() { return PostQuery("/kingdom/building/kingdomStatus"); }

Query BuildingInfo(int position) {
  return PostQuery("/kingdom/building/info", {{"position", position}});
}

Query BuildBuildingInfo(int buildingCode) {
  return PostQuery("/kingdom/building/build/info", {{"buildingCode", buildingCode}});
}

Mutation BuildBuilding(int position, int buildingCode, int instant) {
  return PostMutation(
      "/kingdom/building/build",
      {{"position", position}, {"buildingCode", buildingCode}, {"instant", instant}});
}

Query UpgradeBuildingInfo(int position) {
  return PostQuery("/kingdom/building/upgrade/info", {{"position", position}});
}

Mutation UpgradeBuilding(int position, int instant, int level) {
  return PostMutation("/kingdom/building/upgrade",
                      {{"position", position}, {"instant", instant}, {"level", level}});
}

Mutation BuildingDemolish(int position) {
  return PostMutation("/kingdom/building/demolish", {{"position", position}});
}

Query BuildingRecommend() { return PostQuery("/kingdom/building/recommend"); }

Mutation HarvestResource(int position) {
  return PostMutation("/kingdom/resource/harvest", {{"position", position}}, cRequest::kClaims);
}

Mutation TaskCancel(const std::string& strId) {
  return PostMutation("/kingdom/task/cancel", {{"taskId", strId}});
}

Mutation TaskClaim(int position) {
  return PostMutation("/kingdom/task/claim", {{"position", position}}, cRequest::kClaims);
}

Query TaskSpeedUpInfo(const std::string& strId) {
  return PostQuery("/kingdom/task/speedup/info", {{"taskId", strId}});
}

Mutation TaskSpeedUp(const std::string& strId, int code, int amount, bool isBuy) {
  return PostMutation(
      "/kingdom/task/speedup",
      {{"taskId", strId}, {"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}},
      isBuy ? cRequest::kPays : cRequest::kConsumes);
}

Query TrainBarrackInfo(int troopCode, int amount) {
  return PostQuery("/kingdom/barrack/train/info",
                   {{"troopCode", troopCode}, {"amount", amount == -1 ? Json() : Json(amount)}});
}

Mutation TrainBarrack(int troopCode, int amount, int instant) {
  return PostMutation("/kingdom/barrack/train",
                      {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

Mutation PromoteBarrack(int troopCode, int amount, int instant) {
  return PostMutation("/kingdom/barrack/promote",
                      {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

Query HospitalWounded() { return PostQuery("/kingdom/hospital/wounded"); }

Mutation HospitalRecover() { return PostMutation("/kingdom/hospital/recover"); }

Query HealSpeedUpInfo() { return PostQuery("/kingdom/heal/speedup/info"); }

Mutation HealSpeedUp(int code, int amount, bool isBuy) {
  return PostMutation("/kingdom/heal/speedup",
                      {{"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}},
                      isBuy ? cRequest::kPays : cRequest::kConsumes);
}

Mutation HealInstant() { return PostMutation("/kingdom/heal/instant"); }

Query ResearchList() { return PostQuery("/kingdom/arcademy/research/list"); }

Query ResearchInfo(int researchCode) {
  return PostQuery("/kingdom/arcademy/research/info", {{"researchCode", researchCode}});
}

Mutation Research(int researchCode, int instant) {
  return PostMutation("/kingdom/arcademy/research",
                      {{"researchCode", researchCode}, {"instant", instant}});
}

Query KingdomSupportTroops() { return PostQuery("/kingdom/support/troops"); }

Mutation KingdomSupportTroopsReturn(const std::string& moId) {
  return PostMutation("/kingdom/support/troops/return", {{"moId", moId}});
}

Query WallInfo() { return PostQuery("/kingdom/wall/info"); }

Mutation WallRepair() { return PostMutation("/kingdom/wall/repair"); }

Mutation WallExtinguish() { return PostMutation("/kingdom/wall/extinguish"); }

Mutation StartSearch(int searchType, int time) {
  return PostMutation("/kingdom/watchtower/search", {{"searchType", searchType}, {"level", time}});
}

Mutation PackageAddGold() { return PostMutation("/kingdom/package/addGold"); }

}  // namespace ostravel::APIService

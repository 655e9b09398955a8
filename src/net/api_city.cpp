#include "net/api_city.h"

#include "net/use.h"

namespace ostravel::APIService {

Sent KingdomStatus() { return Post("/kingdom/building/kingdomStatus"); }

Sent BuildingInfo(int position) { return Post("/kingdom/building/info", {{"position", position}}); }

Sent BuildBuildingInfo(int buildingCode) {
  return Post("/kingdom/building/build/info", {{"buildingCode", buildingCode}});
}

Sent BuildBuilding(int position, int buildingCode, int instant) {
  return Post("/kingdom/building/build",
              {{"position", position}, {"buildingCode", buildingCode}, {"instant", instant}});
}

Sent UpgradeBuildingInfo(int position) {
  return Post("/kingdom/building/upgrade/info", {{"position", position}});
}

Sent UpgradeBuilding(int position, int instant, int level) {
  return Post("/kingdom/building/upgrade",
              {{"position", position}, {"instant", instant}, {"level", level}});
}

Sent BuildingDemolish(int position) {
  return Order("/kingdom/building/demolish", {{"position", position}});
}

Sent BuildingRecommend() { return Post("/kingdom/building/recommend"); }

Sent HarvestResource(int position) {
  return Claim(Post("/kingdom/resource/harvest", {{"position", position}}));
}

Sent TaskCancel(const std::string& strId) {
  return Order("/kingdom/task/cancel", {{"taskId", strId}});
}

Sent TaskClaim(int position) {
  return Claim(Post("/kingdom/task/claim", {{"position", position}}));
}

Sent TaskSpeedUpInfo(const std::string& strId) {
  return Post("/kingdom/task/speedup/info", {{"taskId", strId}});
}

Sent TaskSpeedUp(const std::string& strId, int code, int amount, bool isBuy) {
  auto queued =
      Post("/kingdom/task/speedup",
           {{"taskId", strId}, {"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}});
  return isBuy ? queued : Use(queued);
}

Sent TrainBarrackInfo(int troopCode, int amount) {
  return Post("/kingdom/barrack/train/info",
              {{"troopCode", troopCode}, {"amount", amount == -1 ? Json() : Json(amount)}});
}

Sent TrainBarrack(int troopCode, int amount, int instant) {
  return Post("/kingdom/barrack/train",
              {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

Sent PromoteBarrack(int troopCode, int amount, int instant) {
  return Post("/kingdom/barrack/promote",
              {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

Sent HospitalWounded() { return Post("/kingdom/hospital/wounded"); }

Sent HospitalRecover() { return Order("/kingdom/hospital/recover"); }

Sent HealSpeedUpInfo() { return Post("/kingdom/heal/speedup/info"); }

Sent HealSpeedUp(int code, int amount, bool isBuy) {
  auto queued =
      Post("/kingdom/heal/speedup", {{"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}});
  return isBuy ? queued : Use(queued);
}

Sent HealInstant() { return Post("/kingdom/heal/instant"); }

Sent ResearchList() { return Post("/kingdom/arcademy/research/list"); }

Sent ResearchInfo(int researchCode) {
  return Post("/kingdom/arcademy/research/info", {{"researchCode", researchCode}});
}

Sent Research(int researchCode, int instant) {
  return Post("/kingdom/arcademy/research", {{"researchCode", researchCode}, {"instant", instant}});
}

Sent KingdomSupportTroops() { return Post("/kingdom/support/troops"); }

Sent KingdomSupportTroopsReturn(const std::string& moId) {
  return Order("/kingdom/support/troops/return", {{"moId", moId}});
}

Sent WallInfo() { return Post("/kingdom/wall/info"); }

Sent WallRepair() { return Post("/kingdom/wall/repair"); }

Sent WallExtinguish() { return Post("/kingdom/wall/extinguish"); }

Sent StartSearch(int searchType, int time) {
  return Order("/kingdom/watchtower/search", {{"searchType", searchType}, {"level", time}});
}

Sent PackageAddGold() { return Post("/kingdom/package/addGold"); }

}  // namespace ostravel::APIService

/*
 * Builds the requests for the player's own city, one function to a path. Buildings are addressed
 * by their position, running tasks by a task id, and troops and research by a code. Several
 * actions come in pairs, with an info query that asks about a step and a mutation that performs
 * it; nothing here forces the query to come first. Where an action claims, consumes or pays, a
 * request kind goes along as the third argument.
 */
#include "net/api_city.h"

namespace ostravel::APIService {

Query KingdomStatus() { return SendQuery("/kingdom/building/kingdomStatus"); }

Query BuildingInfo(int position) {
  return SendQuery("/kingdom/building/info", {{"position", position}});
}

Query BuildBuildingInfo(int buildingCode) {
  return SendQuery("/kingdom/building/build/info", {{"buildingCode", buildingCode}});
}

// The instant value is an int that goes out untouched, unlike the bool isBuy of the speed-ups,
// which is turned into 1 or 0 here.
Mutation BuildBuilding(int position, int buildingCode, int instant) {
  return SendMutation(
      "/kingdom/building/build",
      {{"position", position}, {"buildingCode", buildingCode}, {"instant", instant}});
}

Query UpgradeBuildingInfo(int position) {
  return SendQuery("/kingdom/building/upgrade/info", {{"position", position}});
}

// The body carries a level as well as the position, while UpgradeBuildingInfo sends the position
// alone.
Mutation UpgradeBuilding(int position, int instant, int level) {
  return SendMutation("/kingdom/building/upgrade",
                      {{"position", position}, {"instant", instant}, {"level", level}});
}

Mutation BuildingDemolish(int position) {
  return SendMutation("/kingdom/building/demolish", {{"position", position}});
}

Query BuildingRecommend() { return SendQuery("/kingdom/building/recommend"); }

// Harvesting goes by building position and is marked kClaims, as TaskClaim is.
Mutation HarvestResource(int position) {
  return SendMutation("/kingdom/resource/harvest", {{"position", position}}, cRequest::kClaims);
}

// Cancelling needs the task's id, whereas TaskClaim needs a position. The two values are not
// interchangeable.
Mutation TaskCancel(const std::string& strId) {
  return SendMutation("/kingdom/task/cancel", {{"taskId", strId}});
}

Mutation TaskClaim(int position) {
  return SendMutation("/kingdom/task/claim", {{"position", position}}, cRequest::kClaims);
}

Query TaskSpeedUpInfo(const std::string& strId) {
  return SendQuery("/kingdom/task/speedup/info", {{"taskId", strId}});
}

// isBuy decides two things that must agree: the number in the body and the request kind. True
// sends 1 with kPays; false sends 0 with kConsumes. Changing only one of them would make the
// handling of the request disagree with its content.
Mutation TaskSpeedUp(const std::string& strId, int code, int amount, bool isBuy) {
  return SendMutation(
      "/kingdom/task/speedup",
      {{"taskId", strId}, {"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}},
      isBuy ? cRequest::kPays : cRequest::kConsumes);
}

// An amount of -1 means that no amount is given, and an empty Json goes out in its place. Any
// other number is sent as it is, so 0 stays 0.
Query TrainBarrackInfo(int troopCode, int amount) {
  return SendQuery("/kingdom/barrack/train/info",
                   {{"troopCode", troopCode}, {"amount", amount == -1 ? Json() : Json(amount)}});
}

// The -1 of TrainBarrackInfo has no special meaning here: the amount goes out unchanged, so pass a
// real count.
Mutation TrainBarrack(int troopCode, int amount, int instant) {
  return SendMutation("/kingdom/barrack/train",
                      {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

Mutation PromoteBarrack(int troopCode, int amount, int instant) {
  return SendMutation("/kingdom/barrack/promote",
                      {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

Query HospitalWounded() { return SendQuery("/kingdom/hospital/wounded"); }

Mutation HospitalRecover() { return SendMutation("/kingdom/hospital/recover"); }

Query HealSpeedUpInfo() { return SendQuery("/kingdom/heal/speedup/info"); }

// The same rule as in TaskSpeedUp ties isBuy to the request kind. No task id is sent, since
// healing has a path of its own.
Mutation HealSpeedUp(int code, int amount, bool isBuy) {
  return SendMutation("/kingdom/heal/speedup",
                      {{"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}},
                      isBuy ? cRequest::kPays : cRequest::kConsumes);
}

Mutation HealInstant() { return SendMutation("/kingdom/heal/instant"); }

Query ResearchList() { return SendQuery("/kingdom/arcademy/research/list"); }

Query ResearchInfo(int researchCode) {
  return SendQuery("/kingdom/arcademy/research/info", {{"researchCode", researchCode}});
}

// The body has the same instant field as building and training, with the research code in place of
// a position or troop code.
Mutation Research(int researchCode, int instant) {
  return SendMutation("/kingdom/arcademy/research",
                      {{"researchCode", researchCode}, {"instant", instant}});
}

Query KingdomSupportTroops() { return SendQuery("/kingdom/support/troops"); }

// Troops are sent back one group at a time, picked by moId; there is no form here that returns
// them all.
Mutation KingdomSupportTroopsReturn(const std::string& moId) {
  return SendMutation("/kingdom/support/troops/return", {{"moId", moId}});
}

Query WallInfo() { return SendQuery("/kingdom/wall/info"); }

Mutation WallRepair() { return SendMutation("/kingdom/wall/repair"); }

Mutation WallExtinguish() { return SendMutation("/kingdom/wall/extinguish"); }

Mutation StartSearch(int searchType, int time) {
  return SendMutation("/kingdom/watchtower/search", {{"searchType", searchType}, {"level", time}});
}

Mutation PackageAddGold() { return SendMutation("/kingdom/package/addGold"); }

}  // namespace ostravel::APIService

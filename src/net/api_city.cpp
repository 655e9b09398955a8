#include "net/api_service.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

void APIService::EnterKingdom() { Post("/kingdom/enter"); }

void APIService::TutorialFinish(const std::string& code) {
  Post("/kingdom/tutorial/finish", {{"code", code}});
  DataManager::instance->kingdom->tutorials.Remove(code);
}

void APIService::KingdomStatus() { Post("/kingdom/building/kingdomStatus"); }

void APIService::BuildingInfo(int position) {
  Post("/kingdom/building/info", {{"position", position}});
}

void APIService::BuildBuildingInfo(int buildingCode) {
  Post("/kingdom/building/build/info", {{"buildingCode", buildingCode}});
}

void APIService::BuildBuilding(int position, int buildingCode, int instant) {
  Post("/kingdom/building/build",
       {{"position", position}, {"buildingCode", buildingCode}, {"instant", instant}});
}

void APIService::UpgradeBuildingInfo(int position) {
  Post("/kingdom/building/upgrade/info", {{"position", position}});
}

void APIService::UpgradeBuilding(int position, int instant, int level) {
  Post("/kingdom/building/upgrade",
       {{"position", position}, {"instant", instant}, {"level", level}});
}

void APIService::BuildingDemolish(int position) {
  Post("/kingdom/building/demolish", {{"position", position}});
}

void APIService::BuildingRecommend() { Post("/kingdom/building/recommend"); }

void APIService::HarvestResource(int position) {
  Core::sound()->Effect("osv_effect_resource_harvest");
  Post("/kingdom/resource/harvest", {{"position", position}});
}

void APIService::TaskAll() { Post("/kingdom/task/all"); }

void APIService::TaskCancel(const std::string& strId) {
  Post("/kingdom/task/cancel", {{"taskId", strId}});
}

void APIService::TaskClaim(int position) { Post("/kingdom/task/claim", {{"position", position}}); }

void APIService::TaskSpeedUpInfo(const std::string& strId) {
  Post("/kingdom/task/speedup/info", {{"taskId", strId}});
}

void APIService::TaskSpeedUp(const std::string& strId, int code, int amount, bool isBuy) {
  Core::sound()->Effect("osv_effect_speedup");
  if (!isBuy) DataManager::instance->SetUsedItem(code, amount);
  Post("/kingdom/task/speedup",
       {{"taskId", strId}, {"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}});
}

void APIService::TrainBarrackInfo(int troopCode, int amount) {
  Post("/kingdom/barrack/train/info",
       {{"troopCode", troopCode}, {"amount", amount == -1 ? Json() : Json(amount)}});
}

void APIService::TrainBarrack(int troopCode, int amount, int instant) {
  Core::sound()->Effect("osv_effect_training_start");
  Post("/kingdom/barrack/train",
       {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

void APIService::PromoteBarrack(int troopCode, int amount, int instant) {
  Core::sound()->Effect("osv_effect_training_start");
  Post("/kingdom/barrack/promote",
       {{"troopCode", troopCode}, {"amount", amount}, {"instant", instant}});
}

void APIService::HospitalWounded() { Post("/kingdom/hospital/wounded"); }

void APIService::HospitalRecover() { Post("/kingdom/hospital/recover"); }

void APIService::HealSpeedUpInfo() { Post("/kingdom/heal/speedup/info"); }

void APIService::HealSpeedUp(int code, int amount, bool isBuy) {
  Core::sound()->Effect("osv_effect_speedup");
  if (!isBuy) DataManager::instance->SetUsedItem(code, amount);
  Post("/kingdom/heal/speedup", {{"code", code}, {"amount", amount}, {"isBuy", isBuy ? 1 : 0}});
}

void APIService::HealInstant() { Post("/kingdom/heal/instant"); }

void APIService::ResearchList() { Post("/kingdom/arcademy/research/list"); }

void APIService::ResearchInfo(int researchCode) {
  Post("/kingdom/arcademy/research/info", {{"researchCode", researchCode}});
}

void APIService::Research(int researchCode, int instant) {
  Core::sound()->Effect("osv_effect_reserch_start");
  Post("/kingdom/arcademy/research", {{"researchCode", researchCode}, {"instant", instant}});
}

void APIService::KingdomSupportTroops() { Post("/kingdom/support/troops"); }

void APIService::KingdomSupportTroopsReturn(const std::string& moId) {
  Order("/kingdom/support/troops/return", {{"moId", moId}});
}

void APIService::WallInfo() { Post("/kingdom/wall/info"); }

void APIService::WallRepair() {
  Core::sound()->Effect("osv_effect_wall_repair");
  Post("/kingdom/wall/repair");
}

void APIService::WallExtinguish() { Post("/kingdom/wall/extinguish"); }

void APIService::StartSearch(int searchType, int time) {
  Post("/kingdom/watchtower/search", {{"searchType", searchType}, {"level", time}});
}

void APIService::PackageAddGold() { Post("/kingdom/package/addGold"); }

}  // namespace ostravel

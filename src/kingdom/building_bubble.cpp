#include "kingdom/building_bubble.h"

#include <limits>
#include <utility>

#include "engine/core/settings.h"
#include "engine/ui/tween.h"
#include "kingdom/building_kind.h"
#include "kingdom/obj_building.h"
#include "kingdom/simulation.h"
#include "net/api_alliance_work.h"
#include "net/api_city.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/ability_codes.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/session_state.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Ability = Consts::AbilityCode;

constexpr int kHelpRequests = Consts::ReddotIdx::alliance_help;

// The healed troops that the player has seen at the hospital: they aren't announced again after a
// visit to the map.
struct Patients : Record {
  bool announced = false;
};
const OnReply replies[]{{"/kingdom/hospital/recover",
                         [](const Json&) { SessionState<Patients>()->announced = false; }}};

int64_t TotalAmount(const List<Ref<NeedsItems>>& batch) {
  int64_t sum = 0;
  for (auto& troop : batch) sum += troop->amount;
  return sum;
}

}  // namespace

void BuildingBubble::Show(bool show, bool full) {
  Node* bubble = on.imgHarvestBg->node();
  if (bubble->active() != show) {
    UI::SetVisible(on.imgHarvestBg, show);
    tween::Kill(bubble, true);
    if (show) tween::PunchScale(bubble, 0.25f, 0.5f);
  }
  if (!show) return;
  if (!drawn || drawnFull != full)
    UI::SetImage(on.imgHarvestBg, Core::res()->GetHarvestBGImage(full));
  drawn = true;
  drawnFull = full;
}

void BuildingBubble::Refresh() {
  if (auto calls = BuildingKind::Of(on.buildingInfo->code).calls) (this->*calls)();
}

void BuildingBubble::OnTap() {
  if (auto tapped = BuildingKind::Of(on.buildingInfo->code).tapped) (this->*tapped)();
}

bool BuildingBubble::AlsoTakesBuildingTaps() const {
  return on.imgHarvestBg->node()->active() && !BuildingKind::Of(on.buildingInfo->code).apart;
}

bool BuildingBubble::WarnsOfFullHospital() const {
  return HospitalFullOrHealed() == Hospital::kFull;
}

void BuildingBubble::Unlock() {
  on.isLockHarvestImg = false;
  Show(false);
}

// --- reasons for a bubble

void BuildingBubble::ShowIfFreeChest() {
  auto chests = Data()->kingdom->freeChest;
  auto due = [](const Ref<ChestData>& chest) {
    return chest && Data()->GetRemainSec(chest->next) <= 0;
  };
  Show(chests && ((due(chests->silver) &&
                   chests->silver->num < int(Data()->ApplyBoost(Ability::daily_free_chest, 0))) ||
                  due(chests->gold)));
}

void BuildingBubble::ShowIfMembersNeedHelp() {
  if (!on.isLockHarvestImg) Show(Data()->reddots.Get(kHelpRequests) > 0);
}

// The masons can repair the wall. They need a pause between two repairs.
void BuildingBubble::ShowIfWallRepairable() {
  constexpr int64_t kRest = 1800;
  if (auto wall = Data()->wall)
    Show(Data()->GetFlowSec(wall->lastRepairDate) >= kRest &&
         wall->durability < wall->maxDurability);
}

// New traders come every four hours. The bubble stays until the player has opened the caravan.
void BuildingBubble::ShowIfNewTraders() {
  constexpr int64_t kBlock = 4 * 3600 * 1000;
  Time seen = ParseTime(settings::GetText("caravan")).value_or(Time());
  Show(Data()->GetServerTime().ms / kBlock != seen.ms / kBlock);
}

void BuildingBubble::UpdateHarvestAndShowIfReady() {
  if (!on.buildingInfo->param) return;
  auto& made = *on.buildingInfo->param;
  int64_t seconds = std::max(int64_t(0), Data()->GetFlowSec(on.buildingInfo->lastHarvested));
  int64_t waits = on.buildingInfo->harvested + made.prod * seconds / 3600;
  on.harvested = int(std::min(waits, int64_t(std::numeric_limits<int>::max())));
  if (!on.isLockHarvestImg)
    Show(float(on.harvested) >= 0.05f * float(made.cap), on.harvested >= made.cap);
}

BuildingBubble::Hospital BuildingBubble::HospitalFullOrHealed() const {
  if (!on.buildingInfo->param) return Hospital::kRests;
  auto& beds = *on.buildingInfo->param;
  int64_t waiting = 0;
  for (int i = CountHealedBatches(*on.buildingInfo); i < beds.wounded.Count(); i++)
    waiting += TotalAmount(beds.wounded[i]);
  if (waiting > 0 && 0.8f * Data()->ApplyBoost(Ability::hospital_capacity, 0) <= float(waiting))
    return Hospital::kFull;
  return HasHealedTroops(*on.buildingInfo) ? Hospital::kDone : Hospital::kRests;
}

bool BuildingBubble::HasHealedTroops(const Buildings& hospital) {
  return hospital.param && (!hospital.param->cured.empty() || CountHealedBatches(hospital) > 0);
}

// Batches heal one after another.
int BuildingBubble::CountHealedBatches(const Buildings& hospital) {
  const float speed = Data()->ApplyBoost(Ability::healing_time_reduced, 1);
  const auto elapsed = float(Data()->GetElapseSec(hospital.lastHarvested));
  int healed = 0;
  float time = 0;
  for (auto& batch : hospital.param->wounded) {
    for (auto& troop : batch)
      if (auto row = Table::GetTroopByCode(troop->code))
        time += row->heal_time * float(troop->amount);
    if (time / speed >= elapsed) break;
    healed++;
  }
  return healed;
}

void BuildingBubble::ShowAndAnnounceIfHealedOrFull() {
  Hospital beds = HospitalFullOrHealed();
  if (beds == Hospital::kFull) {
    UI::SetImage(on.imgHarvest, "Image/Icon/icon100_warning");
    return Show(true, true);
  }
  if (on.isLockHarvestImg) return;
  if (beds == Hospital::kRests) return Show(false);
  UI::SetImage(on.imgHarvest, "Image/Icon/icon100_troop_recovery");
  if (!on.imgHarvestBg->node()->active() &&
      !std::exchange(SessionState<Patients>()->announced, true)) {
    Core::sound()->Effect("osv_effect_healing_done");
    Core::ui()->AddToast(Common::GetI2Text("toast_complete_heal"),
                         "Image/Icon/icon100_toastbox_recovery");
  }
  Show(true);
}

// --- taps

void BuildingBubble::OpenChestWindow() {
  constexpr int kChests = 1;
  CityWindow::Open("PopupTreasureHouse", on.positionCode, kChests);
}
void BuildingBubble::OpenWall() { CityWindow::Open("PopupWall", on.positionCode); }
void BuildingBubble::OpenCaravan() { CityWindow::Open("PopupCaravan", on.positionCode); }

void BuildingBubble::ClaimTask(const char* sound, void (TutorialTask::*claimInLesson)()) {
  // All barracks share the same recruits, so their bubbles wait, too.
  for (auto& other : FindAllActive<objBuilding>())
    if (other->IsBuilding() && other->buildingInfo->code == on.buildingInfo->code)
      other->HideBubbleUntilReply();
  Core::sound()->Effect(sound);
  if (auto lesson = FindLessonComponent<TutorialTask>()) {
    ((*lesson).*claimInLesson)();
    on.OnTaskClaimedResearch();
  } else {
    APIService::TaskClaim(on.positionCode);
  }
}

void BuildingBubble::ClaimResearch() {
  ClaimTask("osv_effect_research_done", &TutorialTask::TaskClaimedResearch);
}

void BuildingBubble::ClaimTroops() {
  ClaimTask("osv_effect_training_done", &TutorialTask::TrainTaskClaim);
}

void BuildingBubble::ClaimHealedOrOpenFullHospital() {
  if (HospitalFullOrHealed() == Hospital::kFull)
    return CityWindow::Open("PopupHospital", on.positionCode);
  if (HospitalFullOrHealed() != Hospital::kDone) return;
  on.isLockHarvestImg = true;
  Show(false);
  APIService::HospitalRecover();
}

void BuildingBubble::HelpAllMembers() {
  if (Data()->reddots.Count() > kHelpRequests) Data()->reddots[kHelpRequests] = 0;
  Show(false);
  Core::sound()->Effect("osv_effect_alliance_help");
  APIService::AllianceHelpAll();
}

void BuildingBubble::Harvest() {
  auto& field = *on.buildingInfo;
  sent = {true, field.harvested, field.lastHarvested};
  field.harvested = 0;
  field.lastHarvested = Data()->GetServerTime();
  Show(false);
  Core::sound()->Effect("osv_effect_resource_harvest");
  APIService::HarvestResource(on.positionCode);
}

// Goods that weren't delivered are still in the field.
void BuildingBubble::Harvested(const JSONObject& reply, const Ref<cRequest>& request) {
  if (!sent.waits || !on.buildingInfo) return;
  const bool isOwn = !request || request->param["position"].Int() == on.positionCode;
  if (isOwn && !reply["result"].Bool()) {
    on.buildingInfo->harvested = sent.harvested;
    on.buildingInfo->lastHarvested = sent.since;
    sent.waits = false;
  }
  Json arrived = reply["harvested"];
  for (int i = 0; i < arrived.Count(); ++i)
    if (arrived[i]["position"].Int() == on.positionCode) sent.waits = false;
}

}  // namespace ostravel

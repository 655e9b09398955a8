// Handlers for the city's pushes and replies, and for refusals of its mutations.
#include <algorithm>

#include "kingdom/kingdom_control.h"
#include "kingdom/popup_resource.h"
#include "kingdom/shortfalls.h"
#include "net/api_kingdom.h"
#include "net/handlers.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Fetches the kingdom if the city shows a building site without a task: its push was lost.
void RefetchKingdomIfBuildTaskMissing(const Json& = {}) {
  auto data = Data();
  if (!data->kingdom || !KingdomControl::instance) return;
  auto missed = [&](const auto& building) {
    return building->state == Consts::BuildingState::in_construct &&
           !data->GetBuildTask(building->position);
  };
  const auto& buildings = data->kingdom->buildings;
  if (std::any_of(buildings.begin(), buildings.end(), missed))
    Network::Coalesce(APIService::EnterKingdom());
}

// Without null records, since everything that looks for a task reads all of them.
List<Ref<TaskData>> ReadTasks(const Json& from) {
  auto tasks = ReadList<Ref<TaskData>>(from);
  std::erase_if(tasks, [](const auto& task) { return !task; });
  return tasks;
}

void TaskAll(const Json& reply) {
  auto data = Data();
  data->fieldTasks = ReadTasks(reply["fieldTasks"]);
  data->kingdomTasks = ReadTasks(reply["kingdomTasks"]);
  RefetchKingdomIfBuildTaskMissing();
}

void StoreWall(const Json& reply) { Data()->wall = Read<WallData>(reply["wall"]); }

void RemoveBuilding(const Json& reply) { Data()->BuildDemolish(reply["position"].Int()); }

void SendAnalyticsAndRefetchMissingTask(const Json&, const Ref<cRequest>& request) {
  const Json asked = request ? request->param : Json();
  if (asked["position"].Int() == 1) {
    const int level = asked["level"].Int();
    if (level == 9) Tracker::Event("level_10_achived");
    if (level == 4) Tracker::Event("level_5_achived");
    if (level == 1) Tracker::Event("end_tutorial");
  }
  Tracker::Event("construction");
  RefetchKingdomIfBuildTaskMissing();
}

void ResearchList(const Json& reply) {
  Data()->kingdom->researches = ReadList<Ref<Research>>(reply["researches"]);
}

void ResetHarvestedBuildings(const Json& reply) {
  auto city = KingdomControl::instance;
  for (const auto& one : ReadList<Ref<Harvested>>(reply["harvested"])) {
    auto building = Data()->GetBuildingInfo(one->position);
    if (!building) continue;
    building->harvested = 0;
    building->lastHarvested = one->lastHarvested;
    if (city) city->SetHarvestInfo(one->position, one->harvested);
  }
}

// --- sounds and toasts

void ToastTaskDone(const TaskUpdated& news) {
  using Task = Consts::TaskCode;
  if (!news.done) return;
  const auto& task = news.task;
  const Json& param = task->param;
  if (task->IsBuild()) {
    std::string name = Core::res()->GetBuildingName(param["buildingCode"].Int());
    int level = param["level"].Int();
    Core::ui()->AddToast(level == 1 ? Common::GetI2Text("toast_complete_build", name)
                                    : Common::GetI2Text("toast_complete_upgrade", name, level),
                         "Image/Icon/icon100_toastbox_build");
  } else if (task->code == Task::train) {
    Core::sound()->Effect("osv_effect_traning_alarm");
    std::string name = Core::res()->GetTroopName(param["troopCode"].Int());
    const std::string amount = Common::ConvertCommaNumber(param["amount"].Long());
    Core::ui()->AddToast(Common::GetI2Text("toast_complete_train", name, amount),
                         "Image/Icon/icon100_toastbox_troop");
  } else if (task->code == Task::research) {
    Core::sound()->Effect("osv_effect_research_alarm");
    std::string name = Core::res()->GetResearchName(param["researchCode"].Int());
    Core::ui()->AddToast(Common::GetI2Text("toast_complete_research", name, param["level"].Int()),
                         "Image/Icon/icon100_toastbox_research");
  }
}

void PlayActionPointSound(const ActionPointsGained&) { Core::sound()->Effect("osv_effect_ap_get"); }

// --- refusals

using Refused = OnRefusal::Refused;

void OfferResources(const Refused& refused) {
  if (Core::ui()->Get<PopupInsufficientResources>()) return;
  auto needed = ReadList<int64_t>(refused.err["insufficientResources"]);
  if (auto popup = Core::ui()->Popup<PopupInsufficientResources>())
    popup->SetData(needed, Handler::Detached([needed] {
                     if (auto items = Core::ui()->Popup<PopupResource>()) items->SetData(needed);
                   }));
}

void OfferActionPoints(const Refused&) { Core::ui()->Popup<PopupActionPoint>(); }

// The second builder finishes his last task after his time is over; until then he can't be hired
// again.
void OfferSecondBuilderOrAlert(const Refused& refused) {
  using Task = Consts::TaskCode;
  auto data = Data();
  const bool building = refused.err["param"]["code"].Int() == Task::build;
  if (!building || data->HaveBuff(Consts::AbilityCode::advanced_construction) ||
      data->IsTask(Task::adv_build))
    return OnRefusal::Alert(refused);
  if (auto offer = Core::ui()->Popup<PopupNeedGoldenHammer>()) offer->CloseWhenBuilderFree();
}

const On<TaskUpdated> done{ToastTaskDone};
const On<ActionPointsGained> points{PlayActionPointSound};

const OnReply replies[]{
    {"/kingdom/task/all", TaskAll, OnReply::kRetriedSnapshot, {"/task/new", "/task/update"}},
    {"/kingdom/task/cancel", RefetchKingdomIfBuildTaskMissing},
    {"/kingdom/wall/info", StoreWall, OnReply::kRetriedSnapshot, {"/wall/update"}},
    {"/kingdom/wall/repair", StoreWall},
    {"/kingdom/wall/extinguish", StoreWall},
    {"/kingdom/building/demolish", RemoveBuilding},
    {"/kingdom/building/build", RefetchKingdomIfBuildTaskMissing},
    {"/kingdom/building/upgrade", SendAnalyticsAndRefetchMissingTask},
    {"/kingdom/arcademy/research/list", ResearchList, OnReply::kSnapshot, {"/research/update"}},
    {"/kingdom/arcademy/research", OnReply::TrackEvent("research")},
    {"/kingdom/barrack/train", OnReply::TrackEvent("troop_train")},
    {"/kingdom/resource/harvest", ResetHarvestedBuildings}};
const OnRefusal refusals[]{{"insufficient_resources", OfferResources},
                           {"insufficient_actionpoint", OfferActionPoints},
                           {"full_task", OfferSecondBuilderOrAlert},
                           {"exceed_golden_hammer_time"},
                           {"exceed_troops_limit"},
                           {"exceed_training"}};

}  // namespace
}  // namespace ostravel

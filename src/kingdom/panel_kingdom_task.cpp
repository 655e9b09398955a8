#include "kingdom/panel_kingdom_task.h"

#include <utility>

#include "kingdom/city_jump.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "kingdom/shortfalls.h"
#include "kingdom/simulation.h"
#include "services/common.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeKingdomTask, Item, imgBG, imgLeftTime, objBackEffect, goTime, objIconAni, txtName,
       txtTime)
FIELDS(PanelKingdomTask, UI, lstNodeKingdomTask, healTask)

using Building = Consts::BuildingCode;
using Task = Consts::TaskCode;

namespace {

std::string NameOf(const TaskData& task) {
  const Json& about = task.param;
  std::string level = " " + about["level"].Str();
  if (task.code == Task::research)
    return Core::res()->GetResearchName(about["researchCode"].Int()) + level;
  if (task.code == Task::train)
    return Core::res()->GetTroopName(about["troopCode"].Int()) + " " +
           Common::ConvertCommaNumber(about["amount"].Long());
  return Core::res()->GetBuildingName(about["buildingCode"].Int()) + level;
}

bool IsUnderConstruction(const Buildings& building) {
  return building.state == Consts::BuildingState::in_construct;
}

// The highest building for this kind of task that can start one. If all are being upgraded, the one
// that would show the task.
Ref<Buildings> BestWorkplace(int buildingCode) {
  Ref<Buildings> best;
  auto worth = [](const Buildings& building) {
    return std::pair(!IsUnderConstruction(building), building.level);
  };
  for (auto& building : Data()->kingdom->buildings)
    if (building->code == buildingCode && (!best || worth(*building) > worth(*best)))
      best = building;
  return best;
}

}  // namespace

// --- one task

void NodeKingdomTask::Start() {
  AddClick(node(), &NodeKingdomTask::OnClick);
  EveryFixedFrame(Handler(this, &NodeKingdomTask::Refresh));
}

void NodeKingdomTask::SetInfo(const Ref<TaskData>& task) {
  data = task;
  bool busy = bool(task);
  totalTaskTime = busy ? float(task->time) : 0;
  objIconAni->PlayAnimation(busy ? "work" : "sleep", true);
  SetVisible(objBackEffect, busy);
  SetVisible(goTime, busy);
  SetImage(imgBG, Core::res()->GetTaskBackSpr(busy));
  SetGauge(imgLeftTime, 0);
  if (busy) SetText(txtName, NameOf(*task));
  Refresh();
}

void NodeKingdomTask::SetAni(const std::string& name) { objIconAni->SetSpine("gui", name, true); }

void NodeKingdomTask::Refresh() {
  if (!data) return;
  int64_t left = Data()->GetRemainSec(data->expectedEnded);
  SetGauge(imgLeftTime, totalTaskTime > 0 ? (totalTaskTime - float(left)) / totalTaskTime : 0);
  SetText(txtTime, left > 0 ? Common::ConvertSecToTimeString(left) : Common::GetI2Text("complete"));
}

Ptr<objBuilding> NodeKingdomTask::FindBuilding() const {
  auto city = KingdomControl::instance;
  if (!city) return nullptr;
  if (index <= kSecondBuilder)
    return data ? city->FindSlot(data->param["position"].Int()) : nullptr;
  auto building = BestWorkplace(index == kTraining ? Building::barrack : Building::arcademy);
  return building ? city->FindSlot(building->position) : nullptr;
}

void NodeKingdomTask::OnClick() {
  if (auto place = FindBuilding()) {
    auto city = KingdomControl::instance;
    if (index <= kSecondBuilder) return city->FocusWithMenu(place);
    if (!data && IsUnderConstruction(*place->buildingInfo))
      Core::ui()->AddErrorToast("building_is_busy");
    return city->ScreenMove(place, true);
  }
  if (data || index > kSecondBuilder) return;
  constexpr int kHired = Consts::AbilityCode::advanced_construction;
  if (index == kSecondBuilder && Data()->ApplyBoost(kHired, 0) == 0)
    Core::ui()->Open<PopupNeedGoldenHammer>();
  else
    CityJump::ToRecommendedBuilding();
}

// --- all tasks

void PanelKingdomTask::Start() {
  struct {
    const char *worker, *gauge;
  } looks[] = {{"task_build_01", "gauge_green"},
               {"task_build_02", "gauge_green"},
               {"task_training", "gauge_gold"},
               {"task_research", "gauge_blue"}};
  for (int i = 0; i < lstNodeKingdomTask.Count(); ++i) {
    auto slot = lstNodeKingdomTask[i];
    slot->index = i;
    slot->SetAni(looks[i].worker);
    SetImage(slot->imgLeftTime, looks[i].gauge);
  }
  ListenSuccess("/kingdom/task/all", &PanelKingdomTask::Render);
  for (const char* news : {"s/task/update", "s/task/new", "s/building/update"})
    Listen(news, &PanelKingdomTask::OnNews);
  if (auto lesson = FindLessonComponent<TutorialTask>())
    for (auto* news :
         {&lesson->OnAddBuild, &lesson->OnAddResearch, &lesson->OnAddTrain,
          &lesson->OnCompleteBuild, &lesson->OnCompleteResearch, &lesson->OnCompleteTrain,
          &lesson->OnClaimedResearch, &lesson->OnClaimedTrain})
      news->Add(Handler(this, &PanelKingdomTask::Render));
  // Hidden with the main screen while a window shows a building.
  if (auto city = KingdomControl::instance) city->objPanelTask = node();
  Render();
}

void PanelKingdomTask::Render() {
  auto data = Data();
  if (!data->kingdom) return;
  auto healing = data->kingdom->GetHealTask();
  SetVisible(healTask, bool(healing));
  if (healing) healTask->SetData(healing);
  Ref<TaskData> tasks[4];
  for (auto& task : data->kingdomTasks) {
    if (task->code == Task::build) tasks[NodeKingdomTask::kBuilder] = task;
    if (task->code == Task::adv_build) tasks[NodeKingdomTask::kSecondBuilder] = task;
    if (task->code == Task::train) tasks[NodeKingdomTask::kTraining] = task;
    if (task->code == Task::research) tasks[NodeKingdomTask::kResearch] = task;
  }
  for (auto& slot : lstNodeKingdomTask) slot->SetInfo(tasks[slot->index]);
}

}  // namespace ostravel

#include "tutorial/simulation.h"

#include "app/ui_app.h"
#include "engine/data/json.h"
#include "kingdom/kingdom_control.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(TutorialTask, Root)
FIELDS(TutorialBuild, Root, buildingCode)
FIELDS(TutorialResearch, Root)
FIELDS(TutorialTrain, Root)

namespace {

using Task = Consts::TaskCode;
using Status = Consts::TaskStatus;

DataManager* Data() { return DataManager::instance.get(); }

void ShowBuilding(int position) {
  if (auto city = KingdomControl::instance) city->SetBuildingInfo(position);
}

void Pay(const Needs& needs) {
  auto& owned = Data()->kingdom->resources;
  for (auto& need : needs.items) {
    int resource = need->code - Consts::ResourceCode::food;
    if (resource >= 0 && resource < std::min(4, owned.Count()))
      owned[resource] = std::max(int64_t(0), owned[resource] - need->amount);
    else
      Data()->useItem(need->code, need->amount);
  }
  KingdomData::OnChanged();
}

}  // namespace

Ptr<Node> LessonOverlay() {
  auto app = UIApp::instance;
  return app && Data()->IsTutorial() ? app->tutorial : nullptr;
}

// --- tasks

void TutorialTask::Start() { EveryFixedFrame(Handler(this, &TutorialTask::Step)); }

void TutorialTask::Add(int code, int seconds, const Json& param) {
  auto task = Make<TaskData>();
  task->_id = "lesson" + std::to_string(++made);
  task->code = code;
  task->status = Status::run;
  task->started = Data()->GetServerTime();
  task->expectedEnded.ms = task->started.ms + int64_t(seconds) * 1000;
  task->time = seconds;
  task->param = param;
  running.Add(task);
  Data()->TaskNew(task);
  code == Task::research ? OnAddResearch() : code == Task::train ? OnAddTrain() : OnAddBuild();
}

void TutorialTask::Step() {
  for (auto& task : List<Ref<TaskData>>(running))
    if (task->status == Status::run && task->expectedEnded.ms <= Data()->GetServerTime().ms)
      Finish(task);
}

void TutorialTask::Finish(const Ref<TaskData>& task) {
  task->status = Status::complete;
  task->ended = Data()->GetServerTime();
  Data()->TaskUpdate(task);
  if (task->code == Task::research) return OnCompleteResearch();
  if (task->code == Task::train) return OnCompleteTrain();
  running.Remove(task);
  int position = task->param["position"].Int();
  if (auto building = Data()->GetBuildingInfo(position)) {
    building->level = task->param["level"].Int();
    building->state = Consts::BuildingState::normal;
    Data()->BuildUpdate(building);
    ShowBuilding(position);
  }
  OnCompleteBuild();
}

void TutorialTask::Claim(const Ref<TaskData>& task) {
  running.Remove(task);
  task->status = Status::claimed;
  Data()->TaskUpdate(task);
}

void TutorialTask::TaskClaimedResearch() {
  auto task = Data()->GetResearchTask();
  if (!task || !running.Contains(task)) return;
  Claim(task);
  if (auto* school = node()->Get<TutorialResearch>()) {
    auto learnt = Make<Research>();
    learnt->code = task->param["researchCode"].Int();
    learnt->level = task->param["level"].Int();
    std::erase_if(school->researches, [&](auto& old) { return old->code == learnt->code; });
    school->researches.Add(learnt);
  }
  OnClaimedResearch();
}

void TutorialTask::TaskClaimedTrain() {
  auto task = Data()->GetTrainTask();
  if (!task || !running.Contains(task)) return;
  Claim(task);
  auto troops = Make<TroopUpdate>();
  troops->troopCode = task->param["troopCode"].Int();
  troops->delta = task->param["amount"].Int();
  troops->value = Data()->GetTroopAmount(troops->troopCode) + troops->delta;
  Data()->TroopUpdate(troops);
  OnClaimedTrain();
}

// --- what the windows begin

void TutorialBuild::RunProcess(int position, int code) {
  auto tasks = node()->Get<TutorialTask>();
  if (!tasks) return;
  buildingCode = code;
  auto building = Data()->GetBuildingInfo(position);
  int level = building ? building->level + 1 : 1;
  auto needs = Data()->GetUpgradeBuildingInfo(code, level)->needs;
  Time end;
  end.ms = Data()->GetServerTime().ms + int64_t(needs->time) * 1000;
  if (!building) {
    building = Make<Buildings>();
    building->position = position;
    building->code = code;
    Data()->BuildNew(building);
  }
  building->state = Consts::BuildingState::in_construct;
  building->builded = end;
  Pay(*needs);
  Json param = Json::Object();
  param.Set("position", position).Set("buildingCode", code).Set("level", level);
  tasks->Add(Task::build, needs->time, param);
  ShowBuilding(position);
}

Ref<JDResearch> TutorialResearch::GetResearchInfo(int code, int level) const {
  return Table::GetResearchInfo(code, level);
}

int TutorialResearch::LevelOf(int code) const {
  for (auto& research : researches)
    if (research->code == code) return research->level;
  return 0;
}

void TutorialResearch::RunProcess(int researchCode) {
  auto tasks = node()->Get<TutorialTask>();
  auto row = GetResearchInfo(researchCode, LevelOf(researchCode) + 1);
  if (!tasks || !row) return;
  Json param = Json::Object();
  param.Set("level", row->level).Set("researchCode", researchCode);
  tasks->Add(Task::research, row->time, param);
}

// The first troop: as many as the first enemy of the lessons takes.
void TutorialTrain::RunProcess() {
  constexpr int kTroops = 50, kSeconds = 5;
  auto tasks = node()->Get<TutorialTask>();
  if (!tasks) return;
  Json param = Json::Object();
  param.Set("troopCode", Consts::TroopCode::militia).Set("amount", kTroops);
  tasks->Add(Task::train, kSeconds, param);
}

}  // namespace ostravel

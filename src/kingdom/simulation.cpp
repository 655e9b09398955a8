#include "kingdom/simulation.h"

#include "engine/core/sequence.h"
#include "engine/data/mapper.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/troop_codes.h"
#include "ui/ui_app.h"

namespace ostravel {

FIELDS(TutorialTask, Root, buildTask, researchTask, trainTask)
FIELDS(TutorialBuild, Root, listComplete, data)
FIELDS(TutorialResearch, Root, lstResearchLv1, researches, curResearchCode)
FIELDS(TutorialTrain, Root)

namespace {

using Task = Consts::TaskCode;
using Status = Consts::TaskStatus;
using Resource = Consts::ResourceCode;

std::string NewId() {
  static int made = 0;
  return "lesson" + std::to_string(++made);
}

Time After(int seconds) {
  Time time = Data()->GetServerTime();
  time.ms += int64_t(seconds) * 1000;
  return time;
}

Ref<TaskData> NewTask(int code, int seconds, const Json& param) {
  auto task = Make<TaskData>();
  task->_id = NewId();
  task->code = code;
  task->status = Status::run;
  task->started = Data()->GetServerTime();
  task->expectedEnded = After(seconds);
  task->time = seconds;
  task->param = param;
  return task;
}

// Adds power during a lesson: the server adds it at the end.
void GainPower(int power) {
  if (auto tasks = FindLessonComponent<TutorialTask>()) tasks->power += power;
  Data()->kingdom->power += power;
  KingdomData::OnChanged();
}

int PowerOf(int buildingCode, int level) {
  auto row = level > 0 ? Table::GetBuildingInfo(buildingCode, level) : nullptr;
  return row ? row->power : 0;
}

template <class T>
void SpendResources(const List<Ref<T>>& needs) {
  for (auto& need : needs) AddResource(need->code, -need->amount);
  KingdomData::OnChanged();
}

}  // namespace

void AddResource(int code, int64_t amount) {
  auto update = Make<ResourceUpdate>();
  update->resourceIdx = code - Resource::food;
  update->value = std::max(int64_t(0), Data()->GetResource(code) + amount);
  Data()->ResourceUpdate(update);
}

Ptr<Node> LessonOverlay() {
  auto app = UIApp::instance;
  return app && Data()->IsTutorial() && app->IsTutorial() ? app->tutorial : nullptr;
}

// --- tasks

void TutorialTask::AddTask(const Ref<TaskData>& task, float seconds) {
  Data()->TaskNew(task);
  running.Add(task);
  Run(CompleteAfter(task, seconds));
  if (task->code == Task::research) {
    researchTask = task;
    OnAddResearch();
  } else if (task->code == Task::train) {
    trainTask = task;
    OnAddTrain();
  } else if (task->code == Task::build) {
    buildTask = task;
    OnAddBuild();
  }
}

Sequence TutorialTask::CompleteAfter(Ref<TaskData> task, float seconds) {
  co_await Seconds(seconds);
  running.Remove(task);
  task->status = Status::complete;
  task->ended = Data()->GetServerTime();
  Data()->TaskUpdate(task);
  if (task->code == Task::research) OnCompleteResearch();
  if (task->code == Task::train) OnCompleteTrain();
  if (task->code == Task::build) OnCompleteBuild();
}

void TutorialTask::Claim(const Ref<TaskData>& task, Event<>& claimed) {
  if (!task || task->status != Status::complete) return;
  task->status = Status::claimed;
  Data()->TaskUpdate(task);
  claimed();
}

void TutorialTask::TaskClaimedResearch() { Claim(researchTask, OnClaimedResearch); }
void TutorialTask::TrainTaskClaim() { Claim(trainTask, OnClaimedTrain); }

bool TutorialTask::IsVeryShortTaskRunning() const {
  constexpr int kMoment = 10;
  for (auto& task : running)
    if (task->time <= kMoment) return true;
  return false;
}

void TutorialTask::CancelTasksAndResetPower() {
  power = 0;
  StopSequences();
  for (auto& task : std::exchange(running, {})) {
    task->status = Status::cancel;
    Data()->TaskUpdate(task);
  }
}

// --- buildings

void TutorialBuild::Start() {
  if (auto tasks = node()->Get<TutorialTask>())
    tasks->OnCompleteBuild.Add(Handler(this, &TutorialBuild::OnCompleteBuild));
}

void TutorialBuild::RunProcess(int position, int buildingCode) {
  auto before = Data()->GetBuildingInfo(position);
  const int level = before ? before->level + 1 : 1;
  auto needs = Data()->GetUpgradeBuildingInfo(buildingCode, level)->needs;
  listComplete.Add(buildingCode);
  data = Make<Buildings>();
  data->_id = before ? before->_id : NewId();
  data->position = position;
  data->code = buildingCode;
  data->level = level - 1;
  data->state = Consts::BuildingState::in_construct;
  data->builded = After(needs->time);
  before ? Data()->BuildUpdate(data) : Data()->BuildNew(data);
  Json param = Json::Object();
  param.Set("level", level).Set("position", position).Set("buildingCode", buildingCode);
  auto task = NewTask(Task::build, needs->time, param);
  sites.Add(task);
  if (auto tasks = node()->Get<TutorialTask>()) tasks->AddTask(task, float(needs->time));
  SpendResources(needs->items);
}

// Each building ends with its own task.
void TutorialBuild::OnCompleteBuild() {
  for (auto& task : List<Ref<TaskData>>(sites)) {
    if (task->status != Status::complete) continue;
    sites.Remove(task);
    auto built = Make<Buildings>(*Data()->GetBuildingInfo(task->param["position"].Int()));
    built->level = task->param["level"].Int();
    built->state = Consts::BuildingState::normal;
    Data()->BuildUpdate(built);
    GainPower(PowerOf(built->code, built->level) - PowerOf(built->code, built->level - 1));
    if (data && data->position == built->position) data = nullptr;
    OnUpdate(built->code);
  }
}

// --- research

void TutorialResearch::Start() {
  if (auto tasks = node()->Get<TutorialTask>())
    tasks->OnClaimedResearch.Add(Handler(this, &TutorialResearch::OnTaskClaimedResearch));
  // Two levels each for food and wood; the first takes a moment.
  lstResearchLv1 = ReadList<Ref<JDResearch>>(Json::Parse(R"([
    {"code": 30102001, "name": "Food Production", "level": 1, "ability_1": 2,
     "ability_value_1": 0.02, "vertical": 2, "time": 3, "power": 50,
     "need_value_1": 250, "need_value_2": 500, "need_value_3": 500, "need_value_4": 1500},
    {"code": 30102001, "name": "Food Production", "level": 2, "ability_1": 2,
     "ability_value_1": 0.05, "vertical": 2, "time": 90, "power": 110,
     "need_value_1": 300, "need_value_2": 600, "need_value_3": 600, "need_value_4": 1800},
    {"code": 30102002, "name": "Wood Production", "level": 1, "ability_1": 3,
     "ability_value_1": 0.02, "time": 3, "power": 50,
     "need_value_1": 500, "need_value_2": 250, "need_value_3": 500, "need_value_4": 1500},
    {"code": 30102002, "name": "Wood Production", "level": 2, "ability_1": 3,
     "ability_value_1": 0.02, "time": 90, "power": 100,
     "need_value_1": 600, "need_value_2": 300, "need_value_3": 600, "need_value_4": 1800}])"));
  for (auto& row : lstResearchLv1) {
    row->group = row->ability_type_1 = 2;
    row->horizontal = row->building_level_1 = 1;
    row->building_1 = Consts::BuildingCode::arcademy;
    row->max_level = 5;
    row->pre_1 = row->level > 1 ? row->code : 0;
    row->pre_1_level = row->level - 1;
    row->need_code_1 = Resource::food;
    row->need_code_2 = Resource::wood;
    row->need_code_3 = Resource::stone;
    row->need_code_4 = Resource::gold;
  }
}

void TutorialResearch::CopyKingdomResearches() { researches = Data()->kingdom->researches; }

Ref<JDResearch> TutorialResearch::GetResearchInfo(int code, int level) const {
  for (auto& row : lstResearchLv1)
    if (row->code == code && row->level == level) return row;
  return nullptr;
}

void TutorialResearch::RunProcess(int researchCode) {
  auto tasks = node()->Get<TutorialTask>();
  auto row = GetResearchInfo(researchCode, LevelOf(researchCode) + 1);
  if (!tasks || !row) return;
  curResearchCode = researchCode;
  Json param = Json::Object();
  param.Set("level", row->level).Set("researchCode", researchCode);
  tasks->AddTask(NewTask(Task::research, row->time, param), float(row->time));
}

int TutorialResearch::LevelOf(int code) const {
  for (auto& research : researches)
    if (research->code == code) return research->level;
  return 0;
}

void TutorialResearch::OnTaskClaimedResearch() {
  UpdateResearch(curResearchCode);
  if (auto quests = node()->Get<TutorialQuest>()) quests->OnResearchUpdate(curResearchCode);
}

void TutorialResearch::UpdateResearch(int researchCode) {
  auto learnt = Make<Research>();
  learnt->code = researchCode;
  learnt->level = LevelOf(researchCode) + 1;
  Data()->ResearchUpdate(learnt);
  // The power that the window has shown, which the kingdom keeps after the lesson.
  auto power = [&](int level) {
    auto row = Table::GetResearchInfo(researchCode, level);
    return row ? row->power : 0;
  };
  GainPower(power(learnt->level) - power(learnt->level - 1));
  CopyKingdomResearches();
}

// --- troops

void TutorialTrain::RunProcess() {
  constexpr int kTroop = Consts::TroopCode::militia, kAmount = 100, kSeconds = 300;
  auto tasks = node()->Get<TutorialTask>();
  auto row = Table::GetTroopByCode(kTroop);
  if (!tasks || !row) return;
  Json param = Json::Object();
  param.Set("troopCode", kTroop).Set("amount", kAmount);
  tasks->AddTask(NewTask(Task::train, kSeconds, param), kSeconds);
  const List<int> cheaper{84, 93 + kTroop / 100 % 10};
  auto needs = row->GetNeed();
  for (auto& need : needs)
    need->amount =
        int64_t(std::ceil(Data()->ApplyBoost(cheaper, float(need->amount)) * float(kAmount)));
  SpendResources(needs);
  OnTrainStart();
}

}  // namespace ostravel

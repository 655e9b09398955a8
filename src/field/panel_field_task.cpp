#include "field/panel_field_task.h"

#include <algorithm>

#include "field/node_field_task.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/march_limit.h"

namespace ostravel {

FIELDS(PanelFieldTask, UI, lstTasks)

Ptr<PanelFieldTask> PanelFieldTask::instance;

void PanelFieldTask::Wake() { instance = this; }

void PanelFieldTask::Start() {
  ListenSuccess("/kingdom/task/all", &PanelFieldTask::Render);
  // Treasures may speed up marches, and bonuses may allow more of them.
  for (const char* news :
       {"s/task/update", "s/task/new", "s/building/update", "s/item/update", "s/boost/update"})
    Listen(news, &PanelFieldTask::Render);
  // The empty part of the list passes touches to the map.
  lstTasks->content->parent()->Get<Graphic>()->touch = false;
  Render();
}

void PanelFieldTask::SetVisible(bool flag) {
  SetActive(flag);
  if (flag) Render();
}

// Sorted by arrival time. The hospital has no number.
void PanelFieldTask::Render() {
  auto data = Data();
  if (!data->kingdom) return;
  auto& tasks = data->fieldTasks;
  std::stable_sort(tasks.begin(), tasks.end(), [](const auto& a, const auto& b) {
    return (a ? a->expectedEnded : Time()) < (b ? b->expectedEnded : Time());
  });
  List<Ref<TaskData>> rows = tasks;
  auto healing = data->kingdom->GetHealTask();
  if (healing) rows.Insert(0, healing);
  lstTasks->Renew(rows);
  for (int i = healing ? 1 : 0; i < rows.Count(); i++)
    if (auto row = lstTasks->Get<NodeFieldTask>(i))
      row->ShowQueueNumber(std::to_string(rows.Count() - i) + "/" + std::to_string(MarchLimit()));
}

}  // namespace ostravel

// Marches and other tasks at the map's side.
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/grid.h"
#include "field/node_field_task.h"
#include "field/panel_field_task.h"
#include "field/places.h"
#include "kingdom/hospital.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/item_codes.h"
#include "state/march_object.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

struct MapTasks : Places {};

TEST_F(MapTasks, AreSortedByTheirEnd) {
  auto& tasks = data->fieldTasks;
  const Time now = data->GetServerTime();
  auto add = [&](int code, double ends, const char* param) {
    auto task = Make<TaskData>();
    task->_id = std::to_string(tasks.Count());
    task->code = code;
    task->started = now;
    task->expectedEnded = now + ends;
    task->param = Json::Parse(param);
    tasks.Add(task);
  };
  add(7, 9000, R"({"moId": "a", "foLoc": [1, 5, 6]})");
  add(2, 60, R"({"moId": "b", "toLoc": [1, 7, 8]})");
  add(4, 0, R"({"moId": "c", "foLoc": [1, 3, 4], "gatherType": 0, "drago": true})");
  auto panel = Show("<Node at=\"fill\"><Template of=\"PanelFieldTask\"/></Node>")
                   ->HereOrBelow<PanelFieldTask>();
  Frames(2);
  std::string seen;
  for (int i = 0; i < 3; i++) {
    auto row = panel->lstTasks->Get<NodeFieldTask>(i);
    seen += row->txtQueue->text() + " " + row->txtLocation->text() +
            (row->btnReturn->active() ? " return" : "") +
            (row->btnSpeedUp->active() ? " hurry" : "") +
            (row->imgdrago->node()->active() ? " dragon" : "") + "|";
  }
  EXPECT_EQ(seen, "3/2 X:3 Y:4 return dragon|2/2 X:7 Y:8 hurry|1/2 X:5 Y:6 return|");
  EXPECT_EQ(panel->lstTasks->Get<NodeFieldTask>(2)->txtTime->text(), "Reinforcing");
  auto gauge = panel->lstTasks->Get<NodeFieldTask>(1)->imgGauge->node();
  EXPECT_LT(gauge->placement().anchor_max.x, 0.1f) << "they have just set out";

  auto bow = Make<ItemData>();
  bow->code = Consts::ItemCode::heartseeker;
  bow->amount = 1;
  bow->level = 2;
  data->items = {bow};
  Reply("s/item/update", "{}");
  EXPECT_TRUE(panel->lstTasks->Get<NodeFieldTask>(1)->btnSpeedUpBySkill->active());

  // The map can be tapped below the list.
  auto taken = [&](float up) {
    const Rect list = panel->node()->WorldRect();
    return !pointer::Under(Screen::ToPixels({list.center().x, list.y + up * list.h})).empty();
  };
  EXPECT_TRUE(taken(0.9f));
  EXPECT_FALSE(taken(0.1f));
}

TEST_F(MapTasks, CollectHealedTroopsWhenAllAreHealed) {
  ReadInto(R"({"troop": [{"code": 50100101, "type": 1}]})", ClassOf<Table>(),
           Table::instance.get());
  for (const int seconds : {5, 60}) {
    auto hospital = Read<Buildings>(Json::Parse(
        R"({"param": {"wounded": [[{"code": 50100101, "amount": 23}]], "cured": []}})"));
    hospital->code = Consts::BuildingCode::hospital;
    hospital->lastHarvested = data->GetServerTime() + -double(seconds);
    data->kingdom->buildings = {hospital};
    auto panel = Show("<Node at=\"fill\"><Template of=\"PanelFieldTask\"/></Node>")
                     ->HereOrBelow<PanelFieldTask>();
    Pass(0.5);
    Asked();
    Tap(panel->lstTasks->Get<NodeFieldTask>(0)->btnFocus);
    Pass(0.1);
    EXPECT_EQ(Asked().find("/kingdom/hospital/recover") != std::string::npos, seconds > 23);
    EXPECT_EQ(bool(Core::ui()->Get<PopupRecovery>()), seconds < 23);
    Core::ui()->ClearPopups();
    Pass(0.5);
  }
}

// The task comes before the march's record.
TEST_F(MapTasks, UpdateWhenTheMarchIsKnown) {
  auto task = Make<TaskData>();
  task->_id = "task";
  task->code = 2;
  task->param = Json::Parse(
      R"({"moId": "rider", "toLoc": [1, 7, 8], "marchType": 5, "targetCode": 20200102})");
  data->fieldTasks = {task};
  auto row = [&] {
    return Find<PanelFieldTask>()->lstTasks->Get<NodeFieldTask>(0)->imgIcon->sprite();
  };
  Show("<Node at=\"fill\"><Template of=\"PanelFieldTask\"/></Node>");
  Frames(2);
  const auto before = row();
  EXPECT_EQ(before, Core::res()->Get<Sprite>("Image/Icon/icon100_march_20200102"));
  Grid::marchIdMap["rider"] = Read<MarchObject>(Quoted(
      "{'_id': 'rider', 'marchType': 6, 'state': 1, 'fromLoc': [1, 1, 1], 'toLoc': [1, 7, 8]}"));
  Pass(0.3);
  EXPECT_EQ(row(), Core::res()->Get<Sprite>("Image/Icon/icon100_march_spy"));
  EXPECT_NE(row(), before);
}

}  // namespace ostravel

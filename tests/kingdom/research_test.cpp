// The academy's trees and windows, and the tasks at the main screen's left.
#include "harness/basic.h"
#include "kingdom/grown_city.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/needs.h"
#include "kingdom/node_research.h"
#include "kingdom/panel_kingdom_task.h"
#include "kingdom/popup_boost.h"
#include "kingdom/popup_research.h"
#include "kingdom/popup_research_info.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/city_codes.h"
#include "state/codes.h"
#include "ui/menu_rows.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"
#include "ui/tabs.h"

namespace ostravel {
namespace {

using Task = Consts::TaskCode;

// Blades and bows unlock archers. The next research also needs a higher academy.
constexpr int kBlades = 1, kBows = 2, kArchers = 3, kDrill = 4, kCrops = 5;
constexpr const char* kTree = R"([
  {"code": 1, "group": 1, "level": 1, "max_level": 3, "horizontal": 1, "vertical": 2, "time": 20},
  {"code": 1, "group": 1, "level": 2, "max_level": 3, "horizontal": 1, "vertical": 2, "time": 20},
  {"code": 1, "group": 1, "level": 3, "max_level": 3, "horizontal": 1, "vertical": 2, "time": 20},
  {"code": 2, "group": 1, "level": 1, "max_level": 1, "horizontal": 1, "vertical": 0, "time": 20},
  {"code": 3, "group": 1, "level": 1, "max_level": 1, "horizontal": 2, "vertical": 0, "time": 20,
   "pre_1": 1, "pre_1_level": 2, "pre_2": 2, "pre_2_level": 1},
  {"code": 4, "group": 1, "level": 1, "max_level": 1, "horizontal": 3, "vertical": -2, "time": 20,
   "pre_1": 2, "pre_1_level": 1, "building_1": 40100105, "building_level_1": 9},
  {"code": 5, "group": 2, "level": 1, "max_level": 1, "horizontal": 1, "vertical": 2, "time": 20}])";

struct ResearchTest : testing::Test, GrownCity {
  ResearchTest() {
    Table::instance->research = ReadList<Ref<JDResearch>>(Json::Parse(kTree));
    Table::Init(Table::instance);
    Build(5, Consts::BuildingCode::arcademy, 8);
    Show();
  }
  void Learn(int code, int level) {
    auto research = Make<Research>();
    research->code = code;
    research->level = level;
    data->ResearchUpdate(research);
    EventManager::TriggerEvent("s/research/update", "/research/update", {});
    Frames(1);
  }
  Ref<TaskData> Begin(int code, int seconds, const std::string& param) {
    auto task = Make<TaskData>();
    task->_id = std::to_string(data->kingdomTasks.Count());
    task->code = code;
    task->status = Consts::TaskStatus::run;
    task->time = seconds;
    task->expectedEnded.ms = data->GetServerTime().ms + seconds * 1000;
    task->param = Json::Parse(param);
    data->TaskNew(task);
    EventManager::TriggerEvent("s/task/new", "/task/new", {});
    Frames(1);
    return task;
  }
  void Claim(const Ref<TaskData>& task) {
    auto claimed = Make<TaskData>(*task);
    claimed->status = Consts::TaskStatus::claimed;
    data->TaskUpdate(claimed);
    EventManager::TriggerEvent("s/task/update", "/task/update", {});
    Frames(1);
  }
  Ptr<PopupResearch> Open(int wanted = 0) {
    if (wanted) data->popupInitParam = wanted;
    CityWindow::Open("PopupResearch", 5);
    Frames(3);
    return Core::ui()->Get<PopupResearch>();
  }
  Ptr<PopupResearchInfo> Detail(int code) {
    Open(code);
    Frames(2);
    return Core::ui()->Get<PopupResearchInfo>();
  }
  NodeResearch* Cell(int code) {
    auto row = Table::GetResearchInfo(code, 1);
    auto window = Core::ui()->Get<PopupResearch>();
    return window->traContent[row->group - 1]
        ->Child(NodeResearch::CellIndexOf(*row))
        ->Get<NodeResearch>();
  }
};

TEST_F(ResearchTest, UnlocksResearchByItsRequirements) {
  Open();
  EXPECT_FALSE(Cell(kBlades)->imgLock->active());
  EXPECT_TRUE(Cell(kArchers)->imgLock->active());
  Learn(kBlades, 2);
  EXPECT_TRUE(Cell(kArchers)->imgLock->active());
  EXPECT_TRUE(Cell(kArchers)->imgLineUp->active());
  EXPECT_FALSE(Cell(kArchers)->imgLineUp_On->active());
  Learn(kBows, 1);
  EXPECT_FALSE(Cell(kArchers)->imgLock->active());
  EXPECT_TRUE(Cell(kArchers)->imgLineUp_On->active());
  EXPECT_TRUE(Cell(kArchers)->imgLine_On->active());
  EXPECT_EQ(UI::GetText(Cell(kBlades)->txtValue), "2/3");
  // A place without a research.
  EXPECT_FALSE(Cell(kArchers)->node()->parent()->Child(5)->Child("objResearch")->active());
}

// The new level comes before the end of the task.
TEST_F(ResearchTest, MarksTheRunningResearch) {
  auto task = Begin(Task::research, 20, R"({"researchCode": 1, "level": 1})");
  Open();
  EXPECT_TRUE(Cell(kBlades)->imgSelect->active());
  EXPECT_FALSE(Cell(kBows)->imgSelect->active());
  Learn(kBlades, 1);
  Claim(task);
  EXPECT_FALSE(Cell(kBlades)->imgSelect->active());
}

// A higher academy's bonus also comes before its level.
TEST_F(ResearchTest, MarksAvailableResearch) {
  auto task = Begin(Task::research, 20, R"({"researchCode": 2, "level": 1})");
  auto detail = Detail(kDrill);
  EXPECT_TRUE(detail->btnOk->active()) << "scholars are at work";
  Learn(kBows, 1);
  Claim(task);
  EXPECT_TRUE(detail->btnResearch->ActiveInTree());
  EXPECT_NE(UI::GetText(detail->txtDesc).find("Lv.9"), std::string::npos);
  Reply("s/boost/update", "{}");
  Build(5, Consts::BuildingCode::arcademy, 9);
  Reply("s/building/update", "{}");
  EXPECT_EQ(UI::GetText(detail->txtDesc), Common::GetI2Text("research_condition"));
}

// An invalid row of the table only affects that research.
TEST_F(ResearchTest, SkipsInvalidRows) {
  auto& rows = Table::instance->research;
  const struct {
    int horizontal, vertical;
  } wrong[] = {{1000000000, 0}, {1, -2147483647}, {0, 2}, {-5, 0}};
  for (auto& place : wrong) {
    auto row = Make<JDResearch>(*Table::GetResearchInfo(kBlades, 1));
    row->code = 100 + rows.Count();
    row->horizontal = place.horizontal;
    row->vertical = place.vertical;
    rows.Add(row);
  }
  Table::Init(Table::instance);
  auto window = Open();
  EXPECT_EQ(window->traContent[0]->ChildCount(), 9);
  EXPECT_EQ(Cell(kBlades)->mResearchJDData->code, kBlades);
}

TEST_F(ResearchTest, ShowsAllianceResearch) {
  Table::instance->alliance_research = ReadList<Ref<JDResearchAlly>>(Json::Parse(
      R"([{"code": 1, "level": 1, "max_level": 9, "horizontal": 1, "vertical": 0},
          {"code": 1, "level": 2, "max_level": 9, "horizontal": 1, "vertical": 0},
          {"code": 7, "level": 1, "max_level": 9, "horizontal": 2, "vertical": 0, "pre_1": 1,
           "pre_1_level": 2}])"));
  SessionState<AllianceState>()->allianceResearchList = Read<AllianceResearchList>(
      Json::Parse(R"({"researches": [{"code": 1, "level": 1}, {"code": 7, "level": 4}]})"));
  auto known = SessionState<AllianceState>()->allianceResearchList->researches;
  auto cell = Core::res()->Instant<NodeResearch>(FindNode("Popup"));
  Learn(kBlades, 2);  // not the alliance's research 1
  cell->SetJDData(Table::GetResearchAllyInfo(7, 1));
  EXPECT_EQ(UI::GetText(cell->txtValue), "0/9");
  EXPECT_TRUE(cell->imgLock->active());
  known[0]->level = 2;
  cell->SetData(known[1]);
  EXPECT_EQ(UI::GetText(cell->txtValue), "4/9");
  EXPECT_FALSE(cell->imgLock->active());
}

TEST_F(ResearchTest, OffersPossibleActions) {
  struct {
    int code, blades, bows;
    bool start, list;
    const char* waits;
  } cases[] = {{kBlades, 0, 0, true, false, ""},
               {kArchers, 0, 1, false, true, " Lv.2"},
               {kArchers, 2, 1, true, false, ""},
               {kDrill, 0, 1, true, false, "Academy Lv.9"},
               {kBlades, 3, 0, false, false, ""}};
  for (auto& c : cases) {
    data->kingdom->researches.clear();
    if (c.blades) Learn(kBlades, c.blades);
    if (c.bows) Learn(kBows, c.bows);
    auto detail = Detail(c.code);
    ASSERT_TRUE(detail) << c.code;
    EXPECT_EQ(detail->objAction->active(), c.start) << c.code;
    EXPECT_EQ(detail->objPanelSkill->active(), c.list) << c.code;
    std::string says = UI::GetText(detail->txtDesc);
    EXPECT_EQ(says.starts_with("Needs ") ? says.substr(6) : "", c.waits) << c.code;
    // Requirements that are met are listed, too.
    EXPECT_EQ(detail->objPanelSkill->AllHereOrBelow<NodeNeedSkill>().Count(), c.list ? 2 : 0);
    EXPECT_EQ(detail->btnOk->active(), !c.start && !c.list) << c.code;
    detail->NoAniHide();
    Frames(3);
    EXPECT_FALSE(Core::ui()->Get<PopupResearch>());
  }
}

TEST_F(ResearchTest, PointsAtARequiredBuilding) {
  Learn(kBows, 1);
  auto detail = Detail(kDrill);
  auto arrow = detail->mNeedBuilding->lstNeedBuildingParts[0]->arrow->imgArrow->node();
  EXPECT_FALSE(arrow->active());
  Tap(detail->btnResearch);
  Reply("/kingdom/arcademy/research",
        R"({"result": false, "err": {"code": "not_enough_building"}})");
  EXPECT_TRUE(arrow->active());
}

TEST_F(ResearchTest, ClosesOnlyWhenAResearchStarts) {
  for (bool instant : {false, true}) {
    auto detail = Detail(kCrops);
    EXPECT_EQ(Core::ui()->Get<PopupResearch>()->mPopupBase->GetSelectTabIdx(), 1);
    Requests();
    Tap(instant ? detail->btnInstant : detail->btnResearch);
    EXPECT_EQ(Requests(), " /kingdom/arcademy/research");
    Reply("/kingdom/arcademy/research", R"({"result": false})");
    ASSERT_TRUE(detail) << "open for another try";
    Tap(instant ? detail->btnInstant : detail->btnResearch);
    Reply("/kingdom/arcademy/research", R"({"result": true})");
    Pass(0);
    EXPECT_FALSE(detail);
    EXPECT_EQ(bool(Core::ui()->Get<PopupResearch>()), instant);
  }
}

// Resources may increase or be stolen while the windows are open, which changes the price.
TEST_F(ResearchTest, TakesTheShownPrice) {
  Table::instance->item = ReadList<Ref<JDItem>>(Json::Parse(
      R"([{"code": 10101013, "category": 1, "ability_1": 44, "ability_value_1": 1000, "cost": 1}])"));
  auto crops = Table::GetResearchInfo(kCrops, 1);
  crops->need_code_1 = Consts::ResourceCode::food;
  crops->need_value_1 = 5000000;
  Table::Init(Table::instance);
  auto detail = Detail(kCrops);
  auto own = [&](int64_t food) {
    data->kingdom->resources = {food, 0, 0, 0};
    Reply("s/resource/update", "{}");
    return UI::GetText(detail->txtInstantCost);
  };
  auto question = [] {
    auto open = Core::ui()->Get<PopupMessage>();
    return open ? UI::GetText(open->txtCost) : "";
  };
  EXPECT_EQ(own(4998000), "2");
  EXPECT_EQ(own(2000000), "3,000");
  Requests();
  Tap(detail->btnInstant);
  Frames(30);
  for (const char* price : {"3,000", "4,000"}) {
    EXPECT_EQ(question(), price);
    own(1000000);
    EXPECT_EQ(Requests(), "");
    Tap(Core::ui()->Get<PopupMessage>()->btnYesCrystal);
    Frames(60);
  }
  EXPECT_EQ(question(), "");
  EXPECT_EQ(Requests(), " /kingdom/arcademy/research");
}

TEST_F(ResearchTest, AddsNewItemsForSpeedingUp) {
  constexpr int kHourglass = 10103001;
  Table::instance->item = ReadList<Ref<JDItem>>(
      Json::Parse(R"([{"code": 10103001, "ability_1": 49, "ability_value_1": 60, "cost": 2}])"));
  Table::Init(Table::instance);
  Begin(Task::research, 900, R"({"researchCode": 1, "level": 1})");
  CityWindow::Open("PopupBoost", 5);
  Frames(3);
  data->items = {Make<ItemData>()};
  data->items[0]->code = kHourglass;
  data->items[0]->amount = 2;
  Reply("s/item/update", "{}");
  EXPECT_TRUE(Core::ui()->Get<PopupBoost>()->lstView->Get<NodeBoost>(0)->objBtnUse->active());
}

// The tree scrolls to the first research that isn't complete; the server's order counts.
TEST_F(ResearchTest, ScrollsToTheNextResearch) {
  Table::GetResearchInfo(kDrill, 1)->max_level = 2;
  for (int code : {kBows, kDrill, kBlades}) Learn(code, 1);
  EXPECT_EQ(Open()->leastBattle->code, kDrill);
}

// Both windows keep the camera at the academy, and the last one that closes releases it.
TEST_F(ResearchTest, ReleasesTheCameraAfterSpeedingUp) {
  auto city = KingdomControl::instance;
  Begin(Task::research, 900, R"({"researchCode": 1, "level": 1})");
  const Vec3 before = city->node()->position();
  auto detail = Detail(kBlades);
  ASSERT_TRUE(detail);
  Frames(20);
  EXPECT_NE(city->node()->position(), before);
  Tap(detail->btnBoost);
  Frames(20);
  auto boost = Core::ui()->Get<PopupBoost>();
  ASSERT_TRUE(boost);
  EXPECT_FALSE(city->objPanelTask->active());
  boost->Close();
  Frames(20, 0.05);
  EXPECT_TRUE(city->objPanelTask->active());
  EXPECT_NEAR((city->node()->position() - before).xy().Length(), 0, 0.1);
  EXPECT_FLOAT_EQ(city->node()->scale().x, 1);
}

TEST_F(ResearchTest, ShowsRunningTasks) {
  auto slots = Core::ui()->Get<PanelKingdomTask>()->lstNodeKingdomTask;
  auto busy = [&] {
    std::string shown;
    for (auto& slot : slots) shown += slot->goTime->active() ? "x" : "-";
    return shown;
  };
  EXPECT_EQ(busy(), "----");
  Begin(Task::adv_build, 60, R"({"buildingCode": 40100102, "level": 2, "position": 2})");
  EXPECT_EQ(busy(), "-x--");
  Begin(Task::research, 10, R"({"researchCode": 1, "level": 2})");
  Begin(Task::search, 10, "{}");
  EXPECT_EQ(busy(), "-x-x");
  Pass(4.5);
  EXPECT_EQ(UI::GetText(slots[3]->txtTime), "00:00:06");
  EXPECT_NEAR(slots[3]->imgLeftTime->node()->placement().anchor_max.x, 0.4, 0.01);
  Pass(7);
  EXPECT_EQ(UI::GetText(slots[3]->txtTime), "Complete");
}

// A tap on an idle worker opens the building's menu, and doesn't collect anything on the way.
TEST_F(ResearchTest, OpensTheBuildingOfAnIdleWorker) {
  using Code = Consts::BuildingCode;
  constexpr const char* kGrows = R"({"state": 2})";
  Build(101, Code::farm, 2, R"({"state": 2, "harvested": 900, "param": {"cap": 1000}})");
  Build(102, Code::barrack, 9, kGrows);
  Build(103, Code::barrack, 3);
  Begin(Task::build, 60, R"({"buildingCode": 40100202, "level": 3, "position": 101})");
  Pass(0);
  Requests();
  auto slots = Core::ui()->Get<PanelKingdomTask>()->lstNodeKingdomTask;
  auto lead = [&](int slot) {
    slots[slot]->OnClick();
    Frames(2);
    const auto& menu = KingdomControl::instance->menu;
    const bool says = !FindAllActive<PopupToast>().empty();
    for (auto& toast : FindAllActive<PopupToast>()) toast->Hide();
    Frames(1);
    return std::pair(menu->node()->active() ? menu->mBuilding->positionCode : 0, says);
  };
  EXPECT_EQ(lead(NodeKingdomTask::kBuilder), std::pair(101, false));
  EXPECT_EQ(lead(NodeKingdomTask::kTraining), std::pair(103, false));
  Build(103, Code::barrack, 3, kGrows);
  EXPECT_EQ(lead(NodeKingdomTask::kTraining), std::pair(102, true)) << "nobody can train now";
  EXPECT_EQ(Requests(), "");
}

}  // namespace
}  // namespace ostravel

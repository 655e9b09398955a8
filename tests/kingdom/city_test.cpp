// The city without a server: what buildings show, harvesting, menus and the camera.
#include "engine/draw/figure.h"
#include "engine/draw/pace.h"
#include "harness/basic.h"
#include "hud/moving_resource.h"
#include "hud/panel_right.h"
#include "hud/panel_top.h"
#include "kingdom/grown_city.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/panel_alarm.h"
#include "kingdom/panel_fire.h"
#include "kingdom/popup_boost.h"
#include "kingdom/popup_wall.h"
#include "kingdom/simulation.h"
#include "kingdom/ui_kingdom.h"
#include "net/event_manager.h"
#include "services/input_manager.h"
#include "state/city_codes.h"
#include "ui/flying.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"
#include "ui/ui_app.h"

namespace ostravel {
namespace {

using Code = Consts::BuildingCode;

struct CityTest : testing::Test, GrownCity {
  bool Bubble(int position) { return At(position)->imgHarvestBg->node()->active(); }
  std::string Icon(int position) { return At(position)->imgHarvest->sprite()->name; }
  std::string Ground(int position) { return At(position)->imgHarvestBg->sprite()->name; }
  std::string Moves(int position) {
    return At(position)->objBuildingAni->node()->HereOrBelow<Figure>(true)->player.animation();
  }
  void Claim(int position, const std::string& reply) {
    Tap(At(position)->imgHarvestBg->node());
    EXPECT_FALSE(Bubble(position));
    Reply("/kingdom/task/claim", reply);
    Pass(0);
  }
  Ref<TaskData> Task(int code, int status, int seconds, const std::string& param = "{}") {
    auto task = Make<TaskData>();
    task->_id = "t" + std::to_string(code);
    task->code = code;
    task->status = status;
    task->time = seconds;
    task->expectedEnded.ms = data->GetServerTime().ms + seconds * 1000;
    task->param = Json::Parse(param);
    data->TaskNew(task);
    return task;
  }
};

TEST_F(CityTest, FillsScreensOfAnyShape) {
  for (const Vec2 size : {Vec2{2400, 1080}, Vec2{1440, 1080}, Vec2{1080, 1920}, Vec2{1080, 2400}}) {
    Screen::ResizeWindow(int(size.x), int(size.y));
    auto* city = Show();
    const float side = (city->mapSize + 2 * city->mapSideBgSize) * city->zoomScale;
    EXPECT_GE(side, Screen::Units().x - 1) << size.x;
    EXPECT_GE(side, Screen::Units().y - 1) << size.x;
  }
}

TEST_F(CityTest, FillsAWindowWhoseSizeChanges) {
  Build(1, Code::castle, 5);
  auto* city = Show();
  auto fills = [&] {
    Pass(0);
    const float half = (city->mapSize / 2 + city->mapSideBgSize) * city->node()->scale().x;
    const Vec2 at = city->node()->position().xy(), screen = Screen::Units() / 2;
    return std::abs(at.x) + screen.x <= half + 1 && std::abs(at.y) + screen.y <= half + 1;
  };
  city->SetPos({-900, 400}, true);
  for (const Vec2 size : {Vec2{420, 720}, Vec2{1280, 360}, Vec2{1280, 720}}) {
    Screen::ResizeWindow(int(size.x), int(size.y));
    EXPECT_TRUE(fills()) << size.x << " x " << size.y;
  }
  EXPECT_EQ(city->node()->scale().x, 1) << "as the player had left it";
  city->Focus(1);
  Pass(0);
  Screen::ResizeWindow(1280, 360);
  EXPECT_TRUE(fills()) << "beside a window";
  city->Unfocus(false);
  EXPECT_TRUE(fills()) << "after it";
}

TEST_F(CityTest, BirdsAndCloudsMoveWithoutJumps) {
  Show();
  for (const auto& [name, longest] : {std::pair{"doves", 3.5f}, std::pair{"cloud_shade", 1.1f}}) {
    const Node* node = FindNode(name);
    ASSERT_TRUE(node);
    int moved = 0;
    for (int frame = 0; frame < 400; frame++) {
      const Vec2 before = node->position().xy();
      loop::Frame(0.05);
      const float way = (node->position().xy() - before).Length();
      EXPECT_TRUE(way < longest || way > 500)  // it has jumped back to the start of its way
          << name << " " << way;
      moved += way > 0;
    }
    EXPECT_GT(moved, 100) << name;
  }
}

TEST_F(CityTest, ShowsABubbleWhenThereIsEnoughToHarvest) {
  Build(101, Code::farm, 1, R"({"harvested": 100, "param": {"prod": 3600, "cap": 10000}})");
  Show();
  Pass(399);
  EXPECT_FALSE(Bubble(101));
  Pass(1);
  ASSERT_TRUE(Bubble(101));
  EXPECT_EQ(Ground(101), "bg_harvest_on");
  Pass(9500);
  EXPECT_EQ(Ground(101), "bg_harvest_full");
  Requests();
  Tap(At(101)->imgBuilding->node());
  EXPECT_FALSE(Bubble(101));
  EXPECT_EQ(Requests(), " /kingdom/resource/harvest");
  Reply("/kingdom/resource/harvest",
        R"({"result": true, "harvested": [{"position": 102, "harvested": 5}]})");  // a neighbour's
  Reply("/kingdom/resource/harvest", R"({"result": false, "noAnswer": true})");
  Pass(0);
  EXPECT_TRUE(Bubble(101)) << "what did not arrive is still there";
}

TEST_F(CityTest, RestoresOnlyRefusedHarvests) {
  for (int farm : {101, 102})
    Build(farm, Code::farm, 1, R"({"harvested": 9000, "param": {"prod": 3600, "cap": 10000}})");
  Show();
  Pass(1);
  for (int farm : {101, 102}) Tap(At(farm)->imgHarvestBg->node());
  // the reply to the second one
  Reply("/kingdom/resource/harvest", R"({"result": false, "noAnswer": true})");
  Pass(0);
  EXPECT_FALSE(Bubble(101));
  EXPECT_TRUE(Bubble(102));
}

TEST_F(CityTest, OpensAFarmsMenuAtTheFirstTap) {
  Build(101, Code::farm, 1);
  Show();
  Tap(At(101)->imgBuilding->node());
  Pass(1);
  auto menu = KingdomControl::instance->menu;
  ASSERT_EQ(menu->buttons.Count(), KingdomMenu::buttonNames.Count());
  auto isOpen = [&] {
    for (const char* entry : {"Info", "Upgrade", "Harvest"})
      EXPECT_TRUE(menu->buttons[KingdomMenu::buttonNames.IndexOf(entry)]->ActiveInTree()) << entry;
  };
  isOpen();
  menu->OnResync();  // without a change, the menu stays open
  isOpen();
}

TEST_F(CityTest, WarnsOfAFullHospitalAndReportsHealedTroopsOnce) {
  auto hospital = Build(6, Code::hospital, 1, R"({"param": {"wounded": [
      [{"code": 50100101, "amount": 500}], [{"code": 50100101, "amount": 299}]]}})");
  Show();
  Pass(0);
  EXPECT_FALSE(Bubble(6));
  hospital->param->wounded[1][0]->amount = 300;
  Pass(0);
  EXPECT_EQ(Icon(6), "icon100_warning");
  Requests();
  // only the bubble opens the hospital's window; the building can be upgraded
  Tap(At(6)->imgBuilding->node());
  EXPECT_EQ(Requests(), "");
  EXPECT_TRUE(KingdomControl::instance->menu->node()->active());
  KingdomControl::instance->CloseMenu();
  hospital->param->wounded[1][0]->amount = 10;
  Pass(250);  // 500 troops at half a second each, rounded up
  EXPECT_FALSE(Bubble(6));
  Pass(1);
  ASSERT_TRUE(Bubble(6));
  EXPECT_EQ(Icon(6), "icon100_troop_recovery");
  EXPECT_EQ(FindAllActive<PopupToast>().Count(), 1);
  for (const char* part : {"SceneKingdom", "SceneCanvas"}) FindNode(part)->Destroy();
  Show();
  Pass(0);
  ASSERT_TRUE(Bubble(6));
  EXPECT_TRUE(FindAllActive<PopupToast>().empty()) << "told again to who comes back from the map";
  Requests();
  Tap(At(6)->imgHarvestBg->node());
  EXPECT_EQ(Requests(), " /kingdom/hospital/recover");
  Pass(0);
  EXPECT_FALSE(Bubble(6));
  Reply("/kingdom/hospital/recover", R"({"result": false, "noAnswer": true})");
  Pass(0);
  EXPECT_TRUE(Bubble(6)) << "a lost reply must not hide them";
  hospital->param->wounded[0][0]->amount = 800;
  Pass(0);
  EXPECT_EQ(Icon(6), "icon100_warning");
  Pass(150);  // healed troops need no bed
  EXPECT_EQ(Icon(6), "icon100_troop_recovery");
}

TEST_F(CityTest, ShowsSignsOfTraderAndWallInTime) {
  Build(9, Code::tradingpost, 1);
  Build(8, Code::wall, 1);
  data->wall = Read<WallData>(Json::Parse(
      R"({"durability": 5, "maxDurability": 9, "lastRepairDate": "2026-03-10T12:00:00Z"})"));
  Show();
  const struct {
    const char *seen, *now;
    bool trader;
  } cases[] = {{"2026-03-10T09:59:00Z", "2026-03-10T11:30:00Z", false},
               {"2026-03-10T09:59:00Z", "2026-03-10T12:00:00Z", true},
               {"2026-03-09T23:00:00Z", "2026-03-10T00:30:00Z", true},
               {"2027-03-10T09:59:00Z", "2026-03-10T11:30:00Z", true}};  // with a wrong clock
  for (auto& [seen, now, trader] : cases) {
    settings::SetText("caravan", seen);
    clock::FreezeAt(*ParseTime(now));
    Pass(0);
    EXPECT_EQ(Bubble(9), trader) << now;
  }
  clock::FreezeAt(*ParseTime("2026-03-10T12:29:59Z"));
  Pass(0);
  EXPECT_FALSE(Bubble(8));
  Pass(1);
  EXPECT_TRUE(Bubble(8));
  Tap(At(8)->imgBuilding->node());  // its bubble takes taps
  auto* city = KingdomControl::instance.get();
  EXPECT_EQ(city->menu->mBuilding, At(8));
  Tap(At(8)->imgHarvestBg->node());
  ASSERT_TRUE(Find<PopupWall>());
  Frames(1);
  EXPECT_FALSE(city->menu->node()->active()) << "the window stands alone";
}

TEST_F(CityTest, RestoresTheBubbleWhenCollectingFails) {
  Build(103, Code::barrack, 2);
  Build(5, Code::arcademy, 2);
  Show();
  Task(Consts::TaskCode::train, Consts::TaskStatus::complete, 0);
  Reply("s/task/new", "{}");
  ASSERT_TRUE(Bubble(103));
  Task(Consts::TaskCode::research, Consts::TaskStatus::complete, 0);
  Reply("s/task/new", "{}");
  Tap(At(5)->imgHarvestBg->node());
  Claim(103, R"({"result": false, "noAnswer": true})");
  ASSERT_TRUE(Bubble(103));
  EXPECT_FALSE(Bubble(5)) << "what was learned is still on its way";
  Claim(103, R"({"result": true, "buildingCode": 40100105})");  // for the academy
  EXPECT_FALSE(Bubble(103));
  data->kingdomTasks.clear();
  Reply("/kingdom/task/claim", R"({"result": true, "buildingCode": 40100201})");
  EXPECT_FALSE(At(103)->isLockHarvestImg);
}

TEST_F(CityTest, HandlesAPushOnceAfterManyUpdates) {
  Build(103, Code::barrack, 2);
  Show();
  for (int level = 3; level < 9; ++level) {
    Build(103, level % 2 ? Code::farm : Code::barrack, level);
    Build(103, Code::barrack, level);
  }
  Task(Consts::TaskCode::train, Consts::TaskStatus::complete, 0);
  Reply("s/task/new", "{}");
  Claim(103, R"({"result": true, "buildingCode": 40100201})");
  EXPECT_EQ(FindAllActive<objMovingResource>().Count(), 2) << "one pair of lights for one claim";
}

TEST_F(CityTest, AnimatesANewLevelOnce) {
  auto farm = Build(101, Code::farm, 3, R"({"state": 2})");
  Show();
  auto cheers = [&] { return At(101)->objLevelupAni->node()->active(); };
  EXPECT_EQ(Moves(101), "stay");
  EXPECT_TRUE(At(101)->imgBuildWall_Back->node()->active());
  EXPECT_FALSE(cheers());
  farm->state = 1;
  farm->level = 4;  // changes the record itself, as replies do
  KingdomControl::instance->SetBuildingInfo(101);
  EXPECT_TRUE(cheers());
  EXPECT_EQ(Moves(101), "action");
  EXPECT_FALSE(At(101)->imgBuildWall_Front->node()->active());
}

TEST_F(CityTest, ShowsTheFirstGuardingDragon) {
  BuildAll();
  Show();
  EXPECT_EQ(Moves(10), "drago_lock");
  auto lairs = [](int status, int attribute) {
    return R"({"result": true, "dragos": [{"lair": {"status": 1}}, {"lair": {"status": )" +
           std::to_string(status) + R"(}, "parts": [{}, {}, {"attr": )" +
           std::to_string(attribute) + "}]}]}";
  };
  Reply("/drago/lair/list", lairs(2, 1));
  EXPECT_EQ(Moves(10), "drago_blue");
  Picture("dragon");
  Reply("/drago/lair/list", lairs(2, 5));
  EXPECT_EQ(Moves(10), "drago_blue") << "an unknown colour changes nothing";
  Reply("/drago/lair/list", lairs(3, 1));
  EXPECT_EQ(Moves(10), "drago_lock");
}

TEST_F(CityTest, EndsATaskAtZeroSeconds) {
  Build(2, Code::storage, 1, R"({"state": 2})");
  Show();
  auto task = Task(Consts::TaskCode::build, Consts::TaskStatus::run, 100,
                   R"({"position": 2, "buildingCode": 40100102, "level": 2})");
  task->time = 0;  // of unknown length, so no progress is shown
  Reply("s/task/update", "{}");
  EXPECT_EQ(At(2)->slTime->value(), 0);
  task->time = 100;
  Reply("s/task/update", "{}");
  Pass(50);
  EXPECT_NEAR(At(2)->slTime->value(), 0.5f, 0.02f);
  Pass(51);
  EXPECT_FALSE(At(2)->objState->active());
}

TEST_F(CityTest, ShowsSignsAboveBubbles) {
  Build(101, Code::farm, 1,
        R"({"state": 2, "harvested": 9000, "param": {"prod": 3600, "cap": 10000}})");
  Show();
  Task(Consts::TaskCode::build, Consts::TaskStatus::run, 100,
       R"({"position": 101, "buildingCode": 40100202, "level": 2})");
  Reply("s/task/update", "{}");
  Pass(1);
  ASSERT_TRUE(Bubble(101) && At(101)->objState->active());
  EXPECT_GE(At(101)->imgHarvestBg->node()->WorldRect().y, At(101)->objState->WorldRect().top());
}

TEST_F(CityTest, SendsQueriesInOrderDespiteAFailure) {
  Show();
  EXPECT_EQ(Requests(), " /kingdom/task/all");
  const char* chain[] = {"/kingdom/task/all", "/pkg/recommend", "/pkg/list", "/drago/lair/list"};
  for (int i = 0; i < 3; ++i) {
    Reply(chain[i], R"({"result": false, "noAnswer": true})");
    Reply(chain[i], R"({"result": true})");  // the reply to another screen's equal query
    EXPECT_EQ(Requests(), std::string(" ") + chain[i + 1]);
  }
}

// All barracks show the same trained troops.
TEST_F(CityTest, CollectsTroopsOnceFromAnyBarracks) {
  Build(103, Code::barrack, 2);
  Build(104, Code::barrack, 2);
  Show();
  Task(Consts::TaskCode::train, Consts::TaskStatus::complete, 0);
  Reply("s/task/new", "{}");
  Requests();
  Tap(At(103)->imgHarvestBg->node());
  EXPECT_EQ(Requests(), " /kingdom/task/claim");
  Pass(1);
  EXPECT_FALSE(Bubble(104));
  Reply("/kingdom/task/claim", R"({"result": false, "noAnswer": true})");
  EXPECT_TRUE(Bubble(103) && Bubble(104));
}

// --- the menu

// Training is shown at all barracks, and construction at the building.
TEST_F(CityTest, SpeedsUpTheTaskOfABuilding) {
  Build(103, Code::barrack, 2);
  Build(104, Code::barrack, 3, R"({"state": 2})");
  Task(Consts::TaskCode::train, Consts::TaskStatus::run, 100,
       R"({"troopCode": 50100101, "amount": 5})");
  Task(Consts::TaskCode::build, Consts::TaskStatus::run, 100000,
       R"({"position": 104, "buildingCode": 40100201, "level": 4})");
  auto* city = Show();
  for (auto [position, time, work] : {std::tuple(103, "00:01:41", Consts::TaskCode::train),
                                      std::tuple(104, "01d 03:46", Consts::TaskCode::build)}) {
    EXPECT_EQ(At(position)->txtTime->text(), time);
    Tap(At(position)->imgBuilding->node());
    Frames(20);
    Tap(city->menu->buttons[KingdomMenu::buttonNames.IndexOf("Boost")]);
    Frames(2);
    auto window = Core::ui()->Get<PopupBoost>();
    ASSERT_TRUE(window);
    EXPECT_EQ(window->mTaskData->code, work);
    window->Hide();
    Frames(40);
  }
}

TEST_F(CityTest, ShowsABuildingsMenu) {
  using Names = List<std::string>;
  auto menu = [&](int code, int state) {
    Buildings building;
    building.code = code;
    building.state = state;
    building.refs = 1;
    return KingdomMenu::MenusOf(building);
  };
  data->reviewType = 2;
  EXPECT_EQ(menu(Code::arcademy, 1), (Names{"Info", "Upgrade", "Research"}));
  EXPECT_EQ(menu(Code::arcademy, 2), (Names{"Info", "Boost"}));
  EXPECT_EQ(menu(Code::dragonest, 1), (Names{"Info", "Upgrade", "DragoNest"}));
  EXPECT_EQ(menu(Code::tradingpost, 2), (Names{"Info", "Boost", "Caravan", "VIPShop", "Shop"}));
  EXPECT_EQ(menu(Code::farm, 2), (Names{"Info", "Boost"})) << "it is being built";
  Task(Consts::TaskCode::train, Consts::TaskStatus::run, 9);
  Task(Consts::TaskCode::search, Consts::TaskStatus::run, 9);
  EXPECT_EQ(menu(Code::barrack, 2), (Names{"Info", "Boost", "Train"}));
  EXPECT_EQ(menu(Code::watchtower, 1), (Names{"Info", "Upgrade"}));
}

TEST_F(CityTest, OpensClosesAndMovesItsMenu) {
  Build(2, Code::storage, 2);
  Build(3, Code::watchtower, 1);
  auto* city = Show();
  Tap(At(2)->imgBuilding->node());
  ASSERT_TRUE(city->menu->node()->active());
  Frames(20);
  for (auto& button : city->menu->buttons) EXPECT_TRUE(button->Get<Image>()) << button->name;
  auto place = [&](const char* entry) {
    return city->menu->buttons[KingdomMenu::buttonNames.IndexOf(entry)]->position();
  };
  EXPECT_NEAR(place("Info").x, -88, 0.1f);  // counterclockwise from the lower left
  EXPECT_NEAR(place("Upgrade").y, -176, 0.1f);
  // the building has its highest level
  city->menu->Select(KingdomMenu::buttonNames.IndexOf("Upgrade"));
  EXPECT_FALSE(city->menu->node()->active());
  EXPECT_TRUE(FindAllActive<Popup>().empty());
  Tap(At(2)->imgBuilding->node());
  Tap(At(3)->imgBuilding->node());
  EXPECT_EQ(city->menu->mBuilding, At(3));
  Tap(At(3)->imgBuilding->node());
  EXPECT_TRUE(city->menu->node()->active()) << "a double tap opens it once";
  Pass(0);
  Tap(At(3)->imgBuilding->node());
  EXPECT_FALSE(city->menu->node()->active());
  Tap(At(2)->imgBuilding->node());
  auto window = Core::ui()->Popup<PopupMessage>();
  for (bool leavesMenu : {true, false}) {
    application::Back();
    Frames(1);
    EXPECT_FALSE(window);
    EXPECT_EQ(city->menu->node()->active(), leavesMenu);
  }
  city->menu->SetMenuScale(0.64f);
  EXPECT_FLOAT_EQ(city->menu->node()->scale().x, 1.25f);
  city->menu->SetMenuScale(1.2f);
  EXPECT_FLOAT_EQ(city->menu->node()->scale().x, 1.25f);
}

TEST_F(CityTest, TakesTapsOnTheMenusTexts) {
  Build(2, Code::storage, 1);
  auto* city = Show();
  Tap(At(2)->imgBuilding->node());
  Frames(20);
  auto& upgrade = city->menu->buttons[KingdomMenu::buttonNames.IndexOf("Upgrade")];
  Tap(upgrade->HereOrBelow<Text>()->node());
  EXPECT_EQ(FindAllActive<Popup>().Count(), 1);
}

TEST_F(CityTest, UpdatesAnOpenMenu) {
  Build(2, Code::storage, 2, R"({"state": 2})");
  auto* city = Show();
  Tap(At(2)->imgBuilding->node());
  Frames(2);
  EXPECT_EQ(city->menu->menus, (List<std::string>{"Info", "Boost"}));
  Build(2, Code::storage, 3);
  EventManager::TriggerEvent("s/building/update", "/building/update");
  EXPECT_EQ(city->menu->menus, (List<std::string>{"Info", "Upgrade"}));
  EXPECT_EQ(city->menu->txtLevel->text(), "Lv.3");
}

TEST_F(CityTest, KeepsItsMenuClearOfTheMainScreen) {
  Build(10, Code::dragonest, 1, R"({"state": 2})");
  auto* city = Show();
  Task(Consts::TaskCode::build, Consts::TaskStatus::run, 100,
       R"({"position": 10, "buildingCode": 40100110, "level": 2})");
  Reply("s/task/update", "{}");
  Reply("/event/list", R"({"result": true, "events": [
      {"mastCode": 602, "endDate": "2026-03-11T12:00:05Z"},
      {"mastCode": 605, "endDate": "2026-03-11T12:00:05Z"},
      {"mastCode": 607, "endDate": "2026-03-12T12:00:00Z"}]})");
  Frames(3);
  Tap(At(10)->imgBuilding->node());
  Frames(30);
  Picture("menu_beside");
  Rect name = city->menu->goName->WorldRect();
  EXPECT_GE(name.y, At(10)->objState->WorldRect().top()) << "the task's time can be read";
  Rect event = Core::ui()->Get<PanelRight>()->btnKingEvent->WorldRect();
  EXPECT_LT(name.right(), event.x);
}

TEST_F(CityTest, KeepsItsMenuBelowAnAlarm) {
  Build(2, Code::storage, 1);
  auto* city = Show();
  const Ptr<Node> alarm = Find<PanelAlarm>()->btnWarning;
  alarm->SetActive(true);
  const Vec2 way = alarm->WorldRect().center() - At(2)->imgBuilding->node()->WorldRect().center();
  city->SetPos(city->node()->position().xy() + way, true);
  city->ShowMenu(At(2));
  Frames(30);
  EXPECT_LT(city->menu->goName->WorldRect().top(), alarm->WorldRect().y);
}

// --- the camera

TEST_F(CityTest, ZoomsAroundTheFingersWithinItsPicture) {
  auto* city = Show();
  Vec2 fingers{200, 100}, place = city->node()->position().xy();
  city->SetZoom(fingers, 1, 1.25f, false);
  EXPECT_NEAR(city->node()->position().x, (place.x - 200) * 1.25f + 200, 0.01f);
  city->SetZoom(fingers, 1.25f, 0.62f, true);  // 3072 x 0.62 < 1920, so it is refused, not clamped
  EXPECT_FLOAT_EQ(city->zoomScale, 1.25f);
  city->SetPos({9999, -9999}, true);
  EXPECT_FLOAT_EQ(city->node()->position().x, 1536 * 1.25f - 960);
  EXPECT_FLOAT_EQ(city->node()->position().y, 540 - 1536 * 1.25f);
}

// Fewer frames while nobody touches the screen, and all of them during a drag.
TEST_F(CityTest, DrawsFewerFramesBetweenTouches) {
  Show();
  Frames(60);
  EXPECT_EQ(pace::MaxFramesPerSecond(), pace::kCalm);
  pointer::QueuePress(0, {1000, 700});
  Frames(1);
  EXPECT_EQ(pace::MaxFramesPerSecond(), pace::kSmooth);
  pointer::QueueRelease(0, {1000, 700});
  Frames(60);
  EXPECT_EQ(pace::MaxFramesPerSecond(), pace::kCalm);
  Core::ui()->Popup<PopupMessage>()->Alert("", "hello");
  Frames(60);
  EXPECT_EQ(pace::MaxFramesPerSecond(), pace::kSmooth) << "a list may be dragged there";
}

TEST_F(CityTest, IgnoresDragsBelowAWindow) {
  Build(2, Code::storage, 3);
  Build(4, Code::treasurehouse, 3);  // with a full chest
  data->kingdom->freeChest = Read<FreeChestData>(Json::Parse(R"({"gold": {}})"));
  data->kingdom->level = 9;  // some areas are still locked
  auto* city = Show();
  Pass(0);
  ASSERT_TRUE(Bubble(4));
  Vec2 from{1000, 700};
  auto drag = [&](Vec2 way, bool two) {
    pointer::QueuePress(0, from, two);
    Frames(1);
    for (int i = 1; i <= 10; ++i) {
      pointer::QueueMove(0, from + way * (float(i) / 10));
      Frames(1);
    }
    pointer::QueueRelease(0, from + way);
    Frames(35);  // the view stops sliding
  };
  for (Node* start :
       {At(2)->imgBuilding->node(), At(4)->imgHarvestBg->node(), city->btnLocks[1].get()}) {
    from = Screen::ToPixels(start->WorldRect().center());
    drag({40, 30}, false);
    EXPECT_FALSE(city->menu->node()->active()) << "a drag is no tap";
    EXPECT_TRUE(FindAllActive<Popup>().empty() && FindAllActive<PopupToast>().empty());
  }
  from = {1000, 700};
  city->SetPos({}, true);
  drag({-200, 100}, false);
  Vec2 place = city->node()->position().xy();
  EXPECT_LT(place.x, -190);
  EXPECT_GT(place.y, 95);
  drag({150, 0}, true);
  EXPECT_GT(city->zoomScale, 1.1f);
  float zoom = city->zoomScale;
  place = city->node()->position().xy();
  Core::ui()->Popup<PopupMessage>()->Alert("", "hello");
  Frames(30);
  drag({300, 100}, false);
  drag({-150, 0}, true);
  EXPECT_EQ(city->node()->position().xy(), place);
  EXPECT_EQ(city->zoomScale, zoom);
}

TEST_F(CityTest, MovesTheCameraToABuildingAndBack) {
  Build(2, Code::storage, 5);
  auto* city = Show();
  city->SetPos({100, 50}, true);
  Vec2 before = city->node()->position().xy(), storage = At(2)->node()->position().xy();
  city->Focus(2);
  Pass(0);
  EXPECT_NEAR(city->node()->position().x, -660 - storage.x * 1.4f, 0.1f);
  EXPECT_FLOAT_EQ(city->zoomScale, 1);
  city->OnFront();  // the building's window closed without restoring the camera
  Frames(4);        // the next window opens while the camera still moves
  city->Focus(2);
  Pass(0);
  city->Unfocus(false);
  Pass(0);
  EXPECT_NEAR(city->node()->position().x, before.x, 0.1f);
  EXPECT_NEAR(city->node()->position().y, before.y, 0.1f);
  city->Focus(2);
  Pass(0);
  city->Unfocus(true);  // the next building stays in its place on the screen
  EXPECT_NEAR(city->node()->position().x + storage.x, -660, 0.1f);
  EXPECT_FLOAT_EQ(city->node()->scale().x, 1);
}

TEST_F(CityTest, ReactsToTapsWhileAWindowCloses) {
  Build(2, Code::storage, 5);
  Build(9, Code::tradingpost, 5);
  auto* city = Show();
  const Vec2 low{0, -200};  // where the menu needs the city to move
  city->SetPos(low, true);
  city->ShowMenu(At(9));
  Frames(30);
  const float place = city->menu->goName->WorldRect().y;
  for (int frames : {1, 10}) {  // while the window closes, and while the camera returns
    city->CloseMenu();
    city->SetPos(low, true);
    CityWindow::Open("PopupBuildingInfo", 2);
    Pass(0);
    FindAllActive<Popup>()[0]->Close();
    Frames(frames);
    city->ShowMenu(At(9));
    Frames(30);
    EXPECT_FLOAT_EQ(city->node()->scale().x, city->zoomScale);
    EXPECT_NEAR(city->menu->goName->WorldRect().y, place, 0.1f);
  }
}

TEST_F(CityTest, KeepsTheCameraAtTheNextWindow) {
  Build(2, Code::storage, 5);
  Build(9, Code::tradingpost, 5);
  auto* city = Show();
  auto main = [] { return ostravel::Find<UIKingdom>()->page->node()->GetOrAdd<Group>()->alpha(); };
  const Vec2 before = city->node()->position().xy();
  Vec2 place;
  for (bool hasty : {false, true}) {
    if (hasty) {
      CityWindow::Open("PopupBuildingInfo", 2);
      Frames(40);
      FindAllActive<Popup>()[0]->Close();
      Frames(1);
      city->ShowMenu(At(9));
    }
    CityWindow::Open("PopupBuildingInfo", 9);
    Frames(40);
    ASSERT_EQ(FindAllActive<Popup>().Count(), 1);
    if (!hasty) place = city->node()->position().xy();
    EXPECT_EQ(city->node()->position().xy(), place);
    EXPECT_EQ(main(), 0);
    FindAllActive<Popup>()[0]->Close();
    Frames(40);
    EXPECT_NEAR((city->node()->position().xy() - before).Length(), 0, 300) << "its menu's place";
    EXPECT_EQ(main(), 1);
  }
}

TEST_F(CityTest, RefetchesABuildingFinishedWhileDisconnected) {
  Build(2, Code::storage, 3, R"({"state": 2})");
  Show();
  Requests();
  const char* work = R"({"result": true, "kingdomTasks": [{"code": 1, "param": {"position": 2}}]})";
  Reply("/kingdom/task/all", work);
  EXPECT_EQ(Requests(), " /pkg/recommend");
  for (const char* news : {"/kingdom/task/all", "/kingdom/task/cancel"}) {
    data->authToken = news;  // replies to an earlier session are ignored
    Reply(news, R"({"result": true})");
    EXPECT_EQ(Requests(), " /kingdom/enter") << news;
  }
}

// The system takes a touch away, as during a phone call.
TEST_F(CityTest, ReactsToTapsAfterACancelledTouch) {
  Build(1, Code::castle, 5);
  auto* city = Show();
  pointer::QueuePress(0, {900, 500});
  Frames(2);
  pointer::QueueMove(0, {900, 400});
  Frames(2);
  pointer::QueueCancel();
  Frames(30);
  Tap(At(1)->imgBuilding->node());
  EXPECT_TRUE(city->menu->node()->active());
}

TEST_F(CityTest, UnlocksAreasWithTheCastlesLevel) {
  Build(1, Code::castle, 9);
  data->kingdom->level = 9;
  auto* city = Show();
  auto open = [&](int position) { return At(position)->node()->active(); };
  EXPECT_TRUE(open(108) && !open(111) && !open(114));
  EXPECT_FALSE(city->objLocks[0]->active());
  EXPECT_TRUE(city->objLocks[1]->active());
  Picture("locked");
  data->kingdom->level = 10;
  Reply("s/building/update", "{}");
  EXPECT_TRUE(open(111) && !open(114));
  auto inView = [&] { return At(111)->node()->WorldPosition().Length() < 500; };
  EXPECT_FALSE(inView());
  city->ShowMenu(At(1));
  Frames(200);
  EXPECT_FALSE(inView()) << "he is busy elsewhere";
  city->CloseMenu();
  Frames(60);
  EXPECT_TRUE(inView());
}

TEST_F(CityTest, StaysWithinItsEdgesWhileShowingANewArea) {
  Build(1, Code::castle, 9);
  data->kingdom->level = 9;
  auto* city = Show();
  city->SetZoom({}, 1, city->ZOOM_MAX, true);
  const Vec2 before = city->node()->position().xy();
  data->kingdom->level = 10;
  Reply("s/building/update", "{}");
  for (int i = 0; i < 200 && city->node()->position().xy() == before; i++) Frames(1);
  pointer::ScrollOrZoom({900, 500}, -9);
  Frames(60);
  ASSERT_LT(city->zoomScale, 1);
  const Vec2 place = city->node()->position().xy();
  Vec2 within = place;
  city->Correction(within);
  EXPECT_EQ(place, within);
}

// --- tutorial

TEST_F(CityTest, SimulatesTheServerInALesson) {
  data->kingdom->tutorials = {"first"};
  Ptr<Node> overlay = Node::Create("lessons");
  auto app = Node::Create("UIApp")->Add<UIApp>();
  app->tutorial = overlay;
  overlay->Add<TutorialTask>();
  overlay->Add<TutorialResearch>();
  overlay->Add<TutorialBuild>();
  data->kingdom->resources = {500, 0, 0, 0};
  Build(5, Code::arcademy, 1);
  Frames(1);
  overlay->SetActive(true);
  Show();
  overlay->Get<TutorialBuild>()->RunProcess(103, Code::barrack);
  EXPECT_EQ(data->kingdom->resources[0], 400);
  EXPECT_TRUE(At(103)->objState->active());
  overlay->Get<TutorialResearch>()->RunProcess(30102001);
  Frames(310, 0.1);
  EXPECT_EQ(data->GetBuildingInfo(103)->level, 1);
  ASSERT_TRUE(Bubble(5));
  Requests();
  Tap(At(5)->imgHarvestBg->node());
  EXPECT_EQ(Requests(), "");
  EXPECT_EQ(overlay->Get<TutorialResearch>()->LevelOf(30102001), 1);
  EXPECT_FALSE(Bubble(5));
}

TEST_F(CityTest, ShowsTheFireOfTheWall) {
  BuildAll();
  Show();
  auto fire = FindAllActive<PanelFire>().Get(0);
  ASSERT_TRUE(fire);
  EXPECT_FALSE(fire->fireAni[0]->node()->active());
  data->wall = Read<WallData>(Json::Parse(R"({"fireType": 2})"));
  Reply("s/wall/update", "{}");
  EXPECT_TRUE(fire->fireAni[0]->node()->active());
  Picture("fire");
  Reply("/kingdom/wall/info", R"({"result": true, "wall": {"fireType": 0}})");
  EXPECT_FALSE(fire->fireAni[0]->node()->active());
}

TEST_F(CityTest, ReactsToTapsAfterAnInterruptedDrag) {
  Build(8, Code::wall, 1);
  Show();
  pointer::QueuePress(0, {900, 300});
  Frames(1);
  pointer::QueueMove(0, {960, 300});
  Frames(2);
  EXPECT_TRUE(Core::input()->moving);
  Core::input()->blocked = true;
  Frames(1);
  pointer::QueueRelease(0, {960, 300});
  Frames(1);
  Core::input()->blocked = false;
  Tap(At(8)->imgBuilding->node());
  EXPECT_TRUE(KingdomControl::instance->menu->node()->active());
}

TEST_F(CityTest, ReactsToTapsWhileZooming) {
  Build(8, Code::wall, 1);
  Show();
  pointer::ScrollOrZoom(Screen::ToPixels({0, 0}), 4);
  Frames(4);
  ASSERT_TRUE(Core::input()->IsDraggingOrZooming());
  Tap(At(8)->imgBuilding->node());
  EXPECT_TRUE(KingdomControl::instance->menu->node()->active());
}

// The lesson blocks dragging and zooming, but not its own taps.
TEST_F(CityTest, OpensABuildingAfterAnInterruptedPinch) {
  Build(8, Code::wall, 1);
  Show();
  for (int finger : {0, 1}) pointer::QueuePress(finger, {900 + 200.f * float(finger), 300});
  Frames(2);
  EXPECT_TRUE(Core::input()->zooming);
  Core::input()->blocked = true;
  for (int finger : {0, 1}) pointer::QueueRelease(finger, {900 + 200.f * float(finger), 300});
  Frames(2);
  Node* wall = FindNode("Canvas/Kingdom/panelBuilding/objBuilding_8");
  ASSERT_TRUE(wall);
  wall->Get<objBuilding>()->OnClickBuilding();
  EXPECT_TRUE(KingdomControl::instance->menu->node()->active());
  Core::input()->blocked = false;
}

}  // namespace
}  // namespace ostravel

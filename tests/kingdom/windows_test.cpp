// The windows of the city's buildings without a server: what they compute, and how they react to
// pushes.
#include <ctime>

#include "cards/node_item.h"
#include "cards/node_resource_use.h"
#include "harness/basic.h"
#include "kingdom/building_info.h"
#include "kingdom/grown_city.h"
#include "kingdom/hospital.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/needs.h"
#include "kingdom/popup_boost.h"
#include "kingdom/popup_building.h"
#include "kingdom/popup_kingdom_status.h"
#include "kingdom/popup_resource.h"
#include "kingdom/popup_train_troops.h"
#include "kingdom/popup_wall.h"
#include "kingdom/shortfalls.h"
#include "kingdom/troops.h"
#include "net/handlers.h"
#include "profile/node_ability.h"
#include "shop/popup_inventory.h"
#include "shop/popup_need_items.h"
#include "state/city_codes.h"
#include "ui/flying.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"
#include "ui/tabs.h"

namespace ostravel {
namespace {

using Code = Consts::BuildingCode;

constexpr int kFoodPack = 10101013, kHourglass = 10103005;
constexpr const char* kGoods = R"({
  "troop": [
    {"code": 50100101, "type": 1, "time": 3, "need_code_1": 10100001, "need_value_1": 33,
     "need_code_2": 10104137, "need_value_2": 2},
    {"code": 50100102, "type": 1, "time": 9, "need_code_1": 10100001, "need_value_1": 50,
     "promote_time": 5, "promote_code_1": 10100001, "promote_value_1": 10},
    {"code": 50100105, "type": 1}, {"code": 50100106, "type": 1}, {"code": 50100107, "type": 1},
    {"code": 50100203, "type": 2}],
  "item": [
    {"code": 10101013, "category": 1, "ability_1": 44, "ability_value_1": 1000, "shop": 1},
    {"code": 10104002, "ability_1": 101, "ability_value_1": 20},
    {"code": 10101016, "category": 1, "ability_1": 44, "ability_value_1": 10000},
    {"code": 10500001, "grade": 2, "item_type": 5}, {"code": 10600001, "grade": 2},
    {"code": 10700001, "item_type": 7}, {"code": 10104026, "category": 4, "grade": 3},
    {"code": 10103005, "category": 3, "ability_1": 49, "ability_value_1": 3600, "cost": 40}],
  "building": [
    {"code": 40100102, "level": 1}, {"code": 40100102, "level": 2, "time": 60},
    {"code": 40100101, "level": 1},
    {"code": 40100101, "level": 2, "building_1": 40100201, "building_level_1": 5},
    {"code": 40100201, "level": 1}, {"code": 40100106, "level": 1}, {"code": 40100108, "level": 1},
    {"code": 40100202, "level": 1, "ability_1": 2, "ability_type_1": 1, "ability_value_1": 1000,
     "power": 20, "time": 60},
    {"code": 40100202, "level": 2, "ability_1": 2, "ability_type_1": 1, "ability_value_1": 2000,
     "power": 60}],
  "upgrade": [{"grade": 2, "level_1": 10, "level_2": 20}],
  "ability": [
    {"ability": 1},
    {"ability": 2, "group": 2, "sub": 1, "order": 1, "sub_name": "Production"},
    {"ability": 36, "group": 2, "sub": 2, "order": 1, "sub_name": "Development"},
    {"ability": 65, "group": 1, "sub": 1, "order": 1, "sub_name": "troops"}]})";

std::string WithoutMarks(std::string text) {
  for (size_t from; (from = text.find('<')) != std::string::npos;)
    text.erase(from, text.find('>', from) + 1 - from);
  return text;
}

constexpr const char* kLearned =
    "[[82, 1, 1000], [84, 2, -0.1], [83, 2, 0.25], [70, 3, 1], [79, 3, 1],"
    " [216, 3, 1], [219, 3, 1]]";

struct WindowsTest : testing::Test, AtHome, GrownCity {
  WindowsTest() {
    ReadInto(kGoods, ClassOf<Table>(), Table::instance.get());
    Table::Init(Table::instance);
    Show();
  }
  template <class T>
  Ptr<T> Open(const char* name, int position) {
    CityWindow::Open(name, position);
    Frames(30);
    return Core::ui()->Get<T>();
  }
  template <class T>
  bool IsOpen() {
    Frames(30);
    return bool(Core::ui()->Get<T>());
  }
  Ptr<PopupTrainTroops> Barracks(int troop) {
    Build(103, Code::barrack, 1);
    Boost(kLearned);
    data->popupInitParam = troop;
    return Open<PopupTrainTroops>("PopupTrainTroops", 103);
  }
  void Boost(const char* total) {
    data->kingdom->boost->total = ReadList<List<float>>(Json::Parse(total));
  }
  void Own(int code, int amount) {
    auto item = Make<ItemData>();
    item->code = code;
    item->amount = amount;
    data->items = {item};
  }
  Time Ago(int64_t seconds) const { return {data->GetServerTime().ms - seconds * 1000}; }
  std::string InSeconds(int64_t seconds) const {
    const time_t at = Ago(-seconds).ms / 1000;
    char text[32];
    std::strftime(text, sizeof text, "\"%Y-%m-%dT%H:%M:%SZ\"", std::gmtime(&at));
    return text;
  }
};

// --- barracks

constexpr const char* kAtHome = R"({"result": true, "troops": {
    "total": [{"code": 50100101, "amount": 300}, {"code": 50100105, "amount": 50}],
    "kingdom": [{"code": 50100101, "amount": 200}, {"code": 50100105, "amount": 50}],
    "info": {"maxTroops": 360, "numTroops": 350}}})";

TEST_F(WindowsTest, DismissOnlyExistingTroops) {
  auto window = Core::ui()->Popup<PopupDismissTroops>();
  window->SetInfo(Make<TroopsData>(50100101, 900));
  Frames(2);
  window->inputField->OnChange("500");
  Reply("/kingdom/profile/troops", kAtHome);
  EXPECT_EQ(window->mTroopValue, 200);
  EXPECT_EQ(window->nodeTroop->txtValue->text(), "200");
}

TEST_F(WindowsTest, ComputeThePriceOfTroops) {
  auto window = Barracks(50100101);
  const struct {
    const char* typed;
    int amount, food, coins, seconds;
  } cases[] = {{"7", 7, 208, 14, 17},  // 207.9 food in 16.8 seconds
               {"1,000", 1000, 29700, 2000, 2400},
               {"5000", 1000, 29700, 2000, 2400},
               {"-3", 0, 0, 0, 0},
               {"a few", 0, 0, 0, 0}};
  for (auto& [typed, amount, food, coins, seconds] : cases) {
    window->inputField->OnChange(typed);
    const Needs& needs = *window->mData->needs;
    EXPECT_EQ(window->mTroopValue, amount) << typed;
    EXPECT_EQ(needs.items[0]->amount, food) << typed;
    EXPECT_EQ(needs.items[1]->amount, coins) << typed;
    EXPECT_EQ(needs.time, seconds) << typed;
  }
  for (const auto& button : {window->btnPlus, window->btnPlus, window->btnPlus, window->btnMinus})
    Tap(button);
  EXPECT_EQ(window->mTroopValue, 100) << "a twentieth each time";
}

TEST_F(WindowsTest, LimitTraining) {
  auto window = Barracks(50100101);
  Reply("/kingdom/profile/troops", R"({"result": true, "troops": {
      "total": [], "kingdom": [], "info": {"maxTroops": 900, "numTroops": 750}}})");
  window->inputField->OnChange("700");
  EXPECT_EQ(window->mTroopValue, 150);
  Requests();
  Reply("s/boost/update", "{}");
  EXPECT_EQ(Requests(), " /kingdom/profile/troops") << "the castle may have grown";
}

TEST_F(WindowsTest, CountTroopsBeforeTheReply) {
  Build(103, Code::barrack, 1);
  data->kingdom->troops = {Make<TroopsData>(50100101, 300)};
  auto window = Open<PopupTrainTroops>("PopupTrainTroops", 103);
  EXPECT_EQ(window->btnTroops[0]->txtValue->text(), "300");
}

TEST_F(WindowsTest, ConfirmTrainingForManyCrystals) {
  Own(10104137, 5000);
  auto window = Barracks(50100101);
  window->inputField->OnChange("7");
  window->mData->instantCrystal = 2000;
  Tap(window->btnInstantTrain);
  EXPECT_TRUE(IsOpen<PopupMessage>());
}

TEST_F(WindowsTest, PromoteTheShownTroops) {
  auto window = Barracks(50100105);
  Reply("/kingdom/profile/troops", kAtHome);
  Tap(window->btnPromote);
  EXPECT_EQ(window->mTroopValue, 50);
  Tap(window->btnSwap);
  Reply("s/troop/update", "{}");
  Reply("/kingdom/profile/troops", kAtHome);
  EXPECT_EQ(window->PromotionTarget(), 50100107) << "also when others have just come home";
  Tap(window->btnTroops[0]->node());
  EXPECT_EQ(window->PromotionTarget(), 50100102);
  EXPECT_EQ(window->mTroopValue, 200) << "only who is at home";
  EXPECT_EQ(window->mData->needs->items[0]->amount, 1800) << "nine tenths of 10 for each";
  EXPECT_EQ(window->mData->needs->time, 800);
  Tap(window->btnTroops[6]->node());  // the highest tier can't be promoted, so training is shown
  EXPECT_FALSE(window->promoteMode);
  EXPECT_EQ(window->txtTroopName->text(), Common::GetI2Text("troop_50100107"));
}

TEST_F(WindowsTest, PromoteReturnedTroops) {
  auto window = Barracks(50100101);
  Reply("/kingdom/profile/troops", R"({"result": true, "troops": {
      "total": [{"code": 50100101, "amount": 300}], "kingdom": []}})");
  Tap(window->btnPromote);
  EXPECT_EQ(window->mTroopValue, 0);
  Requests();
  Reply("s/task/update", R"({"code": 5})");  // a march has returned
  EXPECT_EQ(Requests(), " /kingdom/profile/troops");
  Reply("/kingdom/profile/troops", kAtHome);
  EXPECT_EQ(window->mTroopValue, 200);
}

TEST_F(WindowsTest, ShowTheTroopsOfAQuest) {
  Build(103, Code::barrack, 1);
  data->popupInitParam = 50100203;
  auto window = Open<PopupTrainTroops>("PopupTrainTroops", 103);
  EXPECT_EQ(window->mPopupBase->GetSelectTabIdx(), 1);
  EXPECT_EQ(window->GetTroopCode(), 50100203);
}

TEST_F(WindowsTest, ChooseHowManyTroopsReturn) {
  auto window = Core::ui()->Popup<PopupDismissTroops>();
  window->SetInfo(Make<TroopsData>(50100101, 700));
  Frames(30);
  for (const auto& button : {window->btnPlus, window->btnPlus, window->btnPlus, window->btnMinus})
    Tap(button);
  EXPECT_EQ(UI::GetText(window->inputField), "70");
  const struct {
    const char *typed, *asks;
    int sent;
  } cases[] = {{"1000", "Send 700 troops home for good?", 700},
               {"100", "Send 100 troops home for good?", 100},
               {"1", "Send 1 troop home for good?", 1},
               {"-5", "Please choose troops first.", 0}};
  for (auto& c : cases) {
    harness::Type(*window->inputField, c.typed);
    Tap(window->btnDismiss);
    Frames(30);
    auto question = Core::ui()->Get<PopupMessage>();
    EXPECT_EQ(question->txtContent->text(), c.asks);
    Told();
    Tap(question->btnYes);
    Frames(1);
    EXPECT_EQ(Json::Parse(Told())["amount"].Int(), c.sent) << c.typed;
    Reply("/kingdom/profile/troops/dismiss", R"({"result": false})");
    Frames(30);
  }
}

// --- the wall

TEST_F(WindowsTest, ShowABurningWall) {
  Build(8, Code::wall, 1);
  Boost("[[27, 1, 0.1], [28, 1, 0.2]]");
  auto window = Open<PopupWall>("PopupWall", 8);
  Reply("/kingdom/wall/info", R"({"result": false})");  // also unblocks the window
  const struct {
    int type, burns, checked, durability;
    const char* shown;
    bool burning;
  } cases[] = {{3, 1799, 100, 500, "400", true}, {3, 1800, 100, 500, "500", false},
               {2, 1199, 100, 500, "400", true}, {2, 1200, 100, 500, "500", false},
               {3, 60, 150, 100, "0", true},     {1, 60, 100, 500, "500", false}};
  for (auto& [type, burns, checked, durability, shown, burning] : cases) {
    auto wall = data->wall = Make<WallData>();
    wall->fireType = type;
    wall->durability = durability;
    wall->maxDurability = 1000;
    wall->lastFireDate = Ago(burns);
    wall->lastCheckDate = Ago(checked);
    wall->lastRepairDate = Ago(600);
    Reply("s/wall/update", "{}");
    Frames(8, 0.05);
    EXPECT_NE(window->txtDurability->text().find(std::string(">") + shown + "<"), std::string::npos)
        << window->txtDurability->text();
    EXPECT_EQ(window->btnInstantBuild->active(), burning) << type << " for " << burns;
  }
  EXPECT_EQ(window->txtRepairTime->text(), "00:20:00");
  Requests();
  Tap(window->btnRepair);
  EXPECT_EQ(Requests(), "") << "the masons rest";
  Pass(1200);
  Tap(window->btnRepair);
  EXPECT_EQ(Requests(), " /kingdom/wall/repair");
}

// --- the hospital

TEST_F(WindowsTest, ShowWhenAllAreHealed) {
  auto hospital = Build(6, Code::hospital, 1);
  auto window = Open<PopupHospital>("PopupHospital", 6);
  const Time start = hospital->lastHarvested;
  const std::string wounded = R"({"result": true, "wounded": [
      [{"code": 50100101, "amount": 10, "time": 60}], [{"code": 50100101, "amount": 5, "time": 30}]])";
  for (int again = 0; again < 2; ++again) {
    Reply("/kingdom/hospital/wounded", wounded + "}");
    EXPECT_EQ(window->endedTime - start, 90);
    EXPECT_NE(Find<PanelRecovery>()->txtCapacity->text().find(">15<"), std::string::npos);
  }
  // The reply to a speed-up comes before the hospital's push.
  Reply("/kingdom/heal/speedup", wounded + ", \"healStartTime\": " + InSeconds(-40) + "}");
  EXPECT_EQ(window->endedTime - data->GetServerTime(), 50);
  Reply("/kingdom/heal/instant", R"({"result": true, "wounded": []})");
  EXPECT_FALSE(window->btnInstantHealing->active());
}

// After a lost reply, the remaining time is still shown.
TEST_F(WindowsTest, KeepTheHealingTimeAfterALostReply) {
  Build(6, Code::hospital, 1);
  const std::string wounded =
      R"({"result": true, "wounded": [[{"code": 50100101, "amount": 10, "time": 60}]]})";
  auto window = Core::ui()->Popup<PopupBoost>();
  window->SetHospitalInfo(Read<HealSpeedUpData>(Json::Parse(wounded))->wounded,
                          data->GetServerTime());
  Frames(2);
  window->Use(kHourglass, 1, false);
  Reply("/kingdom/heal/speedup", R"({"result": false, "noAnswer": true})");
  Reply("/kingdom/enter", "{}");
  Reply("/kingdom/hospital/wounded", wounded);
  Pass(30);
  EXPECT_TRUE(IsOpen<PopupBoost>());
}

// A bonus that starts or ends changes the healing time.
TEST_F(WindowsTest, UpdateTheHealingTime) {
  Build(6, Code::hospital, 1);
  auto wounded = [](int seconds) {
    return R"({"result": true, "wounded": [[{"code": 50100101, "amount": 10, "time": )" +
           std::to_string(seconds) + "}]]}";
  };
  auto hospital = Open<PopupHospital>("PopupHospital", 6);
  Reply("/kingdom/hospital/wounded", wounded(600));
  Tap(hospital->btnSpeedup);
  auto hurry = Core::ui()->Get<PopupBoost>();
  ASSERT_TRUE(hurry);
  Frames(2);
  Requests();
  Reply("s/boost/update", "[]");
  EXPECT_NE(Requests().find("/kingdom/hospital/wounded"), std::string::npos);
  Reply("/kingdom/hospital/wounded", wounded(1200));
  const Time start = Healing::HealStart();
  EXPECT_EQ(hurry->mTaskData->expectedEnded - start, 1200);
  EXPECT_EQ(hospital->endedTime - start, 1200);
}

// Each batch has a row, also if it was healed since the last push. New wounded are refetched.
TEST_F(WindowsTest, ShowAllWounded) {
  Build(6, Code::hospital, 1,
        R"({"param": {"wounded": [[{"code": 50100101, "amount": 12}]], "cured": []}})");
  auto window = Open<PopupHospital>("PopupHospital", 6);
  Reply("/kingdom/hospital/wounded", R"({"result": true, "wounded": []})");
  auto row = [&] { return Find<PanelRecovery>()->lstView->Get<NodeHospital>(0); };
  ASSERT_TRUE(row());
  EXPECT_EQ(row()->txtDesc->text(), "12 troops are well again");
  Requests();
  Reply("s/building/update", "{}");
  EXPECT_EQ(Requests().find("wounded"), std::string::npos);
  Build(6, Code::hospital, 1,
        R"({"param": {"wounded": [[{"code": 50100101, "amount": 22}]],
                      "cured": [[{"code": 50100101, "amount": 12}]]}})");
  Reply("s/building/update", "{}");
  EXPECT_NE(Requests().find("wounded"), std::string::npos);
  const char* wounded =
      R"({"result": true, "wounded": [[{"code": 50100101, "amount": 22, "time": 60}]]})";
  Reply("/kingdom/hospital/wounded", wounded);
  Frames(10);
  EXPECT_TRUE(window->btnInstantHealing->active());
  Build(6, Code::hospital, 1, R"({"param": {"cured": [[], [], []]}})");
  Reply("s/building/update", "{}");
  Frames(10);
  EXPECT_FALSE(window->btnInstantHealing->active()) << "nobody knows yet what they cost";
  Reply("/kingdom/hospital/wounded", wounded);
  EXPECT_TRUE(window->btnInstantHealing->active());
}

TEST_F(WindowsTest, KeepTheSelectedWounded) {
  Build(6, Code::hospital, 1, R"({"param": {}})");
  Open<PopupHospital>("PopupHospital", 6);
  const std::string second = R"([{"code": 50100101, "amount": 5, "time": 60}]]})";
  Reply("/kingdom/hospital/wounded",
        R"({"result": true, "wounded": [[{"code": 50100101, "amount": 9, "time": 60}], )" + second);
  auto row = [&](int place) { return Find<PanelRecovery>()->lstView->Get<NodeHospital>(place); };
  Frames(15);
  Tap(row(1)->objUnfold);
  EXPECT_TRUE(row(1)->objPanelDetail->active());
  Reply("/kingdom/hospital/wounded", R"({"result": true, "wounded": [)" + second);
  EXPECT_TRUE(row(0)->objPanelDetail->active()) << "the others are well";
}

// Ready troops are collected at once, since the building's window would only show that they are
// ready.
TEST_F(WindowsTest, CollectReadyTroopsWithoutAWindow) {
  Build(103, Code::barrack, 1);
  Build(6, Code::hospital, 1,
        R"({"param": {"wounded": [], "cured": [[{"code": 50100101, "amount": 12}]]}})");
  auto batch = Make<TaskData>();
  batch->code = Consts::TaskCode::train;
  batch->status = Consts::TaskStatus::complete;
  data->TaskNew(batch);
  Reply("s/task/new", "{}");
  Frames(10);
  const struct {
    const char *window, *call;
    int position;
  } cases[] = {{"PopupHospital", "/kingdom/hospital/recover", 6},
               {"PopupTrainTroops", "/kingdom/task/claim", 103}};
  for (const auto& c : cases) {
    Requests();
    CityWindow::Open(c.window, c.position);
    Frames(30);
    EXPECT_NE(Requests().find(c.call), std::string::npos);
    Reply(c.call, R"({"result": false, "noAnswer": true})");
    Frames(30);
    EXPECT_EQ(Requests().find(c.call), std::string::npos) << "a lost answer is no reason to insist";
    Core::ui()->ClearPopups();
    Frames(2);
  }
}

// --- building

TEST_F(WindowsTest, CloseAtTheHighestLevel) {
  Build(2, Code::storage, 1);
  auto window = Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 2);
  EXPECT_EQ(window->txtAfterLv->text(), "Lv. 2");
  Build(2, Code::storage, 2);
  Reply("s/building/update", "{}");
  EXPECT_FALSE(IsOpen<PopupBuildingLevelUp>());
}

// The castle needs higher barracks, which can't be upgraded during training.
TEST_F(WindowsTest, ExplainWhatBlocksARequiredBuilding) {
  Build(1, Code::castle, 1);
  Build(103, Code::barrack, 1);
  auto recruits = Make<TaskData>();
  recruits->code = Consts::TaskCode::train;
  recruits->status = Consts::TaskStatus::run;
  recruits->expectedEnded = Ago(-900);
  data->kingdomTasks = {recruits};
  auto window = Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 1);
  Tap(window->mNeedBuilding->lstNeedBuildingParts[0]->node());
  EXPECT_EQ(FindAllActive<PopupError>().Count(), 1);
  EXPECT_FALSE(IsOpen<PopupBuildingLevelUp>());
  auto menu = KingdomControl::instance->menu;
  EXPECT_TRUE(menu->node()->active());
  EXPECT_EQ(menu->mBuilding, At(103));
}

// The castle can't be upgraded without barracks, and no plot is free.
TEST_F(WindowsTest, FindAPlotForARequiredBuilding) {
  Build(1, Code::castle, 1);
  data->kingdom->level = 1;
  for (int position = 101; position <= 107; position++) Build(position, Code::farm, 108 - position);
  auto window = Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 1);
  Tap(window->mNeedBuilding->lstNeedBuildingParts[0]->node());
  Pass(1);
  ASSERT_TRUE(IsOpen<PopupBuildingInfo>()) << "where a building can be torn down";
  EXPECT_EQ(Core::ui()->Get<PopupBuildingInfo>()->position, 107) << "the least of them";
}

TEST_F(WindowsTest, CompareALevelWithTheNext) {
  Build(101, Code::farm, 1);
  auto window = Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 101);
  List<std::string> lines;
  for (auto& row : window->mAbilityInfo->node()->AllHereOrBelow<NodeAbility>())
    lines.Add(row->txtNow->text() + " > " + row->txtValue->text());
  EXPECT_EQ(lines, (List<std::string>{"1,000 > 2,000", "20 > 60"}));
}

// A bonus ends while the window is open: finishing at once costs more, and fewer troops can be
// trained.
TEST_F(WindowsTest, UpdatePricesWhenABonusEnds) {
  Build(2, Code::storage, 1);
  Build(103, Code::barrack, 1);
  auto times = [&](const Ptr<Text>& time, const char* before, const char* after) {
    EXPECT_EQ(time->text(), before);
    Boost("[[82, 1, 10]]");
    Reply("s/boost/update", "{}");
    EXPECT_EQ(time->text(), after);
    Core::ui()->ClearPopups();
    Frames(2);
    Boost("[[36, 2, 1], [83, 2, 1], [82, 1, 20]]");
  };
  Boost("[[36, 2, 1], [83, 2, 1], [82, 1, 20]]");
  times(Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 2)->txtBuildTime, "00:00:30",
        "00:01:00");
  data->popupInitParam = int(Code::farm);
  times(Open<PopupGround>("PopupGround", 101)->txtBuildTime, "00:00:30", "00:01:00");
  data->popupInitParam = 50100101;
  times(Open<PopupTrainTroops>("PopupTrainTroops", 103)->txtTrainTime, "00:00:30", "00:00:30");
}

TEST_F(WindowsTest, ConfirmSpendingManyCrystals) {
  Build(2, Code::storage, 1);
  auto window = Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 2);
  for (int price : {2000, 1999}) {
    window->mData->instantCrystal = price;
    Requests();
    Tap(window->btnInstantBuild);
    EXPECT_EQ(Requests(), price < 2000 ? " /kingdom/building/upgrade" : "");
    EXPECT_EQ(IsOpen<PopupMessage>(), price == 2000);
    if (price == 2000) Core::ui()->Get<PopupMessage>()->Hide();
    Pass(0.4);  // a tap right after a window has closed is ignored
  }
}

TEST_F(WindowsTest, DemolishOnlyWhatIsAllowed) {
  Build(101, Code::farm, 1);
  Build(102, Code::barrack, 1);
  auto offered = [&](int position) {
    auto window = Open<PopupBuildingInfo>("PopupBuildingInfo", position);
    bool shown = window->buildingInfo->btnDemolish->active();
    window->Hide();
    Frames(2);
    return shown;
  };
  EXPECT_FALSE(offered(101));
  auto second = Build(103, Code::farm, 1);
  Build(104, Code::barrack, 1);
  EXPECT_TRUE(offered(101));
  EXPECT_TRUE(offered(102));
  second->state = 2;  // has a running task
  EXPECT_FALSE(offered(103));
  auto training = Make<TaskData>();
  training->code = Consts::TaskCode::train;
  data->TaskNew(training);
  EXPECT_FALSE(offered(102));
}

// Construction may end while a window of the building is open.
TEST_F(WindowsTest, UpdateWithTheirBuilding) {
  Build(102, Code::farm, 1);
  Build(101, Code::farm, 1, R"({"state": 2})");
  auto levels = Open<PopupBuildingInfo>("PopupBuildingInfo", 101);
  EXPECT_FALSE(levels->buildingInfo->btnDemolish->active());
  Build(101, Code::farm, 2);
  Reply("s/building/update", "{}");
  EXPECT_EQ(levels->buildingInfo->txtLv->text(), "Lv.2");
  EXPECT_TRUE(levels->buildingInfo->btnDemolish->active());
  EXPECT_TRUE(levels->lstItem->Get<NodeBuildingLevelInfo>(1)->buildingLevelInfo->current);
  levels->Hide();

  Build(8, Code::wall, 1);
  auto wall = Open<PopupWall>("PopupWall", 8);
  Reply("/kingdom/wall/info", R"({"result": true})");
  Build(8, Code::wall, 2);
  Reply("s/building/update", "{}");
  EXPECT_EQ(wall->buildingInfo->txtLv->text(), "Lv.2");
  Requests();
  Reply("s/boost/update", "{}");
  EXPECT_EQ(Requests(), " /kingdom/wall/info") << "it withstands more";
}

// --- speed-ups

TEST_F(WindowsTest, ConfirmWastingTime) {
  Build(2, Code::storage, 1);
  Own(kHourglass, 9);
  auto task = Make<TaskData>();
  task->_id = "t";
  task->code = Consts::TaskCode::build;
  task->status = Consts::TaskStatus::run;
  task->param = Json::Parse(R"({"position": 2, "buildingCode": 40100102, "level": 2})");
  const struct {
    int remaining, row, crystals;
    bool asks;
  } cases[] = {{10500, 0, 0, true},
               {10560, 0, 0, false},
               {60, 1, 1000, true},
               {60, 1, 0, false}};  // without enough crystals, that is shown first
  for (auto& [remaining, which, crystals, asks] : cases) {
    data->kingdom->crystal = crystals;
    task->time = remaining;
    task->expectedEnded.ms = data->GetServerTime().ms + (remaining - 1) * 1000;
    data->kingdomTasks = {task};
    auto window = Open<PopupBoost>("PopupBoost", 2);
    Reply("/item/list", R"({"result": true, "items": [{"code": 10103005, "amount": 9}]})");
    auto row = window->lstView->Get<NodeBoost>(which);
    if (which == 0) harness::Type(*row->ifMultiUse, "3");
    Frames(15);
    Requests();
    Tap(which == 0 ? row->objBtnUse : row->objBtnBuyUse);
    EXPECT_EQ(IsOpen<PopupMessage>(), asks);
    EXPECT_EQ(Requests(), asks ? "" : " /kingdom/task/speedup");
    data->kingdomTasks.clear();
    Reply("s/task/update", "{}");
    EXPECT_FALSE(IsOpen<PopupMessage>()) << "the task is done";
  }
}

TEST_F(WindowsTest, CloseTheCancelDialogOfAFinishedTask) {
  Build(103, Code::barrack, 1);
  auto training = Make<TaskData>();
  training->_id = "t";
  training->code = Consts::TaskCode::train;
  training->status = Consts::TaskStatus::run;
  training->expectedEnded = Ago(-900);
  data->kingdomTasks = {training};
  auto window = Open<PopupTrainTroops>("PopupTrainTroops", 103);
  Tap(window->btnCancelTraining);
  Frames(5);
  ASSERT_TRUE(IsOpen<PopupMessage>());
  data->kingdomTasks.clear();
  Reply("s/task/update", "{}");
  Frames(5);
  EXPECT_FALSE(IsOpen<PopupMessage>());
}

// A member's help redraws the rows while the player types. When an item is used up, the next one
// takes its place.
TEST_F(WindowsTest, KeepTheTypedAmountWithItsItem) {
  constexpr int kQuarter = 10103006;
  ReadInto(R"({"item": [
    {"code": 10103005, "category": 3, "ability_1": 49, "ability_value_1": 3600, "cost": 40},
    {"code": 10103006, "category": 3, "ability_1": 49, "ability_value_1": 900, "cost": 10}]})",
           ClassOf<Table>(), Table::instance.get());
  Table::Init(Table::instance);
  Build(2, Code::storage, 1);
  auto task = Make<TaskData>();
  task->_id = "t";
  task->code = Consts::TaskCode::build;
  task->status = Consts::TaskStatus::run;
  task->param = Json::Parse(R"({"position": 2, "buildingCode": 40100102, "level": 2})");
  task->time = 999999;
  task->expectedEnded.ms = data->GetServerTime().ms + 999999000;
  data->kingdomTasks = {task};
  auto window = Open<PopupBoost>("PopupBoost", 2);
  auto own = [&](const char* items) {
    Reply("/item/list", std::string(R"({"result": true, "items": )") + items + "}");
    Reply("s/task/update", "{}");
  };
  own(R"([{"code": 10103005, "amount": 60}, {"code": 10103006, "amount": 600}])");
  auto row = window->lstView->Get<NodeBoost>(1);
  ASSERT_EQ(row->mData->code, kQuarter);
  harness::Type(*row->ifMultiUse, "2");
  own(R"([{"code": 10103006, "amount": 600}])");
  EXPECT_EQ(window->lstView->items[0], row);
  row->ifMultiUse->Type("5");
  EXPECT_EQ(row->inputMultiUse, 25);
  Frames(40);  // players don't tap at once
  Requests();
  Tap(row->objBtnUse);
  EXPECT_EQ(Requests(), " /kingdom/task/speedup");
  own(R"([{"code": 10103005, "amount": 60}])");
  row = window->lstView->Get<NodeBoost>(0);
  EXPECT_EQ(row->mData->code, kHourglass);
  EXPECT_EQ(row->inputMultiUse, 1);
}

// The end of the task comes with the reply and with a push.
TEST_F(WindowsTest, AnnounceAFinishedTaskOnce) {
  auto task = [](int status) {
    return Read<TaskData>(
        Json::Parse(R"({"_id": "t", "code": 6, "status": )" + std::to_string(status) + "}"));
  };
  data->kingdomTasks = {task(Consts::TaskStatus::run)};
  for (int i = 0; i < 2; ++i) data->TaskUpdate(task(Consts::TaskStatus::complete));
  Frames(2);
  EXPECT_EQ(FindAllActive<PopupToast>().Count(), 1);
}

// When the windows close by themselves, the next tap must not start another upgrade.
TEST_F(WindowsTest, CloseTheUpgradeWindowToo) {
  Build(2, Code::storage, 1, R"({"state": 2})");
  data->kingdomTasks = {Read<TaskData>(Json::Parse(
      R"({"_id": "t", "code": 1, "status": 1, "time": 900, "expectedEnded": )" + InSeconds(900) +
      R"(, "param": {"position": 2, "buildingCode": 40100102, "level": 2}})"))};
  Tap(Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 2)->btnBoost);
  EXPECT_TRUE(IsOpen<PopupBoost>());
  EXPECT_FALSE(IsOpen<PopupBuildingLevelUp>());
}

// Construction at the barracks is another task, whose window stays open.
TEST_F(WindowsTest, CloseWhenTrainingEnds) {
  Build(103, Code::barrack, 1, R"({"state": 2})");
  auto task = [&](const char* id, int code, int status) {
    auto work = Read<TaskData>(Json::Parse(R"({"time": 900, "expectedEnded": )" + InSeconds(900) +
                                           R"(, "param": {"position": 103, "level": 2}})"));
    work->_id = id;
    work->code = code;
    work->status = status;
    return work;
  };
  data->kingdomTasks = {task("t1", Consts::TaskCode::build, Consts::TaskStatus::run),
                        task("t3", Consts::TaskCode::train, Consts::TaskStatus::run)};
  CityWindow::Open("PopupTrainTroops", 103);
  Frames(30);
  Tap(Core::ui()->Get<PopupTrainTroops>()->btnBoost);
  Frames(30);
  auto window = Core::ui()->Get<PopupBoost>();
  ASSERT_TRUE(window);
  EXPECT_EQ(window->mTaskData->_id, "t3");
  data->TaskUpdate(task("t3", Consts::TaskCode::train, Consts::TaskStatus::complete));
  Reply("s/task/update", "{}");
  EXPECT_FALSE(IsOpen<PopupBoost>());
}

TEST_F(WindowsTest, ShowTheSavedTime) {
  Build(2, Code::storage, 1);
  auto task = [&](int seconds) {
    return R"({"_id": "t", "code": 1, "status": 1, "time": 900, "expectedEnded": )" +
           InSeconds(seconds) +
           R"(, "param": {"position": 2, "buildingCode": 40100102, "level": 2}})";
  };
  data->kingdomTasks = {Read<TaskData>(Json::Parse(task(900)))};
  auto window = Open<PopupBoost>("PopupBoost", 2);
  auto hurry = [&](int seconds) {
    window->Use(10103001, 1, false);
    Reply("/kingdom/task/speedup", R"({"result": true, "task": )" + task(seconds) + "}");
  };
  hurry(841);
  EXPECT_TRUE(FindAllActive<FloatingText>().empty());
  hurry(781);
  EXPECT_FALSE(FindAllActive<FloatingText>().empty());
  // A reply without the task changes nothing.
  window->Use(10103001, 1, false);
  Reply("/kingdom/task/speedup", R"({"result": true})");
  Pass(782);  // the last second counts, too
  EXPECT_TRUE(IsOpen<PopupBoost>());
  Pass(1);
  EXPECT_FALSE(IsOpen<PopupBoost>());
}

// Time for troops that were healed meanwhile wasn't saved by the item.
TEST_F(WindowsTest, CountNoTimeOfHealedTroopsAsSaved) {
  Build(6, Code::hospital, 1);
  auto wounded = [](const char* first) {
    return std::string(R"({"result": true, "wounded": [)") + first +
           R"([{"code": 50100101, "amount": 10, "time": 600}]]})";
  };
  const std::string both = wounded(R"([{"code": 50100101, "amount": 30, "time": 1800}], )");
  auto window = Core::ui()->Popup<PopupBoost>();
  window->SetHospitalInfo(Read<HealSpeedUpData>(Json::Parse(both))->wounded, data->GetServerTime());
  Frames(2);
  window->Use(kHourglass, 1, false);
  Reply("/kingdom/heal/speedup", wounded(""));
  EXPECT_EQ(window->mTaskData->param["amount"].Int(), 10);
  EXPECT_TRUE(FindAllActive<FloatingText>().empty());
}

// --- missing resources

TEST_F(WindowsTest, MarkExactlyEnoughAsEnough) {
  Build(1, Code::castle, 1);
  for (int level : {4, 5}) {  // the castle needs barracks of level 5
    Build(100 + level, Code::barrack, level);
    auto window = Open<PopupBuildingLevelUp>("PopupBuildingLevelUp", 1);
    auto barracks = window->mNeedBuilding->lstNeedBuildingParts[0];
    EXPECT_EQ(barracks->objImgCheck->active(), level == 5);
    Core::ui()->ClearPopups();
    Frames(2);
  }
  Boost("[[82, 1, 1000]]");
  data->popupInitParam = 50100101;
  auto window = Open<PopupTrainTroops>("PopupTrainTroops", 104);
  for (int food : {230, 231}) {  // seven troops cost 231
    data->kingdom->resources = {food, 0, 0, 0};
    window->inputField->OnChange("7");
    auto row = window->mNeedResource->lstView->Get<NodeNeedResource>(0);
    EXPECT_EQ(row->objImgCheck->active(), food == 231);
  }
  data->kingdom->resources = {1010, 0, 0, 0};
  window->inputField->OnChange("31");
  auto row = window->mNeedResource->lstView->Get<NodeNeedResource>(0);
  EXPECT_EQ(WithoutMarks(row->txtValue->text()), "1,010 / 1,023") << "not 1.0k / 1.0k";
}

TEST_F(WindowsTest, OfferExistingItemsOnly) {
  constexpr int kHammer = 10102023;
  Own(kHammer, 2);
  auto hammers = Core::ui()->Popup<PopupNeedGoldenHammer>();
  Frames(2);
  EXPECT_TRUE(hammers->btnItems[0]->active());
  EXPECT_FALSE(hammers->btnCrystals[0]->active()) << "nobody pays for what he has";

  Build(2, Code::storage, 1);
  data->kingdomTasks = {Read<TaskData>(Json::Parse(
      R"({"_id": "t", "code": 1, "status": 1, "time": 36000, "expectedEnded": )" +
      InSeconds(36000) + R"(, "param": {"position": 2, "buildingCode": 40100102, "level": 2}})"))};
  Own(kHourglass, 3);
  auto window = Open<PopupBoost>("PopupBoost", 2);
  Reply("/item/list", R"({"result": true, "items": [{"code": 10103005, "amount": 3}]})");
  data->usedBoostItemCode = kHourglass;
  auto row = window->lstView->Get<NodeBoost>(0);
  row->Render();
  EXPECT_EQ(row->numMultiUse, 3) << "of ten that the masons could use";
}

TEST_F(WindowsTest, OfferNoSecondBuilderWhileHeWorks) {
  for (int code : {Consts::TaskCode::build, Consts::TaskCode::adv_build}) {
    auto task = Make<TaskData>();
    task->code = code;
    task->status = Consts::TaskStatus::run;
    data->kingdomTasks.Add(task);
    OnRefusal::Find("full_task")({nullptr, Json::Parse(R"({"param": {"code": 1}})"), "full_task"});
    EXPECT_EQ(IsOpen<PopupNeedGoldenHammer>(), code == Consts::TaskCode::build);
    Core::ui()->ClearPopups();
    Frames(2);
  }
}

TEST_F(WindowsTest, OfferASecondBuilderUntilTheFirstIsFree) {
  data->kingdomTasks = {Read<TaskData>(Json::Parse(R"({"_id": "t", "code": 1, "status": 1})"))};
  Core::ui()->Popup<PopupNeedGoldenHammer>()->CloseWhenBuilderFree();
  Reply("s/task/update", "{}");
  EXPECT_TRUE(IsOpen<PopupNeedGoldenHammer>());
  data->kingdomTasks.clear();
  Reply("s/task/update", "{}");
  EXPECT_FALSE(IsOpen<PopupNeedGoldenHammer>()) << "he needs to pay for none";
}

TEST_F(WindowsTest, SellOnlyMissingAmounts) {
  Own(kHourglass, 1);
  auto window = Core::ui()->Popup<PopupNeedItems>();
  window->SetInfo(kHourglass, 2);
  EXPECT_TRUE(window->txtNum->text().ends_with(" 2"));
  Own(kHourglass, 2);
  Reply("s/item/update", "{}");
  EXPECT_TRUE(window->txtNum->text().ends_with(" 1")) << "somebody has sent one";
  Own(kHourglass, 3);
  Reply("s/item/update", "{}");
  EXPECT_FALSE(IsOpen<PopupNeedItems>());
}

TEST_F(WindowsTest, ExplainWhereShardsAreUsed) {
  Own(10104026, 5);
  auto bag = Core::ui()->Open<PopupInventory>();
  bag->firstTab = PopupInventory::kOthers;
  Frames(2);
  EXPECT_TRUE(
      bag->txtSelectedItemDesc->text().ends_with(Common::GetI2Text("inventory_shard_hint")));
}

TEST_F(WindowsTest, CountNoVisibleItemsAsNew) {
  auto bag = Core::ui()->Open<PopupInventory>();
  Frames(2);
  for (const int tab : {PopupInventory::kBoosts, PopupInventory::kOthers}) {
    bag->tab->lstTab->Select(tab);
    data->newItem = 1;
    Reply("s/item/update", "{}");
    EXPECT_EQ(data->newItem, tab == PopupInventory::kOthers ? 0 : 1);
  }
}

TEST_F(WindowsTest, ListOnlyMissingItems) {
  data->kingdom->resources = {10, 1000, 500, 0};
  auto window = Core::ui()->Popup<PopupInsufficientResources>();
  window->SetData({0, 1500, 200, 0}, {});
  ASSERT_EQ(window->lstResources->items.Count(), 1);
  auto missing = window->lstResources->GetData<ItemData>(0);
  EXPECT_EQ(missing->code, 1);
  EXPECT_EQ(missing->amount, 500);

  // When the server has smaller amounts than the client, its refusal tells them.
  data->kingdom->resources = {10, 1500, 500, 0};
  window->SetData({0, 1500, 200, 0}, {});
  data->kingdom->resources = {10, 1499, 500, 0};
  Reply("/kingdom/enter", "{}");
  EXPECT_EQ(window->lstResources->GetData<ItemData>(0)->amount, 1);
  data->kingdom->resources = {10, 1500, 500, 0};
  Reply("s/resource/update", "{}");
  EXPECT_FALSE(IsOpen<PopupInsufficientResources>()) << "troops have brought the rest";
}

// The reply and the push may come in any order.
TEST_F(WindowsTest, OfferTheRestAfterAPackWasOpened) {
  for (bool answerFirst : {true, false}) {
    data->kingdom->resources = {100, 0, 0, 0};
    Own(kFoodPack, 12);
    auto window = Core::ui()->Popup<PopupResource>();
    window->SetData(List<int64_t>{2800, 0, 0, 0});
    Frames(30);
    data->usedResourceItemCode = kFoodPack;
    if (answerFirst) Reply("/item/use", R"({"result": true})");
    Own(kFoodPack, 11);
    Reply("s/item/update", "{}");
    data->kingdom->resources = {1100, 0, 0, 0};
    Reply("s/resource/update", "{}");
    if (!answerFirst) Reply("/item/use", R"({"result": true})");
    auto row = window->lstView->Get<NodeResourceUse>(0);
    EXPECT_TRUE(row->objBtnMultiUse->active());
    EXPECT_EQ(row->numMultiUse, 2) << "1,700 are missing";
    window->Hide();
    Frames(2);
  }
}

TEST_F(WindowsTest, OfferEnoughPacks) {
  auto row = Core::res()->Instant<NodeResourceUse>(Scenes::Roots()[0]);
  constexpr int kTenThousandFood = 10101016, kTwentyPoints = 10104002;
  const struct {
    int code, owned, missing, offered;
  } cases[] = {{kTenThousandFood, 9, 25000, 3}, {kTenThousandFood, 2, 25000, 2},
               {kTenThousandFood, 9, 10, 1},    {kTenThousandFood, 0, 25000, 0},
               {kTwentyPoints, 9, 45, 2},       {kTwentyPoints, 9, 19, 0}};
  for (auto& [code, owned, missing, offered] : cases) {
    Own(code, owned);
    row->SetData(data->items[0]);
    row->SetMultiUseInfo(missing);
    EXPECT_EQ(row->objBtnMultiUse->active(), offered > 0) << code << " for " << missing;
    EXPECT_EQ(row->numMultiUse, offered) << code << " for " << missing;
  }
}

TEST_F(WindowsTest, DescribeAnItem) {
  const struct {
    const char *item, *number, *amount, *pieces;
  } cases[] = {
      {R"({"code": 10103005, "amount": 1234})", "1 h", "1,234", ""},
      {R"({"code": 10101016, "amount": -1})", "10k", "", ""},
      {R"({"code": 10104002, "amount": 0})", "", "0", ""},
      {R"({"code": 10500001, "piece": 3})", "", "", "3 / 10"},
      {R"({"code": 10500001, "amount": 1, "level": 1, "piece": 3})", "", "", ""},
      {R"({"code": 10600001, "amount": -1})", "", "", "1"},
      {R"({"code": 10700001, "amount": 1, "nftId": "77"})", "#77", "", ""},
  };
  auto cell = Core::res()->Instant<NodeItem>(Scenes::Roots()[0]);
  auto shown = [](const Ptr<Node>& box, const Ptr<Text>& text) {
    return box->active() ? WithoutMarks(text->text()) : "";
  };
  for (auto& [item, number, amount, pieces] : cases) {  // reuses one cell
    cell->SetData(Read<ItemData>(Json::Parse(item)));
    EXPECT_EQ(shown(cell->goBoxNum, cell->txtNum), number) << item;
    EXPECT_EQ(cell->txtAmount->text(), amount) << item;
    EXPECT_EQ(shown(cell->goBoxPiece, cell->txtNumPiece), pieces) << item;
  }
}

TEST_F(WindowsTest, CountGrowingActionPoints) {
  auto points = data->kingdom->actionPoint = Make<ActionPointData>();
  Core::ui()->Popup<PopupActionPoint>();
  const struct {
    int value, seconds;
    const char* shown;
  } cases[] = {{100, 1250, "104 / 150"}, {149, 3000, "150 / 150"}, {180, 0, "180 / 150"}};
  for (auto& [value, seconds, shown] : cases) {
    points->value = value;
    points->lastUpdated.ms = data->GetServerTime().ms - seconds * 1000;
    Frames(8, 0.05);
    EXPECT_EQ(Core::ui()->Get<PopupActionPoint>()->txtNeedResource->text(), shown);
  }
}

// --- all bonuses

TEST_F(WindowsTest, ShowTheSourcesOfABonus) {
  Build(101, Code::farm, 1);
  Build(102, Code::farm, 2);
  auto window = Open<PopupKingdomStatus>("PopupKingdomStatus", 101);
  Reply("/kingdom/building/kingdomStatus", R"({"result": true, "boost": {
      "research": [[2, 2, 0.1]], "treasure": [[2, 2, 0.05]],
      "total": [[2, 2, 0.5], [36, 2, -0.125], [65, 2, 0.2]]}})");
  List<std::string> lines;
  for (auto& line : window->node()->AllHereOrBelow<NodeKingdomStatus>())
    for (auto& text : {line->txtResearch, line->txtTreasure, line->txtOthers, line->txtTotal})
      lines.Add(WithoutMarks(text->text()));
  EXPECT_EQ(lines, (List<std::string>{"+10%", "+5%", "+35%", "4,500 / h\n(+50%)",  //
                                      "0%", "0%", "-12.5%", "-12.5%"}));
  Reply("s/boost/update", "{}");  // an effect has ended
  Reply("/kingdom/building/kingdomStatus",
        R"({"result": true, "boost": {"total": [[2, 2, 0.2]]}})");
  EXPECT_EQ(WithoutMarks(window->node()->AllHereOrBelow<NodeKingdomStatus>()[0]->txtTotal->text()),
            "3,600 / h\n(+20%)");
}

}  // namespace
}  // namespace ostravel

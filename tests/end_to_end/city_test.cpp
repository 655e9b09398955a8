// The first minutes in the city: building, training and harvesting.
#include "end_to_end/in_city.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/obj_building.h"
#include "net/network.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_state.h"
#include "state/shop_records.h"

namespace ostravel {

using City = InCity;

TEST_F(City, ShowsANewBuilding) {
  State(R"({"resources": [900000, 900000, 900000, 900000], "buildings": {"1": 6, "2": 5}})");
  constexpr int kStorage = 2, kFree = 103;
  ASSERT_TRUE(play.Tap("objBuilding_2/imgBuilding"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("Kingdom/menu"); }));
  play.For(0.6);
  play.Picture("menu");
  ASSERT_TRUE(play.Tap("Kingdom/ground"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("Kingdom/menu"); }));
  ASSERT_TRUE(play.Tap("objBuilding_2/imgBuilding"));
  Choose("Upgrade");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupBuildingLevelUp"); }));
  play.For(1);
  play.Picture("upgrade");
  int level = At(kStorage)->level;
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(
      play.Until([&] { return At(kStorage)->state == Consts::BuildingState::in_construct; }));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupBuildingLevelUp"); }));
  play.For(1);
  play.Picture("site");
  EXPECT_TRUE(play.Sees("objBuilding_2/objState"));
  EXPECT_TRUE(play.Until([&] { return At(kStorage)->level == level + 1; }, 60));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("objBuilding_2/objState"); }));
  Rejoice();

  ASSERT_TRUE(play.Tap("objBuilding_103/imgBuilding"));
  play.For(0.5);
  play.Picture("ground");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupGround"); }));
  play.For(1);
  play.Picture("ground");
  ASSERT_TRUE(play.Tap("btnBuild"));
  EXPECT_TRUE(play.Until([&] { return bool(At(kFree)); }));
  play.For(2);
  play.Picture("farm");
}

// The alarm takes the place of the castle's sign.
TEST_F(City, ShowsTheCastlesTaskDuringAnAttack) {
  State(R"({"resources": [9000000, 9000000, 9000000, 9000000],
            "buildings": {"1": 9, "2": 15, "4": 15, "5": 15, "8": 15, "9": 15, "10": 15}})");
  play.For(3);  // the animation of the new area ends
  Open(1, "Upgrade", "PopupBuildingLevelUp");
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_1/objState"); }));
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("btnWarning"); }));
  play.For(0.6);
  play.Picture("castle_alarm");
  EXPECT_FALSE(play.Find("objBuilding_1/objState")
                   ->WorldRect()
                   .Overlaps(play.Find("btnWarning")->WorldRect()));
}

// Menus at the city's edge stay clear of the event buttons, and don't shrink.
TEST_F(City, KeepsMenusVisibleAtEveryZoom) {
  State(R"({"buildings": {"1": 30, "10": 5}})");
  play.For(3);  // the animation of the new area ends
  auto city = KingdomControl::instance;
  for (auto [zoom, position] : {std::pair{0.65f, 10}, {KingdomControl::ZOOM_MAX, 1}}) {
    city->SetZoom({}, city->zoomScale, zoom, true);
    city->FocusWithMenu(city->FindSlot(position));
    play.For(1);
    play.Picture("menu_of_" + std::to_string(position));
    List<Ptr<Node>> parts = city->menu->buttons;
    parts.Add(city->menu->goName);
    for (auto& part : parts) {
      if (!part->ActiveInTree()) continue;
      const auto under = pointer::Under(Screen::ToPixels(part->WorldRect().center()));
      ASSERT_FALSE(under.empty()) << part->name << " of " << position;
      EXPECT_TRUE(under[0]->IsSameOrBelow(part.get())) << part->name << " of " << position;
    }
  }
}

// Resources are stolen while the request is on its way.
TEST_F(City, TakesTheShownPriceOrNothing) {
  State(R"({"resources": [9000, 9000, 9000, 9000], "crystal": 10000,
               "buildings": {"1": 6, "2": 2}})");
  Open(2, "Upgrade", "PopupBuildingLevelUp");
  const std::string read = play.TextOf("txtInstantCost"), path = "/kingdom/building/upgrade";
  play.Answer(path, "held", true);
  ASSERT_TRUE(play.Tap("btnInstantBuild"));
  const Json asked = Json::Object().Set("path", path);
  ASSERT_TRUE(play.Until([&] { return play.Tell("requests", asked).Count() == 1; }));
  State(R"({"resources": [0, 0, 0, 0]})");
  play.Tell("calm");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupError"); }));
  EXPECT_EQ(play.TextOf("PopupError/txtMessage"), "The price has gone up. Nothing was taken.");
  play.For(0.6);
  play.Picture("dearer");
  EXPECT_EQ(Data()->kingdom->crystal, 10000);
  const std::string price = play.TextOf("txtInstantCost");
  EXPECT_NE(price, read);
  ASSERT_TRUE(play.Tap("btnInstantBuild"));
  ASSERT_TRUE(play.Until([&] { return At(2)->level == 3; }));
  // The push may come after the reply.
  auto paid = [] { return std::to_string(10000 - Data()->kingdom->crystal); };
  EXPECT_TRUE(play.Until([&] { return paid() == price; })) << paid() << " instead of " << price;
}

TEST_F(City, TrainsAndCollectsTroops) {
  State(R"({"resources": [900000, 900000, 900000, 900000]})");
  ASSERT_TRUE(play.Tap("objBuilding_103/imgBuilding"));
  ASSERT_TRUE(play.Tap("btnBuilding[0]"));
  ASSERT_TRUE(play.Tap("btnInstantBuild"));
  ASSERT_TRUE(play.Until([&] { return At(103) && At(103)->level == 1; }));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupGround"); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("objBuilding_103/imgBuilding"));
  Choose("Train");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTrainTroops"); }));
  play.For(1);
  play.Picture("train");
  constexpr int kFootman = 50100101;
  int before = Data()->GetTroopAmount(kFootman);
  ASSERT_TRUE(play.Tap("btnTrain"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_103/imgHarvestBg"); }, 10));
  play.For(0.5);
  play.Picture("trained");
  ASSERT_TRUE(play.Tap("objBuilding_103/imgHarvestBg"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("objBuilding_103/imgHarvestBg"); }));
  EXPECT_TRUE(play.Until([&] { return Data()->GetTroopAmount(kFootman) > before; }));
}

// On a slow connection, short tasks may be finished before the reply to their start comes.
TEST_F(City, FinishesTasksBeforeTheReplyToTheirStart) {
  State(R"({"resources": [900000, 900000, 900000, 900000]})");
  play.Answer("/kingdom/building/build", "slow", 3000);
  ASSERT_TRUE(play.Tap("objBuilding_103/imgBuilding"));
  ASSERT_TRUE(play.Tap("btnBuilding[0]"));
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return At(103) && At(103)->level == 1; }));
  EXPECT_FALSE(Data()->GetBuildTask(103)) << "the builder is free";
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupGround"); }));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("objBuilding_103/objState"); }));
  play.Answer("/kingdom/barrack/train", "slow", 3000);
  play.For(0.5);
  ASSERT_TRUE(play.Tap("objBuilding_103/imgBuilding"));
  Choose("Train");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTrainTroops"); }));
  ASSERT_TRUE(play.Tap("btnTrain"));
  ASSERT_TRUE(play.Until([] { return Network::instance->lstRequest.empty(); }));
  EXPECT_TRUE(play.Until([] { return !Data()->GetTrainTask(); })) << "the barracks are free";
}

TEST_F(City, KeepsHarvestsWhenRepliesComeOutOfOrder) {
  State(R"({"buildings": {"1": 6, "103": [40100202, 10], "104": [40100202, 10]}})");
  play.Later(7200);
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_104/imgHarvestBg"); }));
  play.Answer("/kingdom/resource/harvest", "slow", 2000);
  ASSERT_TRUE(play.Tap("objBuilding_103/imgHarvestBg"));
  ASSERT_TRUE(play.Tap("objBuilding_104/imgHarvestBg"));
  ASSERT_TRUE(play.Until([] { return Network::instance->lstRequest.empty(); }));
  play.For(0.5);
  const Json told = play.Tell("state", Json::Object());
  EXPECT_EQ(Data()->kingdom->resources[0], told["resources"][0].Long());
}

TEST_F(City, OpensTheBuildingOfAQuest) {
  play.Picture("story");
  ASSERT_TRUE(play.Tap("nodeMainQuest/goMain"));
  auto opened = [&] { return play.Sees("PopupGround") || play.Sees("PopupBuildingLevelUp"); };
  ASSERT_TRUE(play.Until(opened));
  int quest = SessionState<QuestState>()->mainQuest->code;
  ASSERT_TRUE(play.Tap("btnInstantBuild"));
  ASSERT_TRUE(play.Until([&] { return !opened() && play.Sees("nodeMainQuest/goMain/goCheck"); }));
  ASSERT_TRUE(play.Tap("nodeMainQuest/goMain"));
  EXPECT_TRUE(play.Until([&] { return SessionState<QuestState>()->mainQuest->code != quest; }));
  play.For(1.2);
  play.Picture("reward");
}

TEST_F(City, SpeedsUpConstruction) {
  State(R"({"resources": [9000000, 9000000, 9000000, 9000000],
           "crystal": 9000, "buildings": {"1": 12, "2": 10}})");
  ASSERT_TRUE(play.Tap("objBuilding_2/imgBuilding"));
  Choose("Upgrade");
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupBuildingLevelUp") && At(2)->state == 2; }));
  ASSERT_TRUE(play.Tap("objBuilding_2/imgBuilding"));
  Choose("Boost");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupBoost/objBtnBuyUse"); }));
  play.For(0.5);
  play.Picture("boost");
  Time end = Data()->GetBuildTask(2)->expectedEnded;
  play.Answer("/kingdom/task/speedup", "unheard", true);  // carried out, but the reply is lost
  ASSERT_TRUE(play.Tap("PopupBoost/objBtnBuyUse"));
  EXPECT_TRUE(play.Until([&] {
    auto task = Data()->GetBuildTask(2);
    return !task || task->expectedEnded < end;
  }));
}

}  // namespace ostravel

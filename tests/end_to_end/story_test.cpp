// Quests of the story in the city.
#include "end_to_end/in_city.h"
#include "hud/panel_bottom.h"
#include "kingdom/city_jump.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {

using Story = InCity;

// Starts with a farm, a higher castle, the first troops and the first lesson, as every new player
// does.
TEST_F(Story, CanBePlayedForAWhile) {
  ASSERT_TRUE(play.Tap("nodeMainQuest/goMain"));
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return Data()->GetNumBuildings(40100202) == 1; }));
  ASSERT_TRUE(play.Until([&] { return play.Sees("nodeMainQuest/goMain/goCheck"); }, 30));
  ASSERT_TRUE(play.Tap("nodeMainQuest/goMain"));  // claims the reward

  auto face = [&](int place) {  // moved away from the buttons at the edge
    auto city = KingdomControl::instance;
    city->ScreenMove(city->FindSlot(place), false);
    play.For(1);
  };
  face(1);
  Open(1, "Upgrade", "PopupBuildingLevelUp");
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return At(1)->level == 2; }, 60));
  play.For(1);
  play.Picture("castle_2");

  face(103);
  ASSERT_TRUE(play.Tap("objBuilding_103/imgBuilding"));
  ASSERT_TRUE(play.Tap("btnBuilding[0]"));
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return At(103) && At(103)->level == 1; }, 60));
  play.For(1);
  Open(103, "Train", "PopupTrainTroops");
  const int before = Data()->GetTroopAmount(50100101);
  ASSERT_TRUE(play.Tap("btnTrain"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_103/imgHarvestBg"); }, 60));
  ASSERT_TRUE(play.Tap("objBuilding_103/imgHarvestBg"));
  EXPECT_TRUE(play.Until([&] { return Data()->GetTroopAmount(50100101) > before; }));
  Rejoice();

  face(5);
  Open(5, "Research", "PopupResearch");
  ASSERT_TRUE(play.Tap("PopupResearch/imgIcon"));
  ASSERT_TRUE(play.Tap("btnResearch"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_5/imgHarvestBg"); }, 60));
  ASSERT_TRUE(play.Tap("objBuilding_5/imgHarvestBg"));
  EXPECT_TRUE(play.Until([&] { return !Data()->kingdom->researches.empty(); }));
  play.For(2);
  play.Picture("first_evening");
}

TEST_F(Story, OpensTheCityFromTheMap) {
  UIApp::instance->scene = "Field";
  Scenes::Load("Field");
  play.For(0.3);
  ASSERT_FALSE(play.Sees("UIKingdom"));
  Core::res()->Instant("PanelBottom", Ptr<Node>(FindNode("View")));
  play.For(0.3);
  ASSERT_TRUE(PanelBottom::instance);
  CityJump::ToRecommendedBuilding();
  EXPECT_TRUE(play.Until([&] { return play.Sees("Kingdom/menu") || play.Sees("PopupGround"); }));
  play.Picture("from_the_map");
}

}  // namespace ostravel

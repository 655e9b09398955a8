// A developed city: people, bubbles, and how they react to taps.
#include "end_to_end/in_city.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "net/api_city.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

class LivingCity : public InCity {
 protected:
  void SetUp() override {
    InCity::SetUp();
    State(R"({"resources": [900000, 900000, 900000, 900000], "buildings": {
      "1": 20, "2": 16, "3": 15, "4": 12, "5": 16, "6": 15, "7": 15, "8": 15, "9": 15, "10": 15,
      "101": [40100202, 12], "102": [40100202, 16], "103": [40100201, 16], "104": [40100205, 12],
      "105": [40100203, 8], "106": [40100202, 25], "107": [40100204, 15], "108": [40100201, 8],
      "109": [40100203, 20], "110": [40100205, 25], "111": [40100202, 12], "112": [40100203, 14],
      "113": [40100204, 9], "114": [40100201, 20], "115": [40100205, 4], "116": [40100202, 3]}})");
    ASSERT_TRUE(play.Until([&] { return bool(Data()->GetBuildingInfo(116)); }));
    play.For(4);  // the animations for the new levels end
  }
};

TEST_F(LivingCity, ShowsRunningTasks) {
  play.Picture("full");
  auto city = KingdomControl::instance;
  for (auto& building : Data()->kingdom->buildings) {
    auto slot = city->FindSlot(building->position);
    for (auto& figure : slot->node()->AllHereOrBelow<Figure>()) {
      if (!figure->node()->ActiveInTree()) continue;
      EXPECT_TRUE(figure->player.data()) << building->code << " level " << building->level;
    }
  }
  city->SetPos({300, 300}, true);
  play.For(0.5);
  play.Picture("full_sw");
  city->SetPos({-300, 300}, true);
  play.For(0.5);
  play.Picture("full_se");
  city->SetZoom({}, city->zoomScale, 0.65f, true);
  play.For(0.5);
  play.Picture("full_far");
}

// Harvested resources fly to their counter, which then counts up.
TEST_F(LivingCity, IsHarvestedByADrag) {
  State(R"({"harvested": {"101": 40000, "102": 90000, "105": 9000,
           "107": 25000, "104": 21000, "113": 20000, "111": 50000}})");
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_101/imgHarvestBg"); }));
  play.For(0.5);
  play.Picture("ripe");
  auto& owned = Data()->kingdom->resources;
  int64_t food = owned[0], stone = owned[2];
  ASSERT_TRUE(play.Tap("objBuilding_101/imgHarvestBg"));
  EXPECT_FALSE(play.Sees("objBuilding_101/imgHarvestBg"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("objMovingResource"); }, 5));
  ASSERT_TRUE(play.Tap("objBuilding_113/imgBuilding"));  // a tap on the building harvests, too
  play.For(0.25);
  play.Picture("harvest");
  EXPECT_TRUE(play.Until([&] { return owned[0] >= food + 40000 && owned[2] >= stone + 20000; }));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop/FloatingText"); }, 5));
  play.For(0.2);
  play.Picture("gained");
}

// All barracks are training, and each shows its remaining time.
TEST_F(InCity, TapsBetweenBarracksWork) {
  State(R"({"resources": [900000, 900000, 900000, 900000], "buildings": {
    "1": 20, "101": [40100201, 12], "102": [40100202, 16], "103": [40100201, 16],
    "104": [40100201, 12], "105": [40100201, 8], "106": [40100202, 25], "107": [40100204, 15],
    "108": [40100201, 8], "109": [40100201, 20], "110": [40100205, 25]},
    "harvested": {"102": 90000, "106": 90000, "107": 25000, "110": 90000}})");
  constexpr int kSpearman = 50100101;
  APIService::TrainBarrack(kSpearman, 200, 0);
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_109/objState"); }));
  play.For(1);
  play.Picture("barracks_at_work");
  List<Ptr<Node>> signs, bubbles;
  for (int place = 101; place <= 116; place++) {
    auto building = KingdomControl::instance->FindSlot(place);
    if (building->objState->active()) signs.Add(building->objState);
    if (building->imgHarvestBg->node()->active()) bubbles.Add(building->imgHarvestBg->node());
  }
  EXPECT_EQ(signs.Count(), 6);
  EXPECT_GT(bubbles.Count(), 2);
  for (int i = 0; i < signs.Count(); i++) {
    const Rect sign = signs[i]->WorldRect();
    for (int j = i + 1; j < signs.Count(); j++)
      EXPECT_FALSE(sign.Overlaps(signs[j]->WorldRect())) << i << " " << j;
    for (auto& bubble : bubbles)
      EXPECT_FALSE(sign.Contains(bubble->WorldRect().center())) << bubble->parent()->name;
  }
}

// Collecting trained troops animates the kingdom's power.
TEST_F(LivingCity, RaisesThePowerWithCollectedTroops) {
  int power = Data()->kingdom->power;
  constexpr int kSpearman = 50100101;
  APIService::TrainBarrack(kSpearman, 40, 0);
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_114/imgHarvestBg"); }, 30));
  play.For(2.5);  // the toast disappears
  ASSERT_TRUE(play.Tap("objBuilding_114/imgHarvestBg"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("objMovingResource"); }, 5));
  play.For(0.2);
  play.Picture("claim");
  EXPECT_TRUE(play.Until([&] { return Data()->kingdom->power > power; }));
}

}  // namespace ostravel

// Demolishing buildings, and healing troops.
#include "end_to_end/in_city.h"
#include "harness/screen.h"
#include "kingdom/popup_boost.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

class Keeper : public InCity {
 protected:
  static constexpr int kSpearman = 50100101, kHourglass = 10103001;
  static int Spearmen() { return Data()->GetTroopAmount(kSpearman); }
  static int Hourglasses() { return Data()->GetNumItem(kHourglass); }
};

TEST_F(Keeper, DemolishesABuilding) {
  State(R"({"buildings": {"101": [40100202, 2], "102": [40100202, 1]}})");
  ASSERT_TRUE(play.Until([&] { return bool(At(102)); }));
  play.For(2);
  Open(102, "Info", "PopupBuildingInfo");
  ASSERT_TRUE(play.Tap("btnDemolish"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([&] { return !At(102) && !play.Sees("PopupBuildingInfo"); }));
  play.For(1);
  play.Picture("torn_down");
  ASSERT_TRUE(play.Tap("objBuilding_102/imgBuilding"));  // a free plot again
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupGround"); }));
}

TEST_F(Keeper, CollectsHealedTroops) {
  State(R"({"buildings": {"6": 5}, "wounded": [[{"code": 50100101, "amount": 6}]]})");
  int before = Spearmen();
  ASSERT_TRUE(play.Until([&] { return play.Sees("objBuilding_6/imgHarvestBg"); }, 60));
  EXPECT_TRUE(play.Until([&] { return play.TextOf("healTask/txtHealingCount") == "6 troops"; }))
      << "nobody calls them wounded";
  ASSERT_TRUE(play.Tap("objBuilding_6/imgHarvestBg"));
  EXPECT_TRUE(play.Until([&] { return Spearmen() == before + 6; }));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("objBuilding_6/imgHarvestBg"); }));
}

TEST_F(Keeper, SpeedsUpHealingByTheTypedAmount) {
  State(R"({"buildings": {"6": 20}, "items": {"10103001": 5},
            "wounded": [[{"code": 50100101, "amount": 12000}]]})");
  Open(6, "Healing", "PopupHospital");
  ASSERT_TRUE(play.Tap("btnSpeedup"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupBoost/objBtnUse"); }));
  play.For(0.5);
  harness::Type(*Core::ui()->Get<PopupBoost>()->lstView->Get<NodeBoost>(0)->ifMultiUse, "3");
  ASSERT_TRUE(play.Tap("PopupBoost/objBtnUse"));
  ASSERT_TRUE(play.Until([&] { return Hourglasses() < 5; }));
  EXPECT_EQ(Hourglasses(), 2);
}

}  // namespace ostravel

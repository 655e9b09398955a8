// The windows of the city's buildings.
#include "end_to_end/in_city.h"
#include "engine/ui/widgets.h"
#include "kingdom/troops.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_state.h"
#include "ui/ui_manager.h"

namespace ostravel {

class Windows : public InCity {
 protected:
  void Close(const char* window) {
    auto open = Core::ui()->Get(window);
    ASSERT_TRUE(play.Until([&] { return open && !open->IsLoading(); }))
        << "taps wait for the server";
    ASSERT_TRUE(play.Tap(std::string(window) + "/btnBack"));
    ASSERT_TRUE(play.Until([&] { return !play.Sees(window); }));
    play.For(0.4);
  }
};

TEST_F(Windows, ShowTheKingdomsStatus) {
  State(R"({"buildings": {"1": 12, "2": 10, "8": 9, "7": 5},
            "supports": [{"_id": "m1", "state": 2, "kingdom": {"name": "Ada"},
                          "troops": [{"code": 50100101, "amount": 1200}, {"code": 50100201, "amount": 0}]},
                         {"_id": "m2", "state": 2, "kingdom": {"name": "Bo"},
                          "troops": [{"code": 50100301, "amount": 800}]}]})");
  Open(2, "Info", "PopupBuildingInfo");
  Close("PopupBuildingInfo");
  Open(1, "Profile", "PopupKingdomStatus");
  Close("PopupKingdomStatus");
  Open(7, "Reinforcement", "PopupHallOfAlliance");
  EXPECT_NE(play.TextOf("txtTotalTroops").find("2,000"), std::string::npos);
  ASSERT_TRUE(play.Tap("NodeSupportMarch/txtTroop"));
  play.For(0.3);
  play.Picture("support");
  ASSERT_TRUE(play.Tap("NodeSupportMarch/btnReturn"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(
      play.Until([&] { return play.TextOf("txtTotalTroops").find("800") != std::string::npos; }));
}

TEST_F(Windows, HealTheWounded) {
  State(
      R"({"crystal": 9000, "buildings": {"1": 20, "6": 20}, "items": {"10103001": 3, "10103002": 40},
            "wounded": [[{"code": 50100101, "amount": 12000}], [{"code": 50100201, "amount": 6000}]]})");
  Open(6, "Healing", "PopupHospital");
  ASSERT_TRUE(play.Tap("btnSpeedup"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupBoost/NodeBoost"); }));
  play.For(0.5);
  play.Picture("heal_boost");
  Close("PopupBoost");
  ASSERT_TRUE(play.Tap("btnInstantHealing"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("btnInstantHealing"); }));
  play.For(0.3);
  play.Picture("healed");
}

// Without a reply, the wounded and the story are unknown.
TEST_F(Windows, SayThatTheyCouldNotBeLoaded) {
  SessionState<QuestState>()->mainQuests.clear();
  struct {
    const char *path, *window, *told;
  } cases[] = {{"/kingdom/hospital/wounded", "PopupHospital", "PopupHospital/none"},
               {"/quest/list", "PopupQuest", "PopupQuest/goTold"}};
  for (auto& [path, window, told] : cases) {
    play.Answer(path, "refuse", Json::Parse(R"({"code": "server_error"})"));
    Core::ui()->Popup(window);
    EXPECT_TRUE(play.Until([&] { return play.Sees("PopupError"); })) << window;
    EXPECT_FALSE(play.Sees(told));
    Core::ui()->ClearPopups();
    EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupError"); }));
  }
}

TEST_F(Windows, ExtinguishAndRepairTheWall) {
  State(R"({"crystal": 900, "buildings": {"8": 9}, "wall": {"durability": 300, "fireType": 3}})");
  Open(8, "Defense", "PopupWall");
  ASSERT_TRUE(play.Tap("btnInstantBuild"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("btnInstantBuild"); }));
  int before = Data()->wall->durability;
  ASSERT_TRUE(play.Tap("btnRepair"));
  EXPECT_TRUE(play.Until([&] { return Data()->wall->durability > before; }));
  play.For(0.3);
  play.Picture("mended");
}

TEST_F(Windows, OfferMissingResources) {
  State(R"({"resources": [100, 200, 0, 0], "crystal": 900, "buildings": {"1": 12, "2": 8},
            "items": {"10101013": 12}})");
  Open(2, "Upgrade", "PopupBuildingLevelUp");
  // The resource bar beside the window can be tapped.
  ASSERT_TRUE(play.Tap("BlurMainBackground/nodeResource[3]"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupResource"); }));
  Close("PopupResource");
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupInsufficientResources"); }));
  play.For(0.5);
  play.Picture("missing");
  ASSERT_TRUE(play.Tap("PopupInsufficientResources/btnYes"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupResource/NodeResourceUse"); }));
  play.For(0.5);
  play.Picture("resources");
  int64_t before = Data()->kingdom->resources[0];
  ASSERT_TRUE(play.Tap("NodeResourceUse/objBtnUse"));
  EXPECT_TRUE(play.Until([&] { return Data()->kingdom->resources[0] > before; }));
  play.For(0.6);
  play.Picture("used");
}

// Items that the player owns come first.
TEST_F(Windows, ShowEachTabFromItsTop) {
  State(R"({"items": {"10101013": 12, "10101022": 3}})");
  auto look = [&](const char* tab, Scroll* list) {
    // The list's rows may still be loading.
    ASSERT_TRUE(play.Until([&] {
      list->SetVertical(0);
      return list->Position().y < 0.5;
    })) << "the list is longer than the window";
    ASSERT_TRUE(play.Tap(tab));
    EXPECT_GT(list->Position().y, 0.99) << tab;
  };
  Core::ui()->Popup("PopupResource");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupResource/NodeResourceUse"); }));
  look("PopupResource/objTab[1]", play.Find("PopupResource/lstView")->HereOrBelow<Scroll>());
  Close("PopupResource");
  Open(1, "Profile", "PopupKingdomStatus");
  look("PopupKingdomStatus/objTab[1]",
       play.Find("PopupKingdomStatus/traContent")->HereOrAbove<Scroll>());
}

// Windows that other features open.
TEST_F(Windows, OfferActionPointsAndHammers) {
  State(R"({"crystal": 900, "items": {"10102024": 1, "10104002": 2}})");
  for (const char* name :
       {"PopupActionPoint", "PopupNeedGoldenHammer", "PopupRecovery", "PopupResource"}) {
    auto popup = Core::ui()->Popup(name);
    ASSERT_TRUE(popup) << name;
    play.For(0.8);
    play.Picture(name);
    popup->Close();
    play.For(0.5);
  }
  ASSERT_TRUE(Core::ui()->Popup("PopupNeedGoldenHammer"));
  ASSERT_TRUE(play.Tap("btnItems[1]"));
  EXPECT_TRUE(
      play.Until([] { return Data()->HaveBuff(Consts::AbilityCode::advanced_construction); }));
  auto troops = Make<TroopsData>(50100101, 19);
  auto dismiss = Core::ui()->Popup<PopupDismissTroops>();
  dismiss->SetInfo(troops);
  play.For(0.5);
  play.Picture("PopupDismissTroops");
  ASSERT_TRUE(play.Tap("PopupDismissTroops/btnPlus"));
  EXPECT_EQ(dismiss->mTroopValue, 1);  // 5% of 19, but at least one
  dismiss->slider->SetValue(1);
  EXPECT_EQ(dismiss->mTroopValue, 19);
  ASSERT_TRUE(play.Tap("PopupDismissTroops/btnDismiss"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupDismissTroops"); }));
  EXPECT_TRUE(play.Until([] { return Data()->GetTroopAmount(50100101) == 81; }));
}

TEST_F(Windows, PromoteTroops) {
  State(R"({"resources": [900000, 900000, 900000, 900000], "crystal": 900,
            "buildings": {"1": 20, "5": 20, "103": [40100201, 10]},
            "troops": {"50100101": 90}, "researches": {"30101004": 1}})");
  Open(103, "Train", "PopupTrainTroops");
  ASSERT_TRUE(play.Tap("btnTroops[0]"));
  ASSERT_TRUE(play.Tap("btnPromote"));
  play.For(0.4);
  play.Picture("promote");
  ASSERT_TRUE(play.Tap("btnInstantPromote"));
  EXPECT_TRUE(play.Until([&] { return Data()->GetTroopAmount(50100102) > 0; }));
}

TEST_F(Windows, OpenTheBuildingThatIsRequired) {
  State(R"({"resources": [900000, 900000, 900000, 900000], "buildings": {"1": 5, "2": 5}})");
  Open(2, "Upgrade", "PopupBuildingLevelUp");
  ASSERT_TRUE(play.Tap("btnBuild"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupBuildingLevelUp/arrow/imgArrow"); }));
  play.For(0.3);
  play.Picture("must_grow");
  ASSERT_TRUE(play.Tap("PopupBuildingLevelUp/lstNeedBuildingParts[0]"));
  EXPECT_TRUE(play.Until(
      [&] { return play.TextOf("PopupBuildingLevelUp/buildingInfo/txtName") == "Castle"; }));
}

TEST_F(Windows, OfferCrystalsOnlyWhenNothingElseIsMissing) {
  State(R"({"crystal": 90000, "buildings": {"1": 20, "8": 5}})");
  Open(1, "Upgrade", "PopupBuildingLevelUp");
  ASSERT_TRUE(play.Tap("btnInstantBuild"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupBuildingLevelUp/arrow/imgArrow"); }));
  EXPECT_FALSE(play.Sees("PopupMessage"));
}

}  // namespace ostravel

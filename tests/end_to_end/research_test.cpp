// The academy: choosing, speeding up, cancelling and collecting research.
#include "end_to_end/in_city.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/obj_building.h"
#include "net/api_city.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

class Academy : public InCity {
 protected:
  void SetUp() override {
    InCity::SetUp();
    State(R"({"resources": [900000, 900000, 900000, 900000],
             "crystal": 90000, "buildings": {"1": 16, "5": 15}})");
  }
  static int LevelOf(int code) {
    auto research = Data()->GetKingdomResearchInfo(code);
    return research ? research->level : 0;
  }
};

constexpr int kSharpBlades = 30101001;

TEST_F(Academy, RunsTheSelectedResearch) {
  State(R"({"researches": {"30101001": 3, "30101002": 5, "30101003": 1,
                          "30101004": 1, "30102001": 2}})");
  auto task = [] { return Data()->GetResearchTask(); };
  Open(5, "Research", "PopupResearch");
  ASSERT_TRUE(play.Tap("PopupResearch/imgIcon"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupResearchInfo"); }));
  play.For(0.5);
  play.Picture("research");
  ASSERT_TRUE(play.Tap("btnResearch"));
  ASSERT_TRUE(play.Until([&] { return bool(task()); }));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupResearch"); }));
  play.For(1);
  play.Picture("learning");

  // The task at the left opens the academy, where items speed it up.
  ASSERT_TRUE(play.Tap("lstNodeKingdomTask[3]"));
  Choose("Boost");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupBoost/objBtnBuyUse"); }));
  Time end = task()->expectedEnded;
  ASSERT_TRUE(play.Tap("PopupBoost/objBtnBuyUse"));
  ASSERT_TRUE(play.Until([&] { return task()->expectedEnded < end; }));

  ASSERT_TRUE(play.Until([&] { return task()->status == Consts::TaskStatus::complete; }));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupBoost"); }));
  EXPECT_TRUE(
      play.Until([&] { return play.TextOf("lstNodeKingdomTask[3]/txtTime") == "Complete"; }));
  play.Picture("learned");
  EXPECT_EQ(LevelOf(kSharpBlades), 3);
  ASSERT_TRUE(play.Tap("lstNodeKingdomTask[3]"));
  EXPECT_TRUE(play.Until([&] { return LevelOf(kSharpBlades) == 4; }));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("lstNodeKingdomTask[3]/goTime"); }));
}

// A quest opens a research of the second tree. Its requirements are links, and crystals finish it
// at once.
TEST_F(Academy, OpensMissingRequirements) {
  constexpr int kScythes = 30102004, kCropRotation = 30102001;
  Data()->popupInitParam = kScythes;
  CityWindow::Open("PopupResearch", 5);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupResearchInfo/NodeNeedSkill"); }));
  EXPECT_TRUE(play.Sees("objResearchGroup[1]"));
  EXPECT_FALSE(play.Sees("objResearchGroup[0]"));
  EXPECT_FALSE(play.Sees("PopupResearchInfo/objAction"));
  play.For(0.5);
  play.Picture("missing");
  ASSERT_TRUE(play.Tap("PopupResearchInfo/NodeNeedSkill"));
  ASSERT_TRUE(play.Tap("PopupResearchInfo/btnInstant"));
  EXPECT_TRUE(play.Until([&] { return LevelOf(kCropRotation) == 1; }));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupResearchInfo"); }));
  EXPECT_TRUE(play.Sees("PopupResearch"));  // the next one can be selected
}

TEST_F(Academy, RefundsHalfOfACancelledResearch) {
  constexpr int kStrongBodies = 30103002;  // takes long
  State(R"({"researches": {"30103001": 5, "30103002": 5},
           "buildings": {"1": 20, "5": 20}})");
  Data()->popupInitParam = kStrongBodies;
  CityWindow::Open("PopupResearch", 5);
  auto food = [] { return Data()->kingdom->resources[0]; };
  ASSERT_TRUE(play.Until([&] { return food() == 900000; }));
  // Spending thousands of crystals needs a confirmation.
  ASSERT_TRUE(play.Tap("PopupResearchInfo/btnInstant"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnNo"));
  ASSERT_TRUE(play.Tap("PopupResearchInfo/btnResearch"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupResearch") && food() < 900000; }));
  int64_t left = food();
  CityWindow::Open("PopupResearch", 5);
  ASSERT_TRUE(play.Tap("PopupResearch/btnCancelTask"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([&] { return !Data()->GetResearchTask(); }));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupResearch"); }));
  EXPECT_EQ(food(), left + (900000 - left) / 2);
}

// The academy is being upgraded. When the research ends before the player confirms an hourglass,
// the dialog closes, so that it isn't used for the upgrade.
TEST_F(Academy, SpendsAnHourglassOnlyForItsTask) {
  constexpr int kLong = 10103005;
  State(R"({"items": {"10103001": 0, "10103002": 0, "10103005": 1},
           "researches": {"30101001": 3}, "buildings": {"1": 20, "5": 15}})");
  auto isLearned = [] {
    auto task = Data()->GetResearchTask();
    return task && task->status == Consts::TaskStatus::complete;
  };
  APIService::UpgradeBuilding(5, 0, 15);
  APIService::Research(kSharpBlades, 0);
  ASSERT_TRUE(play.Until([&] { return Data()->GetResearchTask() && At(5)->state == 2; }));
  CityWindow::Open("PopupBoost", 5);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupBoost/objBtnUse"); }));
  play.For(1);
  ASSERT_TRUE(play.Tap("PopupBoost/objBtnUse"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  ASSERT_FALSE(isLearned());
  ASSERT_TRUE(play.Until(isLearned));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupBoost")) << "it never turns to the academy itself";
  EXPECT_FALSE(play.Sees("PopupMessage")) << "there is nothing left to agree to";
  EXPECT_EQ(Data()->GetNumItem(kLong), 1);
}

TEST_F(Academy, OpensTheBuildingOfATask) {
  ASSERT_TRUE(play.Tap("lstNodeKingdomTask[1]/imgBG"));  // not hired yet
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupNeedGoldenHammer"); }));
  ASSERT_TRUE(play.Tap("PopupNeedGoldenHammer/btnOK"));
  State(R"({"wounded": [[{"code": 50100101, "amount": 900}]]})");
  ASSERT_TRUE(play.Tap("healTask/btnSpeedUp"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupBoost/objBtnBuyUse"); }));
  play.For(0.5);
  play.Picture("healing");
  ASSERT_TRUE(play.Tap("PopupBoost/btnBack"));
  ASSERT_TRUE(play.Tap("lstNodeKingdomTask[0]/imgBG"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupGround"); }));
  ASSERT_TRUE(play.Tap("btnBuild"));
  EXPECT_TRUE(play.Until([] { return Data()->GetNumBuildings(40100202) == 1; }));
}

}  // namespace ostravel

// The war of the continents, from its window to the return.
#include "alliance/popup_alliance.h"
#include "contest/popup_cvc.h"
#include "contest/popup_cvc_world_map.h"
#include "end_to_end/on_map.h"
#include "end_to_end/tour.h"
#include "engine/core/scenes.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/ui_field.h"
#include "field/world_change.h"
#include "net/api_march.h"
#include "services/core.h"
#include "social/popup_mail.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/march_codes.h"
#include "state/worlds.h"
#include "ui/tabs.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct War : OnMap {
  void SetUp() override {
    OnMap::SetUp();
    play.Tell("war", Json::Parse(R"({"phase": 130, "fast": 1})"));
  }
  bool OpenWindow() {
    return play.Tap("btnBattleField") && play.Until([] {
      return Find<PopupCVC>() && SessionState<ContestState>()->cvcDashboard &&
             !Find<PopupCVC>()->IsLoading();
    });
  }
  // Confirms, and waits for the other map.
  bool Travel(const char* button) {
    return play.Tap(std::string("PopupCVC/") + button) &&
           play.Until([&] { return play.Sees("PopupMessage_Img"); }) &&
           play.Tap("PopupMessage_Img/btnYes") &&
           play.Until([] { return !Find<PopupCVC>() && !UIApp::instance->clouding; });
  }
  static int World() { return Data()->kingdom->loc[0]; }
};

TEST_F(War, IsEnteredAndLeft) {
  ASSERT_TRUE(OpenWindow());
  play.For(0.5);
  play.Picture("War_rules");
  for (int i : {1, 2}) {
    Find<PopupCVC>()->tab->lstTab->Select(i);
    play.For(0.5);
    play.Picture(i == 1 ? "War_days" : "War_rewards");
  }
  Find<PopupCVC>()->tab->lstTab->Select(0);
  ASSERT_TRUE(Travel("btnEnterBF"));
  play.For(2);
  play.Picture("War_ground");
  EXPECT_GE(World(), 100000);
  EXPECT_EQ(Grid::MAP_SIZE, 2000);
  EXPECT_EQ(Data()->bfWorlds.Count(), 8);
  EXPECT_TRUE(Castle());

  // A tap in the middle of the war's overview opens the temple on the map.
  ASSERT_TRUE(play.Tap("btnWorldMap"));
  ASSERT_TRUE(play.Until([] {
    auto map = Find<PopupCVCWorldMap>();
    return map && !map->objects.empty() && map->checkTime.Contains(1);
  }));
  play.For(1);
  play.Picture("War_map");
  ASSERT_TRUE(play.Tap("PopupCVCWorldMap/container"));
  EXPECT_TRUE(play.Until([] { return Grid::center == Vec2(1000, 1010); }));
  play.For(2);
  play.Picture("War_temple");

  ASSERT_TRUE(OpenWindow());
  ASSERT_TRUE(Travel("btnReturn"));
  play.For(2);
  EXPECT_EQ(World(), 1);
  EXPECT_TRUE(Castle());
}

TEST_F(War, OpensPlacesInLettersAtHomeAndInTheWar) {
  const int home = Data()->kingdom->worldId, other = home == 2 ? 3 : 2;
  ASSERT_TRUE(OpenWindow());
  ASSERT_TRUE(Travel("btnEnterBF"));
  play.For(3);
  for (const int world : {other, home, Worlds::IdInView()}) {
    WorldChange::Show({world, 1010, 1050});
    EXPECT_TRUE(play.Until([&] {
      return Worlds::IdInView() == world && Grid::foIdMap.size() > 10 && !UIApp::instance->clouding;
    })) << world;
    EXPECT_EQ(Grid::center, (Vec2{1010, 1050}));
    play.For(3);
  }
  EXPECT_FALSE(Data()->isVisitWorld);
}

// The same positions exist in the war's world, but the alliance's buildings are at home.
TEST_F(War, ShowsTheAlliancesBuildingsAtHome) {
  play.Tell("alliance", Json::Parse(R"({"rank": 1})"));
  ASSERT_TRUE(OpenWindow());
  ASSERT_TRUE(Travel("btnEnterBF"));
  play.For(2);
  auto window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return !window->MENU_LIST.empty(); }));
  play.For(0.5);
  window->lstSide->Select(window->MENU_LIST[0].IndexOf("ALLIANCE_BUILDING"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeAllianceBuilding/txtLocation"); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeAllianceBuilding/imgInfoBuilding"));
  EXPECT_TRUE(play.Until([] {
    const auto here = Grid::GetMap(int(Grid::center.x), int(Grid::center.y));
    return Worlds::IdInView() == 1 && here->IsAllianceBuilding();
  }));
  EXPECT_FALSE(Find<PopupAlliance>());
}

TEST_F(War, IsEnteredOnABadConnection) {
  ASSERT_TRUE(OpenWindow());
  play.Answer("/event/cvc/enter", "unheard", true);
  ASSERT_TRUE(Travel("btnEnterBF"));
  ASSERT_TRUE(play.Until([] { return World() >= 100000; }));
  EXPECT_TRUE(play.Until([&] { return bool(Castle()); }));
  // In the city, a refusal changes nothing.
  play.For(3);  // the clouds open
  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  play.For(4);
  ASSERT_TRUE(OpenWindow());
  play.Answer("/event/cvc/leave", "refuse", Json::Parse(R"({"code": "teleport_in_march"})"));
  ASSERT_TRUE(play.Tap("PopupCVC/btnReturn"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage_Img"); }));
  ASSERT_TRUE(play.Tap("PopupMessage_Img/btnYes"));
  play.For(3);
  EXPECT_TRUE(Find<PopupCVC>());
  play.Answer("/event/cvc/leave", "unheard", true);
  ASSERT_TRUE(Travel("btnReturn"));
  EXPECT_TRUE(play.Until([] { return World() == 1 && Scenes::Active() == "Field"; }));
}

TEST_F(War, IsEnteredThoughItsWindowWasClosed) {
  ASSERT_TRUE(OpenWindow());
  play.Answer("/event/cvc/enter", "late", 600);
  ASSERT_TRUE(play.Tap("PopupCVC/btnEnterBF"));
  ASSERT_TRUE(play.Tap("PopupMessage_Img/btnYes"));
  play.For(4);
  Core::ui()->ClearPopups();
  EXPECT_TRUE(
      play.Until([&] { return World() >= 100000 && !UIApp::instance->clouding && Castle(); }));
}

TEST_F(War, CanBeWatched) {
  auto data = Data();
  auto close = [] {};
  // The visited world is open already, so nothing has to be loaded.
  WorldChange::VisitWorld(World(), Handler::Detached(close));
  EXPECT_FALSE(UIApp::instance->clouding);
  play.For(11);
  EXPECT_EQ(Scenes::Active(), "Field");
  Find<UIField>()->OnReturn();
  ASSERT_TRUE(play.Until([] { return !UIApp::instance->clouding; }));
  play.For(3);

  ASSERT_TRUE(OpenWindow());
  ASSERT_TRUE(play.Tap("PopupCVC/btnTour"));
  ASSERT_TRUE(play.Until([&] { return data->isVisitWorld && !UIApp::instance->clouding; }));
  play.For(3);
  play.Picture("War_watched");
  EXPECT_FALSE(Find<PopupCVC>());

  // Moving the castle ends the visit.
  WorldChange::ProcessEnterBF(Json::Parse(R"({"fo": {"loc": [1, 1020, 1030]}})"));
  EXPECT_FALSE(data->isVisitWorld);
  ASSERT_TRUE(play.Until([&] { return !UIApp::instance->clouding && Castle(); }));
  EXPECT_EQ(data->GetWorldId(), 1);
  play.For(3);

  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  play.For(4);
  ASSERT_TRUE(OpenWindow());
  ASSERT_TRUE(play.Tap("PopupCVC/btnTour"));
  EXPECT_TRUE(play.Until([&] { return data->isVisitWorld && !UIApp::instance->clouding; }));
  EXPECT_TRUE(play.Until([] { return Grid::MAP_SIZE == 2000 && !Grid::foIdMap.empty(); }));
  // A shared place in the war opens there.
  const int war = Worlds::IdInView();
  Find<UIField>()->OnReturn();
  ASSERT_TRUE(play.Until([&] { return !UIApp::instance->clouding && Castle(); }));
  play.For(3);
  EXPECT_TRUE(WorldChange::Show({war, 1000, 1010}));
  ASSERT_TRUE(play.Until([&] { return data->isVisitWorld && !Grid::foIdMap.empty(); }));
  EXPECT_EQ(Grid::center, Vec2(1000, 1010));
  // A visit ends with the world.
  play.Tell("war", Json::Parse(R"({"phase": "closed", "fast": 1})"));
  EXPECT_TRUE(play.Until([&] { return !data->isVisitWorld && Castle(); }));
  EXPECT_EQ(Grid::MAP_SIZE, 2048);
}

TEST_F(War, ReturnsAllCastlesAtItsEnd) {
  ASSERT_TRUE(OpenWindow());
  ASSERT_TRUE(Travel("btnEnterBF"));
  State(R"({"troops": {"50100101": 90}})");
  const auto field = Nearest([](auto& fo) { return fo.IsResource() && !fo.IsOccupied(); });
  ASSERT_TRUE(field);
  auto army = Make<TroopsData>(50100101, 90);
  army->select = 90;
  APIService::MarchStart(Data()->kingdom->fieldObjectId, Consts::MarchType::gather, field->loc,
                         {army}, std::nullopt);
  ASSERT_TRUE(play.Until([] { return !Data()->fieldTasks.empty(); }));
  play.Tell("war", Json::Parse(R"({"phase": "closed", "fast": 1})"));
  ASSERT_TRUE(play.Until([&] { return World() == 1 && !UIApp::instance->clouding; }));
  EXPECT_TRUE(play.Until([&] { return bool(Castle()); }));
  EXPECT_FALSE(Data()->IsInBF());
  EXPECT_EQ(Grid::MAP_SIZE, 2048);
  Core::ui()->Open<PopupMail>();
  EXPECT_TRUE(play.Until([&] {
    return play.TextOf("PanelMailTitle/txtSubtitle").starts_with("The war ended while your troops");
  }));
  play.For(1);
  play.Picture("War_letter");
  Find<PopupMail>()->Hide();
  // The next war starts tomorrow.
  play.For(3);
  ASSERT_TRUE(OpenWindow());
  play.For(0.5);
  play.Picture("War_next");
  EXPECT_TRUE(play.Sees("PopupCVC/btnInProtect"));
  EXPECT_TRUE(play.Until([] {
    auto war = SessionState<ContestState>()->cvcEventOpen;
    return Data()->GetRemainSec(war->startDate) > 600;
  })) << "its button counts down to it";
}

const Stop window{"PopupCVC", [] { Core::ui()->Popup<PopupCVC>(); }};
const Stop map{"PopupCVCWorldMap", [] { Core::ui()->Popup<PopupCVCWorldMap>(); }};

}  // namespace
}  // namespace ostravel

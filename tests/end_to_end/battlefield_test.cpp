// A battle between two continents, from entering to leaving.
#include "contest/popup_battle_field_dashboard.h"
#include "contest/popup_battle_field_enter.h"
#include "contest/popup_battle_field_world_map.h"
#include "contest/popup_bf_alliance_building_info.h"
#include "end_to_end/on_map.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "march/panel_garrison.h"
#include "march/popup_field_march.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr int kWorld = 10101, kPost = 20800302;

struct Battle : OnMap {
  Battle() { isAlone = true; }

  static int World() { return Data()->kingdom->loc.Get(0); }
  // No button opens the dashboard yet.
  void OpenDashboard() {
    Core::ui()->Popup<PopupBattleFieldDashboard>();
    ASSERT_TRUE(play.Until([] { return bool(Find<PopupBattleFieldDashboard>()->data); }));
    play.For(0.5);
  }
  static std::string Button(const char* name) {
    return "buttons[" + std::to_string(FieldMenu::instance->buttonNames.IndexOf(name)) + "]";
  }
  void WaitForMap() {
    ASSERT_TRUE(play.Until([] {
      return FieldControl::instance && !UIApp::instance->clouding && !Grid::foIdMap.empty();
    }));
    play.For(3);
  }
  void Enter() {
    OpenDashboard();
    play.Picture("BattleDashboard");
    ASSERT_TRUE(play.Tap("PopupBattleFieldDashboard/btnEnter"));
    play.For(0.5);
    play.Picture("BattleAsk");
    ASSERT_TRUE(play.Tap("PopupMessage_Img/btnYes"));
    ASSERT_TRUE(play.Until([] { return World() == kWorld; }));
    WaitForMap();
  }
};

TEST_F(Battle, IsEnteredFoughtAndLeft) {
  State(
      R"({"alliance": true, "buildings": {"1": 20}, "troops": {"50100103": 9000, "50100203": 9000}})");
  Enter();
  EXPECT_EQ(Grid::MAP_SIZE, 1024);
  EXPECT_FALSE(Find<PopupBattleFieldDashboard>());
  ASSERT_TRUE(Castle());
  play.Picture("BattleField");

  // The watch post can't be taken before the camp.
  FieldControl::instance->SetGrid({290, 512});
  ASSERT_TRUE(play.Until([&] { return bool(Near(kPost)); }));
  auto post = Near(kPost);
  TapObject(post);
  play.For(0.5);
  play.Picture("BattlePost");
  ASSERT_TRUE(play.Tap(Button("Battle")));
  ASSERT_TRUE(play.Until(
      [] { return Find<PopupFieldMarch>() && !Find<PopupFieldMarch>()->datas.empty(); }));
  play.For(0.5);
  play.Picture("BattleMarch");
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Until([&] { return post->GetSiegeWorld() == 1; }, 120));
  play.For(1);
  play.Picture("BattleWon");
  TapObject(post);
  play.For(0.5);
  ASSERT_TRUE(play.Tap(Button("Info")));
  ASSERT_TRUE(play.Until([] {
    return Find<PopupBFAllianceBuildingInfo>() && Find<PopupBFAllianceBuildingInfo>()->data;
  }));
  play.For(0.5);
  play.Picture("BattleInfo");
  ASSERT_TRUE(play.Tap("PopupBFAllianceBuildingInfo/objTab[1]"));
  ASSERT_TRUE(play.Until([] { return Find<PanelGarrison>()->troopsData.Count() == 1; }));
  play.For(0.5);
  play.Picture("BattleGarrison");
  for (int side : {2, 1}) {  // the guards are hidden while the other side holds the post
    auto taken = Json::Object().Set("foId", post->_id).Set("side", side);
    play.Tell("siege", taken);
    EXPECT_TRUE(play.Until([&] {
      auto window = Find<PopupBFAllianceBuildingInfo>();
      return window->data->building->siege->worldId == side && play.Sees("txtSiegeServer");
    }));
  }
  Find<PopupBFAllianceBuildingInfo>()->Hide();
  FieldMenu::instance->Hide();

  ASSERT_TRUE(play.Tap("PanelArea/btnWorldMap"));
  ASSERT_TRUE(play.Until([] {
    auto map = Find<PopupBattleFieldWorldMap>();
    return map && !map->objects.empty() && !map->rankingData.empty();
  }));
  play.For(0.5);
  play.Picture("BattleMap");
  EXPECT_GE(Find<PopupBattleFieldWorldMap>()->lstObjectList[0]->value[3], 1);
  Find<PopupBattleFieldWorldMap>()->Hide();

  // All troops return.
  TapObject(post);
  play.For(0.5);
  ASSERT_TRUE(play.Tap(Button("Return")));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([] { return Data()->fieldTasks.empty(); }, 60));
  OpenDashboard();
  ASSERT_TRUE(play.Tap("PopupBattleFieldDashboard/btnDashboard"));
  ASSERT_TRUE(play.Until([] {
    return Find<PopupBattleFieldEnter>() && !Find<PopupBattleFieldEnter>()->rankingData.empty();
  }));
  play.For(0.5);
  play.Picture("BattleScore");
  ASSERT_TRUE(play.Tap("PopupBattleFieldEnter/btnReturn"));
  ASSERT_TRUE(play.Tap("PopupMessage_Img/btnYes"));
  ASSERT_TRUE(play.Until([] { return World() == 1; }));
  WaitForMap();
  EXPECT_EQ(Grid::MAP_SIZE, 2048);
  ASSERT_TRUE(Castle());
  play.Picture("BattleHome");
}

// The player must not see an empty map when only the reply was lost.
TEST_F(Battle, IsEnteredOnABadConnection) {
  play.Answer("/event/bf/enter", "unheard", true);
  Enter();
  EXPECT_TRUE(Castle());
  EXPECT_FALSE(Find<PopupBattleFieldDashboard>());

  // The war's window also offers the return.
  play.Answer("/event/bf/leave", "unheard", true);
  ASSERT_TRUE(play.Tap("btnBattleField"));
  ASSERT_TRUE(play.Tap("PopupCVC/btnReturn"));
  ASSERT_TRUE(play.Tap("PopupMessage_Img/btnYes"));
  ASSERT_TRUE(play.Until([] { return World() == 1; }));
  WaitForMap();
  EXPECT_TRUE(Castle());
}

}  // namespace
}  // namespace ostravel

// Lands on the chain: on the map of the world, one by one on the map, and in their owner's lists.
#include "chain/land_actions.h"
#include "chain/land_layers.h"
#include "chain/land_lists.h"
#include "chain/panel_land_detail.h"
#include "chain/panel_land_info.h"
#include "chain/popup_land_info.h"
#include "chain/popup_land_mode.h"
#include "end_to_end/on_map.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/grid.h"
#include "field/popup_world_map.h"
#include "profile/popup_kingdom_profile.h"
#include "services/core.h"
#include "state/core_records.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct LandsOfMine : OnMap {
  void SetUp() override {
    isAlone = true;
    OnMap::SetUp();
    play.Tell("wallet");
    State(R"({"items": {"10104020": 5}})");
  }
  void TapAt(Vec2 place) {
    pointer::Down(0, Screen::ToPixels(place));
    play.For(0.05);
    pointer::Up(0, Screen::ToPixels(place));
    play.For(0.5);
  }
  // The profile's tab of lands, filled
  Ptr<PanelProfileLand> OpenList() {
    auto profile = Core::ui()->Open<PopupKingdomProfile>();
    profile->SetMyProfile(0);
    play.For(0.3);
    profile->mPopupBase->SetSelectTabIdx(4);
    EXPECT_TRUE(play.Until([&] { return play.Sees("PanelProfileLand/NodeProfileLand"); }));
    play.For(0.5);
    return Find<PanelProfileLand>();
  }
};

TEST_F(LandsOfMine, AreOnTheMapOfTheWorldAndOneByOne) {
  auto map = Core::ui()->Open<PopupWorldMap>();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("btnOverlays[0]"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("OverlayLand/ownmap"); }));
  play.For(0.5);
  play.Picture("lands_world");
  TapAt({20, 20});
  EXPECT_TRUE(play.Until([&] { return play.Sees("panelLandInfo/NodeLandAttribute"); }));
  play.For(0.5);
  play.Picture("lands_bubble");
  ASSERT_TRUE(play.Tap("panelLandInfo/goSee"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("panelLandInfo/NodeLandAttribute"); }));
  play.For(1);
  play.Picture("land_mode");
  ASSERT_TRUE(play.Tap("btnRight"));
  play.For(1);
  play.Picture("land_mode_right");
  ASSERT_TRUE(play.Tap("PopupLandMode/btnClose"));
  play.For(0.5);
  EXPECT_TRUE(play.Sees("PopupWorldMap"));
  play.Picture("lands_world_again");
  for (int layer : {2, 3}) {
    ASSERT_TRUE(play.Tap("btnOverlays[" + std::to_string(layer - (layer == 2 ? 2 : 1)) + "]"));
    ASSERT_TRUE(play.Tap("btnOverlays[" + std::to_string(layer) + "]"));
    play.For(1.5);
    play.Picture("lands_layer_" + std::to_string(layer));
  }
}

TEST_F(LandsOfMine, AreLookedAfterInTheProfile) {
  auto list = OpenList();
  play.Picture("lands_profile");
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnModifyColor"));
  play.For(0.5);
  play.Picture("lands_color");
  Core::ui()->ClosePopup();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnModifyComment"));
  play.For(0.5);
  play.Picture("lands_motto");
  Core::ui()->ClosePopup();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnDevPoint"));
  play.For(0.5);
  play.Picture("lands_deeds");
  Core::ui()->ClosePopup();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeProfileLand/btnMainLand"));
  play.For(0.5);
  play.Picture("lands_main");
  ASSERT_TRUE(play.Tap("btnYes"));
  play.For(0.5);
  Core::ui()->Open<PopupLandInfo>()->SetData(Mine<LandState>()->lands[0]);
  play.For(0.5);
  play.Picture("lands_card");
  Core::ui()->ClearPopups();
  play.For(0.5);
  auto panel = Core::ui()->AddPanel<PanelNFTLand>(Ptr<Node>(FindNode("Popup")));
  panel->node()->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  panel->node()->SetSize({1050, 604});
  play.For(1.5);
  play.Picture("lands_wallet");
}

}  // namespace
}  // namespace ostravel

// The map's menu and windows.
#include "chain/land_actions.h"
#include "end_to_end/on_map.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/panel_area.h"
#include "field/popup_move_kingdom.h"
#include "field/world_change.h"
#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "profile/popup_skill_info.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/social_state.h"
#include "state/worlds.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

class MapPlaces : public OnMap {
 protected:
  void TapAndLook(const Ref<FieldObject>& fo, const char* name) {
    ASSERT_TRUE(fo) << name;
    TapObject(fo);
    play.For(0.6);
    EXPECT_TRUE(FieldMenu::instance->node()->active()) << name;
    play.Picture(name);
    FieldMenu::instance->Hide();
    play.For(0.4);  // a tap right after a menu has closed is ignored
  }
  // A neighbour without a peace shield.
  Ref<FieldObject> Neighbour(bool ally) {
    const auto& mine = Data()->kingdom->allianceId;
    for (auto& [id, fo] : Grid::foIdMap)
      if (fo->IsKingdom() && fo != Castle() && !fo->occupied->shield &&
          ally == (fo->occupied->allianceId == mine))
        return fo;
    return nullptr;
  }
};

TEST_F(MapPlaces, OpenTheirMenus) {
  State(R"({"alliance": true})");
  play.For(0.5);
  TapAndLook(Castle(), "MenuOwn");
  TapAndLook(Neighbour(false), "MenuEnemy");
  TapAndLook(Shrine(402), "MenuShrine");
  TapAndLook(Shrine(101), "MenuCouncil");
  TapAndLook(Near(20100201), "MenuFortress");
}

TEST_F(MapPlaces, AreScoutedAndCursed) {
  State(R"({"skills": {"10035": 1, "10036": 1}, "items": {"10102026": 1}})");
  APIService::ItemUse(10102026, 1);
  ASSERT_TRUE(play.Until([] { return Data()->IsShield(); }));
  auto button = [](const char* name) {
    return "buttons[" + std::to_string(FieldMenu::instance->buttonNames.IndexOf(name)) + "]";
  };
  TapObject(Neighbour(false));
  play.For(0.6);
  ASSERT_TRUE(play.Tap(button("Skill")));
  play.For(0.8);
  play.Picture("Skills");
  EXPECT_TRUE(play.Sees("panelSkillList/NodeSkill100"));
  ASSERT_TRUE(play.Tap("panelSkillList/NodeSkill100"));
  ASSERT_TRUE(play.Tap("PopupSkillInfo/btnUse"));
  auto asks = [&](const char* words) {
    return play.Until(
        [&] { return play.TextOf("PopupMessage/txtContent").find(words) != std::string::npos; });
  };
  ASSERT_TRUE(asks("no peace shield protects you for a while"));
  play.For(0.5);
  play.Picture("CurseForbidsShields");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(asks("ends your peace shield"));
  play.For(0.5);
  play.Picture("CurseEndsShield");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupSkillCutIn"); }));
  EXPECT_TRUE(play.Until([] { return !Data()->IsShield(); }));
  play.For(1.5);
  play.Picture("Curse");
  play.For(3);
  ASSERT_TRUE(play.Tap(button("Spy")));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([] { return !Data()->fieldTasks.empty(); }));
  EXPECT_FALSE(FieldMenu::instance->node()->active());
}

TEST_F(MapPlaces, ReceiveAWarCry) {
  const Vec2 home = Data()->kingdom->GetLoc();
  // Near enough that the map still knows the castle, and too far.
  for (const float cells : {25.f, 80.f}) {
    State(R"({"skills": {"10033": 1}})");
    FieldControl::instance->SetGrid(home + Vec2{home.x < 100 ? cells : -cells, 0});
    play.For(1);
    auto cry = Make<SkillData>();
    cry->code = Consts::A_SkillCode::battleCry_Attack;
    cry->level = 1;
    Core::ui()->Popup<PopupSkillInfo>()->SetInfo(cry, nullptr);
    ASSERT_TRUE(play.Tap("PopupSkillInfo/btnUse"));
    EXPECT_TRUE(play.Until([&] { return play.Sees("PopupSkillCutIn"); }, 5)) << cells;
    play.Until([&] { return !play.Sees("PopupSkillCutIn"); }, 5);
  }
}

TEST_F(MapPlaces, AreBookmarked) {
  auto enemy = Neighbour(false);
  TapObject(enemy);
  ASSERT_TRUE(play.Tap("panelInfo/btnBookmark"));
  ASSERT_TRUE(play.Tap("PopupBookmarkAdd/btnEnemy"));
  ASSERT_TRUE(play.Tap("PopupBookmarkAdd/btnAdd"));
  ASSERT_TRUE(play.Until([] { return !Data()->kingdom->bookmarks.empty(); }));
  FieldMenu::instance->Hide();
  FieldControl::instance->SetGrid(Data()->kingdom->GetLoc());
  ASSERT_TRUE(play.Tap("PanelArea/btnBookmark"));
  play.For(0.5);
  play.Picture("Bookmarks");
  ASSERT_TRUE(play.Tap("NodeBookmark/btnGo"));
  play.For(0.3);
  EXPECT_EQ(Grid::center, (Vec2{float(enemy->x()), float(enemy->y())}));
}

TEST_F(MapPlaces, AreSummarized) {
  State(R"({"alliance": true})");
  ASSERT_TRUE(play.Tap("btnWorldMap"));
  play.For(1);
  play.Picture("WorldMap");
  ASSERT_TRUE(play.Tap("PopupWorldMap/btnServer"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeServerList"); }));
  play.For(0.5);
  play.Picture("Worlds");
  ASSERT_TRUE(play.Tap("PopupServerList/btnBack"));
  play.For(0.3);

  // Dragging the overview doesn't move the map behind it. A tap shows the tapped place there.
  const Vec2 home = Grid::center, middle = Screen::ToPixels({}), left = Screen::ToPixels({-200, 0});
  pointer::QueuePress(0, middle);
  for (float way : {0.3f, 0.6f, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f, 1.f}) {
    pointer::QueueMove(0, middle + (left - middle) * way);
    play.For(0.05);
  }
  pointer::QueueRelease(0, left);
  play.For(1);
  EXPECT_EQ(Grid::center, home);
  pointer::QueuePress(0, middle);
  play.For(0.05);
  pointer::QueueRelease(0, middle);
  play.For(0.3);
  EXPECT_FALSE(play.Sees("PopupWorldMap"));
  EXPECT_NEAR(Grid::center.x, home.x + 50, 2);
  EXPECT_EQ(Grid::center.y, home.y);
}

TEST_F(MapPlaces, AreChosenForTheCastle) {
  State(R"({"items": {"10104002": 1}})");
  const auto before = Data()->kingdom->loc;
  auto move = Core::ui()->Open<PopupMoveKingdom>();
  ASSERT_TRUE(move);
  move->SetTeleportType(0);
  for (int x = before[1] + 5; !move->goArea->IsMovable(); x++) {
    FieldControl::instance->SetGrid({float(x), float(before[2])});
    play.For(0.2);
    ASSERT_LT(x, before[1] + 60);
  }
  const Vec2 goal = Grid::center;
  play.For(0.3);
  play.Picture("MoveKingdom");
  TapObject(Castle());
  EXPECT_FALSE(FieldMenu::instance->node()->active()) << "no menu opens meanwhile";
  FieldControl::instance->SetGrid(goal);
  ASSERT_TRUE(play.Tap("PopupMoveKingdom/btnTeleport"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return Castle() && Castle()->loc != before; }));
  play.For(1);
  play.Picture("Moved");
  EXPECT_FALSE(play.Sees("PopupMoveKingdom"));
  EXPECT_TRUE(play.Sees("PanelArea"));
  EXPECT_EQ(Data()->kingdom->loc, Castle()->loc);
  EXPECT_FALSE(play.Sees("PanelArea/btnReturn")) << "the player is at home";
}

// A random teleport moves the castle far away, and the reply is lost.
TEST_F(MapPlaces, ShowTheNewPlaceOfTheCastle) {
  State(R"({"items": {"10104001": 1}})");
  const Vec2 before = Data()->kingdom->GetLoc();
  play.Answer("/field/teleport", "unheard", true);
  APIService::SendMutation("/field/teleport");
  play.For(1);
  APIService::EnterKingdom();
  ASSERT_TRUE(play.Until([&] { return Data()->kingdom->GetLoc() != before; }));
  play.For(1);
  const int way = int(std::ceil((Data()->kingdom->GetLoc() - Grid::center).Length()));
  EXPECT_EQ(play.TextOf("PanelArea/txtDistance"), PanelArea::ColoredDistance(way));
}

TEST_F(MapPlaces, OpenInAnotherWorld) {
  ASSERT_TRUE(play.Tap("btnWorldMap"));
  ASSERT_TRUE(play.Tap("PopupWorldMap/btnServer"));
  ASSERT_TRUE(play.Tap("btnVisit"));
  ASSERT_TRUE(play.Until([] { return Data()->isVisitWorld && Grid::foIdMap.size() > 50; }));
  play.For(3);
  play.Picture("Visit");
  // The player's own lands are in his own world, so the buttons for them are hidden.
  for (const char* own : {"btnLand", "PanelArea/txtDistance", "PanelArea/direct"})
    EXPECT_FALSE(play.Sees(own)) << own;
  ASSERT_TRUE(play.Tap("btnWorldMap"));
  play.For(1);
  play.Picture("WorldMapOfAVisit");
  EXPECT_TRUE(play.Sees("btnOverlays[1]"));
  for (const char* lands : {"btnOverlays[0]", "btnOverlays[2]", "btnOverlays[3]"})
    EXPECT_FALSE(play.Sees(lands)) << lands;
  Core::ui()->ClosePopup();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PanelBottom/btnReturn"));
  EXPECT_TRUE(play.Until([&] { return !Data()->isVisitWorld && Castle(); }));
  play.For(3);
  play.Picture("Home");
}

// Letters, alarms and lands open the world they belong to, also during a visit.
TEST_F(MapPlaces, OpenInTheirOwnWorld) {
  const int own = Castle()->loc[0], other = own == 2 ? 3 : 2;
  auto land = Make<LandInfoData>();
  land->landId = Lands::IdOf(125, 130);
  for (const List<int>& place :
       {List<int>{other, 1010, 1050}, {own, 1000, 1020}, {other, 1010, 1050}, {own, 1004, 1044}}) {
    if (place[1] == 1004)
      LandActions::CloseWindowsAndGoTo(land);
    else
      EXPECT_TRUE(WorldChange::Show(place));
    ASSERT_TRUE(play.Until([&] {
      return Worlds::IdInView() == place[0] && Grid::foIdMap.size() > 50 &&
             !UIApp::instance->clouding;
    }));
    EXPECT_EQ(Grid::center, (Vec2{float(place[1]), float(place[2])}));
    play.For(3);
  }
}

// The map follows the castle to its new world, even when the reply to the move is lost.
TEST_F(MapPlaces, AreMovedToInAnotherWorld) {
  State(R"({"items": {"10104129": 2}, "alliance": ""})");
  for (const int world : {2, 1}) {
    if (world == 1) play.Answer("/kingdom/world/change", "unheard", true);
    ASSERT_TRUE(play.Tap("btnWorldMap"));
    ASSERT_TRUE(play.Tap("PopupWorldMap/btnServer"));
    ASSERT_TRUE(play.Tap("btnChange"));
    ASSERT_TRUE(play.Tap("PopupServerChange/objBtnServerChange"));
    ASSERT_TRUE(play.Until([&] { return Castle() && Castle()->loc[0] == world; })) << world;
    play.For(1.5);
    play.Picture("NewWorld");
    EXPECT_EQ(Data()->kingdom->worldId, world);
    EXPECT_EQ(SessionState<SocialState>()->channel, "w" + std::to_string(world));
    EXPECT_EQ(Grid::center, (Vec2{float(Castle()->x()), float(Castle()->y())}));
    EXPECT_GT(Grid::foIdMap.size(), 50u);
    EXPECT_FALSE(Find<Popup>());
  }
}

using Watchtower = InCity;

TEST_F(Watchtower, SendsScouts) {
  State(R"({"buildings": {"3": 8}})");
  Open(3, "Search", "PopupSearch");
  ASSERT_TRUE(play.Tap("PopupSearch/lstNodeSearchTarget[1]"));
  ASSERT_TRUE(play.Tap("btnSearching"));
  ASSERT_TRUE(play.Until([] { return bool(Data()->GetSearchTask()); }));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.For(1);
  play.Picture("Scouts");
  EXPECT_FALSE(Find<Popup>());
}

}  // namespace
}  // namespace ostravel

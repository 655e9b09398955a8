// The world map: opening it, moving around, visiting other worlds and returning.
#include "end_to_end/on_map.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "engine/host/sound.h"
#include "engine/ui/pointer.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/game_map.h"
#include "field/grid.h"
#include "field/panel_field_task.h"
#include "field/panel_find.h"
#include "field/socket_io_field.h"
#include "field/ui_field.h"
#include "field/world_change.h"
#include "kingdom/panel_alarm.h"
#include "march/march_view.h"
#include "march/popup_field_march.h"
#include "net/socket_io_kingdom.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_toast.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

class TheMap : public OnMap {
 protected:
  static bool Open() { return FieldControl::instance && !UIApp::instance->clouding; }
  // Drags one finger. With `two`, another one mirrors it, which zooms.
  void Draw(Vec2 from, Vec2 way, bool two = false) {
    constexpr int kSteps = 8;
    pointer::QueuePress(0, Screen::ToPixels(from), two);
    play.For(0.08);
    for (int i = 1; i <= kSteps; i++) {
      pointer::QueueMove(0, Screen::ToPixels(from + way * (float(i) / kSteps)));
      play.For(0.04);
    }
    pointer::QueueRelease(0, Screen::ToPixels(from + way));
    play.For(0.08);
  }
  // The connection is lost while the player looks elsewhere. The view must stay.
  void LosesItsLine() {
    const Json field = Json::Object().Set("channel", "field");
    Draw({0, 0}, {-700, 300});
    play.For(2);
    const Vec2 place = Grid::center;
    play.Tell("stop", field);
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupServerReconnecting"); }));
    play.Tell("start", field);
    ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupServerReconnecting"); }));
    ASSERT_TRUE(play.Until([] { return !Grid::foIdMap.empty(); }));
    EXPECT_EQ(Grid::center, place);
  }
  // Moves the view so that the castle is at this place of the screen, and taps it.
  void TapAt(Vec2 place, const FieldObject& castle) {
    const Vec2 middle = Grid::GetPos(castle.x(), castle.y()) + Vec2{70, 70};
    FieldControl::instance->SetPos(Vec3(place - middle * Grid::zoom));
    play.For(0.2);
    pointer::QueuePress(0, Screen::ToPixels(place));
    play.For(0.05);
    pointer::QueueRelease(0, Screen::ToPixels(place));
    play.For(0.6);
  }
  static std::string Menu() {
    auto menu = FieldMenu::instance;
    return menu && menu->node()->active() && menu->GetFieldObject() ? menu->GetFieldObject()->_id
                                                                    : "";
  }
};

TEST_F(TheMap, IsDraggedAndKeepsItsZoom) {
  const auto& home = Data()->kingdom->loc;
  EXPECT_EQ(Grid::center, (Vec2{float(home[1]), float(home[2])}));
  ASSERT_TRUE(Castle());
  const Json asked = Json::Object().Set("event", "/zone/enter/list/v4");
  EXPECT_EQ(play.Tell("messages", asked).Count(), 1) << "zones on the way there";
  play.Picture("map");

  // A drag that starts on the castle moves the view, and doesn't open its menu.
  const Vec2 before = Grid::pos.xy();
  Draw({0, 0}, {300, 160});
  play.For(2);  // the map keeps sliding
  EXPECT_LT(Grid::pos.x, before.x - 290);
  EXPECT_LT(Grid::pos.y, before.y - 150);
  EXPECT_EQ(Menu(), "");
  EXPECT_TRUE(FindAllActive<Popup>().empty());

  // The point between two fingers stays in place. The zoom is saved when they lift.
  for (int i = 0; i < 12; i++) Draw({-60, 0}, {-500, 0}, true);
  EXPECT_FLOAT_EQ(Grid::zoom, FieldControl::instance->ZOOM_MAX);
  for (int i = 0; i < 3; i++) Draw({-560, 0}, {400, 0}, true);
  const float zoom = Grid::zoom;
  EXPECT_LT(zoom, 1.9f);
  EXPECT_FLOAT_EQ(settings::GetFloat("zoom", 0), zoom);

  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  play.For(3);
  ASSERT_TRUE(play.Tap("btnField"));
  ASSERT_TRUE(play.Until(Open));
  EXPECT_FLOAT_EQ(Grid::zoom, zoom);
  EXPECT_EQ(Grid::center, (Vec2{float(home[1]), float(home[2])}));
}

// Phones have little memory, so pictures are freed when they are no longer visible.
TEST_F(TheMap, FreesInvisiblePictures) {
  Screen::ResizeWindow(480, 270);  // the same view is drawn sixteen times as fast
  Screen::SetUnseen(false);
  for (int visit = 0; visit < 2; visit++) {
    play.For(6);
    EXPECT_LT(Screen::PictureMemory(), 140) << "the map, with whoever marches by";
    ASSERT_TRUE(play.Tap("btnKingdom"));
    ASSERT_TRUE(play.Until([] { return !FieldControl::instance && !UIApp::instance->clouding; }));
    play.For(6);
    EXPECT_LT(Screen::PictureMemory(), 100) << "the city";
    ASSERT_TRUE(play.Tap("btnField"));
    ASSERT_TRUE(play.Until(Open));
  }
  Screen::SetUnseen(true);
}

// The cell of an empty field may get a monster.
TEST_F(TheMap, ReplacesTheTileOfAChangedObject) {
  const Ref<FieldObject> field = Near(20100101) ? Near(20100101) : Near(20100102);
  ASSERT_TRUE(field);
  FieldControl::instance->SetGrid({float(field->x()), float(field->y())});
  ASSERT_TRUE(play.Until([&] { return bool(field->tile); }));
  const Ptr<LabelTile> before = field->tile;
  play.Tell("push", Json::Parse(R"({"channel": "field", "event": "/field/object/update"})")
                        .Set("data", Json::Object().Set("fo", Json::Object()
                                                                  .Set("_id", field->_id)
                                                                  .Set("code", 20200101)
                                                                  .Set("level", 3)
                                                                  .Set("loc", Write(field->loc)))));
  ASSERT_TRUE(play.Until([&] { return field->code == 20200101 && field->tile != before; }));
  EXPECT_EQ(GameMap::GetTileType(field->tile->code), "MonsterTile");
  EXPECT_FALSE(before->node()->active()) << "nothing of the field stays";
}

TEST_F(TheMap, StopsAtTheWorldsEdge) {
  auto map = FieldControl::instance;
  map->SetGrid({1, 1});
  for (int i = 0; i < 3; i++) Draw({-400, -300}, {800, 600});
  play.For(2);
  EXPECT_FLOAT_EQ(Grid::pos.x, -256);
  EXPECT_FLOAT_EQ(Grid::pos.y, -256);
  play.Picture("map_corner");
}

// A tap hits the castle also on screens that are higher than the interface's 1080 units.
TEST_F(TheMap, HitsTheObjectUnderAFingerOnEveryScreen) {
  for (auto [width, height] : {std::pair{1440, 1080}, {2400, 1080}, {1920, 1080}}) {
    Screen::ResizeWindow(width, height);
    play.For(0.2);
    const Ref<FieldObject> castle = Castle();
    FieldControl::instance->SetGrid({float(castle->x() + 3), float(castle->y() - 2)});
    play.For(0.2);
    const Vec2 place =
        FieldControl::instance->node()->ToWorld() * Grid::GetPos(castle->x(), castle->y());
    const Vec2 pixel = Camera::Main()->WorldToScreen(place);  // where it is drawn
    pointer::QueuePress(0, pixel);
    play.For(0.05);
    pointer::QueueRelease(0, pixel);
    play.For(0.3);
    EXPECT_EQ(Menu(), castle->_id) << width;
    FieldMenu::instance->Hide();
  }
}

// A tap hits what is visible: a monster's head may cover the castle behind it.
TEST_F(TheMap, HitsATallMonsterAtItsHead) {
  const Ref<FieldObject> castle = Castle();
  const int x = castle->x(), y = castle->y() - 1;
  play.Tell("push",
            Json::Parse(R"({"channel": "field", "event": "/field/object/update"})")
                .Set("data", Json::Object().Set(
                                 "fo", Json::Object()
                                           .Set("_id", "giant")
                                           .Set("code", 20200206)
                                           .Set("level", 1)
                                           .Set("loc", Write(List<int>{castle->loc[0], x, y})))));
  ASSERT_TRUE(play.Until([] { return Grid::GetMap("giant") && Grid::GetMap("giant")->tile; }));
  play.For(1);
  const Vec2 head = Grid::GetPos(x, y) + Vec2{0, 110};
  ASSERT_EQ(Grid::GetMap(x, y + 1), castle);
  FieldControl::instance->SetPos(Vec3(head * -Grid::zoom));
  play.For(0.2);
  play.Picture("tall_monster");
  pointer::QueuePress(0, Screen::ToPixels({}));
  play.For(0.05);
  pointer::QueueRelease(0, Screen::ToPixels({}));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupFieldMarch"); }, 5));
}

// No invisible node takes taps near the screen's edges, and menus open there in full view.
TEST_F(TheMap, ReactsNearTheScreensEdges) {
  const Ref<FieldObject> castle = Castle();
  Find<PanelAlarm>()->btnWarning->SetActive(true);
  for (Vec2 place : {Vec2{-750, 60}, {400, 60}, {-640, 260}, {-270, 260}}) {
    TapAt(place, *castle);
    ASSERT_EQ(Menu(), castle->_id) << place.x;
    for (const char* mine : {"menu/goName", "menu/btnShare"})
      for (const char* other : {"btnPuzzle", "panelProfile", "btnWarning"})
        EXPECT_FALSE(play.Find(other)->WorldRect().Overlaps(play.Find(mine)->WorldRect()))
            << other << " over " << mine << " at " << place.x;
    play.Picture("map_menu_" + std::to_string(int(place.x)));
    ASSERT_TRUE(play.Tap("menu/buttons[20]"));
    play.For(0.3);
    play.Picture("map_emoji_" + std::to_string(int(place.x)));
    const Rect emoji = play.Find("panelEmojiTooltip")->WorldRect();
    for (const char* other : {"panelProfile", "btnPuzzle"})
      EXPECT_FALSE(play.Find(other)->WorldRect().Overlaps(emoji)) << other << " at " << place.x;
    ASSERT_TRUE(play.Tap("panelEmojiTooltip/btnHide"));
    application::Back();
    play.For(0.2);
    EXPECT_EQ(Menu(), "");
  }
}

TEST_F(TheMap, KeepsAMenusTitleClearOfAlarms) {
  const Ref<FieldObject> castle = Castle();
  TapAt({0, 260}, *castle);
  ASSERT_TRUE(play.Until([&] { return Menu() == castle->_id; }));
  play.Tell("push", Json::Parse(R"({"event": "/alarm/update",
    "data": {"count": {"attack": 1}, "beep": {"attack": true}}})"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("btnWarning"); }));
  EXPECT_TRUE(play.Until([&] {
    return !play.Find("btnWarning")->WorldRect().Overlaps(play.Find("menu/goName")->WorldRect());
  }));
  play.For(0.3);
  play.Picture("map_menu_alarm");
}

// A drag may start anywhere, also on a menu that moves with the map.
TEST_F(TheMap, IsDraggedFromMenuButtons) {
  auto drag = [&](const char* button, const char* window) {
    play.For(0.6);
    Node* at = play.Find(button);
    ASSERT_TRUE(at) << button;
    Draw(at->WorldPosition().xy(), {60, 90});
    play.For(1);
    EXPECT_FALSE(play.Sees(window));
    ASSERT_TRUE(play.Tap(button));
    EXPECT_TRUE(play.Until([&] { return play.Sees(window); })) << "a tap";
    Core::ui()->ClearPopups();
    play.For(1);
  };
  TapObject(Castle());
  drag("menu/buttons[4]", "PopupKingdomProfile");
  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  play.For(4);
  ASSERT_TRUE(play.Tap("objBuilding_1/imgBuilding"));
  drag("menu/buttons[6]", "PopupBuildingInfo");
}

// Scrolling the list of marches doesn't move the map.
TEST_F(TheMap, StaysInPlaceWhileAListScrolls) {
  State(R"({"wounded": [[{"code": 50100101, "amount": 50}]]})");
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeFieldTask/btnFocus"); }));
  play.For(1);
  const Vec2 place = Grid::center;
  Draw(play.Find("NodeFieldTask/btnFocus")->WorldRect().center(), {0, -200});
  play.For(0.5);
  EXPECT_EQ(Grid::center, place);
}

TEST_F(TheMap, StaysInPlaceBelowTheEmojiPanel) {
  TapObject(Castle());
  ASSERT_TRUE(play.Tap("buttons[20]"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelEmojiTooltip/NodeEmoji"); }));
  const Vec2 place = Grid::center;
  Draw(play.Find("panelEmojiTooltip/lstEmoji")->WorldRect().center(), {200, -150});
  play.For(0.5);
  EXPECT_EQ(Grid::center, place);
}

// At every zoom, the menu fits between chat, quest and resources.
TEST_F(TheMap, KeepsItsMenuVisible) {
  auto map = FieldControl::instance;
  const Ref<FieldObject> enemy =
      Nearest([&](auto& fo) { return fo.IsKingdom() && fo._id != Castle()->_id; });
  ASSERT_TRUE(enemy);
  const Vec2 half = Screen::Units() / 2;
  for (float zoom : {1.f, map->ZOOM_MAX}) {
    Grid::SetZoom(zoom);
    map->SetGrid({float(enemy->x()), float(enemy->y() + 1)});
    ASSERT_TRUE(play.Tap("btnSearch"));
    pointer::QueuePress(0, Screen::ToPixels({0, -60}));
    play.For(0.05);
    pointer::QueueRelease(0, Screen::ToPixels({0, -60}));
    play.For(1);
    ASSERT_EQ(Menu(), enemy->_id);
    play.Picture("map_menu_zoom_" + std::to_string(int(zoom * 100)));
    EXPECT_FALSE(play.Sees("panelFind/goContainer")) << "it would lie on the buttons";
    for (auto& button : map->menu->buttons) {
      if (!button->ActiveInTree()) continue;
      const Rect place = button->WorldRect();
      EXPECT_NEAR(place.w, 90, 1) << "as large as ever";
      for (const char* other : {"panelChat", "nodeMainQuest", "PanelTop"})
        EXPECT_FALSE(FindNode(other)->WorldRect().Overlaps(place)) << other << " at " << zoom;
    }
    EXPECT_LT(map->menu->goName->WorldRect().top(), half.y - 100);
    map->menu->Hide();
  }
}

TEST_F(TheMap, StaysOpenWhenTheConnectionIsLost) {
  const Vec2 home = Grid::center;
  LosesItsLine();
  EXPECT_NE(Grid::center, home);
  // Coming from the city, the map shows the player's castle.
  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([] { return !FieldControl::instance && !UIApp::instance->clouding; }));
  play.For(3);
  ASSERT_TRUE(play.Tap("btnField"));
  ASSERT_TRUE(play.Until(Open));
  EXPECT_EQ(Grid::center, home);
}

TEST_F(TheMap, KeepsItsZoomWhenReconnectingBelowAWindow) {
  const float zoom = Grid::zoom;
  const auto orc = Nearest([](auto& fo) { return fo.IsMonster(); });
  Core::ui()->Open<PopupFieldMarch>()->Set(orc, false);
  play.For(1);
  LosesItsLine();
  if (auto window = Find<PopupFieldMarch>()) window->Close();
  play.For(1);
  EXPECT_EQ(Grid::zoom, zoom);
  EXPECT_EQ(FieldControl::instance->node()->scale().x, zoom);
}

TEST_F(TheMap, ReactsAtOnceAfterAReconnect) {
  auto map = FieldControl::instance;
  const float zoom = Grid::zoom;
  const auto castle = Castle(), orc = Nearest([](auto&fo) { return fo.IsMonster(); });
  ASSERT_TRUE(castle && orc);
  Core::ui()->Open<PopupFieldMarch>()->Set(orc, false);
  play.For(1);
  Find<PopupFieldMarch>()->Close();
  ASSERT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
  play.For(0.1);
  ASSERT_NE(map->node()->scale().x, zoom) << "it still returns";
  map->ShowGridMenu({float(castle->x()), float(castle->y())});
  play.For(1);
  EXPECT_EQ(Menu(), castle->_id);
  EXPECT_EQ(Grid::zoom, zoom);
  EXPECT_EQ(map->node()->scale().x, zoom);
}

TEST_F(TheMap, KeepsTheViewOfTheNewWindow) {
  const auto orc = Nearest([](auto& fo) { return fo.IsMonster(); });
  ASSERT_TRUE(orc);
  const auto other = Nearest([&](auto& fo) { return fo.IsMonster() && fo._id != orc->_id; });
  ASSERT_TRUE(other);
  const auto tasks = PanelFieldTask::instance;
  Core::ui()->Open<PopupFieldMarch>()->Set(orc, false);
  play.For(1);
  Find<PopupFieldMarch>()->Close();
  Core::ui()->Open<PopupFieldMarch>()->Set(other, false);
  play.For(1);
  ASSERT_EQ(FindAllActive<PopupFieldMarch>().Count(), 1);
  EXPECT_NE(FieldControl::instance->node()->scale().x, Grid::zoom);
  EXPECT_FALSE(tasks->node()->ActiveInTree()) << "they would lie over what the window is about";
  Find<PopupFieldMarch>()->Close();
  play.For(1);
  EXPECT_EQ(FieldControl::instance->node()->scale().x, Grid::zoom);
  EXPECT_TRUE(tasks->node()->ActiveInTree());
}

TEST_F(TheMap, VisitsAnotherWorldAndReturns) {
  const int own = Data()->kingdom->worldId, other = own == 2 ? 3 : 2;
  UIApp::instance->FadeInCloud();
  SocketIOField::instance()->VisitWorld(other);
  Find<UIField>()->VisitMode(other);
  ASSERT_TRUE(play.Until(Open));
  play.For(3);
  EXPECT_FALSE(Castle());
  EXPECT_FALSE(Grid::foIdMap.empty());
  EXPECT_EQ(Find<UIField>()->txtServer->text(), "Visiting world " + std::to_string(other));
  LosesItsLine();
  EXPECT_TRUE(Data()->isVisitWorld);
  play.Picture("map_visit");
  ASSERT_TRUE(play.Tap("btnReturn"));
  ASSERT_TRUE(play.Until([] { return Open() && !Data()->isVisitWorld; }));
  ASSERT_TRUE(play.Until([&] { return bool(Castle()); }));
  EXPECT_EQ(Find<UIField>()->txtServer->text(), "");
}

TEST_F(TheMap, ReturnsToTheCityWithoutAReply) {
  const Json field = Json::Object().Set("channel", "field");
  harness::AllowFailure("");
  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  play.For(3);
  play.Tell("stop", field);
  ASSERT_TRUE(play.Tap("btnField"));
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Field"; }));
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupToast"); }));
  EXPECT_TRUE(play.Until([] { return !UIApp::instance->goInter->active(); }));
  play.Tell("start", field);
  ASSERT_TRUE(play.Tap("btnField"));
  EXPECT_TRUE(play.Until(Open)) << "and later there again";
}

// The connection was lost in the city. A push that opens another world comes while the clouds
// close.
TEST_F(TheMap, OpensDespitePushesOnTheWay) {
  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("btnField") && !UIApp::instance->changing; }));
  play.For(2);
  ASSERT_TRUE(play.Tap("btnField"));
  SocketIOKingdom::instance()->ResyncOnceInGame();
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Field" && Open(); }));
  play.For(2);
  EXPECT_EQ(Scenes::Active(), "Field");
}

// The reply to linking an account is lost. The client logs in again, so the map's data has a new
// key.
TEST_F(TheMap, LoadsZonesAfterANewLogin) {
  Core::ui()->Open<PopupKingdomProfile>();
  ASSERT_TRUE(play.Tap("PopupKingdomProfile/objTab[2]"));
  play.Answer("/auth/link", "unheard", true);
  ASSERT_TRUE(play.Tap("panelAccount/btnGoogle"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("panelAccount/txtLoginId"); }));
  play.For(1);
  play.Picture("map_linked");
  Core::ui()->ClearPopups();
  play.For(1);
  const auto& home = Data()->kingdom->loc;
  const Vec2 there{float(home[1] < 1000 ? home[1] + 200 : home[1] - 200), float(home[2])};
  auto isThere = [&](const FieldObject& fo) {
    return (Vec2{float(fo.x()), float(fo.y())} - there).Length() < 20;
  };
  ASSERT_FALSE(Nearest(isThere));
  FieldControl::instance->SetGrid(there);
  EXPECT_TRUE(play.Until([&] { return bool(Nearest(isThere)); }));
  play.For(1);
  play.Picture("map_after_login");
}

// The connection is open, but no reply comes. The player must not be stuck on an empty map or
// behind clouds.
TEST_F(TheMap, ReturnsFromAnEmptyWorld) {
  harness::AllowFailure("");
  play.Tell("quiet");  // the invitation that comes after two minutes would cover the buttons
  const Json field = Json::Object().Set("channel", "field");
  const int other = Data()->kingdom->worldId == 2 ? 3 : 2;
  auto visit = [&] {
    UIApp::instance->FadeInCloud();
    SocketIOField::instance()->VisitWorld(other);
    Find<UIField>()->VisitMode(other);
  };
  const std::function<void()> ways[] = {
      [&] { visit(); }, [&] { ASSERT_TRUE(play.Tap("btnReturn")); },
      [&] {  // the connection returns, but still no reply
        play.Tell("stop", field);
        ASSERT_TRUE(play.Until([&] { return play.Sees("PopupServerReconnecting"); }));
      },
      [&] {  // to a war, with the whole kingdom
        play.For(12);
        UIApp::instance->FadeInCloud();
        SocketIOField::instance()->EnterBF();
      }};
  for (int i = 0; i < 4; i++) {
    SCOPED_TRACE(i);
    if (i == 1) {
      visit();
      ASSERT_TRUE(play.Until(Open));
      play.For(3);
    }
    play.Tell("silence");
    ways[i]();
    ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
    EXPECT_TRUE(play.Until([&] { return play.Sees("PopupToast"); }));
    EXPECT_TRUE(play.Until([] { return !UIApp::instance->goInter->active(); }));
    EXPECT_FALSE(Data()->isVisitWorld);
    play.Tell("start", field);
    ASSERT_TRUE(play.Tap("btnField"));
    ASSERT_TRUE(play.Until(Open)) << "and later there again";
    play.For(3);
  }
}

// The connection stays open, but the zones requested during a drag never come.
TEST_F(TheMap, RetriesMissingZones) {
  play.Tell("silence");
  const Vec2 far = Grid::center + Vec2{200, 0};
  FieldControl::instance->SetGrid(far);
  auto there = [&] {  // pushes of the old view may still come
    for (auto& [id, fo] : Grid::foIdMap)
      if (std::abs(float(fo->x()) - far.x) < 32) return true;
    return false;
  };
  play.For(2);
  EXPECT_FALSE(there());
  play.Tell("start", Json::Object().Set("channel", "field"));
  EXPECT_TRUE(play.Until(there));
}

TEST_F(TheMap, FindsMonstersInZonesThatAreLoading) {
  const Vec2 far = Grid::center + Vec2{200, 0};
  FieldControl::instance->SetGrid(far);
  Find<PanelFind>()->StartSearch(Consts::FoCode::monster, 0);
  EXPECT_TRUE(play.Until([&] { return Grid::center != far; }));
}

// Bookmarks, letters and chats may refer to objects that no longer exist.
TEST_F(TheMap, ExplainsThatAnObjectIsGone) {
  auto monster = Near(Consts::FoCode::monster_1);
  ASSERT_TRUE(monster);
  const List<int> loc = monster->loc;
  play.Tell("push", Json::Object()
                        .Set("channel", "field")
                        .Set("event", "/field/object/remove")
                        .Set("data", Json::Object().Set("_id", monster->_id)));
  ASSERT_TRUE(play.Until([&] { return !Grid::HasMap(monster); }));
  WorldChange::GoToObject(loc);
  EXPECT_TRUE(play.Until([] {
    auto told = ostravel::Find<PopupError>();
    return told && told->txtMessage->text() == Common::GetI2Text("error_not_exist_fo");
  }));
}

// The bookmark is added even if the window was closed before the reply.
TEST_F(TheMap, KeepsABookmarkWhoseWindowWasClosed) {
  TapObject(Castle());
  play.Answer("/kingdom/bookmark/add", "late", 1000);
  ASSERT_TRUE(play.Tap("menu/btnBookmark"));
  ASSERT_TRUE(play.Tap("PopupBookmarkAdd/btnAdd"));
  Core::ui()->ClearPopups();
  ASSERT_TRUE(play.Until([] { return !Data()->kingdom->bookmarks.empty(); }));
  EXPECT_EQ(Data()->kingdom->bookmarks[0]->loc, Castle()->loc);
  play.For(0.2);
  EXPECT_EQ(Data()->kingdom->bookmarks.Count(), 1);
  EXPECT_TRUE(play.Sees("menu/goBookmark"));
}

// A march moves along its route, which is drawn, and can be tapped.
TEST_F(TheMap, ShowsMarches) {
  const auto& home = Data()->kingdom->loc;
  auto march = Make<MarchObject>();
  march->_id = "march";
  march->kingdomId = "a neighbour";
  march->marchType = Consts::MarchType::battle;
  march->state = Consts::MarchState::march;
  march->fromLoc = {home[0], home[1] - 4, home[2] + 1};
  march->toLoc = {home[0], home[1] + 6, home[2] + 3};
  march->time = 100;  // slow enough to be tapped
  march->startTime = Data()->GetServerTime();
  for (int code : {50100101, 50100202, 50100303}) {
    auto troops = Make<TroopsData>();
    troops->code = code;
    march->troops.Add(troops);
  }
  Grid::marchIdMap[march->_id] = march;
  ASSERT_TRUE(play.Until([&] { return bool(march->view); }));
  const Vec2 before = march->view->node()->position().xy();
  play.For(5);
  const Vec2 way = march->view->node()->position().xy() - before;
  EXPECT_GT(way.x * march->direct.x + way.y * march->direct.y, 0);
  play.Picture("Marches");
  ASSERT_TRUE(play.Tap("panelFind/btnSearch"));
  ASSERT_TRUE(play.Sees("panelFind/goContainer"));
  Grid::foIndexMap.clear();  // so that the tap can't hit an object
  const Vec2 place = march->view->node()->position().xy();
  FieldControl::instance->SetPos(Vec3(-place * Grid::zoom));
  pointer::QueuePress(0, Screen::ToPixels({}));
  play.For(0.05);
  pointer::QueueRelease(0, Screen::ToPixels({}));
  EXPECT_TRUE(play.Until([&] { return FieldMenu::instance->mo == march; }, 2));
  EXPECT_FALSE(play.Sees("panelFind/goContainer")) << "it would lie on the emoji";
}

// Dragging the map stops following a march, and opens nothing.
TEST_F(TheMap, StopsFollowingAMarchWhenDragged) {
  const auto& home = Data()->kingdom->loc;
  auto march = Make<MarchObject>();
  march->_id = "march";
  march->state = Consts::MarchState::march;
  march->fromLoc = {home[0], home[1] - 2, home[2]};
  march->toLoc = {home[0], home[1] - 6, home[2]};
  march->time = 1000;
  march->startTime = Data()->GetServerTime();
  Grid::marchIdMap[march->_id] = march;
  ASSERT_TRUE(play.Until([&] { return bool(march->view); }));
  FieldControl::instance->ShowMarchMenu(march);
  play.For(1);
  ASSERT_EQ(FieldMenu::instance->mo, march);
  const Vec2 cell = Grid::GetPos(home[1], home[2]);
  const Vec2 castle = FieldControl::instance->node()->ToWorld() * cell;
  Draw(castle + Vec2{0, 200}, {0, -200});
  play.For(0.5);
  EXPECT_FALSE(FieldMenu::instance->mo);
  EXPECT_EQ(Menu(), "");
}

// The troops were marching when the player left the map, and have returned since.
TEST_F(TheMap, StopsTheSoundOfFinishedMarches) {
  auto march = Make<MarchObject>();
  march->_id = "march";
  march->kingdomId = Data()->kingdom->_id;
  march->state = Consts::MarchState::march;
  march->fromLoc = march->toLoc = Data()->kingdom->loc;
  Grid::marchIdMap[march->_id] = march;
  const auto heard = [] {
    const auto sources = Core::sound()->node()->AllHereOrBelow<SoundSource>();
    return std::any_of(sources.begin(), sources.end(), [](const auto& source) {
      return source->IsPlaying() && source->loop && source->clip->name.starts_with("osv_effect");
    });
  };
  ASSERT_TRUE(play.Until(heard));
  Core::sound()->SetEffect(false);
  EXPECT_TRUE(play.Until([&] { return !heard(); })) << "they march on, unheard";
  Core::sound()->SetEffect(true);
  ASSERT_TRUE(play.Until(heard));
  ASSERT_TRUE(play.Tap("btnKingdom"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("btnField") && !UIApp::instance->changing; }));
  play.For(2);
  ASSERT_FALSE(heard());
  ASSERT_TRUE(play.Tap("btnField"));
  bool again = false;
  ASSERT_TRUE(play.Until([&] { return again |= heard(), Scenes::Active() == "Field" && Open(); }));
  EXPECT_FALSE(again);
}

// A monster is animated until the troops leave, even if it is loaded after the march.
TEST_F(TheMap, AnimatesAttackedMonsters) {
  const Ref<FieldObject> orc = Near(20200101);
  FieldControl::instance->SetGrid({float(orc->x()), float(orc->y())});
  Grid::RemoveMap(orc);
  auto march = Make<MarchObject>();
  march->_id = "march";
  march->marchType = Consts::MarchType::attack_monster;
  march->state = Consts::MarchState::attack;
  march->fromLoc = Data()->kingdom->loc;
  march->toLoc = orc->loc;
  Grid::marchIdMap[march->_id] = march;
  ASSERT_TRUE(play.Until([&] { return bool(march->view); }));
  play.For(0.2);
  Grid::SetMap(orc);
  Grid::RenderTiles();
  auto strikes = [&] { return orc->tile->spineTile->GetAnim().find("_atk_") != std::string::npos; };
  EXPECT_TRUE(play.Until(strikes, 2));
  march->Remove();
  EXPECT_TRUE(play.Until([&] { return !strikes(); }, 2));
}

}  // namespace
}  // namespace ostravel

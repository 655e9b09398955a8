// The map's windows: what they show of replies, and which requests they send.
#include "alliance/popup_build_alliance_building.h"
#include "engine/core/wall_clock.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/panel_target_info.h"
#include "field/places.h"
#include "field/popup_bookmark.h"
#include "field/popup_field_info.h"
#include "field/popup_find_kingdom.h"
#include "field/popup_migration.h"
#include "field/popup_monster_invasion.h"
#include "field/popup_move_kingdom.h"
#include "field/popup_search.h"
#include "field/popup_server_list.h"
#include "field/popup_world_map.h"
#include "net/event_manager.h"
#include "services/common.h"
#include "services/input_manager.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/city_records.h"
#include "state/contest_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/menu_rows.h"
#include "ui/popup_message.h"

namespace ostravel {
namespace {

struct MapWindows : Places {
  template <class T>
  Ptr<T> Open() {
    Background();
    auto popup = Core::ui()->Popup<T>();
    Frames(2);
    return popup;
  }
  static void Rules(const std::string& json) {
    auto table = Make<Table>();
    ReadInto(Quoted(json), ClassOf<Table>(), table.get());
    Table::Init(table);
  }
  void Look(const char* name) {
    Pass(0.4);
    Picture(name);
  }
};

}  // namespace

// --- places

TEST_F(MapWindows, IgnoreRepliesAboutOtherFields) {
  Rules("{'field_object': [{'code': 20100101, 'level': 7, 'production': 5000}]}");
  auto field = Put("'_id': 'wheat', 'code': 20100101, 'level': 7, 'loc': [1, 40, 50]");
  Background();
  auto info = Core::ui()->Popup<PopupFieldInfo>();
  info->Set(field);
  Frames(2);
  Reply("/field/fieldobject/info",
        "{'result': true, 'fo': {'_id': 'wheat', 'code': 20100101, 'level': 7, 'loc': [1, 40, 50],"
        " 'param': {'value': 1200}, 'occupied': {'id': 'bo'}}}");
  Reply("/field/fieldobject/info",
        "{'result': true, 'fo': {'_id': 'other', 'code': 20100101, 'level': 7, 'loc': [1, 9, 9],"
        " 'param': {'value': 7}}}");
  EXPECT_EQ(Says(info->txtResourceRemain), "1200/5000");
  EXPECT_EQ(Says(info->txtResourceTotal), "5,000");
  EXPECT_EQ(Says(info->txtResourceTitle), Says("fo_20100101") + " <color=#fbf17f>Lv.</color>7");
  EXPECT_TRUE(info->panelOccupy->active());
  Look("field_info");
  field->param.Set("value", 700);
  field->occupied = nullptr;
  EventManager::TriggerEvent("s/field/object/update", "/field/object/update");
  Frames(2);
  EXPECT_EQ(Says(info->txtResourceRemain), "700/5000");
  EXPECT_TRUE(info->panelEmpty->active());
}

TEST_F(MapWindows, StartAnInvasionOfTheSelectedLevel) {
  auto fortress = Put("'_id': 'fort', 'code': 20100201, 'loc': [1, 40, 50]");
  auto popup = Open<PopupMonsterInvasion>();
  popup->Set(fortress);
  Look("monster_invasion");
  Asked();
  Tap(popup->btnLimit[2]);
  EXPECT_EQ(Asked(),
            R"( /field/monsterinvade/start{"fromId":"fort","toLoc":[1,40,50],"difficulty":3})");
  Reply("/field/monsterinvade/start", "{'result': false}");
  EXPECT_FALSE(popup->IsLoading());
  EXPECT_TRUE(Core::ui()->Get<PopupMonsterInvasion>());
  Tap(popup->btnLimit[2]);
  Reply("/field/monsterinvade/start", "{'result': true}");
  EXPECT_FALSE(Core::ui()->Get<PopupMonsterInvasion>());
}

TEST_F(MapWindows, OfferNoLevelsDuringAnInvasion) {
  auto fortress = Put("'_id': 'fort', 'code': 20100201, 'loc': [1, 40, 50]");
  auto popup = Open<PopupMonsterInvasion>();
  popup->Set(fortress);
  EXPECT_EQ(Says(popup->objTitle->Get<Text>()), Says("INVASION_DESC"));
  data->kingdom->allianceId.clear();
  Frames(20);
  EXPECT_EQ(Says(popup->objTitle->Get<Text>()), Says("error_not_in_alliance"));
  EXPECT_FALSE(popup->btnLimit[0]->Get<Button>()->interactable);
  data->kingdom->allianceId = "oak";
  SessionState<AllianceState>()->myAllianceInfo =
      Read<AllianceInfoData>(Quoted("{'my': {'rank': 4}}"));
  Frames(20);
  EXPECT_EQ(Says(popup->objTitle->Get<Text>()), Says("error_not_leader"));
  Put("'_id': 'fort', 'code': 20100201, 'loc': [1, 40, 50], 'param': {'status': 1}");
  Frames(20);
  EXPECT_EQ(Says(popup->objTitle->Get<Text>()), Says("error_already_started_fortress"));
  for (auto& button : popup->btnLimit) EXPECT_FALSE(button->Get<Button>()->interactable);
}

TEST_F(MapWindows, DescribeAMarchsTarget) {
  Rules(
      "{'field_monster': [{'code': 20200101, 'level': 5, 'amount': 1000, 'xp': 30,"
      " 'attack': 1200, 'defense': 80}],"
      " 'monster_buff': [{'code': 1, 'ability_1': 67, 'ability_type_1': 2,"
      " 'ability_value_1': 0.05}]}");
  Background();
  auto monster = Core::res()->Instant<PanelMonsterInfo>(FindNode("View"));
  monster->Set(Put("'_id': 'orc', 'code': 20200101, 'level': 5, 'loc': [1, 40, 50]"));
  monster->node()->SetPosition(Vec2{-400, 0});
  List<Ref<ItemData>> rewards;
  for (int code : {10101013, 10101022, 10104024})
    rewards.Add(Read<ItemData>(Quoted("{'amount': 1, 'code': " + std::to_string(code) + "}")));
  monster->SetInfo(1500, rewards);
  Frames(2);
  EXPECT_EQ(Says(monster->txtRemain), "1,000/1,000");
  EXPECT_EQ(monster->imgRemain->FillAmount(), 1);
  Grid::GetMap("orc")->param = Quoted("{'value': 250}");
  EventManager::TriggerEvent("s/field/object/update", "/field/object/update", {});
  EXPECT_EQ(Says(monster->txtRemain), "250/1,000") << "somebody else has wounded it";
  auto charm = Core::res()->Instant<PanelCharmInfo>(FindNode("View"));
  charm->Set(
      Put("'_id': 'charm', 'code': 20500101, 'loc': [1, 44, 50],"
          " 'param': {'charmCode': 1}"));
  charm->node()->SetPosition(Vec2{400, 0});
  Frames(2);
  EXPECT_NE(Says(charm->txtDesc).find("5"), std::string::npos);
  Look("targets");
  Tap(monster->btnReward);
  EXPECT_TRUE(monster->panelReward->active());
  Look("rewards");
}

// --- bookmarks

TEST_F(MapWindows, ShowBookmarks) {
  const char* all[] = {"'name': 'Wheat fields', 'loc': [1, 140, 100], 'mark': 1",
                       "'name': 'Bo', 'loc': [1, 100, 800], 'mark': 2",
                       "'name': 'Bridge', 'loc': [2, 105, 100]"};
  for (const char* mark : all)
    data->kingdom->bookmarks.Add(Read<BookmarkData>(Quoted(std::string("{") + mark + "}")));
  auto popup = Open<PopupBookmark>();
  Look("bookmarks");
  auto names = [&] {
    std::string text;
    for (auto& row : popup->lstBookmark->items)
      if (row->node()->active())
        text += Says(dynamic_cast<NodeBookmark*>(row.get())->txtName) + ";";
    return text;
  };
  EXPECT_EQ(names(), "Wheat fields;Bo;Bridge;");
  popup->lstTab->Select(2);
  EXPECT_EQ(names(), "Bo;");
  popup->lstTab->Select(1);
  auto row = popup->lstBookmark->Get<NodeBookmark>(0);
  EXPECT_EQ(Says(row->txtDistance), "<color=#54FF00>40 km</color>");
  Asked();
  row->Remove();
  EXPECT_EQ(Asked(), R"( /kingdom/bookmark/remove{"loc":[1,140,100]})");
  Reply("/kingdom/bookmark/remove", "{'result': false}");
  EXPECT_EQ(names(), "Wheat fields;");
  row->Remove();
  Reply("/kingdom/bookmark/remove", "{'result': true}");
  EXPECT_EQ(names(), "");
  EXPECT_EQ(data->kingdom->bookmarks.Count(), 2);
}

TEST_F(MapWindows, LimitTheNameOfABookmark) {
  auto bo = Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'name': 'Bo'}");
  int marked = 0;
  auto popup = Open<PopupBookmarkAdd>();
  popup->Set(bo, Handler::Detached([&] { marked++; }));
  Look("bookmark_add");
  Asked();
  const std::string castle = "\U0001F3F0";  // counts as two characters
  std::string longest;
  for (int i = 0; i < 20; i++) longest += castle;
  UI::SetText(popup->txtLocationName, longest + "!");
  popup->Add();
  EXPECT_EQ(Asked(), "");
  EXPECT_EQ(popup->txtLocationName->text(), longest);
  UI::SetText(popup->txtLocationName, " ");
  popup->Add();
  EXPECT_NE(Asked().find(bo->name()), std::string::npos) << "nobody finds a mark without a name";
  Reply("/kingdom/bookmark/add", "{'result': false}");
  UI::SetText(popup->txtLocationName, longest);
  popup->SetType(PopupBookmarkAdd::ENEMY);
  popup->Add();
  EXPECT_NE(Asked().find(R"("loc":[1,40,50],"mark":2)"), std::string::npos);
  Reply("/kingdom/bookmark/add", "{'result': false}");
  EXPECT_TRUE(data->kingdom->bookmarks.empty());
  popup->Add();
  Reply("/kingdom/bookmark/add", "{'result': true}");
  EXPECT_EQ(marked, 1);
  ASSERT_EQ(data->kingdom->bookmarks.Count(), 1);
  EXPECT_EQ(data->kingdom->bookmarks[0]->name, longest);
  EXPECT_FALSE(Core::ui()->Get<PopupBookmarkAdd>());
}

TEST_F(MapWindows, KeepTheDraftOfABookmark) {
  auto bo = Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'name': 'Bo'}");
  auto name = [&] {
    auto popup = Open<PopupBookmarkAdd>();
    popup->Set(bo, {});
    return popup->txtLocationName;
  };
  UI::SetText(name(), "The old mill");
  Core::ui()->ClearPopups();  // happens when the connection is lost
  Frames(2);
  EXPECT_EQ(name()->text(), "The old mill");
}

// --- other places

TEST_F(MapWindows, AcceptOnlyCellsOfTheMap) {
  auto popup = Open<PopupFindKingdom>();
  Look("find_kingdom");
  const struct {
    const char *x, *y;
    bool goes;
  } cases[] = {{"2048", "0", false},
               {"99999999999", "1", false},
               {"", "1", false},
               {"1.5", "0", false},
               {"2,047", "0", true}};
  for (const auto& c : cases) {
    UI::SetText(popup->txtPosX, c.x);
    UI::SetText(popup->txtPosY, c.y);
    popup->Go();
    EXPECT_EQ(popup->node()->destroyed(), c.goes) << c.x;
    if (c.goes) break;
    EXPECT_EQ(Toast(), *c.x ? Says("error_cant_move") : "");
  }
}

TEST_F(MapWindows, LimitTheDistanceOfScouts) {
  std::string rows;
  for (int level = 1; level <= 7; level++)
    rows += (rows.empty() ? "" : ",") + std::string("{'code': ") + std::to_string(level) +
            ", 'time': " + std::to_string(10 * level) +
            ", 'distance': " + std::to_string(300 * level) +
            ", 'unlock': " + std::to_string(3 * level) + "}";
  Rules("{'watchtower': [" + rows + "]}");
  const struct {
    int allowed, chosen;
    const char* asked;
  } cases[] = {{3, 2, R"( /kingdom/watchtower/search{"searchType":1,"level":2})"},
               {9, 6, R"( /kingdom/watchtower/search{"searchType":1,"level":6})"},
               {0, -1, ""}};
  for (const auto& c : cases) {
    data->kingdom->boost->total = {{16, 1, float(c.allowed)}};
    auto popup = Open<PopupSearch>();
    EXPECT_EQ(popup->selectTimeIdx, c.chosen);
    popup->OnClickTime(c.allowed);
    popup->OnClickTarget(1);
    if (c.allowed == 3) Look("search");
    Asked();
    popup->OnClickSearch();
    EXPECT_EQ(Asked(), c.asked);
    popup->Hide();
    Frames(1);
  }
}

TEST_F(MapWindows, RaiseTheLimitWithTheTowersLevel) {
  data->kingdom->boost->total = {{16, 1, 1}};
  auto popup = Open<PopupSearch>();
  auto locked = [&] {
    int count = 0;
    for (auto& one : popup->lstNodeSearchTime) count += one->objLock->active();
    return count;
  };
  EXPECT_EQ(locked(), 6);
  data->kingdom->boost->total = {{16, 1, 3}};
  EventManager::TriggerEvent("s/boost/update", "/boost/update", {});
  EXPECT_EQ(locked(), 4);
  EXPECT_EQ(popup->selectTimeIdx, 0) << "as it was chosen";
}

// --- the world's overview

// A site's sign covers dozens of cells and the castles there.
TEST_F(MapWindows, OpenTheTappedSignOrBookmark) {
  harness::LoadBundles({"map"});
  Core::res()->Instant("SceneField", Ptr<Node>());
  Frames(2);
  const Vec2 site{1060, 1030}, home{1050, 1020}, friends{970, 1000};
  const struct {
    Vec2 on, off;  // the tapped point: a cell, and the distance from it in units
    Vec2 leads;
  } cases[] = {{site, {-120, 166}, site}, {home, {20, 70}, home}, {friends, {10, 60}, friends}};
  for (const auto& c : cases) {
    FieldControl::instance->SetGrid({1024, 1024});
    auto map = Open<PopupWorldMap>();
    Reply("/field/worldmap/objects",
          "{'result': true, 'objects': [{'type': 0, 'loc': [1, 1050, 1020]},"
          " {'type': 5, 'loc': [1, 970, 1000]}]}");
    Reply("/field/worldmap/shrines",
          "{'result': true, 'objects': [{'type': 3, 'loc': [1, 1060, 1030], 'shrine': {'code': "
          "401}}]}");
    Frames(2);
    const Vec2 place = Screen::ToPixels((c.on - Grid::center) * PopupWorldMap::CELL + c.off);
    pointer::QueuePress(0, place);
    Frames(1);
    pointer::QueueRelease(0, place);
    Frames(2);
    EXPECT_FALSE(map);
    EXPECT_EQ(Grid::center, c.leads);
  }
}

// Scrolling the list of worlds doesn't move the map.
TEST_F(MapWindows, DontMoveBelowOtherWindows) {
  Grid::SetCenter(1024, 1024);
  auto map = Open<PopupWorldMap>();
  auto drag = [this] {
    const Vec2 from = Screen::ToPixels({0, 0});
    pointer::QueuePress(0, from);
    for (int step = 1; step <= 5; step++) {
      Frames(1);
      pointer::QueueMove(0, from + Vec2{0, 30.f * float(step)});
    }
    Frames(1);
    pointer::QueueRelease(0, from + Vec2{0, 150});
    Frames(60);
  };
  const Vec2 before = map->container->position().xy();
  auto worlds = Open<PopupServerList>();
  drag();
  EXPECT_EQ(map->container->position().xy(), before);
  worlds->NoAniHide();
  Frames(3);
  drag();
  EXPECT_NE(map->container->position().xy(), before);
}

TEST_F(MapWindows, ShowTheWorldsOverview) {
  Grid::SetCenter(1024, 1024);
  auto map = Open<PopupWorldMap>();
  EXPECT_EQ(map->container->position().xy(), Vec2());
  Reply("/field/worldmap/objects",
        "{'result': true, 'objects': [{'type': 0, 'loc': [1, 1010, 1000]},"
        " {'type': 1, 'loc': [1, 900, 1100]}, {'type': 2, 'loc': [1, 950, 1040]},"
        " {'type': 3, 'loc': [1, 2047, 2047]}, {'type': 3, 'loc': [1, 1100, 960]},"
        " {'type': 4, 'loc': [1, 1180, 1080]}, {'type': 5, 'loc': [1, 960, 940]},"
        " {'type': 6, 'loc': [1, 1130, 1120]}, {'type': 19, 'loc': [1, 8, 8]},"
        " {'type': 20, 'loc': [1, 860, 980]}]}");
  Look("world_map");
  auto pixels = FindAllActive<OverlayObject>()[0]->minitexture->Pixels();
  auto at = [&](int x, int y) {
    const uint8_t* p = &pixels[size_t((255 - y) * 256 + x) * 4];
    return List<int>{p[0], p[1], p[2]};
  };
  const List<int> red{255, 0, 0}, cyan{0, 255, 255}, ground{50, 66, 104};
  EXPECT_EQ(at(251, 251), red);
  EXPECT_EQ(at(254, 254), red);
  EXPECT_EQ(at(255, 255), ground);
  EXPECT_EQ(at(1010 / 8, 125), cyan);
  EXPECT_EQ(at(1, 1), ground) << "a monster has no dot";

  map->SetZoom({200, 100, 0}, 0.5f);
  EXPECT_EQ(map->container->position().xy(), (Vec2{100, 50}));
  EXPECT_FLOAT_EQ(map->viewport->scale().x, 2);
  map->SetPos({9000, 0});
  EXPECT_EQ(map->container->position().x, 2048);
  Tap(map->btnOverlays[1]);
  for (auto& part : {map->goPanels, map->goOverlays, map->goSelects, map->goMinimaps})
    EXPECT_FALSE(part[1]->active());
}

TEST_F(MapWindows, OfferOtherWorlds) {
  const struct {
    const char* world;
    bool ticket;
    const char* buttons;  // buttons: current world, move with an item, move, visit, only visit
    bool league;
  } cases[] = {
      {"'current': true, 'cvc': {'tier': 2, 'next': '2026-03-22T12:00:00Z'}", true, "10000", true},
      {"'cvc': {'tier': 99}", true, "01001", false},
      {"'cvc': {'tier': 1, 'next': '2026-03-09T12:00:00Z'}", true, "01010", true},
      {"'king': {'_id': 'k', 'name': 'Idris', 'alliance': {'_id': 'a', 'tag': 'SUN', 'name': "
       "'Sunriders', 'flag': {'backShape': 2, 'patternShape': 3}}}",
       false, "00110", false},
      {"'tier': 2", false, "00101", false}};
  std::string worlds;
  for (const auto& c : cases)
    worlds += (worlds.empty() ? "" : ",") + std::string("{'worldId': 5, ") + c.world + "}";
  for (bool ticket : {true, false}) {
    data->items.clear();
    if (ticket) data->items.Add(Read<ItemData>(Quoted("{'code': 10104129, 'amount': 1}")));
    auto list = Open<PopupServerList>();
    Reply("/kingdom/world/list", "{'result': true, 'worlds': [" + worlds + "]}");
    Look(ticket ? "server_list" : "server_list_2");
    for (int i = 0; i < 5; i++) {
      if (cases[i].ticket != ticket) continue;
      auto row = list->lstView->Get<NodeServerList>(i);
      std::string shown;
      for (auto& part : {row->objPanelCurrent, row->objPanelOther, row->objPanelOtherImmigration,
                         row->btnVisit, row->btnVisitOnly})
        shown += part->active() ? '1' : '0';
      EXPECT_EQ(shown, cases[i].buttons) << cases[i].world;
      EXPECT_EQ(row->objCVCInfo->active(), cases[i].league) << cases[i].world;
    }
    list->Hide();
    Frames(1);
  }
}

// A reason against the move is shown before the dialog.
TEST_F(MapWindows, ConfirmOnlyPossibleMoves) {
  data->items.Add(Read<ItemData>(Quoted("{'code': 10104129, 'amount': 1}")));
  data->fieldTasks.Add(Make<TaskData>());
  auto list = Open<PopupServerList>();
  Reply("/kingdom/world/list", "{'result': true, 'worlds': [{'worldId': 5}]}");
  auto move = [&] {
    Pass(0.6);
    Tap(list->lstView->Get<NodeServerList>(0)->btnChange);
    Frames(2);
    return bool(Find<PopupServerChange>());
  };
  EXPECT_FALSE(move());
  EXPECT_EQ(Toast(), Says("error_leave_alliance"));
  data->kingdom->allianceId.clear();
  EXPECT_FALSE(move());
  EXPECT_EQ(Toast(), Says("error_teleport_in_march"));
  data->fieldTasks.clear();
  EXPECT_TRUE(move());
}

TEST_F(MapWindows, ShowTheConditionsOfAMove) {
  const struct {
    const char* reply;
    bool open, closed;
  } cases[] = {{"{'result': true, 'limitPower': 5000000000, 'hasKing': true, 'needCrystal': 5000,"
                " 'condition': {'has_crystal': true}}",
                true, false},
               {"{'result': true, 'hasKing': true, 'condition': {}}", false, true},
               {"{'result': true, 'hasKing': false, 'condition': {'no_march': true}}", false, true},
               {"{'result': false}", false, false}};
  for (const auto& c : cases) {
    auto popup = Open<PopupMigration>();
    EXPECT_TRUE(popup->IsLoading());
    Reply("/kingdom/check/immigration", c.reply);
    Pass(0.3);
    if (!c.open && !c.closed) {
      EXPECT_FALSE(popup) << "refused";
      EXPECT_FALSE(FindNode("OverBlocker"));
      continue;
    }
    EXPECT_FALSE(popup->IsLoading()) << c.reply;
    EXPECT_EQ(popup->btnMigration->active(), c.open) << c.reply;
    EXPECT_EQ(popup->btnDisable->active(), c.closed) << c.reply;
    if (c.open) {
      EXPECT_NE(Says(popup->txtLimitPower).find("5,000,000,000"), std::string::npos);
      Look("migration");
    }
    popup->Hide();
    Frames(1);
  }
}

TEST_F(MapWindows, UpdateTheConditionsWhenTroopsReturn) {
  auto popup = Open<PopupMigration>();
  auto answer = [&](const char* home) {
    Reply("/kingdom/check/immigration",
          std::string("{'result': true, 'hasKing': true,"
                      " 'condition': {'has_crystal': true, 'no_march': ") +
              home + "}}");
    return popup->lstNodConditions[0]->imgCheck->node()->active();
  };
  EXPECT_FALSE(answer("false"));
  Pass(0.3);
  Asked();
  EventManager::TriggerEvent("s/task/update", "/task/update", {});
  Frames(1);
  EXPECT_NE(Asked().find("/kingdom/check/immigration"), std::string::npos);
  EXPECT_FALSE(popup->IsLoading()) << "the window stays in view";
  EXPECT_TRUE(answer("true"));
  // The last wounded is healed in ten seconds, without a push.
  Rules("{'troop': [{'code': 1, 'heal_time': 10}]}");
  ReadInto(Quoted("{'buildings': [{'code': 40100106, 'param': {'wounded': [[{'code': 1, 'amount':"
                  " 1}]]}}]}"),
           ClassOf<KingdomData>(), data->kingdom.get());
  data->kingdom->buildings[0]->lastHarvested = data->GetServerTime();
  Pass(0.3);
  EXPECT_EQ(Asked().find("/kingdom/check/immigration"), std::string::npos);
  clock::FreezeAt(clock::Wall() + 11.0);
  Pass(0.3);
  EXPECT_NE(Asked().find("/kingdom/check/immigration"), std::string::npos);
}

// --- a new place for the castle

TEST_F(MapWindows, FindAPlaceForTheCastle) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 110, 100]");
  Background();
  auto move = Core::ui()->Over<PopupMoveKingdom>();
  auto room = [&](int x, int y) {
    Grid::SetCenter(x, y);
    move->goArea->OnCenterChanged();
    return move->goArea->IsMovable();
  };
  Frames(2);
  EXPECT_TRUE(room(112, 100));
  Look("move_kingdom");
  EXPECT_FALSE(room(109, 100)) << "the right half stands on a neighbour";
  EXPECT_FALSE(room(2047, 100)) << "beyond the map";

  move->goArea->SetLimitDistance(10);
  EXPECT_TRUE(room(106, 108));
  EXPECT_FALSE(room(107, 108));

  move->SetAllianceTeleport();
  EXPECT_FALSE(room(500, 500)) << "no land of the alliance yet";
  Reply("/alliance/shrine/list", "{'result': true, 'shrines': [{'fo': {'loc': [1, 500, 500]}}]}");
  Reply("/alliance/building/list",
        "{'result': true, 'buildings': ["
        "{'building': {'code': 20600101, 'status': 1, 'loc': [1, 300, 300]}, 'info': {'territory': "
        "11}},"
        "{'building': {'code': 20600101, 'status': 0, 'loc': [1, 700, 300]}, 'info': {'territory': "
        "11}},"
        "{'building': {'code': 20800301, 'status': 0, 'loc': [1, 900, 300]}, 'info': {'territory': "
        "11}}]}");
  const struct {
    int x, y;
    bool free;
  } cells[] = {{476, 500, true},  {475, 500, false}, {523, 500, true}, {524, 500, false},
               {296, 300, true},  {295, 300, false}, {305, 300, true}, {306, 300, false},
               {700, 300, false}, {900, 300, true}};
  for (const auto& c : cells)
    EXPECT_EQ(move->goArea->IsAllowed(c.x, c.y), c.free) << c.x << " " << c.y;
}

// A late reply must not move the map while it is dragged.
TEST_F(MapWindows, ShowTheAlliancesTerritoryOnce) {
  data->kingdom->allianceId = "us";
  for (const bool moved : {false, true}) {
    auto map = Node::Create("map")->Add<FieldControl>();
    Background();
    Grid::SetCenter(420, 300);
    auto move = Core::ui()->Over<PopupMoveKingdom>();
    move->SetAllianceTeleport();
    Frames(2);
    Reply("/alliance/shrine/list", "{'result': true, 'shrines': [{'fo': {'loc': [1, 500, 500]}}]}");
    EXPECT_EQ(Grid::center, (Vec2{420, 300}));
    if (moved) Grid::SetCenter(430, 300);
    const char* buildings =
        "{'result': true, 'buildings': ["
        "{'building': {'code': 20600101, 'status': 1, 'loc': [1, 300, 300]}, 'info': {'territory': "
        "11}}]}";
    Reply("/alliance/building/list", buildings);
    EXPECT_EQ(Grid::center, moved ? (Vec2{430, 300}) : (Vec2{301, 301}));
    Grid::SetCenter(420, 300);
    Reply("/alliance/building/list", buildings);
    EXPECT_EQ(Grid::center, (Vec2{420, 300}));
    move->Hide();
    map->node()->DestroyNow();
    Frames(1);
  }
}

TEST_F(MapWindows, ExplainAMissingTerritory) {
  data->kingdom->allianceId = "us";
  Background();
  Core::ui()->Over<PopupMoveKingdom>()->SetAllianceTeleport();
  Frames(2);
  EventManager::TriggerEvent("s/shrine/siege", "/shrine/siege", {});  // sends another query
  Reply("/alliance/building/list", "{'result': true, 'buildings': []}");
  EXPECT_TRUE(Core::ui()->Get<PopupMoveKingdom>()) << "it may hold a shrine";
  Reply("/alliance/shrine/list", "{'result': true, 'shrines': []}");
  EXPECT_EQ(Toast(), Says("error_no_alliance_land"));
  Frames(1);
  EXPECT_FALSE(Core::ui()->Get<PopupMoveKingdom>());
}

TEST_F(MapWindows, UpdateTheTerritoryWhileAPlaceIsChosen) {
  data->kingdom->allianceId = "us";
  Background();
  auto move = Core::ui()->Over<PopupMoveKingdom>();
  move->SetAllianceTeleport();
  Frames(2);
  Reply("/alliance/building/list", "{'result': true, 'buildings': []}");
  Reply("/alliance/shrine/list", "{'result': true, 'shrines': [{'fo': {'loc': [1, 500, 500]}}]}");
  EXPECT_TRUE(move->goArea->IsAllowed(500, 500));
  EventManager::TriggerEvent("s/shrine/siege", "/shrine/siege", {});
  Reply("/alliance/shrine/list", "{'result': true, 'shrines': [{'fo': {'loc': [1, 800, 500]}}]}");
  EXPECT_FALSE(move->goArea->IsAllowed(500, 500)) << "others have taken the shrine";
  EXPECT_TRUE(move->goArea->IsAllowed(800, 500));
  EventManager::TriggerEvent("s/alliance/own", "/alliance/own", {});
  Frames(1);
  EXPECT_FALSE(Core::ui()->Get<PopupMoveKingdom>()) << "he was sent away";
}

// A typed place is shown before the castle moves there.
TEST_F(MapWindows, ShowTheTypedPlace) {
  const struct {
    const char *x, *y;
    Vec2 there;
    bool asks;  // whether the tap that ends typing opens the dialog
  } cases[] = {{"250", "", {250, 300}, false},
               {"250", "260", {250, 260}, false},
               {"420", "0300", {420, 300}, true},
               {"9999", "", {420, 300}, false},
               {"", "", {420, 300}, true}};
  Node::Create("map")->Add<FieldControl>();
  auto home = Make<AllianceBuildingData>();
  home->code = 20600101;
  auto play = [&](auto window, const Ptr<Node>& button) {
    for (auto& c : cases) {
      Grid::SetCenter(420, 300);
      Pass(0.6);
      if (*c.x) harness::Type(*window->txtPosX, c.x);
      if (*c.y) harness::Type(*window->txtPosY, c.y);
      for (bool asks : {c.asks, true}) {
        Tap(button);
        Frames(2);
        EXPECT_EQ(Grid::center, c.there) << c.x << " " << c.y;
        EXPECT_EQ(window->txtPosX->text() + " " + window->txtPosY->text(),
                  std::to_string(int(c.there.x)) + " " + std::to_string(int(c.there.y)));
        auto question = Core::ui()->Get<PopupMessage>();
        EXPECT_EQ(bool(question), asks) << c.x << " " << c.y;
        if (question) question->Hide();
        Pass(0.6);
      }
    }
    Tap(button);
    Frames(2);
    Back();  // closes the dialog
    Pass(0.6);
    EXPECT_FALSE(Core::ui()->Get<PopupMessage>());
    ASSERT_TRUE(window);
    Back();
    Pass(0.6);
    EXPECT_FALSE(window);
  };
  auto move = Core::ui()->Over<PopupMoveKingdom>();
  Frames(2);
  play(move, move->btnTeleport);
  auto build = Core::ui()->Over<PopupBuildAllianceBuilding>();
  build->SetInfo(home);
  Frames(2);
  play(build, build->btnBuild);
}

TEST_F(MapWindows, MoveTheCastleAfterAConfirmation) {
  data->kingdom->boost->total.Add({126, 1, 1});
  auto teleport = [&](int type) {
    Background();
    auto move = Core::ui()->Over<PopupMoveKingdom>();
    move->SetTeleportType(type);
    Grid::SetCenter(112, 100);
    Pass(0.2);
    Asked();
    move->Teleport();
    Frames(2);
    return move;
  };
  auto move = teleport(0);
  EXPECT_EQ(Toast(), Says("error_teleport_in_banteleport"));
  move->Hide();
  Frames(1);
  Rules("{'askill': [{'code': 10008, 'level': 2, 'ability_value_1': 5}]}");
  move = teleport(2);
  EXPECT_EQ(Toast(), Common::GetI2Text("teleport_reach", Common::GetI2Text("distance", "5")));
  move->Hide();
  Frames(1);
  data->fieldTasks.Add(Make<TaskData>());
  move = teleport(1);
  EXPECT_EQ(Toast(), Says("error_teleport_in_march"));
  data->fieldTasks.clear();
  move->Teleport();
  Frames(2);
  ASSERT_TRUE(Find<PopupMessage>());
  Find<PopupMessage>()->OnConfirm();
  EXPECT_EQ(Asked(), R"( /field/teleport{"loc":[1,112,100],"type":1})");
  Reply("/field/teleport", "{'result': false}");
  Frames(1);
  EXPECT_FALSE(Core::ui()->Get<PopupMoveKingdom>());

  data->kingdom->bf = Make<BFData>();
  data->kingdom->bf->status = 1;
  Core::ui()->Over<PopupMoveKingdom>();
  Frames(2);
  EXPECT_EQ(Asked(), " /event/bf/building/list{}");
}

}  // namespace ostravel

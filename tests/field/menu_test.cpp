// The map's menu for each object, and its buttons.
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "engine/draw/typeset.h"
#include "field/field_menu.h"
#include "field/field_menu_rules.h"
#include "field/grid.h"
#include "field/panel_area.h"
#include "field/panel_field_task.h"
#include "field/panel_find.h"
#include "field/panel_skill_list.h"
#include "field/places.h"
#include "field/popup_field_info.h"
#include "march/popup_field_march.h"
#include "quest/popup_quest.h"
#include "services/common.h"
#include "state/contest_codes.h"
#include "state/march_object.h"
#include "state/resource_manager.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"

namespace ostravel {
namespace {

struct MapMenu : Places {
  Ptr<FieldMenu> menu;

  void Open() {
    Background();
    menu = Core::res()->Instant<FieldMenu>(FindNode("View"));
    Frames(2);
  }
  void Press(const char* name) {
    menu->Select(menu->buttonNames.IndexOf(name));
    Frames(2);
  }
  // Names of the visible buttons, from left to right.
  std::string Shown() {
    List<std::pair<float, std::string>> found;
    for (int i = 0; i < menu->buttons.Count(); ++i)
      if (menu->buttons[i]->active())
        found.Add({menu->buttons[i]->position().x, menu->buttonNames[i]});
    std::sort(found.begin(), found.end());
    std::string names;
    for (auto& [x, name] : found) names += (names.empty() ? "" : " ") + name;
    return names;
  }
  void Yes() {
    Frames(2);
    auto question = Find<PopupMessage>();
    ASSERT_TRUE(question);
    question->OnConfirm();
    Frames(2);
  }
};

}  // namespace

TEST_F(MapMenu, OffersPossibleActions) {
  constexpr const char *kOpen =
                           "'shield': {'started': '2026-03-10T11:00:00Z',"
                           " 'ended': '2026-03-10T13:00:00Z'}",
                       *kResting =
                           "'shield': {'started': '2026-03-11T11:00:00Z',"
                           " 'ended': '2026-03-11T13:00:00Z'}";
  const std::string ours = "'occupied': {'id': 'ada', 'allianceId': 'oaks', 'worldId': 1}",
                    theirs = "'occupied': {'id': 'bo', 'allianceId': 'wolves', 'worldId': 2}",
                    held = "'siege': {'_id': 'oaks'}";
  auto with = [](const std::string& param) { return "'param': {" + param + "}"; };
  enum { kHome, kVisit, kBattlefield, kHelping = 4 };
  const struct {
    int code;
    std::string more;
    int where;
    const char* buttons;
  } cases[] = {
      {20300101, ours, kHome, "Profile Support"},
      {20300101, ours, kHome | kHelping, "Profile Return"},
      {20300101, ours, kVisit, "Profile"},
      {20300101, theirs, kHome, "Profile Battle Skill Rally Spy"},
      {20300101, "'occupied': {'id': 'bo', 'skin': 10706001}", kHome,
       "Profile Battle Skill Rally Spy SkinInfo"},
      {20300101, "'occupied': {'id': 'bo', 'allianceId': 'wolves', 'worldId': 1}", kBattlefield,
       "Profile"},
      {20300101, theirs, kBattlefield, "Profile Battle Skill Rally Spy"},
      {20100101, "'occupied': {'id': 'me'}", kHome, "Emoji Return"},
      {20100101, theirs, kHome, "Profile Battle Spy"},
      {20100101, theirs, kVisit, ""},
      {20200205, "", kHome, "Monster Rally"},
      {20200202, "", kVisit, ""},
      {20500101, "", kHome, "Harvest"},
      {20400201, "", kHome, "Info"},
      {20400201, with(kResting), kHome, "Info Spy MedalShop"},
      {20400201, with(kOpen), kHome, "Info Spy Battle Rally MedalShop"},
      {20400201, with(kOpen + (", " + held)), kHome | kHelping, "Info Support Return MedalShop"},
      {20400101, "", kHome, "Info Ruler"},
      {20400101, with(kOpen + (", " + held)), kHome | kHelping, "Info Return MedalShop Ruler"},
      {20400101, with(kOpen), kHome, "Info Spy Battle Rally MedalShop Ruler"},
      {20800202, ours + ", " + with(kResting), kBattlefield, "Info Support MedalShop"},
      {20700101, ours + ", " + with(kResting), kBattlefield, "Info Support"},
      {20700101, theirs + ", " + with(kOpen), kBattlefield, "Info Spy Battle Rally"},
      {20600101, ours, kHome, "Info Support"},
      {20600101, theirs, kHome, "Info Spy Battle Rally"},
      {20100201, "", kHome, "Info MonsterInvasion"},
      {20800301, with("'building': {'siege': {'worldId': 1}}"), kBattlefield, "Info Support"},
      {20800302, "", kBattlefield, "Info Spy Battle"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::to_string(c.code) + " " + c.more + " " + std::to_string(c.where));
    auto fo = Put("'_id': 'it', 'loc': [1, 40, 50], 'code': " + std::to_string(c.code) +
                  (c.more.empty() ? "" : ", ") + c.more);
    data->isVisitWorld = c.where & kVisit;
    data->kingdom->bf = Make<BFData>();
    data->kingdom->bf->status = c.where & kBattlefield ? 1 : 0;
    data->fieldTasks.clear();
    if (c.where & kHelping)
      data->fieldTasks.Add(Read<TaskData>(Quoted("{'code': 7, 'param': {'foId': 'it'}}")));
    std::string names;
    for (auto& name : MenuRules::ButtonsFor(*fo)) names += (names.empty() ? "" : " ") + name;
    EXPECT_EQ(names, c.buttons);
  }
}

TEST_F(MapMenu, ShowsWholeNamesOfButtons) {
  for (const std::string& language : Common::LANG_CODES) {
    Begin(language);
    Open();
    for (auto& button : menu->buttons)
      for (auto& name : button->AllHereOrBelow<Text>()) {
        const Typeset set(name->text(), *name->font(), name->size(), name->style(),
                          name->node()->size(), 1);
        EXPECT_FALSE(set.shown().ends_with("…")) << language << ": " << name->text();
      }
  }
}

TEST_F(MapMenu, KeepsNamesOfButtonsApart) {
  constexpr const char* kMenus[] = {
      "Profile Support",
      "Profile Return",
      "Profile Battle Skill Rally Spy",
      "Profile Battle Skill Rally Spy SkinInfo",
      "Profile Battle Spy",
      "Emoji Return",
      "Emoji Info Accel",
      "Emoji Profile Enter Skin",
      "Monster Rally",
      "Info Spy MedalShop",
      "Info Spy Battle Rally MedalShop",
      "Info Support Return MedalShop",
      "Info Support MedalShop Ruler",
      "Info Return MedalShop Ruler",
      "Info Spy Battle Rally MedalShop Ruler",
      "Info Support Return",
      "Info Spy Battle Rally",
      "Info MonsterInvasion",
  };
  const auto kingdom = data->kingdom;
  for (const std::string& language : Common::LANG_CODES) {
    Begin(language);
    Data()->kingdom = kingdom;
    Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo'}");
    Open();
    menu->Set({40, 50});
    for (const char* names : kMenus) {
      menu->StopSequences();
      menu->menus = Split(names, ' ');
      menu->Render();
      Frames(1);
      List<std::pair<std::string, Rect>> seen;
      for (auto& deed : menu->menus) {
        auto name = menu->buttons[menu->buttonNames.IndexOf(deed)]->AllHereOrBelow<Text>(true)[0];
        const Typeset set(name->text(), *name->font(), name->size(), name->style(),
                          name->node()->size(), 1);
        const Vec2 size{set.size().x, 24}, at = name->node()->WorldPosition().xy();
        const Rect place{at.x - size.x / 2, at.y - size.y / 2, size.x, size.y};
        for (auto& [other, taken] : seen)
          EXPECT_FALSE(place.Overlaps(taken))
              << language << " " << names << ": " << name->text() << ", " << other;
        seen.Add({name->text(), place});
      }
    }
  }
}

TEST_F(MapMenu, SurroundsItsObject) {
  Put("'_id': 'home', 'code': 20300101, 'loc': [1, 100, 100], 'occupied': {'id': 'me', 'name': "
      "'Aldermere', 'allianceId': 'oaks', 'skin': 10706001}");
  Put("'_id': 'gate', 'code': 20700101, 'loc': [1, 200, 100]");
  Open();
  EXPECT_FALSE(menu->node()->active());
  menu->Set({101, 101});
  EXPECT_EQ(menu->node()->position().xy(), (Vec2{14070, 14000}));
  EXPECT_EQ(Shown(), "") << "they come one by one";
  Pass(0.4);
  EXPECT_EQ(Shown(), "Emoji Profile Enter Skin");
  EXPECT_NEAR(menu->buttons[menu->buttonNames.IndexOf("Emoji")]->position().x, -124.45, 0.1);
  menu->node()->SetPosition(Vec2{0, -100});
  Picture("menu_own");
  menu->Set({200, 100});
  EXPECT_EQ(menu->node()->position().xy(), (Vec2{28000, 13880}));
  Grid::zoom = 0.25f;
  menu->SetMenuScale();
  EXPECT_FLOAT_EQ(menu->node()->scale().x, 2);
  menu->Set({7, 7});
  EXPECT_FALSE(menu->node()->active()) << "nothing stands there";
}

TEST_F(MapMenu, DoesntCoverTheTasks) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo', 'skin': "
      "10706001}");
  for (int i = 0; i < 5; i++) data->fieldTasks.Add(Read<TaskData>(Quoted("{'code': 7}")));
  Open();
  Show(R"(<Node at="fill"><Template of="PanelFieldTask" at="top left" x="16" y="206"/>
                          <Template of="PanelFind"/></Node>)");
  Frames(2);
  const float end = PanelFieldTask::instance->lstTasks->content->WorldRect().right();
  auto search = Find<PanelFind>()->goContainer;
  UI::SetVisible(search, true);
  Frames(2);
  EXPECT_GE(search->WorldRect().x, end);

  menu->Set({40, 50});
  menu->node()->SetPosition(Vec2{250, 0});  // too far to the right for the skins
  Press("SkinInfo");
  EXPECT_GE(menu->panelSkinTooltip->node()->WorldRect().x, end);
  EXPECT_LT(menu->panelSkinTooltip->node()->WorldRect().right(), Screen::Units().x / 2);
}

TEST_F(MapMenu, QueriesTheTappedObject) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo', 'name': 'Bo'}");
  Put("'_id': 'ada', 'code': 20300101, 'loc': [1, 60, 50], 'occupied': {'id': 'ada', 'name': "
      "'Ada', 'allianceId': 'oaks'}");
  data->fieldTasks.Add(
      Read<TaskData>(Quoted("{'code': 7, 'param': {'foId': 'ada', 'moId': 'march 5'}}")));
  Open();
  menu->Set({40, 50});
  Press("Spy");
  menu->Hide();
  Asked();
  Yes();
  EXPECT_NE(Asked().find(R"("marchType":6,"toLoc":[1,40,50])"), std::string::npos);
  Press("Spy");
  EXPECT_FALSE(Find<PopupMessage>()) << "nothing is left to scout";

  menu->Set({60, 50});
  Press("Return");
  menu->Set({40, 50});
  Asked();
  Yes();
  EXPECT_NE(Asked().find("march 5"), std::string::npos);
  EXPECT_TRUE(menu->node()->active()) << "it shows another by now";
  Grid::RemoveMap(Grid::GetMap("bo"));
  EXPECT_FALSE(menu->node()->active()) << "which is gone";
}

TEST_F(MapMenu, DoesntQueryFinishedMarches) {
  Put("'_id': 'wheat', 'code': 20100101, 'loc': [1, 60, 50], 'occupied': {'id': 'me', 'moId': "
      "'march 5'}");
  auto march = Make<MarchObject>();
  march->_id = "march 5";
  march->kingdomId = "me";
  Open();
  for (const char* button : {"Return", "Accel"}) {
    data->fieldTasks = {Read<TaskData>(Quoted("{'code': 4, 'param': {'moId': 'march 5'}}"))};
    if (button == std::string("Return"))
      menu->Set({60, 50});
    else
      menu->Set(march);
    Press(button);
    Pass(0.3);
    EXPECT_TRUE(Find<PopupMessage>()) << button;
    data->fieldTasks.clear();
    Pass(0.3);
    EXPECT_FALSE(Find<PopupMessage>()) << button;
  }
}

TEST_F(MapMenu, OffersTheKingsActions) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo', 'name': 'Bo'}");
  data->kingdom->congressTitle = Consts::ShrineTitleCode::king;
  Open();
  menu->Set({40, 50});
  EXPECT_EQ(Shown(), "Title Bounty");
  Pass(0.4);
  menu->node()->SetPosition(Vec2{0, -100});
  Picture("menu_king");
  data->kingdom->congressTitle = Consts::ShrineTitleCode::queen;
  menu->Set({40, 50});
  EXPECT_EQ(Shown(), "Title");
  // In a war there are other objects, too.
  Put("'_id': 'cy', 'code': 20300101, 'loc': [1, 44, 50], 'occupied': {'id': 'cy', 'worldId': 99}");
  menu->Set({44, 50});
  EXPECT_EQ(Shown(), "");
}

TEST_F(MapMenu, OffersAnAttackWhenAShieldEnds) {
  Put("'_id': 'site', 'code': 20400401, 'loc': [1, 40, 50], 'param': {'shield': {'started': "
      "'2026-03-10T12:00:02Z', 'ended': '2026-03-10T13:00:00Z'}}");
  Open();
  menu->Set({40, 50});
  Pass(0.5);
  EXPECT_EQ(Shown().find("Battle"), std::string::npos);
  clock::FreezeAt(*ParseTime("2026-03-10T12:00:04Z"));
  Pass(0.6);
  EXPECT_NE(Shown().find("Battle"), std::string::npos);
}

TEST_F(MapMenu, UpdatesItsActions) {
  auto castle = Put(
      "'_id': 'it', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'ada', 'allianceId': "
      "'oaks'}");
  Open();
  menu->Set({40, 50});
  Pass(0.4);
  EXPECT_EQ(Shown(), "Profile Support");
  data->fieldTasks.Add(Read<TaskData>(Quoted("{'code': 7, 'param': {'foId': 'it'}}")));
  EventManager::TriggerEvent("s/task/new", "/task/new");
  Pass(0.4);
  EXPECT_EQ(Shown(), "Profile Return");
  // The gatherer has left, so a tap sends troops at once.
  auto field =
      Put("'_id': 'field', 'code': 20100101, 'loc': [1, 44, 50], 'occupied': {'id': 'bo'}");
  menu->Set({44, 50});
  field->occupied = nullptr;
  EventManager::TriggerEvent("s/field/object/update", "/field/object/update");
  EXPECT_FALSE(menu->node()->active());
}

TEST_F(MapMenu, WarnsBeforeScoutingUnderAShield) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo', 'name': 'Bo'}");
  data->kingdom->boost->total.Add({111, 1, 1});
  Open();
  menu->Set({40, 50});
  Press("Spy");
  EXPECT_EQ(Says(Find<PopupMessage>()->txtContent), Says("confirm_spy_in_shield"));
  // Without a free scout, no dialog opens.
  Find<PopupMessage>()->Hide();
  Frames(1);
  data->fieldTasks = {Make<TaskData>(), Make<TaskData>()};
  Press("Spy");
  EXPECT_EQ(Says(Find<PopupMessage>()->txtContent), Says("error_full_task"));
}

TEST_F(MapMenu, OffersNoRallyWithoutAnAlliance) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo', 'name': 'Bo'}");
  data->kingdom->allianceId = "";
  Open();
  menu->Set({40, 50});
  Press("Rally");
  EXPECT_FALSE(Find<PopupFieldMarch>()) << "before troops are chosen";
  EXPECT_EQ(Says(Find<PopupError>()->txtMessage), Says("error_not_in_alliance"));
}

TEST_F(MapMenu, ShowsOnlyTheInvasionsEvent) {
  Put("'_id': 'fort', 'code': 20100201, 'loc': [1, 40, 50]");
  data->kingdom->allianceId = "";
  Open();
  menu->Set({40, 50});
  Press("Info");
  EXPECT_FALSE(Find<PopupQuest>());
  EXPECT_EQ(Says(Find<PopupError>()->txtMessage), Says("error_not_in_alliance"));
}

// Free with a skill that is ready, and always possible for crystals.
TEST_F(MapMenu, SpeedsAMarchUpOnce) {
  auto march = Make<MarchObject>();
  march->_id = "march 1";
  march->kingdomId = "me";
  Open();
  menu->Set(march);
  Pass(0.4);
  EXPECT_EQ(Shown(), "Emoji Info Accel");
  Picture("menu_march");
  data->items.Add(Read<ItemData>(Quoted("{'code': 10504013, 'level': 2, 'amount': 1}")));
  Press("Accel");
  Press("Accel");
  menu->Hide();
  const struct {
    const char* reply;
    std::string question;
  } replies[] = {{"{'result': true}", Says("confirm_use_marchspeedup")},
                 {"{'result': false}", Says("confirm_speedup_march")},
                 {"{'result': true, 'skill': {'nextSkillTime': '2026-03-10T12:01:01Z'}}", "2"}};
  for (auto& c : replies) {
    Reply("/skill/check", c.reply);
    Reply("/skill/check", c.reply);
    ASSERT_EQ(FindAllActive<PopupMessage>().Count(), 1);
    EXPECT_NE(Says(Find<PopupMessage>()->txtContent).find(c.question), std::string::npos);
    Asked();
    Yes();
    EXPECT_NE(Asked().find("/field/march/boost"), std::string::npos);
    march->_id += "1";  // another march, as the first request is still pending
    menu->Set(march);
    Press("Accel");
  }
  Core::ui()->Popup<PopupMessage>();
  Reply("/skill/check", replies[0].reply);
  EXPECT_EQ(FindAllActive<PopupMessage>().Count(), 1) << "he has gone on to something else";
}

TEST_F(MapMenu, ClosesTheSearchOnBackKey) {
  Background();
  auto find = Core::res()->Instant<PanelFind>(FindNode("View"));
  Frames(2);
  UI::SetVisible(find->goContainer, true);
  Core::ui()->Popup<PopupMessage>();
  for (bool open : {true, false}) {  // the window closes first
    Back();
    EXPECT_EQ(find->goContainer->active(), open);
  }
}

TEST_F(MapMenu, BookmarksPlaces) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo', 'name': 'Bo'}");
  for (const char* mark : {"{'loc': [2, 40, 50]}", "{'loc': [1, 40, 50], 'mark': 2}"})
    data->kingdom->bookmarks.Add(Read<BookmarkData>(Quoted(mark)));
  Open();
  menu->Set({40, 50});
  auto header = menu->panelInfo;
  EXPECT_TRUE(header->goBookmark->active());
  header->Bookmark();
  Asked();
  Yes();
  EXPECT_NE(Asked().find(R"(/kingdom/bookmark/remove{"loc":[1,40,50]})"), std::string::npos);
}

TEST_F(MapMenu, ShowsWholeLongNames) {
  Put("'_id': 'bo', 'code': 20300101, 'loc': [1, 40, 50], 'occupied': {'id': 'bo', 'name': 'Bo'}");
  Put("'_id': 'max', 'code': 20300101, 'loc': [1, 60, 50], 'occupied': {'id': 'max', 'name': "
      "'Maximilian Otto'}");
  Open();
  menu->Set({40, 50});
  EXPECT_EQ(Says(menu->panelInfo->txtName), "Kingdom of Bo");
  menu->Set({60, 50});
  EXPECT_EQ(Says(menu->panelInfo->txtName), "Maximilian Otto");
}

TEST_F(MapMenu, ShowsTheViewsPosition) {
  Background();
  auto area = Core::res()->Instant<PanelArea>(FindNode("View"));
  Frames(2);
  const struct {
    int x, y;
    const char* distance;
    bool back;
  } cases[] = {{100, 100, "<color=#FFFFFF>0</color>", false},
               {105, 100, "<color=#FFFFFF>5</color>", false},
               {106, 100, "<color=#FFFFFF>6</color>", true},
               {199, 107, "<color=#F6FF00>100</color>", true},
               {1300, 100, "<color=#FF7A7A>1,200</color>", true},
               {600, 100, "<color=#FF7A7A>500</color>", true}};
  for (const auto& c : cases) {
    Grid::SetCenter(c.x, c.y);
    EXPECT_EQ(Says(area->txtDistance), c.distance);
    EXPECT_EQ(area->btnReturn->active(), c.back);
  }
  EXPECT_FLOAT_EQ(area->direct->rotation().z, 90) << "home lies on the left";
  Picture("area");
  Grid::Clear();  // happens when the connection is lost
  area->Render();
  EXPECT_TRUE(Says(area->txtLocation).ends_with("X:600  Y:100"));
  Grid::SetCenter(600, 100);
  data->VisitWorld(4);
  area->VisitMode();
  EXPECT_EQ(Says(area->txtLocation), "C:4  X:600  Y:100");
  EXPECT_FALSE(area->btnReturn->active());
  data->LeaveWorld();
}

}  // namespace ostravel

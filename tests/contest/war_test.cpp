// The war of the continents: its windows at each time, and the state that replies leave.
#include "contest/cvc_overlay_object.h"
#include "contest/panel_cvc_rule.h"
#include "contest/panel_cvc_schedule.h"
#include "contest/popup_battle_field_world_map.h"
#include "contest/popup_cvc.h"
#include "contest/popup_cvc_world_map.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "field/grid.h"
#include "harness/answers.h"
#include "harness/stage.h"
#include "net/network.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"

namespace ostravel {
namespace {

struct Wars : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();

  Wars() {
    SetHttp(server);
    Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
    Node::Create("Network")->Add<Network>();
    Data()->InitServerTime("2026-03-10T12:00:00.000Z");
    Data()->kingdom = Read<KingdomData>(
        Json::Parse(R"({"_id": "me", "worldId": 3, "loc": [3, 10, 10], "fieldObjectId": "old"})"));
    SessionState<ContestState>()->cvcEventOpen = Make<BFEventOpenData>();
  }
  ~Wars() override { SetHttp(nullptr); }

  static Time In(int seconds) {
    Time time = Data()->GetServerTime();
    time.ms += seconds * 1000 - 500;
    return time;
  }
  static KingdomData& Me() { return *Data()->kingdom; }
  static void Board(Time started, Time ended, List<int> days = {}) {
    auto board = Make<CvCDashboard>();
    board->cvc = Make<CvCDashboardData>();
    board->cvc->started = started;
    board->cvc->ended = ended;
    board->cvc->time = 1000;
    board->cvc->timeToStart = 100;
    board->schedule = days;
    SessionState<ContestState>()->cvcDashboard = board;
  }
};

TEST_F(Wars, OfferWhatTheirPhaseAllows) {
  const struct {
    int toStart, toEnd;  // seconds
    bool inside;
    const char *what, *time, *buttons;  // wait, enter, return, watch
    float bar;
  } cases[] = {{50, 1050, false, "The war begins in", "00:00:50", "1000", 0.5f},
               {-500, 500, false, "The war ends in", "00:08:20", "0101", 0.5f},
               {-1060, -60, false, "Over", "00:00:00", "1000", 0},
               {50, 1050, true, "The war ends in", "00:17:30", "0010", 1},
               {-1060, -60, true, "Over", "00:00:00", "0010", 0}};
  for (int i = 0; auto& c : cases) {
    SCOPED_TRACE(i++);
    Board(In(c.toStart), In(c.toEnd));
    Me().bf = Make<BFData>();
    Me().bf->status = c.inside ? Consts::BFStatus::online : Consts::BFStatus::offline;
    auto popup = Core::ui()->Popup<PopupCVC>();
    Frames(3);
    auto rule = popup->goTabs[0]->Get<PanelCVCRule>();
    std::string buttons;
    for (auto& button : {rule->btnInProtect, rule->btnEnterBF, rule->btnReturn, rule->btnTour})
      buttons += button->active() ? '1' : '0';
    EXPECT_EQ(buttons, c.buttons);
    EXPECT_EQ(UI::GetText(rule->txtWhat), c.what);
    EXPECT_EQ(UI::GetText(rule->txtTime), c.time);
    EXPECT_NEAR(rule->slTime->value(), c.bar, 0.01);
    popup->Hide();
    Frames(2);
  }
}

// Otherwise the window would show a wrong time and buttons that may be refused.
TEST_F(Wars, HideTheButtonsUntilTheReplyComes) {
  auto popup = Core::ui()->Popup<PopupCVC>();
  Frames(3);
  auto rule = popup->goTabs[0]->Get<PanelCVCRule>();
  for (auto& button : {rule->btnInProtect, rule->btnEnterBF, rule->btnReturn, rule->btnTour})
    EXPECT_FALSE(button->active()) << button->name;
  EXPECT_EQ(UI::GetText(rule->txtWhat) + UI::GetText(rule->txtTime), "");
}

TEST_F(Wars, RefuseEnteringWithTroopsOut) {
  Board(In(-500), In(500));
  Me().bf = Make<BFData>();
  auto& troops = Data()->fieldTasks;
  troops.Add(Make<TaskData>());
  auto popup = Core::ui()->Popup<PopupCVC>();
  Frames(3);
  harness::Reply("/event/cvc/dashboard", Json::Parse(R"({"result": false})"));
  for (const bool asks : {false, true}) {
    Pass(0.6);
    Tap(popup->goTabs[0]->Get<PanelCVCRule>()->btnEnterBF);
    Frames(2);
    EXPECT_EQ(bool(Core::ui()->Get<PopupMessage_Img>()), asks);
    troops.clear();
  }
}

TEST_F(Wars, ComputeAWeeksStateFromItsDays) {
  Board(In(0), In(100), {2, 2, 2, 2, 2, 2, 2, 2, 2, 0, 2, 2, 2, 2, 2, 0, 1});
  auto popup = Core::ui()->Popup<PopupCVC>();
  Frames(2);
  popup->tab->lstTab->Select(1);
  Frames(2);
  auto days = popup->goTabs[1]->Get<PanelCVCSchedule>();
  List<int> weeks;
  for (auto& week : days->lstWeek) weeks.Add(week->node()->active() ? week->type : -1);
  EXPECT_EQ(weeks, (List<int>{2, 0, 1, -1}));
  EXPECT_EQ(UI::GetText(days->lstDays[16]->txtDay), "Round 17");
  EXPECT_TRUE(days->lstDays[16]->node()->active());
  EXPECT_FALSE(days->lstDays[17]->node()->active()) << "the war has no such day";
}

// The server sends no push when a day ends or a site closes.
TEST_F(Wars, RefetchWhenADayEnds) {
  const struct {
    int from, to;  // seconds since the start of the war
    bool asks;
  } cases[] = {{-30, -5, false}, {-5, 2, true},   {5, 45, false},
               {45, 52, true},   {95, 102, true}, {395, 402, true}};
  for (auto& c : cases) {
    Board(In(-c.from), In(400 - c.from), {0, 0, 0, 0});
    auto popup = Core::ui()->Popup<PopupCVC>();
    Frames(3);
    harness::Reply("/event/cvc/dashboard", Json::Parse(R"({"result": false})"));
    server->Asked();
    Data()->InitServerTime(IsoTime(In(c.to - c.from)));
    Frames(12);
    EXPECT_EQ(server->Asked().find("/event/cvc/dashboard") != std::string::npos, c.asks) << c.to;
    popup->Hide();
    Frames(3);
  }
}

TEST_F(Wars, ChangeTheWorldWithTheCastle) {
  const std::string war = R"("fo": {"_id": "new", "loc": [100001, 5, 6]})",
                    field = R"("fo": {"_id": "new", "loc": [10101, 5, 6]})",
                    home = R"("fo": {"_id": "back", "loc": [3, 7, 8]})",
                    nowhere = R"("fo": {"_id": "lost", "loc": [100001]})";
  const struct {
    std::string path, reply;
    const char* id;
    int world, home;
    bool inside;
  } cases[] = {{"/event/cvc/enter", "\"result\": false, " + war, "old", 3, 3, false},
               {"/event/cvc/enter", "\"result\": true, " + nowhere, "old", 3, 3, false},
               {"/event/cvc/enter", "\"result\": true, " + war, "new", 100001, 3, true},
               {"/event/cvc/leave", "\"result\": true, " + home, "back", 3, 3, false},
               {"/event/bf/enter", "\"result\": true, " + war, "new", 100001, 3, true},
               {"/event/bf/enter", "\"result\": true, " + field, "new", 10101, 3, true},
               {"/event/bf/leave", "\"result\": true, " + home, "back", 3, 3, false}};
  for (auto& c : cases) {
    SCOPED_TRACE(c.path + c.reply);
    harness::Reply(c.path, Json::Parse("{" + c.reply + "}"));
    EXPECT_EQ(Me().fieldObjectId, c.id);
    EXPECT_EQ(Me().loc[0], c.world);
    EXPECT_EQ(Me().worldId, c.home);
    EXPECT_EQ(Data()->IsInBF(), c.inside);
    EXPECT_EQ(Data()->GetWorldId(), c.world);
    EXPECT_EQ(SessionState<ContestState>()->cvcEventOpen->isOnline, c.world == 100001);
  }
}

TEST_F(Wars, PointToTheGatesOfAHolder) {
  auto table = Make<Table>();
  ReadInto(Json::Parse(R"({"cvc_objects": [{"x": 200, "y": 600, "d": 90}]})"), ClassOf<Table>(),
           table.get());
  Table::Init(table);
  Data()->bfWorlds = {7, 8, 9};
  Board(In(-100), In(100));
  const struct {
    int type, x, y, holder;
    List<float> turns;
  } cases[] = {{15, 200, 600, 9, {180}}, {15, 600, 200, 9, {180}}, {15, 600, 600, 9, {0, 180}},
               {14, 400, 600, 9, {180}}, {14, 600, 1600, 9, {0}},  {15, 400, 600, 9, {0, 180}},
               {15, 600, 600, 0, {}},    {12, 600, 600, 9, {}},    {15, 600, 600, 5, {}}};
  auto map = Core::ui()->Popup<PopupCVCWorldMap>();
  Frames(3);
  auto overlay = map->goOverlayObject->Get<CVCOverlayObject>();
  for (auto& c : cases) {
    SCOPED_TRACE(std::to_string(c.type) + " at " + std::to_string(c.x) + ", " +
                 std::to_string(c.y));
    Json site = Json::Object()
                    .Set("type", c.type)
                    .Set("loc", Json::Array().Add(100001).Add(c.x).Add(c.y))
                    .Set("worldId", c.holder);
    overlay->Start();  // sends the query
    harness::Reply("/field/worldmap/objects",
                   Json::Object().Set("result", true).Set("objects", Json::Array().Add(site)));
    Frames(1);
    List<float> turns;
    for (auto& arrow : overlay->traZone->children()) turns.Add(arrow->rotation().z);
    EXPECT_EQ(turns, c.turns);
    EXPECT_EQ(overlay->container->ChildCount(), 1);
  }
  Picture("cvc_world_map");
}

// The pin of the player's castle is drawn many cells above it.
TEST_F(Wars, OpenTheOwnCastleFromTheMap) {
  harness::LoadBundles({"map"});
  Core::res()->Instant("SceneField", Ptr<Node>());
  Frames(2);
  for (auto& [reply, open] : std::vector<std::pair<const char*, std::function<Ptr<Popup>()>>>{
           {R"([{"type": 0, "loc": [100001, 700, 900]}])",
            [] { return Core::ui()->Popup<PopupCVCWorldMap>(); }},
           {R"([{"type": 0, "loc": [10102, 700, 900]}, {"type": 9, "loc": [10102, 700, 940],
               "worldId": 3}])",
            [] { return Core::ui()->Popup<PopupBattleFieldWorldMap>(); }}}) {
    SCOPED_TRACE(reply);
    Ptr<Popup> map = open();
    Frames(3);
    harness::Reply("/field/worldmap/objects",
                   Json::Object().Set("result", true).Set("objects", Json::Parse(reply)));
    Frames(2);
    Node* pin = nullptr;
    for (auto& image : map->node()->AllHereOrBelow<Image>())
      if (!pin && image->sprite() == Core::res()->Get<Sprite>("Image/img/img_map_home"))
        pin = image->node();
    ASSERT_TRUE(pin);
    Tap(Ptr<Node>(pin));
    Frames(2);
    EXPECT_FALSE(map);
    EXPECT_NEAR(Grid::center.x, 700, 1);
    EXPECT_NEAR(Grid::center.y, 900, 1);
  }
}

TEST_F(Wars, ShowWhenASiteOpensAgain) {
  Board(In(-100), In(100));
  auto map = Core::ui()->Popup<PopupCVCWorldMap>();
  Frames(3);
  auto overlay = map->goOverlayObject->Get<CVCOverlayObject>();
  // The first of two equal gates counts.
  auto gates = [](const std::string& first) {
    return Json::Parse(R"({"result": true, "objects": [
        {"type": 14, "loc": [1, 5, 5], "open": )" +
                       first + R"(},
        {"type": 14, "loc": [1, 9, 9], "open": {"started": "2026-03-10T15:00:00Z"}}]})");
  };
  auto& gate = map->cvcOpen[4];
  const struct {
    const char *opens, *says;
  } cases[] = {
      {R"({"started": "2026-03-10T11:59:00Z"})", "Open!"},
      {R"({"started": "2026-03-10T11:59:00Z", "ended": "2026-03-10T12:30:00Z"})", "Open!"},
      {R"({"started": "2026-03-10T12:30:00Z", "ended": "2026-03-10T12:40:00Z"})", ""},
      {R"({"started": "2026-03-10T11:00:00Z", "ended": "2026-03-10T11:00:00Z"})", "Closed"}};
  for (auto& c : cases) {
    overlay->Start();
    harness::Reply("/field/worldmap/objects", gates(c.opens));
    Pass(0.2);
    const bool waits = !*c.says;
    EXPECT_EQ(gate->panelTime->active(), waits) << c.opens;
    EXPECT_EQ(gate->txtOpen->node()->active(), !waits) << c.opens;
    if (!waits) {
      EXPECT_EQ(UI::GetText(gate->txtOpen), c.says);
    }
  }
}

}  // namespace
}  // namespace ostravel

// The windows of battlefields, without a server.
#include "alliance/node_defense_bonus_info.h"
#include "contest/cvc_rows.h"
#include "contest/popup_battle_field_dashboard.h"
#include "contest/popup_battle_field_enter.h"
#include "contest/popup_battle_field_world_map.h"
#include "contest/popup_bf_alliance_building_info.h"
#include "contest/popup_cvc_shrine_info.h"
#include "contest/popup_shrine_battle_info.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "harness/answers.h"
#include "harness/stage.h"
#include "net/network.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "ui/tabs.h"

namespace ostravel {
namespace {

constexpr int kDay = 24 * 3600;

struct BattleFields : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();

  BattleFields() {
    SetHttp(server);
    Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
    Node::Create("Network")->Add<Network>();
    Data()->InitServerTime("2026-03-10T12:00:00.000Z");
    Data()->kingdom = Read<KingdomData>(Json::Parse(
        R"({"_id": "me", "worldId": 3, "loc": [3, 10, 10], "bf": {"status": 0, "worldId": 0}})"));
    SessionState<ContestState>()->cvcEventOpen = Make<BFEventOpenData>();
  }
  ~BattleFields() override { SetHttp(nullptr); }

  // The server's text for a time `seconds` from now.
  static Json In(int64_t seconds) {
    const int64_t ms = Data()->GetServerTime().ms + seconds * 1000 - 500;
    const std::time_t at = ms / 1000;
    char text[32];
    std::strftime(text, sizeof text, "%FT%T", std::gmtime(&at));
    return Json(text + ("." + std::to_string(1000 + ms % 1000).substr(1)) + "Z");
  }
  static Json Event(int64_t toStart, int64_t toEnd, bool open = true) {
    return Json::Object()
        .Set("isOpen", open)
        .Set("startDate", In(toStart))
        .Set("endDate", In(toEnd))
        .Set("time", 1000);
  }
  static Json Reply() { return Json::Object().Set("result", true); }
  static bool Shown(const Ptr<Node>& node) { return node->active(); }
};

TEST_F(BattleFields, SelectTheCurrentDay) {
  const struct {
    int world;
    int64_t left;
    int days, today;
  } cases[] = {{8, 5 * kDay + 1, 4, 0}, {8, 4 * kDay + kDay / 2, 4, 1}, {3, 2 * kDay + 1, 4, 2},
               {3, 2 * kDay, 4, 3},     {9, 4 * kDay + kDay / 2, 3, 0}, {9, 4 * kDay, 3, 1},
               {9, 3 * kDay, 3, 2}};
  for (auto& c : cases) {
    SCOPED_TRACE(std::to_string(c.world) + ": " + std::to_string(c.left));
    Data()->kingdom->worldId = c.world;
    auto board = Core::ui()->Popup<PopupBattleFieldDashboard>();
    Frames(3);
    harness::Reply("/event/bf/dashboard",
                   Reply()
                       .Set("dashboard", Json::Parse(R"({"fixtures": [{"bfWorldId": 10101}]})"))
                       .Set("bfEventOpenData", Event(-9, c.left)));
    EXPECT_EQ(board->lstTab->datas.Count(), c.days);
    EXPECT_EQ(board->lstTab->selectedIndex, c.today);
    board->Hide();
    Frames(2);
  }
}

TEST_F(BattleFields, OfferWhatABattlesPhaseAllows) {
  const struct {
    int64_t toStart, toEnd;
    const char* worlds;
    bool details, visit, enter;
  } cases[] = {{60, 600, "[3, 4]", false, false, false},
               {-60, 600, "[3, 4]", true, true, true},
               {-60, 600, "[1, 2]", true, true, false},
               {-60, 600, "[]", true, true, false},
               {-600, -60, "[3, 4]", true, false, false}};
  auto board = Core::ui()->Popup<PopupBattleFieldDashboard>();
  Frames(3);
  Json battles = Json::Array();
  for (auto& c : cases)
    battles.Add(Json::Object()
                    .Set("bfWorldId", 11203)
                    .Set("started", In(c.toStart))
                    .Set("ended", In(c.toEnd))
                    .Set("worlds", Json::Parse(c.worlds)));
  battles.Add(Json::Parse(R"({"bfWorldId": 10501})"));  // without a day
  harness::Reply("/event/bf/dashboard",
                 Reply()
                     .Set("dashboard", Json::Object().Set("fixtures", battles))
                     .Set("bfEventOpenData", Event(-9, 4 * kDay + 9)));
  ASSERT_EQ(board->lstDashboard->GetCount(), int(std::size(cases)));
  for (int i = 0; auto& c : cases) {
    SCOPED_TRACE(i);
    auto row = board->lstDashboard->Get<PanelBattleFieldDashboard>(i++);
    EXPECT_EQ(Shown(row->btnDashboard), c.details);
    EXPECT_EQ(Shown(row->btnVisit), c.visit);
    EXPECT_EQ(Shown(row->btnEnter), c.enter);
    EXPECT_FALSE(Shown(row->nodeContinent[0]->goWin)) << "nobody has won";
  }
  Picture("battle_field_dashboard");
  Data()->kingdom->bf->status = Consts::BFStatus::online;
  Pass(0.2);
  EXPECT_FALSE(Shown(board->lstDashboard->Get<PanelBattleFieldDashboard>(1)->btnEnter))
      << "the player is out there";
}

TEST_F(BattleFields, AreEnteredAndLeft) {
  enum { kNone, kWait, kEnter, kReturn };
  const struct {
    int64_t toStart, toEnd;
    bool open, inside, online;
    int mine, main;
    bool tour;
  } cases[] = {{60, 600, true, false, false, 3, kWait, false},
               {-60, 600, true, false, false, 3, kEnter, true},
               {-60, 600, true, false, false, 4, kNone, true},
               {-60, -30, true, false, false, 3, kReturn, false},
               {60, 600, true, true, false, 3, kReturn, false},
               {-60, 600, false, false, false, 3, kWait, false},
               {-60, 600, false, false, true, 3, kReturn, false},
               {-600, -60, false, true, false, 3, kReturn, false}};
  for (int i = 0; auto& c : cases) {
    SCOPED_TRACE(i++);
    Data()->kingdom->bf->status = c.inside ? Consts::BFStatus::online : Consts::BFStatus::offline;
    SessionState<ContestState>()->cvcEventOpen->isOnline = c.online;
    auto popup = Core::ui()->Popup<PopupBattleFieldEnter>();
    popup->SetBFworldId(10101);
    Frames(3);
    // Each side's points are below its emblem, whichever record comes first.
    harness::Reply(
        "/event/bf/ranking",
        Reply()
            .Set("ranking", Json::Array()
                                .Add(Json::Parse(R"({"side": 1, "worldId": 7, "total": 900})"))
                                .Add(Json::Object().Set("worldId", c.mine).Set("total", 1500)))
            .Set("bfEventOpenData", Event(c.toStart, c.toEnd, c.open)));
    EXPECT_EQ(Shown(popup->btnInProtect), c.main == kWait);
    EXPECT_EQ(Shown(popup->btnEnterBF), c.main == kEnter);
    EXPECT_EQ(Shown(popup->btnReturn), c.main == kReturn);
    EXPECT_EQ(Shown(popup->btnTour), c.tour);
    EXPECT_EQ(UI::GetText(popup->txtTotal[0]), "1,500");
    EXPECT_EQ(popup->nodeContinents[1]->worldId, 7);
    popup->Hide();
    Frames(2);
  }
}

TEST_F(BattleFields, ShowTheHolderAndPointsOfABuilding) {
  const struct {
    int code;
    const char* siege;
    const char *picture, *points;
    bool garrison;
    int bonuses;
    int64_t toStart;
    const char* status;
  } cases[] = {
      {20800301, R"({"worldId": 3})", "icon_20800301_1", "300", true, 2, -60,
       "Open to sieges (01:00:00)"},
      {20800301, R"({"worldId": 4})", "icon_20800301_2", "300", false, 2, -60,
       "Open to sieges (01:00:00)"},
      {20800301, R"({"worldId": 3, "isBase": true})", "icon_20800301_1", "0", true, 0, -60,
       "Open to sieges (01:00:00)"},
      {20800301, "null", "icon_20800301_0", "0", false, 2, -9999, "Protected"},
      {20800202, R"({"worldId": 3})", "icon_20400201", "300", true, 2, 60, "Protected (00:01:00)"},
      {20800202, R"({"worldId": 3, "over": true})", "icon_20400201", "240", true, 2, 60,
       "Protected (00:01:00)"},
  };
  for (int i = 0; auto& c : cases) {
    SCOPED_TRACE(i++);
    auto fo = Make<FieldObject>();
    fo->_id = "site";
    fo->code = c.code;
    fo->loc = {10101, 512, 498};
    auto popup = Core::ui()->Popup<PopupBFAllianceBuildingInfo>();
    popup->SetInfo(fo);
    Frames(3);
    Json siege = Json::Parse(c.siege);
    if (siege.IsObject()) siege.Set("started", In(-659));  // 10 minutes 59 seconds ago
    if (siege["over"].Bool()) siege.Set("until", In(-120));
    harness::Reply(
        "/field/building/info",
        Reply().Set(
            "building",
            Json::Object()
                .Set("code", c.code)
                .Set(
                    "shield",
                    Json::Object().Set("started", In(c.toStart)).Set("ended", In(c.toStart + 3660)))
                .Set("info", Json::Parse(R"({"point_1": 5000, "point_2": 30})"))
                .Set("building", Json::Object().Set("code", c.code).Set("siege", siege))));
    Frames(2);
    EXPECT_EQ(UI::GetText(popup->txtCurrentPoint), c.points);
    EXPECT_EQ(UI::GetText(popup->txtStatus), c.status);
    EXPECT_EQ(Shown(popup->popupBase->node()), c.garrison);
    EXPECT_EQ(popup->lstSiegeBonus->GetCount(), c.bonuses);
    EXPECT_EQ(Shown(popup->lstSiegeBonus->node()->parent()), c.bonuses > 0) << "its heading";
    EXPECT_EQ(popup->imgBuilding->sprite(),
              Core::res()->Get<Sprite>(std::string("Image/Icon/icon_build/") + c.picture));
    popup->Hide();
    Frames(2);
  }
}

TEST_F(BattleFields, ShowWhoHoldsASiteAndForHowLong) {
  const struct {
    int code, holder;
    const char* picture;
    bool counts;
    int64_t toStart, toEnd;
    const char* status;
  } cases[] = {{20700104, 3, "icon_20700101", false, 3600, 7200, "Protected (01:00:00)"},
               {20700201, 4, "icon_20700201", false, -60, 3600, "Open to sieges (01:00:00)"},
               {20700301, 0, "icon_20700301", false, -600, -60, "Protected"},
               {20700301, 0, "icon_20700301", true, 3600, 7200, "Counting"}};
  for (int i = 0; auto& c : cases) {
    SCOPED_TRACE(i++);
    auto fo = Make<FieldObject>();
    fo->_id = "site";
    fo->code = c.code;
    auto popup = Core::ui()->Popup<PopupCVCShrineInfo>();
    popup->SetInfo(fo);
    Frames(3);
    Json site = Json::Object()
                    .Set("code", c.code)
                    .Set("loc", Json::Parse("[100001, 400, 1800]"))
                    .Set("param", Json::Object().Set("inFinalApproach", c.counts));
    harness::Reply(
        "/field/shrine/info",
        Reply().Set("shrine",
                    Json::Object()
                        .Set("fo", site)
                        .Set("siege", Json::Object().Set("worldId", c.holder))
                        .Set("shield",
                             Json::Object().Set("started", In(c.toStart)).Set("ended", In(c.toEnd)))
                        .Set("point1", 10000)
                        .Set("point2", 400)));
    Frames(2);
    EXPECT_EQ(UI::GetText(popup->txtStatus), c.status);
    EXPECT_EQ(Shown(popup->popupBase->node()), c.holder == 3);
    EXPECT_EQ(Shown(popup->imgGet), c.holder != 0);
    EXPECT_EQ(UI::GetText(popup->txtFirstReward),
              c.holder ? "Won by the first to conquer it" : "For the first to conquer it");
    EXPECT_EQ(UI::GetText(popup->lstTxtSiegePoint[0]), "400");
    EXPECT_EQ(popup->imgShrine->sprite(),
              Core::res()->Get<Sprite>(std::string("Image/icon/icon_build/") + c.picture));
    Frames(60);
    Tap(popup->imgShrine->node());
    auto rules = Core::ui()->Get<PopupShrineBattleInfo>();
    ASSERT_TRUE(rules);
    EXPECT_EQ(UI::GetText(rules->txtTitle), "War of Continents");
    rules->Hide();
    popup->Hide();
    Frames(2);
  }
  // The window of a site that has been removed closes.
  auto popup = Core::ui()->Popup<PopupCVCShrineInfo>();
  popup->SetInfo(Make<FieldObject>());
  Frames(3);
  harness::Reply("/field/shrine/info", Json::Object().Set("result", false));
  Frames(60);
  EXPECT_FALSE(Core::ui()->Get<PopupCVCShrineInfo>());
}

TEST_F(BattleFields, CountTheBuildingsOfEachSide) {
  Data()->VisitWorld(10102);  // shows that world's ranking
  Data()->bfWorlds = {3, 4};
  auto map = Core::ui()->Popup<PopupBattleFieldWorldMap>();
  Frames(3);
  EXPECT_NE(server->Asked().find("/event/bf/ranking"), std::string::npos);
  Json sites = Json::Parse(R"([{"type": 7, "loc": [10102, 512, 512], "worldId": 4},
      {"type": 8, "loc": [10102, 512, 600]}, {"type": 8, "loc": [10102, 512, 400], "worldId": 3},
      {"type": 10, "loc": [10102, 300, 500], "worldId": 3},
      {"type": 10, "loc": [10102, 310, 500], "worldId": 3}])");
  // open one after the other
  const std::pair<int, int> open[] = {{200, 380}, {90, 270}, {-120, 60}};
  for (int i = 0; i < 3; i++)
    sites[i].Set("open",
                 Json::Object().Set("started", In(open[i].first)).Set("ended", In(open[i].second)));
  harness::Reply("/field/worldmap/objects", Reply().Set("objects", sites));
  harness::Reply("/event/bf/ranking", Json::Parse(R"({"result": true, "ranking": [
      {"side": 1, "total": 500}, {"side": 0, "total": 1900}]})"));
  Frames(2);
  auto& sides = map->lstObjectList;
  EXPECT_EQ(sides[0]->value, (List<int>{0, 1, 0, 2}));
  EXPECT_EQ(sides[1]->value, (List<int>{1, 0, 0, 0}));
  EXPECT_NE(UI::GetText(sides[0]->txtPoint).find("1,900"), std::string::npos);
  EXPECT_NE(UI::GetText(sides[1]->txtPoint).find("500"), std::string::npos);
  EXPECT_TRUE(Shown(sides[0]->panelAlly));
  EXPECT_FALSE(Shown(sides[1]->panelAlly));
  EXPECT_EQ(UI::GetText(map->txtCongressTime), "00:03:20");
  // the time during which all of them can be attacked
  EXPECT_EQ(UI::GetText(map->txtShrineTime), "00:01:00");
  map->Hide();
}

}  // namespace
}  // namespace ostravel

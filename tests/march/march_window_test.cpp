// The window that sends troops: the preselected ones, the time, and its dialogs.
#include "cards/node_drago.h"
#include "engine/data/mapper.h"
#include "engine/ui/pointer.h"
#include "field/grid.h"
#include "field/panel_target_info.h"
#include "harness/answers.h"
#include "harness/stage.h"
#include "march/node_ally_troop.h"
#include "march/node_march_troop.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "march/popup_profile_troops.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "state/table.h"
#include "ui/list_view.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"

namespace ostravel {
namespace {

constexpr int kOrc = 20200101, kBoss = 20200202, kWheat = 20100101, kAllyWheat = 20100107,
              kCastle = 20300101, kShrine = 20400201;
constexpr int kGather = 1, kBattle = 2, kHunt = 5, kSupport = 7;

const char* const kArmy =
    R"({"code": 50100101, "amount": 400}, {"code": 50100302, "amount": 50},
       {"code": 50100203, "amount": 300}, {"code": 50100102, "amount": 0})";

struct MarchWindow : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();
  Ptr<PopupFieldMarch> window;

  MarchWindow() {
    SetHttp(server);
    harness::LoadBundles({"ani"});
    Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
    Node::Create("Network")->Add<Network>();
    Grid::Clear();
    ReadInto(R"({"troop": [
      {"code": 50100101, "type": 1, "speed": 20, "carry": 10},
      {"code": 50100102, "type": 1, "speed": 20, "carry": 10},
      {"code": 50100203, "type": 2, "speed": 24, "carry": 8},
      {"code": 50100302, "type": 3, "speed": 40, "carry": 6}],
      "field_monster": [{"code": 20200101, "level": 3, "hp": 900, "amount": 900, "action_point": 10,
        "alliance_gift_1": 10105001, "alliance_gift_count_1": 1, "item_2": 10101013, "count_2": 4},
        {"code": 20200202, "level": 1, "action_point": 25}],
      "field_object": [{"code": 20100101, "level": 1, "production": 2000}]})",
             ClassOf<Table>(), Table::instance.get());
    auto kingdom = Data()->kingdom = A<KingdomData>(R"({"_id": "me",
      "fieldObjectId": "fo-me", "worldId": 1, "allianceId": "oak", "alliance": {"_id": "oak"},
      "actionPoint": {"value": 5}, "boost": {"total": [[11, 1, 2], [12, 1, 500], [157, 2, 0.25]]}})");
    kingdom->loc = {1, 10, 10};
  }
  ~MarchWindow() override {
    Grid::Clear();
    SetHttp(nullptr);
  }

  template <class T>
  static Ref<T> A(const std::string& json) {
    return Read<T>(Json::Parse(json));
  }
  static Ref<FieldObject> Place(int code, const std::string& more = "") {
    auto place = A<FieldObject>(R"({"_id": "there", "level": 3, "loc": [1, 12, 10], "code": )" +
                                std::to_string(code) + more + "}");
    if (!place->occupied && code == kCastle) place->occupied = Make<Occupied>();
    return place;
  }
  // Whether this path was requested since the last call.
  bool Asked(const char* path) {
    Frames(2);
    return server->Asked().find(path) != std::string::npos;
  }
  // Opens the window with the server's reply about the march.
  void Open(const Ref<FieldObject>& target, int type, const std::string& troops,
            const std::string& more = "", bool rally = false) {
    window = Core::ui()->Popup<PopupFieldMarch>();
    window->Set(target, rally);
    Frames(2);
    Tell(target, type, troops, more);
  }
  void Tell(const Ref<FieldObject>& target, int type, const std::string& troops,
            const std::string& more = "") {
    Json reply =
        Json::Parse(R"({"result": true, "numMaxTroops": -1, "numMarch": 0, "distance": 60)" + more +
                    R"(, "troops": [)" + troops + "]}");
    reply.Set("marchType", type).Set("fo", WriteNonEmptyFields(target));
    Hear("/field/march/info", reply);
    Pass(0.2);  // the window has loaded
  }
  // Troops of another kind come home. The window lists them first.
  void ComeHome() {
    Hear("s/task/update", Json::Object().Set("code", Consts::TaskCode::march_return));
    Tell(window->obj, kHunt, std::string(kArmy) + R"(, {"code": 50100303, "amount": 70})");
  }
  static void Hear(const std::string& path, const Json& reply) { harness::Reply(path, reply); }
  // The selected troops, such as "50100102:500 50100101:0".
  std::string Chosen() const {
    std::string all;
    for (auto& troop : window->datas)
      all += (all.empty() ? "" : " ") + std::to_string(troop->code) + ":" +
             std::to_string(troop->select);
    return all;
  }
};

}  // namespace

TEST_F(MarchWindow, PreselectsEnoughTroops) {
  const struct {
    const char* what;
    int code, type, left;
    const char* more;
    const char* chosen;
  } cases[] = {
      {"a fight takes the best", kOrc, kHunt, 900, "", "50100203:300 50100302:50 50100101:150"},
      {"a field takes who can carry it, the weakest first", kWheat, kGather, 950, "",
       "50100101:100 50100302:0 50100203:0"},
      {"a rich field takes more kinds", kWheat, kGather, 4100, "",
       "50100101:400 50100302:25 50100203:0"},
      {"an alliance's field takes all", kAllyWheat, kGather, 950, "",
       "50100101:400 50100302:50 50100203:50"},
      {"the server's limit holds", kCastle, kSupport, 0, R"(, "numMaxTroops": 120)",
       "50100203:120 50100302:0 50100101:0"},
      {"but not for a shrine's garrison", kShrine, kSupport, 0, R"(, "numMaxTroops": 120)",
       "50100203:300 50100302:50 50100101:150"},
  };
  for (auto& c : cases) {
    Open(Place(c.code, R"(, "param": {"value": )" + std::to_string(c.left) + "}"), c.type, kArmy,
         c.more);
    EXPECT_EQ(Chosen(), c.chosen) << c.what;
    EXPECT_EQ(NodeMarchTroopsAmount::remain, window->maxMarchSize - window->GetTroopsSelect());
    window->Hide();
    Frames(2);
  }
}

TEST_F(MarchWindow, LimitsTheTroops) {
  auto friendly = Place(kCastle, R"(, "occupied": {"id": "x", "allianceId": "oak"})");
  Open(friendly, kSupport, kArmy);
  EXPECT_EQ(window->txtMarch->text(), "1 / 2") << "the first of two armies";
  EXPECT_EQ(Chosen(), "50100203:300 50100302:50 50100101:150");
  Hear("s/task/update", Json::Object().Set("code", Consts::TaskCode::march_return));
  Tell(friendly, kSupport, kArmy, R"(, "numMaxTroops": 320)");  // others have joined first
  EXPECT_EQ(Chosen(), "50100203:300 50100302:20 50100101:0");
  window->AddDrago(A<DragoData>(R"({"_id": "ember"})"));
  window->ToggleMinMax();
  window->ToggleMinMax();
  EXPECT_EQ(window->GetTroopsSelect(), 320) << "a dragon makes no room";
}

TEST_F(MarchWindow, UsesTheSpeedOfTheSlowest) {
  Open(Place(kOrc), kHunt, kArmy);
  window->Empty();
  EXPECT_EQ(window->ComputeTime(), 12) << "nobody: 60 cells at 500";
  EXPECT_EQ(window->ComputeCarry(), 0);
  const struct {
    int foot, archers, riders, time, carry;
  } cases[] = {{10, 0, 0, 300, 100},
               {10, 10, 10, 300, 240},
               {0, 10, 10, 250, 140},
               {0, 0, 10, 120, 60}};  // with only cavalry it is a quarter faster
  for (auto& c : cases) {
    for (auto& troop : window->datas)
      troop->select = troop->code == 50100101   ? c.foot
                      : troop->code == 50100203 ? c.archers
                                                : c.riders;
    EXPECT_EQ(window->ComputeTime(), c.time) << c.foot << " " << c.archers << " " << c.riders;
    EXPECT_EQ(window->ComputeCarry(), c.carry);
  }
  auto& bonuses = Data()->kingdom->boost->total;
  bonuses.Add({float(Consts::AbilityCode::troops_storage), 2, 0.5f});
  EXPECT_EQ(window->ComputeCarry(), 90);
  bonuses.Add({float(Consts::AbilityCode::troops_spd_when_rally), 2, 0.25f});
  EXPECT_EQ(window->ComputeTime(), 120) << "alone";
  window->isRally = true;
  window->obj = Place(kCastle);
  EXPECT_EQ(window->ComputeTime(), 96) << "with friends";
}

TEST_F(MarchWindow, ReducesTroopsWithoutItsDragon) {
  Open(Place(kCastle), kBattle, R"({"code": 50100101, "amount": 900})");
  auto dragon =
      A<DragoData>(R"({"_id": "ember", "bonus": [{"code": 12, "type": 1, "value": 300}]})");
  window->AddDrago(dragon);
  EXPECT_EQ(window->maxMarchSize, 800);
  EXPECT_EQ(NodeMarchTroopsAmount::remain, 300);
  window->ToggleMinMax();
  EXPECT_EQ(window->GetTroopsSelect(), 800);
  window->RemoveDrago(dragon);
  EXPECT_EQ(window->GetTroopsSelect(), 500);
  EXPECT_EQ(NodeMarchTroopsAmount::remain, 0);
  EXPECT_TRUE(window->IsFull());
  EXPECT_EQ(window->txtTroops->text(), "500 / <color=#ffffff>500</color>");
}

TEST_F(MarchWindow, SavesPresets) {
  Open(
      Place(kCastle), kBattle, kArmy,
      R"(, "saveTroops": [[{"code": 50100302, "amount": 400}, {"code": 50100101, "amount": 300}], []])");
  Tap(window->objTabText[0]);
  EXPECT_EQ(Chosen(), "50100203:0 50100302:50 50100101:100")
      << "500 in all, and no more than exist";
  EXPECT_TRUE(window->btnSave->active());
  Tap(window->btnSave);
  EXPECT_TRUE(Asked("/field/march/save"));
  Tap(window->objTabText[0]);
  EXPECT_FALSE(window->btnSave->active());
  EXPECT_EQ(window->GetTroopsSelect(), 150);
  Tap(window->objTabText[2]);  // never saved
  EXPECT_FALSE(window->btnSave->active());
}

// All windows close when the connection is lost.
TEST_F(MarchWindow, KeepsTheSelectionForThisTarget) {
  const auto open = [this](const char* id) {
    auto target = Place(kCastle);
    target->_id = id;
    Open(target, kBattle, kArmy, "", true);
  };
  open("there");
  window->AddDrago(A<DragoData>(R"({"_id": "ember"})"));
  window->Empty();
  window->datas[0]->select = 7;
  window->rallyTime = 30;
  window->txtMessage->SetText("To the bridge!");
  const std::string chosen = Chosen();
  Core::ui()->ClearPopups();
  Frames(2);
  open("there");
  EXPECT_EQ(Chosen(), chosen);
  EXPECT_EQ(window->txtMessage->text(), "To the bridge!");
  EXPECT_EQ(window->rallyTime, 30);
  EXPECT_TRUE(window->selectDrago);
  Core::ui()->ClearPopups();
  Frames(2);
  open("elsewhere");
  EXPECT_NE(Chosen(), chosen);
}

TEST_F(MarchWindow, ShowsASavedPresetBeforeTheReply) {
  Open(Place(kCastle), kBattle, kArmy, R"(, "saveTroops": [])");  // no page was saved before
  Tap(window->objTabText[0]);
  window->ToggleMinMax();
  const std::string first = Chosen();
  Tap(window->btnSave);
  Tap(window->objTabText[1]);
  Tap(window->objTabText[0]);
  EXPECT_EQ(Chosen(), first);

  Open(
      Place(kCastle), kBattle, kArmy,
      R"(, "saveTroops": [[{"code": 50100302, "amount": 50}], [{"code": 50100101, "amount": 9}]])");
  Tap(window->objTabText[0]);
  window->ToggleMinMax();
  const std::string saved = Chosen();
  Tap(window->btnSave);
  Tap(window->objTabText[1]);
  EXPECT_EQ(window->GetTroopsSelect(), 9);
  Tap(window->objTabText[0]);
  EXPECT_EQ(Chosen(), saved);
}

TEST_F(MarchWindow, ConfirmsAnAttack) {
  auto castle = Place(kCastle, R"(, "occupied": {"id": "x", "allianceId": "elm"})");
  Open(castle, kBattle, kArmy);
  auto sent = [&] { return Asked("/field/march/start"); };
  auto question = [] { return Ptr<PopupMessage>(Find<PopupMessage>()); };
  window->Empty();
  window->numMarch = 3;  // of a limit of 2
  window->MarchStart();
  Frames(2);
  EXPECT_EQ(question()->txtContent->text(), "Please choose troops first.");
  question()->Hide();
  window->Fill(true);
  window->MarchStart();
  Frames(2);
  EXPECT_NE(question()->txtContent->text(), "Please choose troops first.");
  question()->Hide();
  Frames(1);
  window->numMarch = 2;
  window->MarchStart();
  Frames(2);
  ASSERT_TRUE(question());
  EXPECT_FALSE(sent());
  question()->OnConfirm();
  Frames(2);
  EXPECT_TRUE(sent());
  EXPECT_TRUE(window->IsLoading());

  // When the window closes, its dialog closes, too.
  Hear("/field/march/start", Json::Parse(R"({"result": false})"));
  Pass(0.5);
  window->MarchStart();
  Frames(2);
  ASSERT_TRUE(question());
  window->Hide();
  Frames(2);
  EXPECT_FALSE(question());
}

// Mixed troops need five minutes, cavalry alone two.
TEST_F(MarchWindow, WarnsOfArrivingLateAtARally) {
  const struct {
    const char* who;
    double leaves, waits;  // seconds until the rally leaves, and that the player needs to choose
    bool late;
  } cases[] = {{"all", 310, 0, false},
               {"all", 200, 0, true},
               {"riders", 200, 0, false},
               {"riders", 125, 0, false},
               {"riders", 125, 5, true}};
  for (auto& c : cases) {
    SCOPED_TRACE(std::string(c.who) + " " + std::to_string(c.leaves));
    auto rally = A<AllianceBattleData>(R"({"marchType": 5, "state": 4})");
    rally->_id = std::to_string(&c - cases);
    rally->endTime = Data()->GetServerTime() + c.leaves;
    window = Core::ui()->Popup<PopupFieldMarch>();
    window->SetRallyJoin(Place(kCastle), rally);
    Frames(2);
    Tell(window->obj, Consts::MarchType::rally_join, kArmy);
    if (std::string(c.who) == "riders")
      for (int row : {0, 2}) window->lstTroopsAmount->Get<NodeMarchTroopsAmount>(row)->OnChange(0);
    rally->endTime = rally->endTime + -c.waits;
    Pass(0.2);
    EXPECT_EQ(window->txtTime->text().starts_with("<color"), c.late);
    if (c.late) Picture("rally_too_late");
    server->Asked();
    Tap(window->btnMarch);
    Frames(2);
    const Ptr<PopupMessage> question = Find<PopupMessage>();
    EXPECT_EQ(bool(question), c.late);
    if (question) {
      EXPECT_FALSE(Asked("/field/rally/join"));
      question->OnConfirm();
    }
    EXPECT_TRUE(Asked("/field/rally/join"));
    window->Hide();
    Pass(0.5);
  }
}

// Others join while the player chooses, so there is less room.
TEST_F(MarchWindow, UpdatesTheRoomInARally) {
  auto follow = [&](int troops) {
    Pass(3.2);
    Hear("/alliance/battle/info",
         Json::Parse(R"({"result": true, "battle": {"_id": "r", "marchType": 5, "state": 4,
                     "maxTroops": 1000, "numTroops": )" +
                     std::to_string(troops) + "}}"));
  };
  window = Core::ui()->Popup<PopupFieldMarch>();
  window->SetRallyJoin(Place(kCastle), A<AllianceBattleData>(R"({"_id": "r", "marchType": 5})"));
  Frames(2);
  const int join = Consts::MarchType::rally_join;
  Tell(window->obj, join, kArmy,
       R"(, "numMaxTroops": 700, "maxTroops": 1000, "currentTroops": 300)");
  server->Asked();
  follow(300);
  EXPECT_FALSE(Asked("/field/march/info"));
  follow(900);
  EXPECT_TRUE(Asked("/field/march/info"));
  Tell(window->obj, join, kArmy,
       R"(, "numMaxTroops": 100, "maxTroops": 1000, "currentTroops": 900)");
  EXPECT_EQ(window->txtRallyTroops->text(), "900/1,000");
  EXPECT_EQ(window->GetTroopsSelect(), 100);
}

TEST_F(MarchWindow, ShowsARallyUntilItsFight) {
  Core::ui()->Popup<PopupAllyBattleInfo>()->SetInfo("r");
  for (const int state : {4, 1, 3}) {  // gathering, marching and returning
    Pass(5.2);
    Hear("/alliance/battle/info",
         Json::Parse(R"({"result": true, "battle": {"endTime": "2099-01-01T00:00:00Z", "state": )" +
                     std::to_string(state) + "}}"));
    Pass(0.5);
    EXPECT_EQ(bool(Find<PopupAllyBattleInfo>()), state != 3);
  }
}

TEST_F(MarchWindow, CountsReinforcementsOfOthers) {
  window = Core::ui()->Popup<PopupFieldMarch>();
  window->SetHelp(Place(kCastle));
  Frames(2);
  const std::string room = R"(, "maxTroops": 1000, "numMaxTroops": )";
  Tell(window->obj, kSupport, kArmy, room + R"(700, "currentTroops": 300)");
  server->Asked();
  Pass(3.2);
  ASSERT_TRUE(Asked("/field/march/info"));
  Tell(window->obj, kSupport, kArmy, room + R"(100, "currentTroops": 900)");
  EXPECT_EQ(window->txtSupportTroops->text(), "900/1,000");
  EXPECT_EQ(window->GetTroopsSelect(), 100);

  Hear("s/troop/update", Json::Object());
  Pass(3.2);  // the reply takes longer
  Tell(window->obj, kSupport, R"({"code": 50100101, "amount": 1200})",
       room + R"(100, "currentTroops": 900)");
  EXPECT_EQ(window->GetTroopsTotal(), 1200) << "who has come home";
}

TEST_F(MarchWindow, CantRallyAfterARemoval) {
  auto& own = Data()->kingdom->allianceId;
  for (const bool rally : {false, true}) {
    own = "oak";
    window = Core::ui()->Popup<PopupFieldMarch>();
    window->Set(Place(kCastle), rally);
    Frames(2);
    own.clear();
    EventManager::TriggerEvent("s/alliance/own", "/alliance/own");
    Pass(0.5);
    EXPECT_EQ(bool(window), !rally);
    if (window) window->Hide();
  }
}

TEST_F(MarchWindow, FiltersTheTextOfARally) {
  Data()->kingdom->actionPoint->value = 100;
  Open(Place(kBoss), kHunt, kArmy);
  window->Fill(true);
  window->txtMessage->SetText("Who's in, fuckers?");
  server->Told();
  Tap(window->btnRally);
  Frames(2);
  EXPECT_NE(server->Told().find("Who's in, **ers?"), std::string::npos);
}

TEST_F(MarchWindow, NeedsAnAllianceForARally) {
  Data()->kingdom->allianceId.clear();
  Open(Place(kBoss), kHunt, kArmy);
  EXPECT_EQ(window->txtMessage->placeholder->text(), "Join an alliance first.");
}

TEST_F(MarchWindow, ShowsItsPurpose) {
  const struct {
    int code, type;
    const char* more;
    bool rally;
    const char* title;
    bool rallies;
  } cases[] = {
      {kOrc, kHunt, "", false, "Monster Hunt", false},
      {kBoss, kHunt, "", false, "Monster Hunt", true},
      {kWheat, kGather, "", false, "Gathering", false},
      {kWheat, kBattle, R"(, "occupied": {"id": "x"})", false, "Attack", false},
      {kCastle, kBattle, R"(, "occupied": {"id": "x", "allianceId": ""})", false, "Attack", false},
      {kCastle, kBattle, R"(, "occupied": {"id": "x", "allianceId": "elm"})", true, "Rally", true},
      {kCastle, kSupport, R"(, "occupied": {"id": "x", "allianceId": "oak"})", false, "Reinforce",
       false},
      {kShrine, kSupport, R"(, "param": {"siege": {"_id": "oak"}})", true, "Reinforce", false},
      {kShrine, kBattle, R"(, "param": {"siege": {"_id": "elm"}})", true, "Rally", true},
  };
  for (auto& c : cases) {
    Open(Place(c.code, c.more), c.type, kArmy, "", c.rally);
    EXPECT_EQ(window->txtTitle->text(), c.title) << c.code << c.more;
    EXPECT_EQ(window->btnRally->active(), c.rallies) << c.code << c.more;
    EXPECT_EQ(window->btnMarch->active(), !c.rallies) << c.code << c.more;
    window->Hide();
    Frames(2);
  }
}

TEST_F(MarchWindow, ReinforcesAShrineTakenByTheAlliance) {
  Open(Place(kShrine, R"(, "param": {"siege": {"_id": "elm"}})"), kBattle, kArmy);
  Hear("s/boost/update", Json::Object());  // the shrine's bonus
  Tell(Place(kShrine, R"(, "param": {"siege": {"_id": "oak"}})"), kSupport, kArmy);
  EXPECT_EQ(window->txtBtnMarch->text(), "March");
  Tap(window->btnMarch);
  EXPECT_TRUE(Asked("/field/march/start")) << "without the question that an attack asks";
}

TEST_F(MarchWindow, SendsTheShownAmounts) {
  const struct {
    const char *keys, *more;  // typed keys; between the two, other troops return
    const char *total, *button, *sent;
  } cases[] = {{"5000", "", "500", "Clear", ""},         {"", "", "500", "Clear", "300 50 150 "},
               {"100", "", "450", "Max", "300 50 100 "}, {"5000<<", "", "400", "Max", "300 50 50 "},
               {"1", "2", "362", "Max", "300 0 50 12 "}, {"9", "9", "449", "Max", "300 0 50 99 "}};
  for (auto& c : cases) {
    Open(Place(kOrc), kHunt, kArmy);
    auto row = window->lstTroopsAmount->Get<NodeMarchTroopsAmount>(2);
    harness::Type(*row->inputField, c.keys);
    if (*c.more) {
      ComeHome();
      row->inputField->Type(c.more);
    }
    EXPECT_EQ(window->txtTroops->text(), std::string(c.total) + " / <color=#ffffff>500</color>");
    EXPECT_EQ(window->txtMinMax->text(), c.button) << c.keys;
    server->Told();
    Tap(window->btnMarch);
    Frames(2);
    std::string sent;
    Json::Parse(server->Told())["marchTroops"].Each(
        [&](auto&, const Json& troops) { sent += troops["amount"].Str() + " "; });
    EXPECT_EQ(sent, c.sent) << c.keys;
    EXPECT_EQ(row->inputField->text(), std::to_string(row->data->select)) << c.keys;
    window->Hide();
    Pass(0.5);
  }
}

TEST_F(MarchWindow, DoesntMoveASliderDuringADrag) {
  Open(Place(kOrc), kHunt, kArmy);
  auto row = window->lstTroopsAmount->Get<NodeMarchTroopsAmount>(2);
  const Vec2 knob = Screen::ToPixels(row->slider->handle->WorldRect().center());
  pointer::QueuePress(0, knob);
  for (float way : {0.f, -30.f, -60.f, -400.f}) {
    if (way == -400) ComeHome();
    pointer::QueueMove(0, knob + Vec2{way, 0});
    Frames(2);
  }
  pointer::QueueRelease(0, knob + Vec2{-400, 0});
  Frames(2);
  EXPECT_EQ(Chosen(), "50100203:300 50100303:0 50100302:50 50100101:0");
}

// After the toast, no dialog opens.
TEST_F(MarchWindow, ClosesWhenItsTargetIsGone) {
  Open(Place(kOrc), kHunt, kArmy);
  Tap(window->btnMarch);
  EXPECT_TRUE(Asked("/field/march/start"));
  Hear("/field/march/start", Json::Parse(R"({"err": {"code": "not_exist_fo"}})"));
  EXPECT_FALSE(Asked("/field/march/info"));
  Pass(0.5);
  EXPECT_FALSE(Find<PopupFieldMarch>());
}

// The window closes when its march becomes impossible.
TEST_F(MarchWindow, ClosesWhenItsTargetIsProtected) {
  const struct {
    const char *news, *refused;  // the push, or "" if the map's data is enough
  } cases[] = {{"s/troop/update", "in_shield"},
               {"s/field/object/remove", "not_exist_fo"},
               {"s/field/object/update", ""}};
  for (auto& c : cases) {
    const auto castle = Place(kCastle);
    Grid::SetMap(castle);
    Open(castle, kBattle, kArmy);
    window->obj->occupied->shield = !*c.refused;
    server->Asked();
    if (std::string(c.news).ends_with("remove")) Grid::RemoveMap(castle);
    Hear(c.news, Json::Object());
    EXPECT_EQ(Asked("/field/march/info"), bool(*c.refused)) << c.news;
    if (*c.refused)
      Hear("/field/march/info", Json::Object().Set("err", Json::Object().Set("code", c.refused)));
    Pass(0.5);
    EXPECT_FALSE(Find<PopupFieldMarch>()) << c.news;
  }
}

TEST_F(MarchWindow, RefetchesWhenAnEnemyBecomesAMember) {
  const auto castle = Place(kCastle);
  Open(castle, kBattle, kArmy);
  server->Asked();
  Hear("s/field/object/update", Json::Object());
  EXPECT_FALSE(Asked("/field/march/info"));
  window->obj->occupied->allianceId = Data()->kingdom->allianceId = "ours";
  Hear("s/field/object/update", Json::Object());
  EXPECT_TRUE(Asked("/field/march/info"));
}

TEST_F(MarchWindow, ShowsATakenTargetOnce) {
  const auto field = Place(kWheat);
  Open(field, kGather, kArmy);
  field->occupied = A<Occupied>(R"({"id": "another"})");
  for (int news = 0; news < 2; news++) Hear("s/field/object/update", Json::Object());
  Frames(2);
  EXPECT_EQ(FindAllActive<PopupError>().size(), 1u);
}

TEST_F(MarchWindow, UpdatesWhenABonusEnds) {
  Open(Place(kOrc), kHunt, kArmy);
  EXPECT_EQ(window->GetTroopsSelect(), 500);
  ReadInto(R"({"total": [[11, 1, 2], [12, 1, 400]]})", ClassOf<Boost>(),
           Data()->kingdom->boost.get());
  Hear("s/boost/update", Json::Object());
  EXPECT_TRUE(Asked("/field/march/info"));
  Tell(window->obj, kHunt, kArmy);
  EXPECT_EQ(window->txtTroops->text(), "400 / <color=#ffffff>400</color>");
}

TEST_F(MarchWindow, IsFilledInTheTutorial) {
  ReadInto(R"({"field_monster": [{"code": 20200100, "level": 1, "hp": 90, "amount": 90}]})",
           ClassOf<Table>(), Table::instance.get());
  window = Core::ui()->Popup<PopupFieldMarch>();
  window->Set(A<FieldObject>(R"({"_id": "tutorial", "code": 20200100, "loc": [1, 9, 9]})"), false);
  Frames(2);
  EXPECT_EQ(Chosen(), "50100101:50");
  EXPECT_EQ(UI::GetText(window->panelMonster->txtRemain), "90/90");
  EXPECT_EQ(window->distance, 1);
  EXPECT_EQ(window->marchType, kHunt);
  EXPECT_FALSE(Asked("/field/march/info"));
}

// The list of all troops: an open march stays open, and shows its arrival.
TEST_F(MarchWindow, UpdatesTheListOfTroops) {
  auto list = Core::ui()->Popup<PopupProfileTroops>();
  auto tell = [](int state) {
    Hear("/kingdom/profile/troops",
         Json::Parse(R"({"result": true, "troops": {"field": [{"_id": "m", "marchType": 7,
                     "toLoc": [1, 12, 10], "troops": [{"code": 50100101, "amount": 9}],
                     "state": )" +
                     std::to_string(state) + "}]}}"));
  };
  Frames(2);
  tell(Consts::MarchState::march);
  list->lstTab->Select(2);
  list->lstTroops->Select(0);
  auto name = [&] { return list->lstTroops->Get<NodeProfileTroops>(0)->txtName->text(); };
  EXPECT_EQ(name(), "Marching");
  server->Asked();
  Hear("s/task/update", Json::Object().Set("code", Consts::TaskCode::support));
  EXPECT_TRUE(Asked("/kingdom/profile/troops"));
  tell(Consts::MarchState::working);
  EXPECT_EQ(name(), "Reinforcing");
  EXPECT_EQ(list->lstTroops->selectedIndex, 0);
}

}  // namespace ostravel

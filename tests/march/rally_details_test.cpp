// The details of a rally, by the player's role in it.
#include "cards/node_alliance_flag.h"
#include "engine/data/mapper.h"
#include "engine/draw/canvas.h"
#include "engine/draw/typeset.h"
#include "harness/stage.h"
#include "march/node_ally_battle.h"
#include "march/node_ally_troop.h"
#include "march/popup_ally_battle_info.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/march_object.h"
#include "ui/list_view.h"
#include "ui/popup_message.h"

namespace ostravel {
namespace {

struct RallyDetails : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();

  RallyDetails() {
    SetHttp(server);
    Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
    Node::Create("Network")->Add<Network>();
    Data()->kingdom = Read<KingdomData>(
        Json::Parse(R"({"_id": "me", "name": "Aldric", "allianceId": "oak", "loc": [1, 10, 10]})"));
  }
  ~RallyDetails() override { SetHttp(nullptr); }
  static Ref<AllianceBattleData> Battle(const std::string& more) {
    return Read<AllianceBattleData>(Json::Parse(
        R"({"_id": "rally", "isRally": true, "marchType": 5, "time": 300, "fromLoc": [1, 13, 14],
            "toLoc": [1, 20, 20], "fromAlliance": {"_id": "oak", "tag": "OAK"}, "numTroops": 900,
            "leaderKingdom": {"_id": "ada", "name": "Ada", "power": 1200},
            "targetMonster": {"code": 20200201, "level": 3}, )" +
        more + "}"));
  }
};

}  // namespace

TEST_F(RallyDetails, OfferPossibleActions) {
  const std::string ada = R"({"kingdomId": "ada", "moId": "a"})", me = R"({"kingdomId": "me"})";
  const struct {
    const char* what;
    std::string members;
    int state, most;
    bool join, canJoin, cancel;
    int withdraw;
  } cases[] = {{"a stranger", ada, 4, 2000, true, true, false, 0},
               {"a full rally", ada, 4, 900, true, false, false, 0},
               {"one that has left", ada, 1, 2000, true, false, false, 0},
               {"a member", ada + "," + me, 4, 2000, true, false, false, 0},
               {"the leader", me + "," + ada, 4, 2000, false, false, true, 1}};
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    auto popup = Core::ui()->Popup<PopupAllyBattleInfo>();
    popup->data = Battle(R"("state": )" + std::to_string(c.state) + R"(, "maxTroops": )" +
                         std::to_string(c.most) + R"(, "rallyTroops": [)" + c.members + "]");
    popup->data->endTime = Data()->GetServerTime() + 100;
    popup->Render();
    EXPECT_EQ(popup->btnJoin->active(), c.join);
    EXPECT_EQ(popup->btnJoin->Get<Group>()->touchable(), c.canJoin);
    EXPECT_EQ(popup->btnCancel->active(), c.cancel);
    int withdraw = 0;
    for (auto& row : popup->lstTroops->items)
      withdraw += dynamic_cast<NodeAllyTroop&>(*row).btnWithdraw->active();
    EXPECT_EQ(withdraw, c.withdraw);
    popup->Hide();
    Frames(2);
  }
}

// Pushes come every few seconds.
TEST_F(RallyDetails, UpdateWithoutScrolling) {
  const std::string ada = R"({"kingdomId": "ada", "moId": "a"})", me = R"({"kingdomId": "me"})";
  auto popup = Core::ui()->Popup<PopupAllyBattleInfo>();
  auto shown = [&](const std::string& members, const std::string& message) {
    popup->data = Battle(R"("state": 4, "maxTroops": 2000, "message": ")" + message +
                         R"(", "rallyTroops": [)" + members + "]");
    popup->data->endTime = Data()->GetServerTime() + 100;
    popup->Render();
    return popup->txtJoin->text() + ": " + popup->nodeAllyBattle->txtMessage->text();
  };
  EXPECT_EQ(shown(ada + "," + me, "Auf zum Drachen!"), "In the rally: Auf zum Drachen!");
  popup->nodeAllyBattle->isTranslated = true;
  popup->nodeAllyBattle->translatedText = "To the dragon!";
  EXPECT_EQ(shown(ada, "Auf zum Drachen!"), "Join: To the dragon!") << "he was sent home";
  EXPECT_EQ(shown(ada, "Wartet!"), "Join: Wartet!");
}

TEST_F(RallyDetails, ShowTheTargetsOfMembers) {
  auto popup = Core::ui()->Popup<PopupAllyBattleInfo>();
  auto title = [&](const char* more) {
    popup->data = Battle(more);
    popup->data->endTime = Data()->GetServerTime() + 100;
    popup->Render();
    return popup->txtTitle->text();
  };
  EXPECT_EQ(title(R"("state": 1, "marchType": 7)"), "Reinforcements");
  EXPECT_EQ(title(R"("state": 1, "marchType": 5)"), "Monster Hunt");
  EXPECT_EQ(title(R"("state": 1, "marchType": 6)"), "Scouting");
  EXPECT_EQ(title(R"("state": 1, "marchType": 2)"), "Battles");
}

// The longest text that the window allows, in wide letters.
TEST_F(RallyDetails, ShowTheLeadersWholeText) {
  auto popup = Core::ui()->Popup<PopupAllyBattleInfo>();
  Frames(2);
  std::string words;
  for (int i = 0; i < 20; i++) words += i ? " 모두함께" : "용이잔다!";
  popup->data = Battle(R"("state": 4, "message": ")" + words + "\"");
  popup->data->endTime = Data()->GetServerTime() + 100;
  popup->Render();
  Frames(2);
  auto& text = *popup->nodeAllyBattle->txtMessage;
  const Typeset set(text.text(), *text.font(), text.size(), text.style(), text.node()->size(), 1);
  EXPECT_EQ(set.shown(), words);
}

TEST_F(RallyDetails, DistinguishMembersAndEnemies) {
  auto row = Show("<Node w=\"1200\" h=\"214\"><Template of=\"NodeAllyBattle\" at=\"fill\"/></Node>")
                 ->HereOrBelow<NodeAllyBattle>();
  Frames(2);
  const Time now = Data()->GetServerTime();
  auto show = [&](const std::string& more, double left) {
    auto battle = Battle(more);
    battle->startTime = now + (left - 300);
    battle->endTime = now + left;
    row->SetData(battle);
    return row->txtName[0]->text() + " > " + row->txtName[1]->text() + " | " +
           row->txtNumTroops->text() + row->txtMaxTroops->text() + " | " +
           row->txtDistance->text() + " | " + row->txtTime->text();
  };
  EXPECT_EQ(show(R"("state": 4)", 90).substr(0, 8), "[OAK]Ada");
  const std::string enemy = R"("fromAlliance": {"_id": "elm", "tag": "ELM"}, "marchType": 2,
      "targetMonster": null, "state": 1, "toAlliance": {"_id": "oak", "tag": "OAK"},
      "targetKingdom": {"_id": "me", "name": "Aldric"})";
  EXPECT_EQ(show(enemy, 89.5), "[OAK]Aldric > [ELM]Ada | 900/ 900 | 15 km | On the way / 00:01:30");
  EXPECT_EQ(show(enemy + R"(, "marchType": 6)", 49.5),
            "[OAK]Aldric > [ELM]Ada |  | 15 km | Scouting / 00:00:50");
  const struct {
    const char *record, *name;
  } sites[] = {
      {R"("targetShrine": {"code": 302, "power": 5, "siege": {"tag": "FOXY"}})",
       "[FOXY] Basalt Shrine"},
      {R"("targetShrine": {"code": 302})", "Basalt Shrine"},
      {R"("isBF": true, "targetShrine": {"code": 302, "siege": {"worldId": 2}})", "Basalt Shrine"},
      {R"("isBF": true, "targetShrine": {"code": 302})", "Basalt Shrine, free"},
      {R"("isBF": true, "targetBuilding": {"code": 20600101})", "Alliance Center, free"},
      {R"("isBF": true, "targetBuilding": {"code": 20600101, "building": {"siege": {"worldId": 2}}})",
       "Alliance Center, continent 2"},
      {R"("targetBuilding": {"code": 20600101, "building": {"alliance": {"tag": "FOXY"}}})",
       "[FOXY] Alliance Center"}};
  for (auto& site : sites) {
    show(R"("state": 1, "marchType": 2, "targetMonster": null, )" + std::string(site.record), 90);
    EXPECT_EQ(row->txtName[1]->text(), site.name);
    EXPECT_EQ(row->nodeFlag[1]->node()->active(), site.name[0] == '[');
  }
  show(
      R"("state": 1, "marchType": 9, "fromAlliance": null, "param": {"wave": 3}, "targetMonster": null,
      "numTroops": 0, "targetKingdom": {"_id": "ada", "name": "Ada"})",
      90);
  EXPECT_EQ(row->txtName[0]->text() + row->txtPower[1]->text() + row->txtNumTroops->text(),
            "AdaWave 3");
  show(enemy, 90);
  row->SetIgnore();  // an alarm's row shows the distance
  EXPECT_EQ(row->txtDistance->text(), "5 km");
}

TEST_F(RallyDetails, DontQueryARallyThatHasLeft) {
  auto popup = Core::ui()->Popup<PopupAllyBattleInfo>();
  const std::string ada = R"(, {"kingdomId": "ada", "moId": "a"})";
  auto show = [&](const std::string& state, const std::string& friends) {
    popup->data = Battle(R"("rallyTroops": [{"kingdomId": "me", "moId": "m"})" + friends +
                         R"(], "state": )" + state);
    popup->data->endTime = Data()->GetServerTime() + 100;
    popup->Render();
    Pass(0.6);
  };
  auto sendHome = [&] { return popup->lstTroops->Get<NodeAllyTroop>(1)->btnWithdraw; };
  const struct {
    const char *what, *state;
    std::string friends;
    bool cancels;
  } cases[] = {{"call it off", "1", ada, true},
               {"send her home from a rally on its way", "1", ada, false},
               {"send her home who has left", "4", "", false}};
  for (auto& c : cases) {
    SCOPED_TRACE(c.what);
    show("4", ada);
    Tap(c.cancels ? popup->btnCancel : sendHome());
    Pass(0.6);
    EXPECT_TRUE(Find<PopupMessage>());
    show(c.state, c.friends);
    EXPECT_FALSE(Find<PopupMessage>());
  }
}

TEST_F(RallyDetails, CloseAfterARemoval) {
  auto popup = Core::ui()->Popup<PopupAllyBattleInfo>();
  popup->data = Battle(R"("state": 4)");
  Frames(2);
  EventManager::TriggerEvent("s/alliance/own", "/alliance/own");
  Pass(0.5);
  EXPECT_FALSE(popup) << "who is sent away can't join any more";
}

}  // namespace ostravel

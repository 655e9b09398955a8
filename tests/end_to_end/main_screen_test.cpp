// The edges of the main screen: events, offers, skills, and effects on the kingdom.
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "hud/panel_bottom.h"
#include "services/connect.h"
#include "social/chat_rows.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"

namespace ostravel {

using harness::Play;

// The server's text for a time from now.
std::string In(double hours) { return IsoTime(clock::Wall() + hours * 3600); }

struct MainScreen : testing::TestWithParam<int> {
  MainScreen() : play(Play::Options{GetParam(), 1080, "en", ""}) {}
  ~MainScreen() override { play.Tell("calm", Json::Object()); }
  // Sets the members of all later replies to this path.
  void Answer(const char* path, Json members) {
    play.Tell("answer", Json::Object().Set("path", path).Set("members", members).Set("times", 9));
  }
  void Push(const char* event, Json data, const char* channel = "kingdom") {
    play.Tell("push", Json::Object().Set("event", event).Set("channel", channel).Set("data", data));
  }
  void Enter() {
    ASSERT_TRUE(play.ToTitle());
    ASSERT_TRUE(play.Tap("goGuest"));
    for (const char* button : {"btnCheck[0]", "btnCheck[1]", "btnGameStart"})
      ASSERT_TRUE(play.Tap(button));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PanelRight"); }));
    play.For(3);  // the clouds open
  }
  void Picture(const std::string& name) { play.Picture(name + "_" + std::to_string(GetParam())); }
  Play play;
};

Json Event(int code, double hours) {
  return Json::Object().Set("mastCode", code).Set("startDate", In(-1)).Set("endDate", In(hours));
}

Json Buff(int type, const char* ability, const char* param, double hours) {
  return Json::Object()
      .Set("buffType", type)
      .Set("ability", Json::Parse(ability))
      .Set("param", Json::Parse(param))
      .Set("expiredDate", In(hours))
      .Set("time", int(hours * 7200));
}

TEST_P(MainScreen, ShowsEventsAndEffects) {
  Answer("/event/list",
         Json::Object().Set("events", Json::Array().Add(Event(602, 52)).Add(Event(606, 5))));
  Answer("/event/cvc/open", Json::Object().Set("cvcEvent", Event(0, 7).Set("isOpen", true)));
  Answer("/event/roulette/open", Json::Object().Set("event", Event(0, 11).Set("isOpen", true)));
  Enter();
  play.Tell("state", Json::Parse(R"({"resources": [12400000, 8700000, 3100000, 964000],
      "crystal": 24360, "troops": {"50100104": 9000},
      "buildings": {"1": 18, "2": 17, "4": 16, "5": 17, "6": 15, "7": 15, "8": 18, "9": 14}})"));
  Push("/reddot/list", Json::Parse("[2,1,4,5,3,0,1,0,0,0,0,0,0,1,0,0,0,1,0,0]"));
  const char* lines[][2] = {{"Mirelle", "Anyone up for the dragon at noon?"},
                            {"Tobin", "Rally is open, join from the alliance hall"},
                            {"Odo",
                             "On my way!\nMirelle: so am I,\\nwith all my archers, two hundred "
                             "riders and whoever else finds his boots before the rooster crows"}};
  for (auto [from, text] : lines)
    Push("/chat/new",
         Json::Object()
             .Set("_id", from)
             .Set("from", from)
             .Set("fromId", from)
             .Set("type", 1)
             .Set("channel", "w1")
             .Set("registered", In(0))
             .Set("text", text),
         "chat");
  Push("/buff/list", Json::Array()
                         .Add(Buff(1, "[[36, 2, 0.1]]", R"({"itemCode": 10102001})", 5))
                         .Add(Buff(2, "[[67, 2, 0.08]]", R"({"skillCode": 10033})", 0.4))
                         .Add(Buff(5, "[[83, 2, 0.05]]", R"({"code": 83})", 20))
                         .Add(Buff(7, "[[67, 2, 0.05]]", R"({"code": 67})", 2))
                         .Add(Buff(4, "[[254, 1, 3]]", "{}", 1))
                         .Add(Buff(6, "[[252, 2, 0.1]]", R"({"code": 252})", 3)));
  ASSERT_TRUE(play.Until([&] { return play.Sees("btnBuff") && play.Sees("btnDebuff"); }));
  play.For(3);
  Picture("main");
  const auto chat = FindAllActive<NodeChatLogMain>();
  ASSERT_EQ(chat.Count(), 3);
  for (const auto& line : chat)
    EXPECT_EQ(line->txtContent->text().find('\n'), std::string::npos) << "poses as a speaker";
  EXPECT_EQ(play.TextOf("txtEventTime").substr(0, 3), "02d");
  EXPECT_TRUE(play.Sees("btnHelp"));
  ASSERT_TRUE(play.Tap("btnBuff"));
  play.For(0.3);
  Picture("buffs");
  EXPECT_TRUE(play.Sees("goBuff"));
  EXPECT_FALSE(play.Sees("goUtc"));
  ASSERT_TRUE(play.Tap("btnDebuff"));
  play.For(0.3);
  Picture("debuffs");
  EXPECT_FALSE(play.Sees("goBuff"));
  ASSERT_TRUE(play.Tap("txtKingdomName"));
  EXPECT_FALSE(play.Sees("goDebuff"));
}

TEST_P(MainScreen, OffersSkillsAndPackages) {
  Enter();
  play.Tell("state", Json::Parse(R"({"skills": {"10033": 2, "10001": 1},
      "buildings": {"101": [40100202, 1]}})"));  // a farm that can be harvested
  ASSERT_TRUE(play.Tap("btnSkill"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelSkillList/imgSkill"); }));
  play.For(0.3);
  Picture("skills");
  EXPECT_LT(play.Find("panelSkillList")->WorldRect().right(),
            play.Find("NodePopupPackageIcon")->WorldRect().x)
      << "offers stay in view";
  ASSERT_TRUE(play.Tap("panelSkillList/imgSkill"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupSkillInfo"); }));
  play.For(0.5);
  Picture("skill");
  EXPECT_TRUE(play.Sees("NodeGetSkillTreasure/imgStars[1]")) << "the second star lends it";
  EXPECT_FALSE(play.Sees("NodeGetSkillTreasure/imgStars[2]"));
  ASSERT_TRUE(play.Tap("btnUse"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupSkillCutIn"); }));
  play.For(1.2);
  Picture("skill_used");
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupSkillCutIn"); }));
  Json busy = Json::Object().Set("code", 10033).Set("level", 2).Set("coolTime", 9000);
  Json resting = Json::Object().Set("code", 10001).Set("level", 1).Set("coolTime", 9000);
  Answer(
      "/skill/list",
      Json::Object().Set(
          "skills",
          Json::Array().Add(busy.Set("endTime", In(1))).Add(resting.Set("nextSkillTime", In(1)))));
  ASSERT_TRUE(play.Tap("btnSkill"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelSkillList/txtCooltime"); }));
  play.For(0.3);
  Picture("skills_busy");
  EXPECT_TRUE(play.Sees("panelSkillList/useAnimation"));
  ASSERT_TRUE(play.Tap("btnSkill"));

  ASSERT_TRUE(play.Tap("NodePopupPackageIcon"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTimePackage"); }));
  play.For(0.5);
  Picture("offer");
  ASSERT_TRUE(play.Tap("PopupTimePackage/btnBack"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupTimePackage"); }));

  // A new offer opens by itself, and disappears when it is sold out.
  Json offer = Json::Object()
                   .Set("_id", "new")
                   .Set("numRemain", 1)
                   .Set("expired", In(1))
                   .Set("package", Json::Parse(R"({"code": 80802001, "asset": "gold", "type": 8,
                       "costCode": 3, "bonusRate": "300%", "spItem": {"code": 10104025, "amount": 2},
                       "items": [{"code": 10100005, "amount": 6000},
                                 {"code": 10103002, "amount": 150}]})"));
  Push("/pkg/new", offer);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTimePackage/goPlus"); }));
  play.For(0.5);
  Picture("new_offer");
  Push("/pkg/update", offer.Set("numRemain", 0));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupTimePackage"); }));
}

INSTANTIATE_TEST_SUITE_P(Wide, MainScreen, testing::Values(1920, 2400));

// If the puzzle can't be reached, a message says so, and the city stays usable.
TEST_P(MainScreen, HandlesAnUnavailablePuzzle) {
  Enter();
  Consts::Connect::URL->minigames = {"http://127.0.0.1:9"};
  ASSERT_TRUE(play.Tap("btnPuzzle"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupToast"); }));
  EXPECT_FALSE(play.Sees("OverLoading"));
}

}  // namespace ostravel

// The protocol over a long session: connections are lost, replies are late, invalid or lost, and at
// the end another player logs in.
#include <filesystem>
#include <fstream>

#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/host/host.h"
#include "engine/net/http.h"
#include "field/grid.h"
#include "field/socket_io_field.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "net/api_items.h"
#include "net/event_manager.h"
#include "net/socket_io_chat.h"
#include "net/socket_io_kingdom.h"
#include "net/web_manager.h"
#include "profile/popup_captcha.h"
#include "services/connect.h"
#include "services/core.h"
#include "social/popup_mail_write.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_state.h"
#include "state/social_records.h"
#include "state/social_state.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

using harness::Play;

class Protocol : public ::testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(play.ToTitle());
    play.Tell("traffic", Json::Parse(R"({"protected":["/quest/list"],"packed":["/item/list"]})"));
    LogIn();
  }

  void LogIn() {
    ASSERT_TRUE(play.LogIn());
    ASSERT_TRUE(play.Until([] { return SocketIOKingdom::instance()->IsConnected(); }));
    ASSERT_TRUE(play.Until([this] { return !data->items.empty(); }));
  }

  void Push(const char* channel, const char* event, const std::string& json, Json coding = {}) {
    Json push = Json::Object();
    push.Set("channel", channel).Set("event", event).Set("data", Json::Parse(json));
    if (coding) push.Set("coding", coding);
    play.Tell("push", push);
  }

  // How often the client has sent this event.
  int Said(const char* event) {
    return play.Tell("messages", Json::Object().Set("event", event)).Count();
  }
  int Asked(const char* path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }

  void Cut(const char* channel) { play.Tell("stop", Json::Object().Set("channel", channel)); }
  void Mend(const char* channel) { play.Tell("start", Json::Object().Set("channel", channel)); }

  // Records the data of each such event.
  void Hear(const std::string& event) {
    EventManager::StartListening(
        event, Listener::Detached([this, event](const std::string&, const JSONObject& json,
                                                const Ref<cRequest>&) {
          heard[event] += (json["noAnswer"].Bool() ? "none" : json["result"].Str()) + " ";
        }));
  }
  std::map<std::string, std::string> heard;

  Play play;
  Ptr<DataManager> data = Data();
};

// Every way in which a reply can come, or fail to.
TEST_F(Protocol, ReadsRepliesOfEveryForm) {
  constexpr const char* kBroken = R"({"broken":true})";
  const struct {
    const char *how, *result;
  } answers[] = {
      {R"({"packed":true})", "true"},
      {R"({"packed":false})", "true"},
      {R"({"late":300})", "true"},
      {R"({"refuse":{"code":"cooltime"}})", "false"},
      {R"({"packed":true,"refuse":{"code":"cooltime"}})", "false"},
      {kBroken, "none"},
      {R"({"status":441,"url":"https://example.org"})", "none"},
  };
  // The first one is scrambled, the second one isn't.
  for (const std::string path : {"/quest/list", "/quest/main"}) {
    Hear(path);
    std::string expected;
    std::string& results = heard[path];
    for (const auto& one : answers) {
      expected += std::string(one.result) + " ";
      if (one.how == kBroken && path == "/quest/list") harness::ExpectFailure("not Base64");
      play.Tell("answer", Json::Parse(one.how).Set("path", path));
      APIService::SendQuery(path);
      ASSERT_TRUE(play.Until([&] { return results.size() >= expected.size(); }, 5)) << one.how;
      Core::ui()->ClearPopups();  // requests wait while the last alert is open
    }
    EXPECT_EQ(results, expected);
  }
}

// Windows that wait for the reply would cover everything and block the back key.
TEST_F(Protocol, StaysUsableAfterAnInvalidReply) {
  harness::ExpectFailure("/kingdom/support/troops");
  harness::AllowFailure("/kingdom/support/troops");  // pushes may make the window refetch
  play.Answer("/kingdom/support/troops", "members", Json::Parse(R"({"troops":[null]})"));
  Core::ui()->Popup("PopupHallOfAlliance");
  ASSERT_TRUE(play.Until([&] { return play.Sees("Loading"); }, 5));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("Loading"); }, 5));
}

// Replies are lost at the login, and the kingdom's channel opens only after a retry.
TEST(Entering, LoadsEverythingOnABadConnection) {
  Play play;
  auto data = Data();
  ASSERT_TRUE(play.ToTitle());
  for (const char* path : {"/quest/main", "/chat/logs", "/kingdom/task/all", "/item/list"})
    play.Answer(path, "lost", true);
  play.Tell("stop", Json::Object().Set("channel", "kingdom"));
  ASSERT_TRUE(play.LogIn());
  ASSERT_TRUE(play.Until([] { return Core::ui()->isServerReconnecting; }))
      << "its first try failed";
  play.Tell("state", Json::Parse(R"({"resources":[900001,2,3,4]})"));  // this push is lost
  play.Tell("start", Json::Object().Set("channel", "kingdom"));
  for (const char* path : {"/quest/main", "/chat/logs", "/kingdom/task/all", "/item/list"})
    EXPECT_TRUE(play.Until([&] {
      return std::any_of(data->there.begin(), data->there.end(),
                         [&](const std::string& came) { return came.starts_with(path); });
    })) << path;
  EXPECT_TRUE(SessionState<QuestState>()->mainQuest);
  EXPECT_FALSE(data->items.empty());
  EXPECT_TRUE(play.Until([&] { return data->kingdom->resources.Get(0) == 900001; }));
}

TEST_F(Protocol, IgnoresClosedChannelsAtTheTitle) {
  Cut("kingdom");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupServerReconnecting"); }, 5));
  GameSceneManager::GoTitle();
  Mend("kingdom");
  ASSERT_TRUE(play.Until([&] { return play.Sees("UITitle"); }));
  play.For(0.5);
  EXPECT_FALSE(Core::ui()->isServerReconnecting);
  EXPECT_FALSE(play.Sees("PopupServerReconnecting"));
}

TEST_F(Protocol, ResyncsAfterEachLostConnection) {
  Push("kingdom", "/power/update", R"({"power":111})");
  EXPECT_TRUE(play.Until([&] { return data->kingdom->power == 111; }, 5));

  // --- the kingdom: a message while it is disconnected, and then everything is refetched
  int entered = Said("/kingdom/enter"), asked = Asked("/kingdom/task/all");
  Cut("kingdom");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupServerReconnecting"); }, 5));
  play.For(0.5);
  play.Picture("reconnecting");
  Core::ui()->Popup("PopupSelectLanguage");
  Mend("kingdom");
  ASSERT_TRUE(play.Until([&] { return Said("/kingdom/enter") > entered; }));
  EXPECT_TRUE(play.Until([&] { return Asked("/kingdom/task/all") > asked; }, 5));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupServerReconnecting"); }));
  EXPECT_FALSE(play.Sees("PopupSelectLanguage"));  // its contents may be stale
  Hear("s/power/update");
  play.For(1);
  Push("kingdom", "/power/update", R"({"power":222})");
  EXPECT_TRUE(play.Until([&] { return data->kingdom->power == 222; }, 5));
  play.For(0.3);
  EXPECT_EQ(heard["s/power/update"], " ");  // once
  EXPECT_EQ(Scenes::Active(), "Kingdom");

  // --- chat: reconnects without a message
  Cut("chat");
  Mend("chat");
  EXPECT_TRUE(play.Until([&] {
    Push("chat", "/chat/new", R"({"_id":"hello","channel":"w1","text":"Hello!"})");
    return SessionState<SocialState>()->newchat &&
           SessionState<SocialState>()->newchat->text == "Hello!";
  }));
  EXPECT_FALSE(play.Sees("PopupServerReconnecting"));

  // --- the map: zone by zone, in the visited world
  auto field = SocketIOField::instance();
  field->Connect();
  const std::string home = "fo-" + data->kingdom->_id;
  EXPECT_TRUE(play.Until([&] { return bool(Grid::GetMap(home)); }));
  const int away = data->GetWorldId() + 1;
  const std::string visit = "s/world/visit/v3";
  Hear(visit);
  field->VisitWorld(away);
  EXPECT_FALSE(Grid::GetMap(home));
  ASSERT_TRUE(play.Until([&] { return heard[visit] == " "; }));
  Cut("field");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupServerReconnecting"); }, 5));
  Mend("field");
  ASSERT_TRUE(play.Until([&] { return heard[visit] == "  "; }));
  Grid::SetCenter(40, 10);  // as the map does
  field->EnterZones(Grid::enterZones);
  EXPECT_TRUE(play.Until([&] { return Grid::foIdMap.size() > 10; }));
  for (const auto& [id, object] : Grid::foIdMap)
    EXPECT_TRUE(id.starts_with("fo-" + std::to_string(away) + "-")) << id;
  field->Disconnect();
  EXPECT_FALSE(data->isVisitWorld);
}

// A page outside the game checks this when the time is over.
TEST_F(Protocol, ShowsABotCheck) {
  auto& host = dynamic_cast<DesktopHost&>(TheHost());
  host.open_links = false;
  auto page = [&] {
    std::string address;
    for (const auto& call : host.calls)
      if (call.command == "system.link") address = call.parameter;
    return address;
  };
  host.calls.clear();
  Push("kingdom", "/captcha/set", R"({"captcha":{"next":"2020-01-01T00:00:00Z"}})");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupVerisoul"); }));
  play.For(1);
  play.Picture("person");
  EXPECT_EQ(FindAllActive<PopupVerisoul>().Count(), 1);

  Hear("/auth/verisoul");
  play.Tell("answer", Json::Parse(R"({"path":"/auth/verisoul","broken":true})"));
  ASSERT_TRUE(play.Tap("PopupVerisoul/btnLink"));
  ASSERT_TRUE(play.Until([&] { return heard["/auth/verisoul"] == "none "; }));
  EXPECT_EQ(page(), "") << "there is no page without an answer";
  ASSERT_TRUE(play.Tap("PopupVerisoul/btnConfirm"));
  play.For(1);
  EXPECT_TRUE(play.Sees("PopupVerisoul"));

  ASSERT_TRUE(play.Tap("PopupVerisoul/btnLink"));
  ASSERT_TRUE(play.Until([&] { return !page().empty(); }));
  std::string shown;
  Core::web()->Get(page(), [&](const std::string& text) { shown = text; });
  ASSERT_TRUE(play.Until([&] { return !shown.empty(); }));
  ASSERT_TRUE(play.Tap("PopupVerisoul/btnConfirm"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupVerisoul"); }));
  EXPECT_FALSE(data->captcha);
}

TEST_F(Protocol, EndsTheSessionWhenAnotherDeviceLogsIn) {
  play.Tell("state", Json::Parse(R"({"items":{"10101013":77},"crystal":4321,
                                     "buildings":{"1":9},"resources":[5,6,7,8]})"));
  Push("chat", "/chat/new", R"({"_id":"secret","channel":"pk1-k9","text":"Only for you"})");
  ASSERT_TRUE(play.Until([&] { return data->GetNumItem(10101013) == 77; }, 5));
  ASSERT_TRUE(play.Until([&] { return !SessionState<SocialState>()->privateMsgList.empty(); }, 5));
  const std::string first = data->kingdom->_id, owner = settings::GetText("ck_guest_uid");
  auto letter = [&] {
    auto window = Core::ui()->Open<PopupMailWrite>();
    play.For(0.5);
    return window->txtContent;
  };
  UI::SetText(letter(), "Dear Ada");

  // Another device logs in to the same account, which ends this session.
  HttpRequest other;
  other.method = "POST";
  other.url = Consts::Connect::URL->api + "/auth/login";
  other.form = {{"json", Json::Object()
                             .Set("authType", "guest")
                             .Set("userKey", settings::GetText("ck_guest_uid"))
                             .Serialize()}};
  bool in = false;
  Http().Send(other, [&](const HttpReply& reply) { in = reply.ok(); });
  ASSERT_TRUE(play.Until([&] { return in; }, 5));
  Push("chat", "/chat/new", R"({"_id":"later","channel":"pk1-k9","text":"Not for this device"})");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  EXPECT_EQ(SessionState<SocialState>()->GetChatLogs("pk1-k9").Count(), 1);
  play.For(3);  // the message stays open
  play.Picture("ended");
  ASSERT_TRUE(play.Sees("PopupMessage"));
  // another process of the game has logged in
  std::ofstream(play.folder() + "/secrets") << "auth_token=theirs\n";
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  APIService::ItemList();  // sent by the city that is closing
  ASSERT_TRUE(play.ToTitle());
  play.For(1);
  EXPECT_TRUE(data->items.empty());
  EXPECT_FALSE(play.Sees("PopupMessage"));
  EXPECT_EQ(secrets::Get("auth_token"), "theirs") << "only the login that ended is forgotten";

  settings::Delete("ck_guest_uid");
  LogIn();
  EXPECT_NE(data->kingdom->_id, first);
  EXPECT_NE(data->GetNumItem(10101013), 77);
  EXPECT_NE(data->kingdom->crystal, 4321);
  EXPECT_EQ(data->kingdom->level, 1);
  EXPECT_TRUE(SessionState<SocialState>()->privateMsgList.empty());
  EXPECT_EQ(SessionState<SocialState>()->GetChatLogs("pk1-k9").Count(), 0);
  play.For(3);
  EXPECT_FALSE(play.Sees("PopupServerReconnecting"));
  play.Picture("next");
  EXPECT_EQ(UI::GetText(letter()), "");

  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.ToTitle());
  settings::SetText("ck_guest_uid", owner);
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return data->kingdom && play.Sees("PanelTop"); }));
  EXPECT_EQ(data->kingdom->_id, first);
  EXPECT_EQ(UI::GetText(letter()), "Dear Ada") << "what he had begun waits for him";
}

TEST(Web, DownloadsFilesAndReportsErrors) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  const std::string base = Consts::Connect::URL->s3, version = base + "json/version.json";
  std::string text;
  auto take = [&](const std::string& got) { text = got; };
  auto got = [&] {
    play.Until([&] { return !text.empty(); }, 5);
    return std::exchange(text, "");
  };
  auto web = Core::web();
  web->Get(version, take);
  const std::string content = got();
  EXPECT_TRUE(Json::Parse(content).Has("table"));
  web->Get(base + "json/nothing", take);
  EXPECT_EQ(got(), "ERROR:HTTP 404");
  web->Post(base + "auth/check/version", "{}", take);
  EXPECT_TRUE(Json::Parse(got())["result"].Bool());

  web->Download(version, "maps/one.json", take);
  EXPECT_EQ(got(), "SUCCESS");
  std::ifstream file(play.folder() + "/downloads/maps/one.json");
  EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), content);
  for (const char* path : {"../settings", "/tmp/x", "a//b", "", "a/..", "new"}) {
    web->Download(*path == 'n' ? base + "json/nothing" : version, path, take);
    EXPECT_TRUE(got().starts_with("ERROR:")) << path;
  }
  EXPECT_FALSE(std::filesystem::exists(play.folder() + "/downloads/new"));

  Json one;
  web->Get(base + "bundles/android/kingdominfo_1758", take);
  Json::Parse(got()).Each([&](const std::string&, const Json& info) {
    if (info["name"].Str() == "ui") one = info;
  });
  const std::string name = "kingdomui_" + one["version"].Str();
  web->LoadBundle(base + "bundles/android/" + name, one["version"].Int(),
                  uint32_t(one["crc"].ULong()),
                  [&](const std::string& bundle, const Ref<Files>& files) {
                    text = bundle + (files ? " is whole" : " is missing");
                  });
  EXPECT_EQ(got(), name + " is whole");
}

}  // namespace ostravel

// The first start over a bad connection, and failures on the way to the city.
#include <deque>
#include <filesystem>
#include <fstream>
#include <set>

#include "app/error_log_manager.h"
#include "app/ui_title.h"
#include "engine/assets/bundle.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "engine/host/host.h"
#include "engine/net/http.h"
#include "engine/ui/pointer.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "net/api.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "services/payload_util.h"
#include "services/version_info.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/app.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_app.h"

namespace ostravel {

using harness::Play;

namespace {

// Each request whose address contains one of these parts fails once.
struct BadLine : HttpClient {
  std::shared_ptr<HttpClient> network = HttpClient::System();
  // lists of address parts; `full` fails with a full disk
  List<std::string> missing, damaged, full;
  std::deque<std::pair<std::string, std::string>> told;  // replies by a part of the address
  std::string file;                                      // last requested one
  // number of requests, by the last part of the address
  Map<int> asked;
  std::set<std::string> hosts;

  static bool Take(List<std::string>& parts, const std::string& url) {
    return std::erase_if(
        parts, [&](const std::string& part) { return url.find(part) != std::string::npos; });
  }
  Ref<HttpTask> Send(HttpRequest request, Done done) override {
    asked[request.url.substr(request.url.rfind('/') + 1)]++;
    if (auto url = Url::Parse(request.url)) hosts.insert(url->host);
    if (!request.file.empty()) file = request.file;
    if (Take(full, request.url)) {
      loop::Post([done, file = request.file] {
        done({.status = 0,
              .error = "can't write " + file + ": No space left on device",
              .body = "",
              .headers = {}});
      });
      return Make<HttpTask>();
    }
    if (!told.empty() && request.url.find(told[0].first) != std::string::npos) {
      loop::Post([done, body = told[0].second] {
        if (body.starts_with(HttpReply::kUnsafe))
          done({.status = 0, .error = body, .body = "", .headers = {}});
        else
          done({.status = 200, .error = "", .body = body, .headers = {}});
      });
      told.pop_front();
      return Make<HttpTask>();
    }
    if (Take(missing, request.url)) {
      loop::Post([done] { done({.status = 404, .error = "", .body = "", .headers = {}}); });
      return Make<HttpTask>();
    }
    if (Take(damaged, request.url)) {
      std::ofstream(request.file) << "half a bundle";
      loop::Post([done] { done({.status = 200, .error = "", .body = "", .headers = {}}); });
      return Make<HttpTask>();
    }
    return network->Send(std::move(request), std::move(done));
  }
};

constexpr const char* kList = "/kingdominfo_";  // the list of bundles

}  // namespace

TEST(FirstStart, SucceedsOnABadConnectionAndIsRemembered) {
  const std::string folder = harness::Scratch(), bundles = harness::Scratch();
  auto line = std::make_shared<BadLine>();
  line->missing = {"version.json", "json/table_", "info_", "kingdomimage_"};
  line->damaged = {"kingdomui_"};
  SetHttp(line);
  SimulateNetworkReach(Reach::kMobile);
  auto& host = dynamic_cast<DesktopHost&>(TheHost());
  host.calls.clear();
  {
    Play play({.folder = folder});
    BundleCache::OpenAndCleanUp(bundles);
    for (int i = 0; i < 5; i++) {
      ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60)) << i;
      if (i == 4) play.Picture("loading");
      ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
      ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupMessage"); }));
    }
    EXPECT_TRUE(line->missing.empty() && line->damaged.empty());
    ASSERT_TRUE(play.ToTitle());
    play.For(1);
    play.Picture("first_title");
    ASSERT_TRUE(play.LogIn());
    play.For(2);
    play.Picture("arrival");
    // The game asks before a download of this size, and again when it would use mobile data.
    std::string asked;
    for (const auto& call : host.calls)
      if (call.command == "system.space" || call.command == "system.prompt")
        asked += call.command + " ";
    EXPECT_EQ(asked, "system.space system.prompt ");
  }
  // All files are here and the player is known, but the connection is worse than before.
  line->missing = {"kingdomui_", "kingdomimage_"};
  Play play({.folder = folder});
  BundleCache::OpenAndCleanUp(bundles);
  play.Answer("/kingdom/enter", "broken", true);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60));
  EXPECT_FALSE(play.Sees("UITitle")) << "a lost answer is no lost login";
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }, 60));
  EXPECT_EQ(line->missing.Count(), 2) << "nothing was downloaded again";
  SimulateNetworkReach(std::nullopt);
  SetHttp(nullptr);
}

// A retry succeeds after a new release, a wrong list and a full disk.
TEST(FirstStart, RetriesWithTheServersCurrentFiles) {
  auto line = std::make_shared<BadLine>();
  SetHttp(line);
  const std::string list = harness::ReadSource("out/bundles/info_1758");
  Json wrong = Json::Parse(list);
  wrong[0].Set("crc", 1);
  const std::string bundle = "kingdom" + wrong[0]["name"].Str() + "_" + wrong[0]["version"].Str();
  for (int i = 0; i < 4; i++) line->told.emplace_back(kList, wrong.Serialize());
  wrong = Json::Parse(list);
  wrong[0].Set("size", wrong[0]["size"].Int() - 1);
  line->told.emplace_back(kList, wrong.Serialize());
  line->full = {"kingdomimage_"};
  Play play;
  BundleCache::OpenAndCleanUp(harness::Scratch());
  auto retry = [&](const char* reason) {
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60)) << reason;
    EXPECT_EQ(play.TextOf("PopupMessage/txtContent"), Common::GetI2Text(reason));
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
    ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupMessage"); }));
  };
  for (int i = 0; i < 3; i++) retry("error_damaged");
  EXPECT_EQ(line->asked[bundle], 2) << "a third time it would come the same";
  loop::Frame(61);
  retry("error_damaged");
  EXPECT_EQ(line->asked[bundle], 3) << "but for a file that was mended";
  retry("error_damaged");
  EXPECT_EQ(line->asked[bundle], 4) << "no byte more is taken than the list tells";
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60));
  std::filesystem::create_directories(line->file + "/in the way");
  retry("error_disk_full");
  EXPECT_TRUE(play.ToTitle());
  EXPECT_EQ(line->asked[bundle], 5);
  EXPECT_EQ(line->asked["kingdominfo_1758"], 7);
  SetHttp(nullptr);
}

// After an invalid reply, the next try succeeds.
TEST(FirstStart, SurvivesInvalidReplies) {
  auto line = std::make_shared<BadLine>();
  SetHttp(line);
  const std::string version = "json/version.json", table = "json/table_";
  line->told = {{version, R"({"table":0})"},
                {table, PayloadUtil::Compress("{}")},
                {table, PayloadUtil::Compress(R"({"item":[null]})")},
                {kList, "[null]"},
                {kList, R"([{"name":"ui","version":-1}])"}};
  const size_t lies = line->told.size();
  harness::AllowFailure("table file");
  harness::AllowFailure("bundle list");
  Play play;
  for (size_t left = lies; left > 0; left--) {
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60)) << left;
    EXPECT_EQ(line->told.size(), left - 1);
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
    ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupMessage"); }));
  }
  EXPECT_TRUE(play.ToTitle());
  EXPECT_TRUE(play.LogIn());
  SetHttp(nullptr);
}

// The game server's address changes while the client starts with old tables.
TEST(FirstStart, UsesTheServersNewAddress) {
  auto line = std::make_shared<BadLine>();
  SetHttp(line);
  line->told = {
      {"json/version.json", R"({"table":1})"},
      {"json/table_1.",
       PayloadUtil::Compress(R"({"server":[{"code":"api","domain":"http://127.0.0.1:1"}]})")}};
  Play play;
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60));
  EXPECT_TRUE(line->told.empty());
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.ToTitle());
  SetHttp(nullptr);
}

// A file on the disk is damaged, and the connection is lost while it is downloaded again. Bundles
// that are loaded by then wait for the next list.
TEST(FirstStart, DoesntMixReleases) {
  const Json list = Json::Parse(harness::ReadSource("out/bundles/info_1758"));
  const Json last = list[list.Count() - 1];
  const std::string name = "kingdom" + last["name"].Str() + "_" + last["version"].Str();
  const std::string bundles = harness::Scratch();
  {
    Play play;
    BundleCache::OpenAndCleanUp(bundles);
    ASSERT_TRUE(play.ToTitle());
  }
  std::ofstream(bundles + "/" + name) << "half a bundle";
  auto line = std::make_shared<BadLine>();
  line->missing = {name};
  SetHttp(line);
  Play play;
  BundleCache::OpenAndCleanUp(bundles);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60));
  EXPECT_EQ(Core::res()->bundleMap.size(), 0u);
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.ToTitle());
  EXPECT_EQ(Core::res()->bundleMap.size(), size_t(list.Count()));
  SetHttp(nullptr);
}

TEST(FirstStart, NamesTheFileThatLacksTheAddress) {
  Play play;
  const std::string profile = std::exchange(Network::otherProfile, "{}");
  Network::instance->LoadServerAddresses();
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  EXPECT_NE(play.TextOf("PopupMessage/txtContent").find("Server/live"), std::string::npos);
  play.For(0.5);
  play.Picture("no_servers");
  Network::otherProfile = profile;
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.ToTitle());
}

// Anyone on the way to an address without TLS could redirect the login.
TEST(FirstStart, RejectsAddressesWithoutTls) {
  const std::string away = "http://files.example.org/";
  auto line = std::make_shared<BadLine>();
  SetHttp(line);
  line->told = {{"json/version.json", R"({"table":1})"},
                {"json/table_1.",
                 PayloadUtil::Compress(R"({"server":[{"code":"api","domain":")" + away + "\"}]}")},
                {"json/version.json", std::string(HttpReply::kUnsafe) + away}};
  Play play;
  const std::string profile = std::exchange(Network::otherProfile, R"({"s3":")" + away + "\"}");
  Network::instance->LoadServerAddresses();
  for (const char* from : {"profile", "table", "redirect"}) {
    SCOPED_TRACE(from);
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60));
    EXPECT_TRUE(play.TextOf("PopupMessage/txtContent").ends_with("secure:\n" + away));
    play.For(0.5);
    play.Picture(std::string("unsafe_") + from);
    Network::otherProfile = profile;
    Network::instance->LoadServerAddresses();
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
    play.For(0.5);
  }
  EXPECT_TRUE(play.ToTitle());
  EXPECT_TRUE(line->told.empty());
  EXPECT_FALSE(line->hosts.contains("files.example.org"));
  SetHttp(nullptr);
}

TEST(FirstStart, WorksWithoutBundles) {
  auto line = std::make_shared<BadLine>();
  line->told = {{kList, "[]"}};
  SetHttp(line);
  Play play;
  EXPECT_TRUE(play.ToTitle());
  EXPECT_EQ(Data()->version->bundle, 1);
  SetHttp(nullptr);
}

TEST(FirstStart, SendsOutdatedClientsToTheStore) {
  Play play;
  play.Tell("answer", Json::Parse(R"({"path": "/auth/check/version", "status": 441,
                                      "url": "https://example.org/store"})"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage_Icon"); }, 60));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupMessage"));
  EXPECT_FALSE(play.Sees("UITitle"));
  ASSERT_TRUE(play.Tap("PopupMessage_Icon/btnYes"));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupMessage"));
  EXPECT_TRUE(play.ToTitle()) << "once it may play";
}

TEST(FirstStart, ContinuesWithoutAnExpiredSession) {
  Play play;
  play.Answer("/auth/check/version", "status", 440);
  play.Answer("/auth/check/version", "held", true);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, 60));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.For(2);
  EXPECT_FALSE(play.Sees("PopupMessage"));
  EXPECT_FALSE(play.Sees("UITitle")) << "it would be another one as soon as the start is over";
  EXPECT_NE(play.TextOf("txtLoading"), "") << "a picture without a word looks stuck";
  play.Tell("calm");
  EXPECT_TRUE(play.ToTitle());
  play.For(1);
  play.Picture("without_login");
  EXPECT_EQ(FindAllActive<UITitle>().Count(), 1);
  EXPECT_TRUE(play.LogIn());
}

TEST(FirstStart, CanBeCancelledAtAnyMoment) {
  for (double seconds : {0.05, 0.1, 0.2, 0.4, 0.8}) {
    Play play;
    play.For(seconds);
  }
  Play play;
  EXPECT_TRUE(play.ToTitle());
}

// The puzzle replaces the whole game, which is rebuilt on return.
TEST(SecondStart, ReturnsFromThePuzzleToTheCity) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.LogIn());
  play.For(2);
  const size_t speedups = Table::itemAbilityList[49].size();
  Scenes::Load("gameStatic");
  App::instance->node()->Destroy();
  play.For(0.3);
  Scenes::Load("App");
  bool downloads = false;
  ASSERT_TRUE(play.Until([&] {
    downloads |= play.Sees("goGauge");
    return Scenes::Active() == "Kingdom" && play.Sees("PanelTop");
  }));
  EXPECT_FALSE(downloads);
  EXPECT_EQ(Table::itemAbilityList[49].size(), speedups);
  EXPECT_EQ(FindAllActive<DataManager>().Count(), 1);
  EXPECT_EQ(FindAllActive<Network>().Count(), 1);
  EXPECT_EQ(FindAllActive<EventManager>().Count(), 1);
  EXPECT_EQ(FindAllActive<ErrorLogManager>().Count(), 1);
  EXPECT_EQ(FindAllActive<UIApp>().Count(), 1);
  play.For(2);
  play.Picture("back_from_puzzle");
}

// On a slow connection, no window may show that the player has nothing.
TEST(SecondStart, ShowsResourcesOnlyWhenTheyAreLoaded) {
  Play play;
  auto isInCity = [] {
    return Scenes::Active() == "Kingdom" && !UIApp::instance->goInter->active();
  };
  ASSERT_TRUE(play.ToTitle());
  play.Answer("/item/list", "held", true, 9);
  ASSERT_TRUE(play.LogIn());
  play.For(2);
  EXPECT_FALSE(isInCity()) << "while his things are on their way";
  play.Tell("calm");
  ASSERT_TRUE(play.Until(isInCity));
  EXPECT_FALSE(Data()->items.empty());

  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.ToTitle());
  play.Answer("/item/list", "held", true, 9);
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until(isInCity)) << "nobody waits for long";
  ASSERT_TRUE(play.Tap("btnInventory"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupInventory"); }));
  EXPECT_FALSE(play.Sees("PopupInventory/goEmptyItems"));
  play.Tell("calm");
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupInventory/goDetail"); }));
}

TEST(EndOfLogin, ReturnsFromThePuzzleToTheTitle) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.LogIn());
  UIApp::Show("gameStatic");
  ASSERT_TRUE(play.Until([] { return !UIApp::instance; }));
  play.For(0.3);
  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.Tap("goGuest"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
}

// While a guest logs in, another tap starts the login of a new account. If the player declines its
// terms, he can choose again.
TEST(EndOfLogin, UnblocksTheTitleAfterACancelledLogin) {
  Play play;
  play.Tell("reset");  // earlier tests may have created this account
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.LogIn());
  play.For(2);
  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.ToTitle());
  play.For(1);
  play.Answer("/kingdom/enter", "late", 500);
  const char* const ways[] = {"goFacebook", "goGuest"};
  for (int finger : {0, 1})
    pointer::QueuePress(finger, Screen::ToPixels(play.Find(ways[finger])->WorldRect().center()));
  for (int finger : {0, 1})
    pointer::QueueRelease(finger, Screen::ToPixels(play.Find(ways[finger])->WorldRect().center()));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTerms"); }));
  play.For(8);
  application::Back();
  play.For(1);
  EXPECT_FALSE(Find<UITitle>()->IsLoading());
  ASSERT_TRUE(play.Tap("goGuest"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
}

TEST(EndOfLogin, OpensTheTitleOnceDuringASceneChange) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  play.Answer("/quest/list", "status", 440, 3);
  for (const char* button : {"goGuest", "btnCheck[0]", "btnCheck[1]", "btnGameStart"})
    ASSERT_TRUE(play.Tap(button));
  ASSERT_TRUE(play.Until([] { return UIApp::instance->goInter->active(); }));
  for (int i = 0; i < 3; i++) APIService::SendQuery("/quest/list");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  play.For(1);
  EXPECT_EQ(FindAllActive<PopupMessage>().Count(), 1);
  play.Picture("end_of_login");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.ToTitle());
  play.For(2);
  EXPECT_EQ(FindAllActive<UITitle>().Count(), 1);
  EXPECT_EQ(Scenes::Active(), "Title");
  EXPECT_FALSE(UIApp::instance->clouding);
  EXPECT_FALSE(UIApp::instance->goInter->active());
  ASSERT_TRUE(play.Tap("goGuest"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop"); })) << "and back in";
}

}  // namespace ostravel

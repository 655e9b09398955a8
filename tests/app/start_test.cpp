// The start of the game: every failure offers a way to continue, and known players skip the title.
#include <filesystem>
#include <set>

#include "app/ui_title.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/draw/typing.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "kingdom/ui_kingdom.h"
#include "profile/popup_email_account.h"
#include "profile/popup_level_up_reward.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {

using harness::Play;

namespace {

constexpr double kStart = 20;

Json Code(const char* code) {
  Json refusal = Json::Object();
  return refusal.Set("code", code);
}

// A scene whose clouds open only on request.
std::string Bare() {
  const std::string name = "Bare";
  Scenes::Register(name, [] { Core::res()->Instant("SceneCanvas", Ptr<Node>()); });
  return name;
}

void Agree(Play& play) {
  for (const char* button : {"btnCheck[0]", "btnCheck[1]", "btnGameStart"})
    ASSERT_TRUE(play.Tap(button));
}

}  // namespace

TEST(Start, ResumesAtTheFailedStep) {
  Play play;
  play.Answer("/auth/check/version", "broken", true);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, kStart));
  play.Answer("/auth/check/version", "refuse", Code("outage"));
  play.Answer("/auth/connect", "broken", true);
  for (int i = 0; i < 3; i++) {
    EXPECT_FALSE(play.Sees("UITitle"));
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes")) << i;
    play.For(0.5);
  }
  EXPECT_TRUE(play.ToTitle());
}

TEST(Start, SkipsTheTitleForKnownPlayers) {
  std::string folder = harness::Scratch();
  {
    Play play({.folder = folder});
    ASSERT_TRUE(play.ToTitle());
    EXPECT_FALSE(play.Sees("PopupError")) << "a first start is no failure";
    ASSERT_TRUE(play.LogIn());
  }
  {
    Play play({.folder = folder});
    bool title = false;
    ASSERT_TRUE(play.Until(
        [&] {
          title |= play.Sees("UITitle");
          return Scenes::Active() == "Kingdom";
        },
        kStart));
    EXPECT_FALSE(title);
  }
  {
    Play play({.folder = folder});
    play.Answer("/kingdom/enter", "refuse", Code("closed"));
    EXPECT_TRUE(play.ToTitle());
  }
  for (const char* path : {"/auth/connect", "/kingdom/enter"}) {
    SCOPED_TRACE(path);
    Play play({.folder = folder});
    play.Answer(path, "broken", true, 3);
    for (int i = 0; i < 2; i++) {
      ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, kStart)) << i;
      ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
      play.For(0.5);
    }
    EXPECT_TRUE(play.ToTitle()) << "another login may work";
  }
  Play play({.folder = folder});
  play.Answer("/auth/connect", "status", 440);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, kStart));
  EXPECT_FALSE(play.Sees("UITitle"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.ToTitle());
  play.For(0.5);
  EXPECT_EQ(FindAllActive<UITitle>().Count(), 1);
  EXPECT_FALSE(play.Sees("PopupMessage"));
}

TEST(Start, ResumesAnInterruptedFirstLogin) {
  const std::string folder = harness::Scratch();
  {
    Play play({.folder = folder});
    ASSERT_TRUE(play.ToTitle());
    ASSERT_TRUE(play.Tap("goGuest"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTerms"); }));
    play.Answer("/kingdom/enter", "refuse", Code("outage"));
    Agree(play);
    ASSERT_TRUE(play.Until([] { return !FindAllActive<UITitle>()[0]->IsLoading(); }));
  }
  for (const char* start : {"next", "one after"}) {
    Play play({.folder = folder});
    EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop") || play.Sees("UITitle"); }, kStart));
    EXPECT_FALSE(play.Sees("UITitle")) << start;
  }
}

// A newer server may send records that this version can't read.
TEST(Start, OffersARetryWhenTheKingdomCantBeRead) {
  std::string folder = harness::Scratch();
  {
    Play play({.folder = folder});
    ASSERT_TRUE(play.ToTitle());
    ASSERT_TRUE(play.LogIn());
  }
  {
    Play play({.folder = folder});
    play.Answer(
        "/kingdom/enter", "members",
        Json::Parse(R"({"networks":{"s3":[]},"captcha":{"next":5},"match3":{"life":1e30}})"));
    for (const char* part : {"networks", "captcha", "match3"}) harness::ExpectFailure(part);
    EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }, kStart))
        << "can do without these";
  }
  Play play({.folder = folder});
  play.Answer("/kingdom/enter", "members", Json::Parse(R"({"kingdom":{"level":1e30}})"), 2);
  for (int i = 0; i < 2; i++) harness::ExpectFailure("kingdom");
  for (int i = 0; i < 2; i++) {
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }, kStart)) << i;
    EXPECT_EQ(play.TextOf("PopupMessage/txtContent"), Common::GetI2Text("error_kingdom"));
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("UITitle") && !play.Sees("PopupMessage"); }));
    ASSERT_TRUE(play.Tap("goGuest"));
  }
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
}

TEST(Title, StoresNoTokenUnlessTheBoxIsChecked) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.Tap("goLogin"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupEmailAccount"); }));
  play.For(0.3);
  auto popup = FindAllActive<PopupEmailAccount>()[0];
  ASSERT_TRUE(play.Tap("btnNew"));  // what is typed now goes into the window's first field
  for (const char* typed : {"ann@example.org", "secret12", "secret12"}) {
    for (auto& field : popup->node()->AllHereOrBelow<Input>())
      if (field->focused()) field->Type(typed);
    TypingOrder::OnKey(InputEvent::Key::kTab);
  }
  ASSERT_TRUE(play.Tap("PopupEmailAccount/btnOK"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  EXPECT_EQ(play.TextOf("PopupMessage/txtContent"), "Your account is ready.");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.Picture("email");
  EXPECT_EQ(UI::GetText(popup->ifLoginEmail), "ann@example.org");
  popup->ifLoginEmail->Focus();
  TypingOrder::OnKey(InputEvent::Key::kTab);
  EXPECT_TRUE(popup->ifLoginPassword->focused());
  UI::SetText(popup->ifLoginPassword, "secret12");
  ASSERT_TRUE(play.Tap("btnLoginAuto"));
  Screen::OnKeyUp(InputEvent::Key::kReturn);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTerms"); }));
  Agree(play);
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom); }));
  EXPECT_FALSE(Data()->authToken.empty());
  EXPECT_EQ(secrets::Get("auth_token"), "");
}

TEST(Title, AllowsARetryAfterEveryFailure) {
  Play play;
  ASSERT_TRUE(play.Until([&] { return play.Sees("UITitle"); }, kStart));
  auto title = FindAllActive<UITitle>()[0];
  // a folder of this name makes saving the key fail
  const std::string full = play.folder() + "/settings.new";
  std::filesystem::create_directories(full + "/x");
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  EXPECT_EQ(play.TextOf("PopupMessage/txtContent"), Common::GetI2Text("error_guest_key"));
  EXPECT_FALSE(title->IsLoading());
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  std::filesystem::remove_all(full);
  const Json failures[] = {Json::Parse(R"({"broken":true})"), Json::Parse(R"({"lost":true})"),
                           Json::Parse(R"({"status":500})"),
                           Json::Parse(R"({"refuse":{"code":"ban_user"}})"),
                           Json::Parse(R"({"members":{"user":5,"kingdom":5}})")};
  harness::AllowFailure("/auth/login");
  harness::AllowFailure("kingdom");
  for (const char* path : {"/auth/login", "/kingdom/enter"})
    for (const Json& failure : failures) {
      SCOPED_TRACE(path + failure.Serialize());
      play.Tell("answer", failure.Copy().Set("path", path));
      ASSERT_TRUE(play.Tap("goGuest"));
      if (path == std::string("/kingdom/enter")) Agree(play);
      ASSERT_TRUE(play.Until([&] { return !title->IsLoading(); }));
      play.For(1);
      EXPECT_EQ(play.Sees("PopupMessage"), failure.Has("refuse") || failure.Has("members"));
      if (play.Sees("PopupMessage")) {
        ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
      }
    }
  ASSERT_TRUE(play.Tap("goGuest"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
}

TEST(Title, AsksForConsentUntilItIsGiven) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  const std::pair<const char*, std::function<void()>> refusals[] = {
      {"goGoogle", [&] { play.Tap("PopupTerms/btnBack"); }},
      {"goFacebook", [] { Core::ui()->ClearPopups(); }},
      {"goAppleWeb", [] { Core::ui()->ClosePopup(); }}};
  for (const auto& [button, refuse] : refusals) {
    ASSERT_TRUE(play.Tap(button));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTerms"); })) << button;
    EXPECT_EQ(Data()->user->authType, FindAllActive<UITitle>()[0]->type);
    play.For(0.5);
    refuse();
    ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupTerms"); }));
    EXPECT_EQ(Data()->authToken, "");
  }
  ASSERT_TRUE(play.LogIn());
  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.Tap("goGuest"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop") || play.Sees("PopupTerms"); }));
  EXPECT_FALSE(play.Sees("PopupTerms"));
}

TEST(Scenes, CancelARunningChangeOnReturnToTheTitle) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  bool moved = false;
  GameSceneManager::Go("Kingdom", Handler::Detached([&] { moved = true; }), {});
  ASSERT_TRUE(play.Until([] { return UIApp::instance->clouding; }));
  GameSceneManager::GoTitle();
  play.For(2);
  EXPECT_EQ(Scenes::Active(), "Title");
  EXPECT_FALSE(UIApp::instance->clouding);
  EXPECT_FALSE(UIApp::instance->goInter->active());
  EXPECT_FALSE(moved);
  EXPECT_EQ(FindAllActive<UITitle>().Count(), 1);
}

TEST(Scenes, NotifyTheCallerWhenCloudsOpen) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  std::string told;
  double last = 0, between = 0;
  auto tell = [&](const char* what) {
    return Handler::Detached([&, what] {
      told += std::string(what) + (UIApp::instance->goInter->active() ? " in clouds, " : ", ");
      between = clock::Now() - std::exchange(last, clock::Now());
    });
  };
  GameSceneManager::loadHandler = tell("open");
  GameSceneManager::moveHandler = tell("there");
  ASSERT_TRUE(play.LogIn());
  ASSERT_TRUE(play.Until([&] { return told.find("there") != std::string::npos; }));
  EXPECT_EQ(told, "open in clouds, there, ");
  EXPECT_NEAR(between, 1.15, 0.1) << "they part without haste";
  told.clear();
  GameSceneManager::Go("Kingdom", tell("there"), tell("open"));
  EXPECT_EQ(told, "open, there, ") << "where one is already, at once";

  // The wallet's key is sent to the server when the player returns from the wallet's application,
  // and kept until the server confirms.
  settings::SetText("klip_link_key", "key7");
  play.Answer("/auth/klip/link", "lost", true);
  application::OnFocus(true);
  play.For(0.5);
  EXPECT_TRUE(settings::Has("klip_link_key"));
  application::OnFocus(true);
  EXPECT_TRUE(play.Until([] { return !settings::Has("klip_link_key"); }));
  EXPECT_NE(play.Tell("requests").Serialize().find("\"requestKey\":\"key7\""), std::string::npos);
}

TEST(Scenes, ShowMessagesAboveTheClouds) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  auto inform = [](const std::string& when) {
    Core::ui()->Popup<PopupMessage>()->Alert("", "alert " + when);
    Core::ui()->AddToast("toast " + when);
    Core::ui()->AddNotice("notice " + when);
  };
  auto shown = [] {
    std::set<std::string> all;
    for (auto& text : FindAllActive<Text>())
      for (const char* what : {"alert ", "toast ", "notice "})
        if (text->text().starts_with(what)) all.insert(text->text());
    return all;
  };
  inform("before");
  Core::ui()->Popup<PopupMessage>()->Confirm("", "alert question", {});
  const auto rise = Core::ui()->Popup<PopupLevelUpReward>();
  play.For(0.2);
  const std::string scene = Bare();
  UIApp::Show(scene);
  ASSERT_TRUE(play.Until([&] { return UIApp::instance->clouding && Scenes::Active() == scene; }));
  ASSERT_TRUE(bool(rise)) << "the lord rises once";
  rise->Close();
  inform("behind");
  play.For(0.5);
  play.Picture("news_above_clouds");
  EXPECT_EQ(shown(), (std::set<std::string>{"alert before", "toast before", "notice before",
                                            "alert behind", "toast behind"}));
  for (int i = 0; i < 2; i++) ASSERT_TRUE(play.Tap("PopupMessage/btnYes")) << "read there";
  play.For(0.2);
  EXPECT_FALSE(play.Sees("PopupMessage"));
  Core::ui()->Popup<PopupMessage>()->Alert("", "alert in clouds");
  UIApp::instance->FadeCloud();
  play.For(2);
  bool read = false;
  Core::ui()->Popup<PopupMessage>()->Alert("", "alert after",
                                           Handler::Detached([&] { read = true; }));
  for (int i = 0; i < 2; i++) ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(read) << "what is newer lies above";
  play.For(10);
  EXPECT_EQ(shown(), std::set<std::string>{"notice behind"}) << "it waited for the first one";
}

// Moving to another world closes the clouds and opens the map in one step.
TEST(Scenes, WaitUntilTheCloudsAreClosed) {
  constexpr double kClose = 0.35, kPart = 1.15;
  Play play;
  ASSERT_TRUE(play.ToTitle());
  auto app = UIApp::instance;
  double start = clock::Now();
  app->FadeInCloud();
  app->FadeCloud();  // the map's server replied quickly
  ASSERT_TRUE(play.Until([&] { return !app->goInter->active(); }));
  EXPECT_GT(clock::Now() - start, kClose + kPart) << "they close before they part";
  const std::string scene = Bare();
  start = clock::Now();
  app->FadeInCloud();
  UIApp::Show(scene);
  app->FadeCloud();  // called by the old scene
  ASSERT_TRUE(play.Until([&] { return Scenes::Active() == scene; }));
  EXPECT_GT(clock::Now() - start, kClose);
  play.For(1);
  EXPECT_TRUE(app->clouding);
}

TEST(Scenes, OpenTheLastRequestedScene) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.LogIn());
  play.For(3);
  bool told = false;
  // The player changes the destination while the clouds close, while they are closed, and after the
  // new scene is loaded.
  for (double later : {0.1, 0.42, 0.8}) {
    SCOPED_TRACE(later);
    UIApp::Show("Field");
    GameSceneManager::moveHandler = Handler::Detached([&] { told = true; });
    play.For(later);
    GameSceneManager::GoKingdom();
    play.For(3);
    EXPECT_EQ(Scenes::Active(), "Kingdom");
    EXPECT_FALSE(UIApp::instance->goInter->active());
    UIApp::Show("Title");
    GameSceneManager::GoKingdom();
    play.For(later);
    UIApp::Show("Field");
    play.For(1);
    UIApp::instance->FadeCloud();
    play.For(2);
    EXPECT_EQ(Scenes::Active(), "Field");
    EXPECT_FALSE(play.Sees("UIKingdom")) << "the city's frame over the map";
    GameSceneManager::GoKingdom();
    play.For(3);
    EXPECT_EQ(FindAllActive<UIKingdom>().Count(), 1);
  }
  EXPECT_FALSE(told) << "what was to happen in the scene that never came";
}

}  // namespace ostravel

// Changes of the login whose replies are lost: the player returns to his own kingdom, or reads how
// to get there.
#include "engine/core/settings.h"
#include "engine/net/http.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "profile/popup_email_account.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

using harness::Play;

namespace {

std::string Mine() { return Data()->kingdom->_id; }

void ToCity(Play& play) {
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.LogIn());
  play.For(3);
}
void BackToTitle(Play& play) {
  GameSceneManager::GoTitle();
  ASSERT_TRUE(play.ToTitle());
  play.For(1);  // the clouds open
}
void ToAccount(Play& play) {
  Core::ui()->Open<PopupKingdomProfile>();
  ASSERT_TRUE(play.Tap("PopupKingdomProfile/objTab[2]"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelAccount"); }));
}
void Link(Play& play) { ASSERT_TRUE(play.Tap("panelAccount/btnGoogle")); }
void TakeAddress(Play& play) {
  ASSERT_TRUE(play.Tap("panelAccount/btnEmail"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupEmailAccount"); }));
  auto window = Core::ui()->Get<PopupEmailAccount>();
  UI::SetText(window->ifNewEmail, "ann@example.org");
  for (auto& field : {window->ifNewPassword, window->ifNewPasswordAgain})
    UI::SetText(field, "secret12");
  ASSERT_TRUE(play.Tap("PopupEmailAccount/btnOK"));
}
Json Asked(Play& play, const char* path) {
  return play.Tell("requests", Json::Object().Set("path", path));
}

}  // namespace

TEST(ChangedLogin, RestoresTheKingdomWithoutAReply) {
  const struct {
    const char *path, *login, *way;
    void (*act)(Play& play);
  } deeds[] = {{"/auth/link", "google", "PanelTop", Link},
               {"/auth/join", "email", "PopupEmailAccount", TakeAddress}};
  for (const auto& deed : deeds)
    for (const bool quits : {false, true}) {
      SCOPED_TRACE(std::string(deed.path) + (quits ? ", and quits" : ""));
      const std::string folder = harness::Scratch();
      std::string kingdom;
      {
        Play play({.folder = folder});
        play.Tell("reset");
        ToCity(play);
        kingdom = Mine();
        ToAccount(play);
        play.Answer(deed.path, "unheard", true);
        play.Answer("/auth/connect", "unheard", true, 2);
        const int before = Asked(play, "/auth/connect").Count();
        deed.act(play);
        ASSERT_TRUE(play.Until([&] { return Asked(play, "/auth/connect").Count() > before; }));
        if (!quits) {
          EXPECT_TRUE(play.Until([&] { return play.Sees("panelAccount/txtLoginId"); }));
          play.For(5);  // the old connections are closed
          play.Picture(std::string("linked_unheard_") + deed.login);
          EXPECT_FALSE(play.Sees("UITitle"));
          EXPECT_EQ(Mine(), kingdom);
        }
        play.Tell("calm");
      }
      Play play({.folder = folder});
      ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop") || play.Sees("UITitle"); }, 60));
      EXPECT_FALSE(play.Sees("UITitle"));
      EXPECT_EQ(Mine(), kingdom);
      EXPECT_EQ(Data()->user->authType, deed.login);
      BackToTitle(play);
      ASSERT_TRUE(play.Tap("goGuest"));
      ASSERT_TRUE(play.Tap("PopupPrompt/btnYes"));
      EXPECT_TRUE(play.Until([&] { return play.Sees(deed.way); })) << "the way that he chose";
    }
}

// The link request was lost, and another device uses the account by now. "Play as Guest" would
// start a new kingdom, so the player has to confirm it.
TEST(ChangedLogin, AsksBeforeStartingANewKingdom) {
  Play play;
  play.Tell("reset");
  ToCity(play);
  const std::string kingdom = Mine();
  ToAccount(play);
  play.Answer("/auth/link", "unheard", true);
  play.Answer("/auth/connect", "lost", true, 100);
  Link(play);
  ASSERT_TRUE(play.Until([&] { return Asked(play, "/auth/link").Count() == 1; }));
  HttpRequest other;
  other.method = "POST";
  other.url = Consts::Connect::URL->api + "/auth/login";
  other.form = {{"json", Asked(play, "/auth/link")[0]["ask"].Serialize()}};
  bool in = false;
  Http().Send(other, [&](const HttpReply& reply) { in = reply.ok(); });
  ASSERT_TRUE(play.Until([&] { return in; }, 5));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  play.For(1);
  play.Picture("other_login_1_ended");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.ToTitle());
  play.For(1);
  play.Tell("calm");
  for (const bool anew : {false, true}) {
    SCOPED_TRACE(anew);
    ASSERT_TRUE(play.Tap("goGuest"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupPrompt"); }));
    play.For(1);
    play.Picture("other_login_2_guest");
    EXPECT_NE(play.TextOf("PopupPrompt/txtContent").find("Google"), std::string::npos);
    ASSERT_TRUE(play.Tap(anew ? "PopupPrompt/btnNo" : "PopupPrompt/btnYes"));
    if (anew) {
      for (const char* button : {"btnCheck[0]", "btnCheck[1]", "btnGameStart"})
        ASSERT_TRUE(play.Tap(button));
    }
    ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
    play.For(3);
    EXPECT_EQ(Mine() == kingdom, !anew);
    play.Picture(anew ? "other_login_4_new" : "other_login_3_home");
    BackToTitle(play);
  }
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); })) << "asked once";
}

// A player who has just deleted his kingdom isn't told that another device uses it.
TEST(ChangedLogin, EndsWithTheDeletedAccount) {
  Play play;
  play.Tell("reset");
  ToCity(play);
  const std::string kingdom = Mine();
  ToAccount(play);
  ASSERT_TRUE(play.Tap("panelAccount/btnDelete"));
  ASSERT_TRUE(play.Tap("PopupDeleteAccount/btnDelete"));
  play.Answer("/auth/delete", "unheard", true);
  ASSERT_TRUE(play.Tap("PopupDeleteAccount/btnConfirm"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("UITitle") || play.Sees("PopupMessage"); }));
  play.For(4);
  play.Picture("deleted_unheard");
  EXPECT_FALSE(play.Sees("PopupMessage"));
  EXPECT_EQ(secrets::Get("auth_token"), "");
  ASSERT_TRUE(play.LogIn());
  EXPECT_NE(Mine(), kingdom);
}

}  // namespace ostravel

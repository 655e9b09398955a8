// Two players on one device: the second one gets nothing of the first one's data.
#include "chain/klip.h"
#include "end_to_end/in_city.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/host/host.h"
#include "net/api_account.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Plays through an account change on one device and checks the requests that reach the test
// server. A wallet link or a referral code is left pending, ToTitle goes back to the title, and
// the next login runs with or without the stored guest id. Told then gives the requests sent to
// one path.
struct NextPlayer : InCity {
  void ToTitle() {
    GameSceneManager::GoTitle();
    ASSERT_TRUE(play.ToTitle());
    play.For(1);
  }
  Json Told(const char* path) { return play.Tell("requests", Json::Object().Set("path", path)); }
};

}  // namespace

TEST_F(NextPlayer, DoesntLinkTheFirstPlayersWallet) {
  auto& phone = dynamic_cast<DesktopHost&>(TheHost());
  const std::string first = settings::GetText("ck_guest_uid");
  phone.Script("klip.request", "signed", 30);
  Klip::Confirm(Klip::kLink, "key7");
  ToTitle();
  // Without the stored id, the next login cannot continue as the first guest.
  settings::Delete("ck_guest_uid");
  ASSERT_TRUE(play.LogIn());
  application::OnFocus(true);  // returning from the wallet's application
  play.For(30);
  EXPECT_EQ(Told("/auth/klip/link").Count(), 0);
  ToTitle();
  // With the first id back, the link that was held must now go out exactly once.
  settings::SetText("ck_guest_uid", first);
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
  application::OnFocus(true);
  EXPECT_TRUE(play.Until([&] { return Told("/auth/klip/link").Count() == 1; }));
}

TEST_F(NextPlayer, DoesntUseTheFirstPlayersReferralCode) {
  ToTitle();
  ASSERT_TRUE(play.Tap("goReferral"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTextInput"); }));
  Core::ui()->Get<PopupTextInput>()->txtInput->SetText("FRIEND01");
  ASSERT_TRUE(play.Tap("PopupTextInput/btnConfirm"));
  // The first pass expects the code in the latest login, the second expects it gone.
  for (bool next : {false, true}) {
    if (next) ToTitle();
    settings::Delete("ck_guest_uid");
    ASSERT_TRUE(play.LogIn());
    const Json logins = Told("/auth/login");
    EXPECT_EQ(logins[logins.Count() - 1].Serialize().find("FRIEND01") == std::string::npos, next);
  }
}

}  // namespace ostravel

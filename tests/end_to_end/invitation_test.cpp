// Inviting friends with cards, and using such cards.
#include "chain/klaytn_records.h"
#include "chain/panel_invite_main.h"
#include "chain/popup_invite_klaytn.h"
#include "chain/popup_use_invite.h"
#include "chain/wallet_manager.h"
#include "end_to_end/in_city.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/host/host.h"
#include "net/api_wallet.h"
#include "quest/panel_invite_event_klaytn.h"
#include "services/core.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Invitation : InCity {
  void SetUp() override {
    InCity::SetUp();
    prompt = Phone().prompt;
  }
  void TearDown() override {
    Phone().prompt = prompt;
    play.Tell("calm");
  }
  static DesktopHost& Phone() { return dynamic_cast<DesktopHost&>(TheHost()); }
  bool Comes(const char* what) {
    return play.Until([&] { return play.Sees(what); });
  }
  void Yes() {
    ASSERT_TRUE(Comes("PopupMessage/btnYes"));
    play.For(0.5);
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
    play.For(0.5);
  }
  // Confirms in the wallet's application.
  static void Confirm() {
    Phone().prompt = [](const std::string&, const std::string&, List<std::string>,
                        std::function<void(int)> done) { done(0); };
  }
  // The number of such requests with a wallet key.
  int Told(const char* path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
  decltype(DesktopHost::prompt) prompt;
};

TEST_F(Invitation, EarnsKlay) {
  Phone().open_links = false;
  // A campaign ends while the page is open, and the next one brings new cards.
  play.Answer("/event/klaytn/list", "members",
              Json::Parse(R"({"dashboard": {"period": {"end": "2026-01-01T00:00:00Z"}}})"));
  ASSERT_TRUE(play.Tap("btnKlaytnInvite"));
  ASSERT_TRUE(play.Until([&] { return play.TextOf("goTabs[0]/txtTicket") == "3"; }));
  play.For(0.7);
  play.Picture("invite_rewards");

  // Without a Klip wallet, the player has to link one. Cancelling links none.
  Phone().Script("klip.request", "cancel");
  ASSERT_TRUE(play.Tap("goTabs[0]/btnInvite"));
  Yes();  // to link the wallet
  Yes();  // in the application
  play.For(0.5);
  application::OnFocus(true);
  play.For(0.5);
  EXPECT_EQ(Told("/auth/klip/link"), 0);
  EXPECT_FALSE(settings::Has("klip_link_key"));

  Confirm();
  Core::wallet()->LinkKlip();
  Yes();
  ASSERT_TRUE(play.Until([&] { return Told("/auth/klip/link") == 1; }));
  play.For(1);
  Phone().calls.clear();
  ASSERT_TRUE(play.Tap("goTabs[0]/btnInvite"));
  Yes();
  ASSERT_FALSE(Phone().calls.empty());
  EXPECT_EQ(Phone().calls.back().command, "system.link");

  auto popup = Core::ui()->Get<PopupInviteKlaytn>();
  ASSERT_TRUE(play.Tap("goTabs[0]/panelRewards[1]"));
  ASSERT_TRUE(Comes("goTabs[1]/NodeEventTarget"));
  play.For(0.7);
  EXPECT_EQ(play.TextOf("goSub/txtTitle"), "Growing Castle");
  popup->OnSelectTab(0);
  play.For(0.3);
  ASSERT_TRUE(play.Tap("goTabs[0]/panelRewards[0]"));
  ASSERT_TRUE(
      play.Until([&] { return play.TextOf("goSub/txtTitle") == "Friends of the Kingdom"; }));
  play.For(0.7);
  play.Picture("invite_events");
  popup->OnSelectTab(2);
  play.For(0.7);
  play.Picture("invite_packages");
  SessionState<ShopState>()->popupPkgs.clear();  // all offers were bought
  popup->OnSelectTab(0);
  play.For(0.3);
  popup->OnSelectTab(2);
  EXPECT_TRUE(Comes("goTabs[2]/lstPackage/none"));
  play.For(0.5);
  play.Picture("invite_sold_out");
}

TEST_F(Invitation, UpdatesCastleLevelsWhileItIsOpen) {
  ASSERT_TRUE(play.Tap("btnKlaytnInvite"));
  ASSERT_TRUE(Comes("goTabs[0]/btnInvite"));
  Core::ui()->Get<PopupInviteKlaytn>()->OnSelectTab(1);
  ASSERT_TRUE(Comes("NodeEventTarget/btnGo"));
  play.For(0.7);
  ASSERT_TRUE(play.Tap("NodeEventTarget/btnGo"));
  EXPECT_TRUE(Comes("PopupMessage/btnNo")) << "the invitation begins with the wallet";
  play.For(0.5);
  play.Tap("PopupMessage/btnNo");
  play.Tell("friend");
  EXPECT_TRUE(play.Until([&] { return play.TextOf("goTabs[1]/txtInviteAccepted") == "1"; }));
  EXPECT_TRUE(Comes("NodeEventTarget/btnClaim")) << "his castle has grown";
  State(R"({"buildings": {"1": 5}})");
  auto ready = [](int event) { return Find<PanelInviteEventKlaytn>()->events[event]->reddot; };
  EXPECT_TRUE(play.Until([&] { return ready(0) == 1 && ready(1) == 2; })) << "and the own one";
}

// The page refetches its event whenever it opens, and replies may be late.
TEST_F(Invitation, ShowsTheLastSelectedEvent) {
  ASSERT_TRUE(play.Tap("btnKlaytnInvite"));
  ASSERT_TRUE(Comes("goTabs[0]/btnInvite"));
  auto popup = Core::ui()->Get<PopupInviteKlaytn>();
  popup->OnSelectTab(1);
  ASSERT_TRUE(Comes("NodeEventTarget/btnGo"));
  play.For(0.5);
  const char* const path = "/event/klaytn/info/invite";
  const int before = Told(path);
  play.Answer(path, "held", true);
  popup->OnSelectTab(0);
  popup->OnSelectTab(1);
  ASSERT_TRUE(play.Until([&] { return Told(path) > before; }));
  Find<PanelInviteEventKlaytn>()->lstEvents->Select(1);
  auto shown = [&] { return play.TextOf("goSub/txtTitle") == "Growing Castle"; };
  ASSERT_TRUE(play.Until(shown));
  play.Tell("calm");
  play.For(0.5);
  EXPECT_TRUE(shown()) << "the other event's answer came late";
}

// A player with another wallet is asked to link Klip, and keeps both.
TEST_F(Invitation, PaysOutToKlip) {
  play.Tell("wallet");
  play.Tell("friend");
  Confirm();
  ASSERT_TRUE(play.Tap("btnKlaytnInvite"));
  ASSERT_TRUE(play.Until([&] { return play.TextOf("txtBtnWithdrawKlay") == "5 KLAY"; }));
  play.For(0.7);
  ASSERT_TRUE(play.Tap("goTabs[0]/btnWithdrawKlay"));
  ASSERT_TRUE(Comes("PopupMessage/btnYes"));
  play.For(0.5);
  play.Picture("invite_klip");
  Yes();
  Yes();
  ASSERT_TRUE(play.Until([] {
    auto main = Find<PanelInviteMain>();
    return main && !main->klaytnDashboard->klipInfo->publicKey.empty();
  }));
  APIService::GetWalletInfo();
  EXPECT_TRUE(play.Until([] { return Core::wallet()->wallet == "metamask"; }));
}

// The payout may have happened though its reply was lost.
TEST_F(Invitation, PaysOutOnce) {
  play.Tell("wallet", Json::Object().Set("app", "klip"));
  const char* const dot = "btnKlaytnInvite/objKlayInviteReddot";
  for (const char* fate : {"", "unheard"}) {
    play.Tell("friend");
    ASSERT_TRUE(Comes(dot)) << fate;
    ASSERT_TRUE(play.Tap("btnKlaytnInvite"));
    const char* const button = "goTabs[0]/txtBtnWithdrawKlay";
    ASSERT_TRUE(play.Until([&] { return play.TextOf(button) == "5 KLAY"; }));
    play.For(0.7);
    if (*fate) play.Answer("/event/klaytn/withdraw", fate, true);
    ASSERT_TRUE(play.Tap("goTabs[0]/btnWithdrawKlay"));
    Yes();
    EXPECT_TRUE(play.Until([&] { return play.TextOf(button) == "0 KLAY"; })) << fate;
    EXPECT_EQ(play.TextOf("goTabs[0]/txtWithdrawComplete"), *fate ? "10 KLAY" : "5 KLAY");
    Core::ui()->Get<PopupInviteKlaytn>()->OnSelectTab(1);
    ASSERT_TRUE(Comes("NodeEventTarget/btnClaim")) << "the friend's castle has grown";
    play.For(0.7);
    ASSERT_TRUE(play.Tap("NodeEventTarget/btnClaim"));
    Core::ui()->ClearPopups();
    EXPECT_TRUE(play.Until([&] { return !play.Sees(dot); })) << fate;
    play.For(0.5);
  }
}

TEST_F(Invitation, AcceptsACard) {
  auto use = [&] {
    Core::ui()->Popup<PopupUseInvite>();
    ASSERT_TRUE(Comes("PopupUseInvite/NodeInviteItem"));
    play.For(0.7);
    play.Picture("use_invite");
    ASSERT_TRUE(play.Tap("PopupUseInvite/NodeInviteItem"));
    Yes();
  };
  Phone().Script("klip.request", "cancel");
  use();
  play.For(1);
  application::OnFocus(true);
  play.For(0.5);
  EXPECT_EQ(Told("/nft/invite/use/key"), 0);
  Confirm();
  use();
  EXPECT_TRUE(play.Until([&] { return Told("/nft/invite/use/key") == 1; }));
  EXPECT_TRUE(play.Until([] { return !settings::Has("invite_use_key"); }));
  EXPECT_TRUE(Comes("PopupItemsGain")) << "and brings something";
}

}  // namespace
}  // namespace ostravel

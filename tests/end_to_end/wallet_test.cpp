// The wallet in the lord's profile, from the first link to the last goodbye.
#include "chain/popup_wallet_info.h"
#include "end_to_end/in_city.h"
#include "engine/host/host.h"
#include "engine/ui/widgets.h"
#include "services/core.h"
#include "services/wallet_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Wallet : InCity {
  void SetUp() override {
    InCity::SetUp();
    Phone().open_links = false;
    ASSERT_TRUE(play.Tap("panelProfile"));
    ASSERT_TRUE(play.Tap("PopupKingdomProfile/objTab[1]"));
  }
  void TearDown() override { play.Tell("calm"); }

  static DesktopHost& Phone() { return dynamic_cast<DesktopHost&>(TheHost()); }
  bool Comes(const char* what) {
    return play.Until([&] { return play.Sees(what); });
  }
  // What the wallet's owner does with the page that has just been opened
  void Sign(const char* how) {
    play.Tell("sign", Json::Object().Set("how", how));
    play.For(1);
  }
  void Link(const char* how) {
    ASSERT_TRUE(play.Tap("panelUnlinked/btnLink"));
    ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
    play.For(0.5);
    Core::wallet()->verifyId.clear();
    ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
    ASSERT_TRUE(play.Until([] { return !Core::wallet()->verifyId.empty(); }));
    Sign(how);
  }
  void Details() {
    ASSERT_TRUE(play.Tap("panelLinked/btnWallet"));
    ASSERT_TRUE(Comes("PopupWalletInfo"));
    play.For(0.7);
  }
};

TEST_F(Wallet, IsLinkedChangedAndUnlinked) {
  ASSERT_TRUE(Comes("panelUnlinked"));
  play.For(0.5);
  play.Picture("wallet_none");
  for (const char* how : {"cancel", "fail"}) {
    Link(how);
    EXPECT_TRUE(play.Sees("panelUnlinked")) << how;
  }
  Link("sign");
  ASSERT_TRUE(Comes("panelLinked"));
  play.For(0.5);
  play.Picture("wallet");
  EXPECT_EQ(play.TextOf("panelLinked/txtMainNet"), "Polygon");

  Details();
  play.Picture("wallet_info");
  auto info = Core::ui()->Get<PopupWalletInfo>();
  play.Answer("/auth/wallet/network/change", "refuse", Json::Parse(R"({"code":"wrong_network"})"));
  info->ddWallet->Select(0);
  play.For(1);
  EXPECT_EQ(info->ddWallet->label->text(), "Polygon") << "the change was refused";
  EXPECT_TRUE(Core::wallet()->certified());
  play.Answer("/auth/wallet/network/change", "unheard", true);
  info->ddWallet->Select(0);
  EXPECT_TRUE(play.Until([&] { return Core::wallet()->network == 0; })) << "done, but not heard";
  play.For(0.5);
  EXPECT_EQ(play.TextOf("panelLinked/txtMainNet"), "Ethereum");

  ASSERT_TRUE(play.Tap("PopupWalletInfo/btnActivity"));
  ASSERT_TRUE(Comes("PopupWalletActivity"));
  play.For(1);
  play.Picture("wallet_activity");
  Core::ui()->ClosePopup();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupWalletInfo/txtDisconnect"));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(Comes("panelUnlinked"));
  EXPECT_FALSE(play.Sees("PopupWalletInfo"));
}

}  // namespace
}  // namespace ostravel

// The wallet in the lord's profile.
#include "chain/panel_nft_dst.h"
#include "chain/panel_nft_resources.h"
#include "chain/panel_nft_skin.h"
#include "chain/panel_profile_resources.h"
#include "chain/popup_dsa_pledging.h"
#include "chain/popup_mint_item.h"
#include "chain/popup_mint_resources.h"
#include "chain/popup_nft_address.h"
#include "chain/popup_skin_info.h"
#include "chain/popup_wallet_activity.h"
#include "chain/popup_wallet_info.h"
#include "chain/wallet_manager.h"
#include "end_to_end/in_city.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/host/host.h"
#include "engine/ui/widgets.h"
#include "net/api_skins.h"
#include "net/api_wallet.h"
#include "profile/popup_change_profile_img.h"
#include "profile/popup_kingdom_profile.h"
#include "services/core.h"
#include "shop/popup_inventory.h"
#include "shop/popup_vip.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/list_view.h"
#include "ui/reddot.h"
#include "ui/tabs.h"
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
  static bool OpensPage() {
    const auto& calls = Phone().calls;
    return std::any_of(calls.begin(), calls.end(),
                       [](const auto& call) { return call.command == "system.link"; });
  }
  bool Comes(const char* what) {
    return play.Until([&] { return play.Sees(what); });
  }
  // Confirms, cancels or fails on the page that has just opened.
  void Sign(const std::string& how) {
    if (how != "none") play.Tell("sign", Json::Object().Set("how", how));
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
  // Uses the first token of a list, and signs as `how` says.
  void Use(const std::string& list, const std::string& card, const char* how) {
    ASSERT_TRUE(play.Tap(list + "/NodeNFTItem200"));
    ASSERT_TRUE(Comes(card.c_str()));
    play.For(0.7);
    play.Picture(card);
    ASSERT_TRUE(play.Tap(card + "/btnUse"));
    ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
    play.For(0.7);
    Phone().calls.clear();
    ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
    ASSERT_TRUE(play.Until(OpensPage));
    play.For(0.7);
    EXPECT_FALSE(play.Sees(card));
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

  ASSERT_TRUE(play.Tap("PopupWalletInfo/txtDisconnect"));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(Comes("panelUnlinked"));
  EXPECT_FALSE(play.Sees("PopupWalletInfo"));
}

// The confirmed amount is sent, and the page opens even if the player has moved on.
TEST_F(Wallet, ExchangesZodForDov) {
  play.Tell("wallet");
  ASSERT_TRUE(Comes("panelUnlinked") || Comes("panelLinked"));
  APIService::GetWalletInfo();
  ASSERT_TRUE(Comes("panelLinked/btnNFTs[5]"));
  play.Answer("/nft/dst/balance", "held", true, 9);
  ASSERT_TRUE(play.Tap("panelLinked/btnNFTs[5]"));
  ASSERT_TRUE(Comes("PanelNFTDST"));
  EXPECT_FALSE(play.Sees("PanelNFTDST/btnExchange")) << "nobody knows yet what he has";
  play.Tell("calm");
  const char* const have = "PanelNFTDST/txtHaveDst";
  ASSERT_TRUE(play.Until([&] { return play.TextOf(have) == "25"; }));
  auto panel = Find<PanelNFTDST>();
  auto exchange = [&](const char* amount) {
    UI::SetText(panel->inputField, amount);
    ASSERT_TRUE(play.Tap("PanelNFTDST/btnExchange"));
    play.For(0.7);
  };
  for (const char* wrong : {"", "0", "26", "1.5"}) {
    exchange(wrong);
    EXPECT_FALSE(play.Sees("PopupMessage/btnNo")) << wrong;
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
    play.For(0.5);
  }
  UI::SetText(panel->inputField, "25");
  ASSERT_TRUE(play.Tap("PanelNFTDST/btnRefresh"));
  EXPECT_TRUE(play.Until([&] { return play.TextOf("PanelNFTDST/txtGet") == "2,500"; }))
      << "what it brings follows what the wallet holds";
  exchange("3");
  play.Picture("wallet_zod");
  EXPECT_NE(play.TextOf("PopupMessage/txtContent").find("300"), std::string::npos);
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
  play.For(0.5);
  UI::SetText(panel->inputField, "20");
  play.Answer("/nft/dst/exchange", "late", 1500);
  Phone().calls.clear();
  ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
  play.For(0.5);
  Core::ui()->ClosePopup<PopupKingdomProfile>();
  ASSERT_TRUE(play.Until(OpensPage));
  const int before = Data()->GetNumItem(10104137);
  Sign("sign");
  EXPECT_TRUE(play.Until([&] { return Data()->GetNumItem(10104137) == before + 300; }));
  settings::SetText("transaction_page_polygon", "https://example.org/");
  Core::ui()->Popup<PopupWalletActivity>();
  ASSERT_TRUE(Comes("PopupWalletActivity/NodeNFTActivity"));
  play.For(1);
  play.Picture("wallet_activity");
  Phone().calls.clear();
  ASSERT_TRUE(play.Tap("NodeNFTActivity/txtTxHash"));
  EXPECT_TRUE(play.Until(OpensPage)) << "its transaction";
}

// A token is used after the signature, and stays in the wallet without it.
TEST_F(Wallet, UsesTokensInTheGame) {
  play.Tell("wallet");
  APIService::GetWalletInfo();
  ASSERT_TRUE(Comes("panels[0]/NodeNFTItem200"));
  play.For(0.7);
  play.Picture("wallet_items");
  constexpr int kFood = 10101019;
  const int before = Data()->GetNumItem(kFood);
  Use("panels[0]", "PopupUseNftItem", "cancel");
  EXPECT_EQ(Data()->GetNumItem(kFood), before);
  auto tokens = [] { return Find<PanelNFTResources>()->items.Count(); };
  const int held = tokens();
  Use("panels[0]", "PopupUseNftItem", "sign");
  EXPECT_TRUE(play.Until([&] { return Data()->GetNumItem(kFood) == before + 1; }));
  EXPECT_TRUE(play.Until([&] { return tokens() == held - 1; })) << "nobody offers it again";
  EXPECT_TRUE(play.Until([&] { return Core::wallet()->resources == held - 1; }))
      << "as the wallet's details tell";
  Find<PanelNFTResources>()->lst->Select(1);  // only selected, not sent
  ASSERT_TRUE(play.Tap("PopupUseNftItem/btnCancel"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([&] { return Core::wallet()->resources == held - 2; })) << "taken back";
  for (const char* tab : {"3", "4"}) {
    ASSERT_TRUE(play.Tap("btnNFTs[" + std::string(tab) + "]"));
    ASSERT_TRUE(Comes(*tab == '3' ? "panels[3]/NodeNFTItem200" : "panels[4]/NodeNFTPkg"));
    play.For(0.7);
    play.Picture(std::string("wallet_tab_") + tab);
    ASSERT_TRUE(play.Tap(*tab == '3' ? "panels[3]/NodeNFTItem200" : "panels[4]/NodeNFTPkg"));
    ASSERT_TRUE(Comes(*tab == '3' ? "PopupSkinInfo" : "PopupPackageInfo"));
    play.For(0.7);
    play.Picture(std::string("wallet_card_") + tab);
    Core::ui()->ClosePopup();
    play.For(0.5);
  }
  play.Answer("/nft/activity", "members",
              Json::Parse(R"({"activity": [{"status": 6, "tokenId": "18020010201"}]})"));
  Core::ui()->Popup<PopupWalletActivity>();
  EXPECT_TRUE(Comes("NodeNFTActivity/nodeItem")) << "a package is seen, though it is no item";
}

TEST_F(Wallet, ClaimsASkinOnce) {
  play.Tell("wallet");
  APIService::GetWalletInfo();
  ASSERT_TRUE(Comes("panelLinked/btnNFTs[3]"));
  ASSERT_TRUE(play.Tap("panelLinked/btnNFTs[3]"));
  auto look = [&] {
    ASSERT_TRUE(Comes("panels[3]/NodeNFTItem200"));
    play.For(0.7);
    ASSERT_TRUE(play.Tap("panels[3]/NodeNFTItem200"));
    ASSERT_TRUE(Comes("PopupSkinInfo"));
    play.For(0.7);
  };
  look();
  ASSERT_TRUE(play.Tap("PopupSkinInfo/btnMintCancel"));
  play.For(0.7);
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
  play.For(0.7);
  Phone().calls.clear();
  ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
  ASSERT_TRUE(play.Until(OpensPage));
  play.Tell("sign", Json::Object().Set("seconds", 60));
  ASSERT_TRUE(Comes("panels[3]/goNFTRequest")) << "it is on its way";
  play.Picture("skin_on_its_way");
  look();
  EXPECT_FALSE(play.Sees("PopupSkinInfo/btnMintCancel"));
  Core::ui()->ClosePopup<PopupSkinInfo>();
  Details();
  ASSERT_TRUE(play.Tap("PopupWalletInfo/btnActivity"));
  ASSERT_TRUE(Comes("PopupWalletActivity/none"));
  play.Later(60);
  EXPECT_TRUE(Comes("PopupWalletActivity/NodeNFTActivity")) << "it came while he looked";
  EXPECT_TRUE(play.Until([] { return Find<PanelNFTSkin>()->items.Count() == 2; }));
}

// The result is shown even if the player signs after minutes, and the chain needs more than a
// minute.
TEST_F(Wallet, ShowsTheResultOfALateSignature) {
  play.Tell("wallet");
  APIService::GetWalletInfo();
  ASSERT_TRUE(Comes("panels[0]/NodeNFTItem200"));
  auto held = [] { return Find<PanelNFTResources>()->items.Count(); };
  const int before = held();
  Use("panels[0]", "PopupUseNftItem", "none");
  play.For(70);
  play.Tell("sign", Json::Object().Set("seconds", 15));
  application::OnFocus(true);
  play.For(70);
  EXPECT_EQ(held(), before) << "on its way";
  EXPECT_TRUE(play.Until([&] { return held() == before - 1; }));
}

// No button opens this window yet.
TEST_F(Wallet, ShowsEachNetworkOnOnePage) {
  auto profile = Core::ui()->Get<PopupKingdomProfile>();
  play.For(1);
  UI::ClearChildren(profile->traContent);
  auto page = Core::ui()->AddPanel<PanelProfileResources>(profile->traContent);
  ASSERT_TRUE(Comes("PanelProfileResources/btnLink"));
  play.For(0.7);
  play.Picture("wallet_page_none");
  Link("sign");
  ASSERT_TRUE(Comes("lstItem/NodeNFTItem200"));
  auto rows = [&](int count) {
    return play.Until([&] { return !page->IsLoading() && page->items.Count() == count; });
  };
  EXPECT_TRUE(rows(4)) << "resources on Ethereum";
  play.For(0.7);
  play.Picture("wallet_page");
  constexpr int kFood = 10101019;
  const int before = Data()->GetNumItem(kFood);
  Use("lstItem", "PopupUseResourceNFT", "sign");
  EXPECT_TRUE(play.Until([&] { return Data()->GetNumItem(kFood) == before + 1; }));
  play.Answer("/land/myresources", "members", Json::Parse(R"({"canMint": false})"));
  ASSERT_TRUE(play.Tap("PanelProfileResources/btnLoad"));
  EXPECT_TRUE(play.Until([&] { return !page->canMint; })) << "one a day";
  WalletManager::outsideAt = -1e9;  // no transaction is pending
  play.Later(86400);
  EXPECT_TRUE(play.Until([&] { return page->canMint; })) << "a new day";
  page->tabNetwork->OnTab(1);
  EXPECT_TRUE(rows(3)) << "resources on Polygon";
  ASSERT_TRUE(play.Tap("PanelProfileResources/btnMint"));
  ASSERT_TRUE(Comes("PopupMintResources"));
  EXPECT_EQ(Core::ui()->Get<PopupMintResources>()->network, 1);
  Core::ui()->ClosePopup<PopupMintResources>();
  play.For(0.5);
  page->tabPanel->OnTab(1);
  EXPECT_TRUE(rows(2)) << "items";
  play.For(0.7);
  play.Picture("wallet_page_items");
  ASSERT_TRUE(play.Tap("PanelProfileResources/btnMint"));
  ASSERT_TRUE(Comes("PopupMintItem"));
  Core::ui()->ClosePopup<PopupMintItem>();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PanelProfileResources/btnUnlink"));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(Comes("PanelProfileResources/btnLink"));
}

// On Polygon, a pack costs 1.4 times its contents.
TEST_F(Wallet, MintsResourcesAndSkins) {
  play.Tell("wallet");
  APIService::GetWalletInfo();
  ASSERT_TRUE(Comes("panels[0]/NodeNFTItem200"));
  auto pay = [&](const char* button) {
    ASSERT_TRUE(play.Tap(button));
    play.For(0.7);
    if (play.Sees("PopupMessage/btnYes")) play.Tap("PopupMessage/btnYes");
    ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
    play.For(0.7);
    Phone().calls.clear();
    ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
    ASSERT_TRUE(play.Until(OpensPage));
    play.For(0.5);
    Sign("sign");
  };
  State(R"({"resources": [1399999, 0, 0, 0]})");
  auto mint = Core::ui()->Popup<PopupMintResources>();
  play.For(0.7);
  mint->Set(1);
  mint->OnClickResources(0);
  ASSERT_TRUE(play.Tap("PopupMintResources/nodeItems[2]"));
  EXPECT_EQ(mint->amountIdx, 2) << "its picture is a part of the button";
  play.For(0.3);
  play.Picture("mint_resources");
  ASSERT_TRUE(play.Tap("PopupMintResources/btnMint"));
  play.For(0.7);
  EXPECT_FALSE(play.Sees("PopupWallet")) << "one is missing";
  State(R"({"resources": [1400000, 0, 0, 0]})");
  pay("PopupMintResources/btnMint");
  EXPECT_TRUE(play.Until([] { return Data()->kingdom->resources[0] == 0; }));

  play.Answer("/nft/skin/list", "members", Json::Parse(R"({"skins": [], "ready": true})"));
  ASSERT_TRUE(play.Tap("btnNFTs[3]"));
  ASSERT_TRUE(Comes("panels[3]/panelReady")) << "they are being prepared";
  play.For(0.7);
  play.Picture("skins_prepared");
  auto skins = [] { return Find<PanelNFTSkin>()->items.Count(); };
  ASSERT_TRUE(play.Until([&] { return skins() == 3; }));
  play.For(0.7);
  auto choose = [&] {
    ASSERT_TRUE(play.Tap("panels[3]/btnMint"));
    ASSERT_TRUE(Comes("PopupMintItem/NodeMintItem"));
    play.For(0.7);
    ASSERT_TRUE(play.Tap("PopupMintItem/NodeMintItem"));
    play.For(0.3);
  };
  choose();
  APIService::SkinEquip(
      Core::ui()->Get<PopupMintItem>()->lstSkin->selectedItem->GetData<ItemData>()->_id);
  Core::ui()->ClosePopup<PopupMintItem>();
  play.For(1);
  choose();
  ASSERT_TRUE(play.Tap("PopupMintItem/btnMint"));
  play.For(0.7);
  EXPECT_FALSE(play.Sees("PopupMessage")) << "a worn skin stays";
  APIService::SkinEquip();
  Core::ui()->ClosePopup<PopupMintItem>();
  play.For(1);
  choose();
  play.Picture("mint_item");
  pay("PopupMintItem/btnMint");
  ASSERT_TRUE(play.Tap("panels[3]/btnRefresh"));
  EXPECT_TRUE(play.Until([&] { return skins() == 4; }));
}

// For an unknown collection, players type its address.
TEST_F(Wallet, ShowsPicturesOfATypedCollection) {
  play.Tell("wallet");
  APIService::GetWalletInfo();
  ASSERT_TRUE(play.Until([] { return Core::wallet()->certified(); }));
  auto chooser = Core::ui()->Popup<PopupChangeProfileImg>();
  play.For(0.7);
  chooser->mPopupBase->SetSelectTabIdx(2);
  ASSERT_TRUE(play.Until([&] { return chooser->projects.Count() == 2; }));
  play.For(0.5);
  chooser->lstNftProject->Select(1);
  ASSERT_TRUE(Comes("PopupNFTAddress"));
  play.For(0.5);
  auto popup = Core::ui()->Get<PopupNFTAddress>();
  const std::string address = "0x" + std::string(39, '0') + "1";
  for (const std::string& typed : {address.substr(1), address + " "}) {
    EXPECT_TRUE(play.Sees("PopupNFTAddress"));
    UI::SetText(popup->ifChat, typed);
    ASSERT_TRUE(play.Tap("PopupNFTAddress/btnConfirm"));
    play.For(0.5);
  }
  EXPECT_FALSE(play.Sees("PopupNFTAddress"));
  EXPECT_TRUE(play.Until([&] { return chooser->avatars.Count() > 1; }));
  play.For(1);
  play.Picture("collection");
}

// No button of the bag opens this yet.
TEST_F(Wallet, ClaimsTokensFromTheBag) {
  constexpr int kDov = 10104137;
  auto own = [] { return Data()->GetNumItem(kDov); };
  play.Tell("wallet");
  State(R"({"items": {"10104137": 700}})");
  auto bag = Core::ui()->Popup<PopupInventory>();
  bag->btnExchangeDsa = Node::Create("take", bag->goMain.get());
  play.For(1);
  auto choose = [&](int code, int amount) {
    auto item = Make<ItemData>();
    for (auto& one : Data()->items)
      if (one->code == code) item = one;
    bag->selectedItemData = item;
    bag->selectedAmount = amount;
  };
  auto take = [&](const char* how) {
    choose(kDov, 300);
    bag->btnExchangeDsa->Get<Button>()->OnClick();
    ASSERT_TRUE(Comes("PopupExchange"));
    play.For(0.7);
    play.Picture("take_zod");
    ASSERT_TRUE(play.Tap("PopupExchange/btnYes"));
    ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
    play.For(0.7);
    choose(kDov, 700);  // too late to count
    ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
    play.For(1);
    Sign(how);
  };
  take("fail");
  EXPECT_EQ(own(), 700);
  bag = Core::ui()->Popup<PopupInventory>();
  bag->btnExchangeDsa = Node::Create("take", bag->goMain.get());
  play.For(1);
  take("sign");
  EXPECT_TRUE(play.Until([&] { return own() == 400; })) << own();
}

TEST_F(Wallet, ReturnsStakedDov) {
  State(R"({"items": {"10104137": 12000}})");
  auto vip = Core::ui()->Popup<PopupVip>();
  play.For(1);
  ASSERT_TRUE(play.Tap("PopupVip/objTab[1]"));
  ASSERT_TRUE(Comes("PopupVip/btnVipPoint"));
  play.For(0.7);
  ASSERT_TRUE(play.Tap("PopupVip/btnVipPoint"));
  auto popup = Core::ui()->Get<PopupDsaPledging>();
  ASSERT_TRUE(play.Until([&] { return bool(popup->data); }));
  auto move = [&](const char* amount, const char* button) {
    UI::SetText(popup->inputAmount, amount);
    popup->inputAmount->OnChange(amount);
    ASSERT_TRUE(play.Tap(button));
    ASSERT_TRUE(Comes("PopupDsaPledgingProceed"));
    play.For(0.7);
    play.Picture(std::string("pledge_") + amount);
    ASSERT_TRUE(play.Tap("PopupDsaPledgingProceed/btnProceed"));
    play.For(1);
  };
  move("12001", "PopupDsaPledging/btnPlus");
  EXPECT_EQ(popup->data->pledged, 0) << "there are not so many";
  play.Answer("/kingdom/dsavip/pledging", "unheard", true);
  move("10000", "PopupDsaPledging/btnPlus");
  EXPECT_TRUE(play.Until([&] { return popup->data->level == 1; })) << "done, but not heard";
  for (auto& dot : vip->dots)
    EXPECT_TRUE(play.Until([&] { return dot->goVisible->active(); })) << "each tab has a gift";
  move("500", "PopupDsaPledging/btnMinus");
  EXPECT_TRUE(play.Until([&] { return popup->data->unpledging == 500; }));
  EXPECT_EQ(popup->data->pledged, 9500);
  EXPECT_EQ(play.TextOf("PopupDsaPledging/txtDsa"), "2,000");
  play.Picture("pledged");
  harness::Play::Later(600);
  EXPECT_TRUE(play.Until([&] { return popup->data->unpledging == 0; })) << "they are back";
  EXPECT_EQ(play.TextOf("PopupDsaPledging/txtDsa"), "2,500");
  State(R"({"items": {"10104137": 30000000}})");
  move("30000000", "PopupDsaPledging/btnPlus");
  ASSERT_TRUE(play.Until([&] { return popup->data->level == 10; }));
  auto& levels = *popup->lstDsaPledging;
  EXPECT_TRUE(levels.GetScrollRect()->node()->WorldRect().Contains(
      levels.items.back()->node()->WorldRect().center()))
      << "the highest level is in view";
  popup->Close();
  EXPECT_TRUE(play.Until([&] { return vip->vipData->pledging == 30009500; }))
      << "the guest's window";
}

}  // namespace
}  // namespace ostravel

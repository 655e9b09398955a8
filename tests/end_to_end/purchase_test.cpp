// Purchases in a store that sells, refuses, is slow or loses replies: what the player owns
// afterwards.
#include <filesystem>

#include "chain/popup_wallet.h"
#include "end_to_end/in_city.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/host/host.h"
#include "engine/net/http.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "shop/billing_manager.h"
#include "shop/popup_package.h"
#include "shop/popup_payment.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

using harness::Play;

class Purchases : public ::testing::Test {
 protected:
  static constexpr int kHeap = 500;  // crystals in the smallest package

  void SetUp() override {
    play = std::make_unique<Play>();
    ASSERT_TRUE(play->ToTitle());
    ASSERT_TRUE(play->LogIn());
    play->For(3);
    owned = Crystals();
  }
  void TearDown() override {
    clock::FreezeAt({});
    if (play) play->Tell("calm");
  }

  // Ends the game, discards the store's pending messages, and starts again.
  void Restart() {
    Play::Options options;
    options.folder = play->folder();
    play.reset();
    SetHost(nullptr);
    play = std::make_unique<Play>(options);
    Store().open_links = false;
  }
  void Return() {
    ASSERT_TRUE(play->Until([&] { return play->Sees("PanelTop") || play->Sees("goGuest"); }, 60));
    if (play->Sees("goGuest")) play->Tap("goGuest");
    ASSERT_TRUE(play->Until([&] { return play->Sees("PanelTop"); }, 60));
  }

  static DesktopHost& Store() { return dynamic_cast<DesktopHost&>(TheHost()); }
  static int64_t Crystals() { return Data()->kingdom->crystal; }
  bool Gets(int64_t crystals) {
    return play->Until([&] { return Crystals() == owned + crystals; }, 20);
  }

  void OpenShelf() {
    auto shop = Core::ui()->Open<PopupPackage>();
    ASSERT_TRUE(play->Until([&] { return !shop->pkgTypeList.empty() && !shop->IsLoading(); }));
    for (int i = 0; i < shop->pkgTypeList.Count(); i++)
      if (shop->pkgTypeList[i]->pkgType == 9) shop->lstPkgTypes->Select(i);
    ASSERT_TRUE(
        play->Until([&] { return play->Sees("NodePackageCrystal") && !shop->IsLoading(); }));
  }
  void Buy(const std::string& method) {
    if (!play->Sees("PopupPackage")) OpenShelf();
    ASSERT_TRUE(play->Tap("NodePackageCrystal/btnPurchase"));
    ASSERT_TRUE(play->Until([&] { return play->Sees("PopupPayment/NodePayment"); }));
    play->For(0.5);
    play->Picture("payment");
    auto list = Core::ui()->Get<PopupPayment>()->lstPayments;
    for (int i = 0; i < list->items.Count(); i++)
      if (list->GetData<Value>(i)->value.Str() == method) return list->Select(i);
    FAIL() << "no way to pay by " << method;
  }
  void HaveDai() { play->Tell("wallet", Json::Object().Set("token", 50)); }
  int Messages() { return FindAllActive<PopupMessage>().Count(); }
  bool IsOver() {
    return play->Until([&] { return !Core::billing()->IsBusy() && !play->Sees("PopupPayment"); });
  }
  static bool IsConsumed(const std::string& receipt) {
    for (const auto& call : Store().calls)
      if (call.command == "playstore.consume" && call.parameter == receipt) return true;
    return false;
  }
  static bool IsKept() { return !secrets::Get("purchases").empty(); }

  std::unique_ptr<Play> play;
  int64_t owned = 0;
};

TEST_F(Purchases, EndWithTheStoresResult) {
  const struct {
    const char* answer;
    int crystals, messages;
  } cases[] = {
      {"cancel", 0, 0}, {"error", 0, 0}, {"FAIL^fail_verify", 0, 1}, {"receipt1", kHeap, 1}};
  for (const auto& one : cases) {
    Store().Script("playstore.buy", one.answer, 0.3);
    Buy("playstore");
    ASSERT_TRUE(IsOver()) << one.answer;
    EXPECT_TRUE(Gets(one.crystals)) << one.answer;
    play->For(0.5);
    play->Picture(one.crystals ? "thanks" : "no_purchase");
    EXPECT_EQ(Messages(), one.messages) << one.answer;
    EXPECT_FALSE(IsKept()) << one.answer;
    EXPECT_EQ(Core::billing()->data->status, 0) << one.answer;
    Core::ui()->ClosePopup<PopupMessage>();
    play->For(0.5);
  }
  EXPECT_TRUE(IsConsumed("receipt1"));
  Core::billing()->CheckConsume();
  play->For(1);
  EXPECT_TRUE(Gets(kHeap)) << "what is consumed is delivered no more";
}

// The offer's window closes when the purchase starts, and the offer disappears once it is bought.
TEST_F(Purchases, RemoveTheOfferFromTheMainScreen) {
  ASSERT_TRUE(play->Tap("NodePopupPackageIcon"));
  ASSERT_TRUE(play->Tap("PopupTimePackage/btnPurchase"));
  ASSERT_TRUE(play->Until([&] { return play->Sees("PopupPayment/NodePayment/txtStore"); }));
  play->For(0.5);
  Store().Script("playstore.buy", "receipt0", 0.5);
  Core::ui()->Get<PopupPayment>()->lstPayments->Select(0);
  EXPECT_TRUE(play->Until([&] { return !play->Sees("PopupTimePackage"); }));
  EXPECT_TRUE(Gets(1000));
  EXPECT_TRUE(play->Until([] {
    for (auto& offer : SessionState<ShopState>()->popupPkgs)
      if (offer->package->code == 80800101) return false;
    return true;
  }));
  EXPECT_TRUE(
      // together with the message of thanks
      play->Until([] { return !SessionState<ShopState>()->buyTimePkg; }));
}

// No second purchase can start meanwhile, and the reply reaches the right one.
TEST_F(Purchases, RunOneAtATime) {
  Store().Script("playstore.buy", "receipt2", 3);
  Buy("playstore");
  ASSERT_TRUE(play->Until(
      [] { return !Store().calls.empty() && Store().calls.back().command == "playstore.buy"; }));
  Core::ui()->ClosePopup<PopupPayment>();
  play->For(0.5);
  ASSERT_TRUE(play->Tap("NodePackageCrystal/btnPurchase"));
  play->For(0.5);
  EXPECT_FALSE(play->Sees("PopupPayment"));
  std::string key;
  Store().Script("google.login", "key");
  Core::native()->Call("google.login",
                       ResponseHandler::Detached([&](std::string answer) { key = answer; }));
  EXPECT_TRUE(play->Until([&] { return key == "key"; }));
  EXPECT_TRUE(Gets(kHeap));
}

// Windows refetch after another lost reply. The store must not be opened twice.
TEST_F(Purchases, StartOnceWhenRepliesAreLost) {
  Store().Script("playstore.buy", "receipt8", 3);
  Buy("playstore");
  auto begun = [&] {
    return play->Tell("requests", Json::Parse(R"({"path": "/pkg/purchase/start"})")).Count();
  };
  ASSERT_TRUE(play->Until(
      [] { return !Store().calls.empty() && Store().calls.back().command == "playstore.buy"; }));
  const int before = begun();
  UI::Resync();
  play->For(2);
  EXPECT_TRUE(play->Sees("PopupPayment"));
  EXPECT_EQ(begun(), before);
  EXPECT_TRUE(Gets(kHeap));
}

TEST_F(Purchases, AreCancelledByLeavingBeforeTheyStart) {
  play->Answer("/pkg/purchase/start", "held", true);
  Buy("playstore");
  play->For(0.5);
  ASSERT_TRUE(play->Tap("PopupPayment/btnBack"));
  EXPECT_TRUE(play->Until([&] { return play->TextOf("txtMessage") == "Purchase cancelled."; }));
  play->Tell("calm");
  EXPECT_TRUE(IsOver());
  EXPECT_TRUE(Store().calls.empty() || Store().calls.back().command != "playstore.buy");
}

// The receipt is sent until the server confirms it, even if the player has the items already.
TEST_F(Purchases, SurviveALostConnection) {
  play->Answer("/pkg/purchase/confirm", "lost", true, 2);
  Store().Script("playstore.buy", "receipt3");
  Buy("playstore");
  EXPECT_TRUE(Gets(kHeap));
  ASSERT_TRUE(IsOver());
  Core::ui()->ClosePopup<PopupMessage>();
  play->Answer("/pkg/purchase/confirm", "lost", true);
  play->Answer("/pkg/purchase/confirm", "refuse", Json::Object().Set("code", "duplicated_receipt"));
  Store().Script("playstore.buy", "receipt4");
  Buy("playstore");
  ASSERT_TRUE(IsOver());
  play->For(0.5);
  EXPECT_EQ(Messages(), 1);
  EXPECT_EQ(play->TextOf("PopupMessage/txtTitle"), Common::GetI2Text("success_billing_title"));
  EXPECT_TRUE(IsConsumed("receipt4"));
}

// Paid, but the game ended before the server or the game was told.
TEST_F(Purchases, SurviveTheEndOfTheGame) {
  for (const char* method : {"playstore", "card"})
    for (bool unheard : {false, true}) {
      const std::string receipt = std::string(method) + (unheard ? "5" : "6");
      SCOPED_TRACE(receipt);
      if (!unheard) play->Answer("/pkg/purchase/confirm", "never", true);
      Store().Script(std::string(method) + ".buy", receipt, unheard ? 1000 : 0);
      Buy(method);
      ASSERT_TRUE(play->Until([&] {
        return unheard ? IsKept() : secrets::Get("purchases").find(receipt) != std::string::npos;
      }));
      play->For(0.5);
      Restart();
      play->Tell("calm");
      // Paid items arrive even if the list of offers can't be loaded.
      play->Answer("/pkg/list", "refuse", Json::Parse(R"({"code": "server_error"})"), 9);
      Return();
      EXPECT_TRUE(Gets(kHeap));
      EXPECT_TRUE(play->Until([] { return !IsKept(); }));
      play->Tell("calm");
      owned = Crystals();
      Core::ui()->ClearPopups();
      play->For(1);
    }
}

// The store's result comes when another player has logged in.
TEST_F(Purchases, ReachTheBuyerAtHisNextLogin) {
  for (const char* method : {"playstore", "card"}) {
    SCOPED_TRACE(method);
    const std::string key = settings::GetText("ck_guest_uid"), store = std::string(method) + ".buy";
    Store().Script(store, std::string(method) + "_receipt", 30);
    Buy(method);
    ASSERT_TRUE(play->Until([&] { return Store().calls.back().command == store; }));
    auto come = [&] {
      GameSceneManager::GoTitle();
      ASSERT_TRUE(play->ToTitle());
    };
    come();
    settings::Delete("ck_guest_uid");
    ASSERT_TRUE(play->LogIn());
    const int64_t theirs = Crystals();
    ASSERT_TRUE(play->Until(
        [] { return secrets::Get("purchases").find("_receipt") != std::string::npos; }, 40));
    play->For(2);
    EXPECT_EQ(Crystals(), theirs);
    EXPECT_EQ(Messages(), 0);
    EXPECT_FALSE(Core::billing()->IsBusy());
    come();
    settings::SetText("ck_guest_uid", key);
    ASSERT_TRUE(play->Tap("goGuest"));
    ASSERT_TRUE(play->Until([&] { return play->Sees("PanelTop"); }));
    EXPECT_TRUE(Gets(kHeap));
    EXPECT_TRUE(play->Until([] { return !IsKept(); }));
    owned = Crystals();
    Core::ui()->ClearPopups();
    play->For(1);
  }
}

// Several players of one device get what each has paid for. A page may take the payment for a day.
TEST_F(Purchases, WaitForTheirBuyer) {
  const auto begun = Data()->GetServerTime().ms - 23 * 3600 * 1000;
  const std::string me = Data()->kingdom->_id;
  auto entry = [&](const std::string& kingdom, const char* code, bool page) {
    return Json::Object()
        .Set("kingdom", kingdom)
        .Set("payment", page ? "dai" : "playstore")
        .Set("payCode", code)
        .Set("offer", "o")
        .Set("sku", "gold_5")
        .Set("page", page)
        .Set("begun", begun);
  };
  secrets::Set(
      "purchases",
      Json::Array().Add(entry("another", "p1", false)).Add(entry(me, "p2", true)).Serialize());
  Store().Script("playstore.check", "gold_5^token9");
  Core::billing()->CheckConsume();
  play->For(3);
  EXPECT_NE(secrets::Get("purchases").find("p1"), std::string::npos);
  EXPECT_NE(secrets::Get("purchases").find("p2"), std::string::npos);
}

// Without a store, a web page takes the payment. Some tokens need none.
TEST_F(Purchases, AcceptTokens) {
  Store().open_links = false;
  Buy("osvavoucher");
  ASSERT_TRUE(play->Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(Gets(kHeap));
  ASSERT_TRUE(IsOver());
  Core::ui()->ClosePopup<PopupMessage>();
  play->For(0.5);

  HaveDai();
  Store().Script("system.link", "0xabc");
  Buy("dai");
  ASSERT_TRUE(play->Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(IsOver());
  EXPECT_TRUE(Gets(kHeap)) << "the page was never opened, so nothing was paid";
  EXPECT_EQ(Store().calls.back().parameter.find("http://127.0.0.1"), 0u);
}

// The game ended during a payment on a page. The server knows the result; until it is paid, no
// message is shown.
TEST_F(Purchases, OnAPageSurviveTheEndOfTheGame) {
  HaveDai();
  Store().open_links = false;
  Store().Script("system.link", "never said", 1000);
  Buy("dai");
  ASSERT_TRUE(play->Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play->Until([] { return IsKept(); }));
  HttpRequest page;
  page.url = Store().calls.back().parameter;
  for (bool paid : {false, true}) {
    bool read = !paid;
    if (paid) Http().Send(page, [&](const HttpReply&) { read = true; });
    ASSERT_TRUE(play->Until([&] { return read; }));
    Restart();
    Return();
    play->For(3);
    EXPECT_TRUE(Gets(paid ? kHeap : 0));
    EXPECT_EQ(Messages(), paid);
    EXPECT_EQ(IsKept(), !paid);
  }
}

// The player can look at his wallets first, return, and pay with one.
TEST_F(Purchases, AcceptTheSelectedWallet) {
  Store().open_links = false;
  Store().Script("system.link", "never said", 1000);
  Buy("ethereum");
  ASSERT_TRUE(play->Until([&] { return play->Sees("PopupWallet/NodeWallet"); }));
  play->For(0.5);
  Core::ui()->ClosePopup<PopupWallet>();
  play->For(0.5);
  auto list = Core::ui()->Get<PopupPayment>()->lstPayments;
  list->items[list->selectedIndex]->Select();
  ASSERT_TRUE(play->Until([&] { return play->Sees("PopupWallet/NodeWallet"); }));
  play->For(0.5);
  ASSERT_TRUE(play->Tap("PopupWallet/NodeWallet"));
  ASSERT_TRUE(play->Until([] { return IsKept(); }));
  HttpRequest page;
  page.url = Store().calls.back().parameter;
  bool read = false;
  Http().Send(page, [&](const HttpReply&) { read = true; });
  ASSERT_TRUE(play->Until([&] { return read; }));
  application::OnFocus(true);
  EXPECT_TRUE(Gets(kHeap));
  EXPECT_TRUE(IsOver());
  EXPECT_FALSE(play->Sees("PopupWallet"));
}

// The player may complete the payment though he chose "Cancel" or nothing here.
TEST_F(Purchases, OnPagesArriveDespiteACancelHere) {
  HaveDai();
  Store().open_links = false;
  for (auto [answer, delay] : {std::pair{"cancel", 0}, std::pair{"never said", 1000}}) {
    Store().Script("system.link", answer, delay);
    Buy("dai");
    ASSERT_TRUE(play->Tap("PopupMessage/btnYes"));
    ASSERT_TRUE(play->Until([] { return Store().calls.back().command == "system.link"; }));
    HttpRequest page;
    page.url = Store().calls.back().parameter;
    play->For(1);
    clock::FreezeAt(clock::Wall() + 25 * 3600);  // the device's clock is corrected
    application::OnFocus(true);
    play->For(1);
    bool read = false;
    Http().Send(page, [&](const HttpReply&) { read = true; });
    ASSERT_TRUE(play->Until([&] { return read; }));
    application::OnFocus(true);
    EXPECT_TRUE(Gets(kHeap)) << answer;
    EXPECT_TRUE(play->Until([] { return !IsKept() && !Core::billing()->IsBusy(); }));
    owned = Crystals();
    Core::ui()->ClosePopup<PopupMessage>();
    play->For(0.5);
  }
}

// A reply that comes after its window was closed must not start a purchase in the next one.
TEST_F(Purchases, IgnoreRepliesToAClosedWindow) {
  OpenShelf();
  const auto offers = Core::ui()->Get<PopupPackage>()->pkgList;
  play->Answer("/pkg/purchase/start", "held", true, 2);
  Store().Script("playstore.buy", "receipt7");
  for (int i : {0, 1}) {
    Core::ui()->ClosePopup<PopupPayment>();
    ASSERT_TRUE(IsOver());
    PopupPayment::OpenFor(offers[i]);
    auto methods = Core::ui()->Get<PopupPayment>()->lstPayments;
    ASSERT_TRUE(play->Until([&] { return methods->items.Count() > 1; }));
    methods->Select(0);
    play->For(1);
  }
  play->Tell("calm");
  EXPECT_TRUE(Gets(offers[1]->package->crystal2)) << Crystals() - owned;
}

// If the game ended now, the payment would be lost.
TEST_F(Purchases, DontStartWhileTheDiskIsFull) {
  const std::string full = play->folder() + "/secrets.new";
  OpenShelf();
  std::filesystem::create_directory(full);
  Store().calls.clear();
  Store().Script("playstore.buy", "receipt9");
  Buy("playstore");
  EXPECT_TRUE(play->Until([&] { return play->Sees("PopupError"); }, 5));
  EXPECT_EQ(play->TextOf("PopupError/txtMessage"), Common::GetI2Text("error_billing"));
  ASSERT_TRUE(IsOver());
  for (const auto& call : Store().calls) EXPECT_NE(call.command, "playstore.buy");
  std::filesystem::remove(full);
  Buy("playstore");
  EXPECT_TRUE(Gets(kHeap));
}

TEST_F(Purchases, ShowARefusalWithoutAText) {
  play->Answer("/pkg/purchase/start", "refuse", Json::Object().Set("code", "no_such_words"));
  Buy("playstore");
  ASSERT_TRUE(IsOver());
  EXPECT_TRUE(play->Until([&] { return play->Sees("PopupError"); }, 5));
  EXPECT_EQ(play->TextOf("PopupError/txtMessage"), Common::GetI2Text("error_billing"));
}

// A store knows its prices. Payment from a balance needs a price that the game knows, even when it
// is the only way to pay.
TEST_F(Purchases, NeedAKnownPriceToUseTheBalance) {
  OpenShelf();
  auto offer = Core::ui()->Get<PopupPackage>()->pkgList[0];
  offer->package->costCode = 99;
  auto begun = [&] {
    return play->Tell("requests", Json::Object().Set("path", "/pkg/purchase/start")).Count();
  };
  for (const char* method : {"dai", "osvavoucher", "playstore"}) {
    SCOPED_TRACE(method);
    const int before = begun(), bought = std::string(method) == "playstore" ? 1 : 0;
    play->Answer("/pkg/payment", "members",
                 Json::Object().Set("payments", Json::Array().Add(method)));
    Store().Script("playstore.buy", "cancel");
    PopupPayment::OpenFor(offer);
    auto payment = Core::ui()->Get<PopupPayment>();
    ASSERT_TRUE(play->Until([&] { return !payment || payment->lstPayments->items.Count() == 1; }));
    play->For(1);
    ASSERT_TRUE(play->Until([] { return !Core::billing()->IsBusy(); }));
    EXPECT_EQ(begun(), before + bought);
    Core::ui()->ClosePopup<PopupPayment>();
    play->For(0.5);
  }
}

// The balance must not show 0 while it is unknown, as before a late reply or after a refusal.
TEST_F(Purchases, WaitUntilTheBalanceIsKnown) {
  OpenShelf();
  play->Answer("/land/unclaimed", "refuse", Json::Object().Set("code", "server_error"));
  PopupPayment::OpenFor(Core::ui()->Get<PopupPackage>()->pkgList[1]);
  auto list = Core::ui()->Get<PopupPayment>()->lstPayments;
  ASSERT_TRUE(play->Until([&] { return list->items.Count() > 2 && play->Sees("PopupError"); }));
  auto dai = list->Get<NodePayment>(2);
  ASSERT_EQ(dai->data->value.Str(), "dai");
  play->Tell("answer", Json::Object()
                           .Set("path", "/land/unclaimed")
                           .Set("held", true)
                           .Set("members", Json::Object().Set("unclaimed", 50)));
  list->Select(2);  // refetches it
  play->For(0.5);
  play->Picture("balance_waits");
  EXPECT_FALSE(dai->txtAmount->node()->ActiveInTree());
  EXPECT_FALSE(play->Sees("PopupMessage"));
  play->Tell("calm");
  ASSERT_TRUE(play->Until([&] { return dai->txtAmount->node()->ActiveInTree(); }));
  EXPECT_EQ(dai->txtAmount->text(), "50.00");
  list->Select(2);
  EXPECT_TRUE(play->Until([&] { return play->Sees("PopupMessage"); }));
}

// The server takes 498 vouchers for 4.99, so the window shows this, too.
TEST_F(Purchases, ShowTheServersNumberOfVouchers) {
  OpenShelf();
  const auto pouch = Core::ui()->Get<PopupPackage>()->pkgList[1];
  for (auto [have, shown] : {std::pair{497.9, "error_no_osvavoucher"},
                             std::pair{498.9, "confirm_purchase_by_osvavoucher"}}) {
    play->Answer("/item/osvavoucher", "members", Json::Object().Set("unclaimed", have));
    PopupPayment::OpenFor(pouch);
    auto list = Core::ui()->Get<PopupPayment>()->lstPayments;
    ASSERT_TRUE(play->Until([&] { return list->items.Count() > 1; }));
    const int last = list->items.Count() - 2;
    ASSERT_TRUE(play->Until([&] { return list->Get<NodePayment>(last)->balance > 0; }));
    list->Select(last);
    ASSERT_TRUE(play->Until([&] { return play->Sees("PopupMessage"); }));
    EXPECT_EQ(play->TextOf("PopupMessage/txtContent"), Common::GetI2Text(shown, "498", "498"));
    Core::ui()->ClosePopup<PopupMessage>();
    Core::ui()->ClosePopup<PopupPayment>();
    play->For(0.5);
  }
}

}  // namespace ostravel

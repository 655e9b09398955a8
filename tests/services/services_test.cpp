// Payments and wallets: replies of the store and the chain, and what the server is told.
#include "app/popup_terms.h"
#include "chain/popup_wallet.h"
#include "chain/wallet_manager.h"
#include "engine/host/host.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "net/network.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "shop/billing_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/shop_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

using harness::Play;

namespace {

DesktopHost& Desktop() { return dynamic_cast<DesktopHost&>(TheHost()); }

std::string LastCall(const std::string& command) {
  std::string parameter = "never";
  for (const auto& call : Desktop().calls)
    if (call.command == command) parameter = call.parameter;
  return parameter;
}

void Raise(const std::string& path, const char* json) {
  Network::ApplyAndPublish(path, Json::Parse(json));
}

}  // namespace

TEST(Host, RepliesToPendingCallsOnly) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  auto native = Core::native();
  std::string heard;
  auto ask = [&](const char* command) {
    native->Call(command, ResponseHandler::Detached([&heard, command](std::string answer) {
                   heard += std::string(command) + ":" + answer + " ";
                 }));
  };
  Desktop().Script("google.login", "late", 0.2);
  ask("google.login");
  native->Call("system.copy", "12");  // has no reply, and doesn't take another one's
  EXPECT_TRUE(play.Until([&] { return !heard.empty(); }));
  EXPECT_EQ(heard, "google.login:late ");
  native->Response("nobody asked");
  ask("klip.wait");
  native->Response("FAIL");
  native->Response("FAIL^no_account");
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  native->Response("key");
  EXPECT_EQ(heard, "google.login:late klip.wait:key ");
  EXPECT_EQ(NativeManager::Join({"a^b", "", "c"}), "ab^^c");

  // Two pages are open, and the first one ends first.
  heard.clear();
  for (const char* page : {"https://a", "https://b"}) {
    Desktop().Script("system.link", page, page[8] == 'a' ? 0.1 : 0.2);
    native->Call("system.link", page, ResponseHandler::Detached([&heard, page](std::string answer) {
                   heard += std::string(page) + "=" + answer + " ";
                 }));
  }
  play.For(0.5);
  EXPECT_EQ(heard, "https://a=https://a https://b=https://b ");

  // These values are sent only when they grow.
  Tracker::UserProperty(Json::Parse(R"({"kingdom":3,"crystal":100,"vip":2,"purchase":0})"));
  size_t calls = Desktop().calls.size();
  Tracker::UserProperty(Json::Parse(R"({"kingdom":3,"crystal":90,"vip":2,"purchase":0})"));
  EXPECT_EQ(Desktop().calls.size(), calls);
  Tracker::UserProperty(Json::Parse(R"({"kingdom":3,"crystal":120,"vip":2,"purchase":0})"));
  EXPECT_EQ(Desktop().calls.size(), calls + 1);
  Tracker::Event("use_crystal", {"amount", -5});
  EXPECT_EQ(LastCall("tracker.event"), R"(use_crystal:{"amount":"-5"})");
}

TEST(Notices, RunOnceOrRepeat) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  auto data = Data();
  auto notice = [&](const char* id, double lasts, bool loop) {
    auto record = Make<NoticeData>();
    record->_id = id;
    record->text = id;
    record->loop = loop;
    record->loopInterval = 60;
    record->expired = data->GetServerTime() + lasts;
    data->NoticeUpdate(record);
    std::string left;
    for (const auto& one : data->noticeList) left += one->_id + " ";
    return left;
  };
  EXPECT_EQ(notice("once", 600, false), "");
  EXPECT_EQ(notice("always", 600, true), "always ");
  EXPECT_EQ(notice("over", -1, true), "always ");
}

TEST(Billing, SendsTheStoresTokenToTheServer) {
  Play play;
  ASSERT_TRUE(play.ToTitle());
  auto billing = Core::billing();
  auto offer = Make<KingdomPkgData>();
  offer->package = Make<PkgData>();
  offer->package->code = 80100101;
  offer->package->sku = "gold_5";
  billing->payment = "playstore";
  billing->payCode = "pay7702";

  Desktop().Script("playstore.buy", "cancel");
  billing->Purchase(offer);
  EXPECT_EQ(LastCall("playstore.buy"), "pay7702^80100101^gold_5");
  EXPECT_EQ(offer->status, 1);
  EXPECT_TRUE(play.Until([&] { return offer->status == 0; }));

  Desktop().Script("playstore.buy", "token1");
  billing->Purchase(offer);
  EXPECT_TRUE(play.Until([&] { return billing->token == "token1"; }));
  Raise("/pkg/purchase/confirm", "{\"result\":true}");
  EXPECT_EQ(LastCall("playstore.consume"), "token1");

  // An unfinished purchase of an earlier run is checked once.
  Desktop().Script("playstore.check", "gold_5^token0");
  Raise("/pkg/list", "{\"result\":true}");
  EXPECT_TRUE(play.Until([&] { return billing->token == "token0"; }));
  size_t calls = Desktop().calls.size();
  Raise("/pkg/list", "{\"result\":true}");
  EXPECT_EQ(Desktop().calls.size(), calls);
}

TEST(Wallet, IsLinkedByItsPage) {
  Play play;
  Desktop().open_links = false;
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTerms"); }));
  auto wallet = Core::wallet();
  wallet->Link(Core::ui()->Get<PopupTerms>());
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeWallet"); }));
  play.For(0.5);
  play.Picture("wallets");
  ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
  ASSERT_TRUE(play.Until([&] { return !wallet->verifyId.empty(); }));
  EXPECT_EQ(wallet->wallet, "metamask");
  EXPECT_TRUE(LastCall("system.link").ends_with("/sign.html?id=" + wallet->verifyId));

  Raise(
      "/auth/wallet/info",
      R"({"result":true,"wallet":{"publicKey":"0x1","wallet":"trust","network":"polygon"},"nft":{"land":3}})");
  EXPECT_TRUE(wallet->certified());
  EXPECT_EQ(wallet->network, 1);
  EXPECT_EQ(wallet->land, 3);
  Raise("/auth/wallet/info",
        R"({"result":true,"wallet":{"publicKey":"0x1","wallet":"trust","network":"other"}})");
  EXPECT_EQ(wallet->network, 1);
  // After a lost reply, the known state stays.
  Raise("/auth/wallet/info", R"({"result":false,"noAnswer":true})");
  Raise("/auth/wallet/network/change", R"({"result":false})");
  Raise("/auth/wallet/unlink", R"({"result":false})");
  EXPECT_TRUE(wallet->certified());
  Raise("/auth/wallet/unlink", R"({"result":true})");
  EXPECT_FALSE(wallet->certified());

  Data()->user->wallet = "facewallet";
  std::string chosen;
  wallet->Select(Callback<std::string>::Detached([&](std::string id) { chosen = id; }));
  EXPECT_EQ(chosen, "facewallet");
}

}  // namespace ostravel

// Rows of offers in the shop: what can be bought, claimed or opened, and when.
#include "cards/node_resource_use.h"
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "harness/answers.h"
#include "harness/stage.h"
#include "net/network.h"
#include "services/common.h"
#include "shop/node_package.h"
#include "shop/popup_package.h"
#include "shop/popup_vip.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/tabs.h"

namespace ostravel {
namespace {

struct Offers : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();

  Offers() {
    SetHttp(server);
    Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
    Node::Create("Network")->Add<Network>();
    Data()->kingdom = Make<KingdomData>();
    Data()->kingdom->vip = Make<VIPData>();
    Data()->kingdom->vip->level = 5;
  }
  ~Offers() override { SetHttp(nullptr); }
  static Ref<KingdomPkgData> Offer(const std::string& members, const std::string& package) {
    return Read<KingdomPkgData>(Json::Parse(R"({"_id": "a", "numRemain": 1, "status": 0, )" +
                                            members + R"("package": {"code": 80600105,
        "asset": "vip", "type": 2, "costCode": 2, "bonusRate": "100%", "duration": 30,
        "packageItemCode": 10104106, )" + package +
                                            R"("items": [{"code": 10100005, "amount": 1000},
        {"code": 10103002, "amount": 3000}]}})"));
  }
  template <class T>
  static Ptr<T> Row(const Ref<KingdomPkgData>& offer) {
    auto row = Core::res()->Instant<T>(FindNode("View"));
    row->SetData(offer);
    return row;
  }
  static std::string Shown(std::initializer_list<std::pair<const char*, Ptr<Node>>> buttons) {
    std::string shown;
    for (auto& [name, button] : buttons)
      if (button->active()) shown += std::string(shown.empty() ? "" : " ") + name;
    return shown;
  }
};

}  // namespace

TEST_F(Offers, AreOnTheTabOfTheirPrice) {
  auto shop = Core::ui()->Open<PopupPackage>();
  Frames(5);
  harness::Reply("/pkg/type/list",
                 Json::Parse(R"({"result": true, "pkgTypes": [{"pkgType": 2}]})"));
  Frames(5);
  Json offers = Json::Array();
  for (int cost = 1; cost < 8; cost++) {
    auto offer = Offer("", "");
    offer->package->costCode = cost;
    offers.Add(WriteNonEmptyFields(offer));
  }
  harness::Reply("/pkg/list", Json::Object().Set("result", true).Set("pkgs", offers));
  for (int tab = 0; tab < shop->btnCostTabs.Count(); tab++) {
    Tap(shop->btnCostTabs[tab]);
    Frames(5);
    auto rows = FindAllActive<NodePackage>();
    ASSERT_EQ(rows.Count(), 1) << tab;
    EXPECT_EQ(rows[0]->txtCost->text(), shop->txtCosts[tab]->text());
  }
}

// A negative number means no limit. If the offer has a limit, it means sold out.
TEST_F(Offers, AreSoldUntilTheirLimit) {
  const struct {
    int left, status;
    const char *usual, *vip, *limited;
  } cases[] = {{2, 0, "buy", "buy", "buy"},
               {2, 1, "wait", "wait", "wait"},
               {0, 0, "", "sold out", "sold out"},
               {0, 1, "", "wait", "sold out"},
               {-1, 0, "buy", "sold out", "sold out"}};
  for (auto& one : cases) {
    auto offer = Offer("", "");
    offer->numRemain = one.left;
    offer->status = one.status;
    auto usual = Row<NodePackage>(offer);
    auto vip = Row<NodePackageVIP>(offer);
    auto limited = Row<NodePackageLimited>(offer);
    const std::string name = std::to_string(one.left) + "/" + std::to_string(one.status);
    EXPECT_EQ(Shown({{"buy", usual->btnPurchase}, {"wait", usual->btnWait}}), one.usual) << name;
    EXPECT_EQ(Shown({{"buy", vip->btnPurchase},
                     {"sold out", vip->btnSoldOut},
                     {"wait", vip->btnWait},
                     {"locked", vip->btnLock}}),
              one.vip)
        << name;
    EXPECT_EQ(Shown({{"buy", limited->btnPurchase},
                     {"free", limited->btnFree},
                     {"wait", limited->btnWait},
                     {"sold out", limited->btnSoldOut}}),
              one.limited)
        << name;
  }
  Data()->kingdom->vip->level = 4;
  EXPECT_TRUE(Row<NodePackageVIP>(Offer("", ""))->btnLock->active());
  auto free = Row<NodePackageLimited>(Offer("", R"("asset": "80400301", )"));
  EXPECT_EQ(Shown({{"buy", free->btnPurchase}, {"free", free->btnFree}}), "free");
}

// At the highest level, the points would be lost.
TEST_F(Offers, OfPointsAreDisabledAtTheHighestLevel) {
  ReadInto(R"({"vip": [{"level": 1}, {"level": 5}, {"level": 6, "point": 900}], "item": [
      {"code": 10101008, "ability_1": 10, "ability_value_1": 100, "cost": 50, "multiuse": 1},
      {"code": 10101009, "ability_1": 10, "ability_value_1": 500, "cost": 200, "multiuse": 1}]})",
           ClassOf<Table>(), Table::instance.get());
  auto data = Data();
  data->items = {Read<ItemData>(Json::Parse(R"({"code": 10101008, "amount": 3})"))};
  data->kingdom->vip->level = 5;
  auto window = Core::ui()->Popup<PopupVIPPoint>();
  Pass(0.5);
  for (int level : {5, 6}) {
    data->kingdom->vip->level = level;
    harness::Reply("s/vip/update", Json::Object());
    Pass(0.5);
    Picture("vip_points" + std::to_string(level));
    for (auto& row : window->lstView->items) row->Render();  // as after a lost reply
    for (int i = 0; i < 2; i++) {
      auto row = window->lstView->Get<NodeResourceUse>(i);
      const auto& button = i == 0 ? row->objBtnUse : row->objBtnBuyUse;
      EXPECT_TRUE(button->active());
      EXPECT_EQ(button->Get<Group>() && !button->Get<Group>()->touchable(), level == 6) << i;
    }
  }
}

TEST_F(Offers, ForVipsStartANewDayDuringTheGame) {
  Data()->kingdom->numSeriesLogin = 1;
  auto window = Core::ui()->Popup<PopupVip>();
  Frames(2);
  EXPECT_NE(window->txtLoginDays->text().find(">1<"), std::string::npos);
  harness::Reply("/kingdom/vip/info", Json::Parse(R"({"result": true,
      "vip": {"level": 5, "numSeriesLogin": 2}})"));
  EXPECT_NE(window->txtLoginDays->text().find(">2<"), std::string::npos);
}

TEST_F(Offers, ForVipsAreClearedOnAnotherTab) {
  auto window = Core::ui()->Popup<PopupVip>();
  Frames(2);
  harness::Reply("/kingdom/vip/info", Json::Parse(R"({"result": true, "vip": {"level": 5}})"));
  window->mPopupBase->SetSelectTabIdx(1);
  EXPECT_FALSE(window->btnVipPoint->ActiveInTree());
  harness::Reply("/kingdom/dsavip/info",
                 Json::Parse(R"({"result": true, "dsaVip": {"level": 2}})"));
  for (const char* level : {"2", "5", "2"}) {
    EXPECT_TRUE(window->btnVipPoint->ActiveInTree());
    EXPECT_EQ(window->txtVip->text(), level);
    window->mPopupBase->SetSelectTabIdx(1 - window->mPopupBase->GetSelectTabIdx());
  }
}

TEST_F(Offers, OfASubscriptionShowItsDays) {
  auto data = Data();
  data->InitServerTime("2026-01-01T00:00:00.000Z");
  const struct {
    bool running, claimed, held;
    const char* button;
  } cases[] = {{true, false, false, "claim"}, {true, false, true, "claim"},
               {true, true, true, "unlock"},  {true, true, false, "renew"},
               {false, true, true, "unlock"}, {false, false, false, "buy"}};
  for (auto& one : cases) {
    data->items.clear();
    if (one.held)
      data->items.Add(Read<ItemData>(Json::Parse(R"({"code": 10104106, "amount": 1})")));
    auto offer = Offer("", "");
    offer->nextUpdate = data->GetServerTime() + (one.running ? 3600 : -3600);
    offer->todayClaimed = one.claimed;
    auto row = Row<NodePackageSubscription>(offer);
    EXPECT_EQ(Shown({{"buy", row->btnPurchase},
                     {"claim", row->btnClaim},
                     {"renew", row->btnUpdate},
                     {"unlock", row->btnUnlock}}),
              one.button);
    EXPECT_EQ(row->txtDailyAmount->text(), Common::GetI2Text("desc_subscription", "100"));
  }
  // When the day ends while the shop is open, it is refetched.
  auto offer = Offer("", "");
  offer->nextUpdate = offer->expired = data->GetServerTime() + 1;
  offer->todayClaimed = true;
  Core::ui()->Popup<PopupPackage>();
  Frames(2);
  harness::Reply("/pkg/type/list",
                 Json::Parse(R"({"result": true, "pkgTypes": [{"pkgType": 3}]})"));
  Pass(0.3);
  harness::Reply("/pkg/list", Json::Object()
                                  .Set("result", true)
                                  .Set("pkgs", Json::Array().Add(WriteNonEmptyFields(offer))));
  server->Asked();
  Frames(2);
  EXPECT_EQ(server->Asked(), "");
  data->InitServerTime("2026-01-01T00:00:05.000Z");
  Pass(0.3);
  const std::string asked = server->Asked();
  EXPECT_NE(asked.find("/pkg/list"), std::string::npos);
  EXPECT_EQ(asked.find("/pkg/list"), asked.rfind("/pkg/list")) << "once";
  auto empty = Offer("", "");
  empty->package->items.RemoveAt(1);
  EXPECT_FALSE(Row<NodePackageSubscription>(empty)->node()->active());
}

}  // namespace ostravel

// The bag and the shops.
#include "cards/node_item.h"
#include "cards/node_resource_use.h"
#include "end_to_end/in_city.h"
#include "end_to_end/tour.h"
#include "engine/core/scenes.h"
#include "engine/data/mapper.h"
#include "harness/screen.h"
#include "kingdom/obj_building.h"
#include "net/network.h"
#include "services/core.h"
#include "shop/popup_buy_blue_crystal.h"
#include "shop/popup_caravan.h"
#include "shop/popup_inventory.h"
#include "shop/popup_items_gain.h"
#include "shop/popup_need_items.h"
#include "shop/popup_package.h"
#include "shop/popup_payment.h"
#include "shop/popup_shop.h"
#include "shop/popup_vip.h"
#include "shop/popup_vip_shop.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/popup_toast.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

namespace {

template <class T>
Stop Window(const char* name) {
  return Stop(name, [] { Core::ui()->Open<T>(); });
}
Stop InThePost(const char* name) {
  return Stop(name, [name] { CityWindow::Open(name, 9); });
}
const Stop stops[] = {
    Window<PopupInventory>("PopupInventory"),
    Window<PopupPackage>("PopupPackage"),
    Window<PopupVip>("PopupVip"),
    Window<PopupVIPPoint>("PopupVIPPoint"),
    Window<PopupBuyBlueCrystal>("PopupBuyBlueCrystal"),
    Stop("PopupPayment",
         [] { PopupPayment::OpenFor(SessionState<ShopState>()->popupPkgs.Get(0)); }),
    InThePost("PopupShop"),
    InThePost("PopupCaravan"),
    InThePost("PopupVIPShop")};

}  // namespace

class Shops : public InCity {
 protected:
  void Tab(const Ptr<PopupInventory>& bag, int tab) {
    bag->tab->lstTab->Select(tab);
    play.For(0.4);
  }
  void Choose(const Ptr<PopupInventory>& bag, int code) {
    for (int i = 0; i < bag->lstItem->datas.Count(); i++)
      if (bag->lstItem->GetData<ItemData>(i)->code == code) return bag->lstItem->Select(i);
    FAIL() << "not in the bag: " << code;
  }
};

TEST_F(Shops, ShowAndUseItemsOfTheBag) {
  State(
      R"({"resources": [1000, 1000, 1000, 1000], "items": {"10101013": 12, "10101022": 12, "10102001": 1, "10102026": 1,
    "10104024": 57, "10104025": 4, "10104105": 1}})");
  play.For(0.5);
  ASSERT_TRUE(play.Tap("btnInventory"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeItemInven"); }));
  auto bag = Core::ui()->Get<PopupInventory>();
  Choose(bag, 10101013);
  for (int i = 0; i < 2; i++) ASSERT_TRUE(play.Tap("btnPlus"));
  play.Picture("bag");
  ASSERT_TRUE(play.Tap("btnUse2"));
  EXPECT_TRUE(play.Until([] { return Data()->kingdom->resources[0] == 4000; }));
  EXPECT_TRUE(play.Until([] { return Data()->GetNumItem(10101013) == 9; }));

  Choose(bag, 10101022);
  EXPECT_EQ(bag->selectedAmount, 1) << "three were meant of something else";

  // Using many chests needs a confirmation, and forty is the limit. The selection stays.
  Tab(bag, 3);
  Choose(bag, 10104024);
  ASSERT_TRUE(play.Tap("btnUseAll"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnNo"));
  play.For(0.5);
  EXPECT_EQ(bag->selectedAmount, 1) << "who said no would use them all with the next tap";
  ASSERT_TRUE(play.Tap("btnUseAll"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupItemsGain"); }));
  play.For(2);
  play.Picture("chests");
  EXPECT_TRUE(play.Until([] { return Data()->GetNumItem(10104024) == 17; }));
  Core::ui()->ClosePopup();
  play.For(0.5);
  EXPECT_EQ(bag->selectedItemData->code, 10104024);

  // Using a shield needs a confirmation, and so does repeating an active effect.
  Tab(bag, 1);
  Choose(bag, 10102026);
  ASSERT_TRUE(play.Tap("btnUse"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([] { return Data()->IsShield(); }));
  // the item is removed from the bag
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10102026) == 0; }));
  // Waits until no request is pending, so that the next push is newer.
  ASSERT_TRUE(play.Until([] { return Network::instance->lstRequest.empty(); }));
  play.For(0.2);
  State(R"({"items": {"10102026": 1}})");
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10102026) == 1; }));
  play.For(0.5);
  Choose(bag, 10102026);
  for (int question = 0; question < 2; question++) {
    ASSERT_TRUE(question || play.Tap("btnUse"));
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  }
  EXPECT_TRUE(play.Until([] { return Data()->GetNumItem(10102026) == 0; }));

  Tab(bag, 2);
  State(R"({"items": {"10103001": 0, "10103002": 0, "10103011": 0}})");
  play.For(1);
  while (!bag->lstItem->datas.empty()) {  // the chests contained hourglasses
    std::string code = std::to_string(bag->lstItem->GetData<ItemData>(0)->code);
    State(("{\"items\": {\"" + code + "\": 0}}").c_str());
    play.For(0.5);
  }
  play.Picture("empty_bag");
  EXPECT_TRUE(play.Sees("goEmptyItems"));
}

// Items that move the castle open the map, also when the reply is lost.
TEST_F(Shops, CloseTheBagWhenTheCastleHasMoved) {
  constexpr int kWind = 10104001;
  State(R"({"items": {"10104001": 2}})");
  auto bag = Core::ui()->Open<PopupInventory>();
  play.For(1);
  const auto before = Data()->kingdom->loc;
  auto use = [&](const char* how, const Json& what) {
    Tab(bag, 3);
    Choose(bag, kWind);
    play.Answer("/field/teleport", how, what);
    ASSERT_TRUE(play.Tap("PopupInventory/btnUse"));
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  };
  // With troops on the map, the item is refused without a dialog.
  Data()->fieldTasks.Add(Make<TaskData>());
  Tab(bag, 3);
  Choose(bag, kWind);
  ASSERT_TRUE(play.Tap("PopupInventory/btnUse"));
  EXPECT_FALSE(play.Sees("PopupMessage"));
  Data()->fieldTasks.clear();
  use("refuse", Json::Parse(R"({"code": "teleport_in_march"})"));
  play.For(1);
  ASSERT_TRUE(play.Sees("PopupInventory"));
  use("unheard", true);
  EXPECT_TRUE(play.Until([] { return Scenes::Active() == "Field"; }));
  EXPECT_FALSE(play.Sees("PopupInventory"));
  EXPECT_NE(Data()->kingdom->loc, before);
}

// The shield is used up elsewhere while the dialog is open, and another item takes its place.
TEST_F(Shops, UseOnlyTheConfirmedItem) {
  State(R"({"items": {"10102026": 1, "10102001": 1}})");
  auto bag = Core::ui()->Open<PopupInventory>();
  play.For(1);
  Tab(bag, 1);
  Choose(bag, 10102026);
  // No dialog opens if a shield isn't possible now.
  Data()->fieldTasks.Add(Read<TaskData>(Json::Parse(R"({"code": 2, "param": {"marchType": 2}})")));
  ASSERT_TRUE(play.Tap("btnUse"));
  EXPECT_FALSE(play.Sees("PopupMessage"));
  Data()->fieldTasks.clear();
  ASSERT_TRUE(play.Tap("btnUse"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  State(R"({"items": {"10102026": 0}})");
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10102026) == 0; }));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.For(1);
  ASSERT_EQ(bag->selectedItemData->code, 10102001);
  EXPECT_EQ(Data()->GetNumItem(10102001), 1);
}

// The summoned monsters are on the map. Using the horn again before they appear shows only a
// message.
TEST_F(Shops, CloseTheBagForSummonedMonsters) {
  State(R"({"items": {"10104013": 3}})");
  play.Answer("/item/use", "late", 8000);
  for (const bool sounds : {true, false}) {
    auto bag = Core::ui()->Open<PopupInventory>();
    play.For(1);
    Tab(bag, 3);
    Choose(bag, 10104013);
    ASSERT_TRUE(play.TapAtOnce(bag->btnUse->active() ? "btnUse" : "btnUse2"));
    play.For(1);
    EXPECT_EQ(play.Sees("PopupInventory"), !sounds);
  }
  Core::ui()->Get<PopupInventory>()->Close();
  EXPECT_TRUE(play.Until([] {
    return std::ranges::any_of(FindAllActive<PopupToast>(), [](auto& toast) {
      return UI::GetText(toast->txtMessage).starts_with("Used: Hunting Horn");
    });
  })) << "though the bag is closed";
}

// A deed is used on one of the player's lands, so the bag opens their list.
TEST_F(Shops, OpenTheLandsForADeed) {
  State(R"({"items": {"10104020": 3}})");
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10104020) == 3; }));
  ASSERT_TRUE(play.Tap("btnInventory"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeItemInven"); }));
  auto bag = Core::ui()->Get<PopupInventory>();
  Tab(bag, 3);
  Choose(bag, 10104020);
  ASSERT_TRUE(play.Tap("btnUse2"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupKingdomProfile/PanelProfileLand"); }));
  EXPECT_EQ(Data()->GetNumItem(10104020), 3);
}

// Loot may come while the player types.
TEST_F(Shops, KeepTheTypedAmountWhenItemsCome) {
  State(R"({"items": {"10101013": 40}})");
  ASSERT_TRUE(play.Tap("btnInventory"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeItemInven"); }));
  auto bag = Core::ui()->Get<PopupInventory>();
  Choose(bag, 10101013);
  bag->inputField->Focus();
  bag->inputField->Select(0, 1);
  for (int loot : {41, 42}) {
    bag->inputField->Type("2");
    State(("{\"items\": {\"10101013\": " + std::to_string(loot) + "}}").c_str());
    ASSERT_TRUE(play.Until([&] { return Data()->GetNumItem(10101013) == loot; }));
    play.For(0.3);
  }
  bag->inputField->FinishEditing();
  EXPECT_EQ(bag->selectedAmount, 22);

  // Windows for items of one kind keep the typed amount, too.
  Core::ui()->ClearPopups();
  State(R"({"items": {"10101007": 40}})");
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10101007) == 40; }));
  auto points = Core::ui()->Open<PopupVIPPoint>();
  play.For(1);
  auto row = points->lstView->Get<NodeResourceUse>(0);
  row->ifMultiUse->Focus();
  row->ifMultiUse->Select(0, 2);
  row->ifMultiUse->Type("2");
  State(R"({"items": {"10101013": 43}})");
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10101013) == 43; }));
  play.For(0.3);
  row->ifMultiUse->Type("2");
  row->ifMultiUse->FinishEditing();
  EXPECT_EQ(row->inputMultiUse, 22);
}

TEST_F(Shops, SellForCrystalsAndItems) {
  State(R"({"crystal": 50000, "resources": [900000, 900000, 900000, 900000]})");
  Open(9, "Shop", "PopupShop");
  auto shop = Core::ui()->Get<PopupShop>();
  EXPECT_EQ(play.TextOf("PopupShop/txtCost"), "1");
  shop->popupBase->SetSelectTabIdx(3);
  List<int> end;
  for (auto& item : shop->lstItems->datas) end.Add(item.As<ItemData>()->code);
  const List<int> last{10104001, 10104022, 10104030, 10104029, 10104024, 10104025, 10104142};
  EXPECT_TRUE(std::equal(last.rbegin(), last.rend(), end.rbegin()));
  EXPECT_GT(end[0], end[1]);
  shop->lstItems->Select(end.IndexOf(10104024));
  harness::Type(*shop->inputField, "5000");
  EXPECT_EQ(shop->selectedAmount, 999);
  harness::Type(*shop->inputField, "4");
  play.For(0.3);
  play.Picture("item_shop");
  auto told = [] {
    std::string text;
    for (auto& toast : FindAllActive<PopupToast>()) text += UI::GetText(toast->txtMessage) + " ";
    return text;
  };
  State(R"({"items": {"10101014": 3}})");
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10101014) == 3; }));
  play.For(0.5);
  EXPECT_EQ(told().find("Bought"), std::string::npos) << "it was found";
  ASSERT_TRUE(play.Tap("PopupShop/btnBuy"));
  EXPECT_TRUE(play.Until([&] { return told().find("Bought") != std::string::npos; }));
  EXPECT_TRUE(play.Until([] { return Data()->GetNumItem(10104024) == 4; }));
  EXPECT_EQ(Data()->kingdom->crystal, 49920);
  shop->lstItems->Select(end.IndexOf(10104013));
  ASSERT_TRUE(play.Tap("PopupShop/btnBuy"));
  EXPECT_TRUE(play.Until([&] { return told().find("Bought: Hunting Horn") != std::string::npos; }));
  EXPECT_EQ(told().find("Found"), std::string::npos) << "nobody finds what he pays for";
  Core::ui()->ClearPopups();
  play.For(1);

  Core::ui()->Popup<PopupNeedItems>()->SetInfo(10104029, 2);
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupNeedItems/btnBuy"));
  EXPECT_TRUE(play.Until([&] { return told().find("Golden Pillar") != std::string::npos; }))
      << "the window has closed, and nobody tells what was paid for";

  Open(9, "Caravan", "PopupCaravan");
  auto caravan = Core::ui()->Get<PopupCaravan>();
  ASSERT_TRUE(play.Until([&] { return caravan->data && !caravan->IsLoading(); }));
  for (int left = int(caravan->data->items[0]->amount); left > 0; left--) {
    ASSERT_TRUE(play.Tap("NodeCaravanItem/btnBuy"));
    ASSERT_TRUE(play.Until(
        [&] { return caravan->data->items[0]->amount == left - 1 && !caravan->IsLoading(); }));
  }
  play.Picture("caravan_sold_out");
  EXPECT_TRUE(play.Sees("NodeCaravanItem/goSoldOut"));

  // The purchase is shown even if the window is closed at once.
  ASSERT_TRUE(play.Until([&] { return told().find("Bought") == std::string::npos; }));
  play.Answer("/kingdom/caravan/buy", "held", true);
  caravan->Buy(caravan->data->items[1]);
  play.For(0.5);
  Core::ui()->ClearPopups();
  play.For(1);
  play.Tell("calm");
  EXPECT_TRUE(play.Until([&] { return told().find("Bought") != std::string::npos; }));

  Open(9, "VIPShop", "PopupVIPShop");
  for (auto& offer : Core::ui()->Get<PopupVIPShop>()->lstItems->items) {
    auto& row = dynamic_cast<NodeVIPShopItem&>(*offer.get());
    const Text& size = *row.nodeItem->txtNum;
    const Rect place = size.node()->WorldRect();
    const float half = size.PreferredWidth() / 2 * place.w / size.node()->size().x;
    EXPECT_LE(place.center().x + half, row.imgSale->node()->WorldRect().x) << size.text();
  }
  ASSERT_TRUE(play.Tap("objBuyAll"));
  EXPECT_EQ(play.TextOf("NodeVIPShopItem/txtCost"), "140");
  const int before = Data()->GetNumItem(10103002);
  ASSERT_TRUE(play.Tap("NodeVIPShopItem/btnBuy"));
  EXPECT_TRUE(play.Until([&] { return Data()->GetNumItem(10103002) == before + 20; }));
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeVIPShopItem/goSoldOut"); }));

  // The purchase is shown even after a change of tabs.
  ASSERT_TRUE(play.Until([&] { return told().find("Bought") == std::string::npos; }));
  auto shelves = Core::ui()->Get<PopupVIPShop>();
  play.Answer("/kingdom/vipshop/buy", "held", true);
  shelves->Buy(shelves->data->items[1], 1);
  shelves->mPopupBase->SetSelectTabIdx(1);
  play.For(1);
  play.Tell("calm");
  EXPECT_TRUE(play.Until([&] { return told().find("Bought") != std::string::npos; }));

  // If a tab is refused, it must not show the other tab's items.
  ASSERT_TRUE(play.Until([&] { return shelves->lstItems->GetCount() > 0; }));
  play.Answer("/kingdom/vipshop/list", "refuse", Json::Parse(R"({"code": "busy"})"));
  shelves->mPopupBase->SetSelectTabIdx(0);
  ASSERT_TRUE(play.Until([&] { return !shelves->IsLoading(); }));
  EXPECT_EQ(shelves->lstItems->GetCount(), 0);
}

// A push about one VIP shop doesn't affect the other one.
TEST_F(Shops, KeepTheVipShopsApart) {
  State(R"({"items": {"10101011": 1}})");
  ASSERT_TRUE(play.Tap("panelVIP"));
  auto vip = Core::ui()->Get<PopupVip>();
  ASSERT_TRUE(play.Until([&] { return vip->vipData && !vip->IsLoading(); }));
  ASSERT_TRUE(play.Tap("btnArrowLArea"));
  EXPECT_EQ(vip->currentVIPLevel, 15);
  ASSERT_TRUE(play.Tap("btnArrowRArea"));
  const int gifts = vip->loginBonusItems.Count();
  play.Answer("/kingdom/vip/claim", "held", true);
  vip->btnClaim->Get<Button>()->Click();
  play.Tell("push", Json::Parse(R"({"event": "/vip/update", "data":
    {"delta": 5, "vip": {"level": 15, "point": 3500}}})"));
  ASSERT_TRUE(play.Until([&] { return vip->currentVIPLevel == 15; }));
  EXPECT_NE(vip->loginBonusItems.Count(), gifts) << "a level with other gifts";
  play.Tell("calm");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupItemsGain"); }));
  play.For(2);
  EXPECT_EQ(Core::ui()->Get<PopupItemsGain>()->lstItems->datas.Count(), gifts);
  Core::ui()->ClosePopup();
  play.For(1);
  play.Picture("vip_claimed");
  EXPECT_TRUE(play.Sees("panelTime"));
  ASSERT_TRUE(play.Tap("PopupVip/objTab[1]"));
  ASSERT_TRUE(play.Until([&] { return vip->vipData && !vip->IsLoading(); }));
  play.Tell("push", Json::Parse(R"({"event": "/vip/update", "data":
    {"delta": 5, "vip": {"level": 4, "point": 3500}}})"));
  EXPECT_TRUE(play.Until([] { return Data()->kingdom->vip->level == 4; }));
  play.For(0.3);
  EXPECT_EQ(vip->vipData->level, 0);

  Core::ui()->ClosePopup();
  play.Answer("/kingdom/vip/info", "refuse", Json::Parse(R"({"code": "unknown"})"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupVip"); }));
  ASSERT_TRUE(play.Tap("panelVIP"));
  vip = Core::ui()->Get<PopupVip>();
  ASSERT_TRUE(play.Until([&] { return vip->vipData && !vip->IsLoading(); }));
  EXPECT_FALSE(play.Sees("PopupVip/btnClaim")) << "today's gift is taken";
  play.Answer("/kingdom/dsavip/info", "refuse", Json::Parse(R"({"code": "unknown"})"));
  ASSERT_TRUE(play.Tap("PopupVip/objTab[1]"));
  ASSERT_TRUE(play.Until([&] { return !vip->IsLoading(); }));
  EXPECT_FALSE(play.Sees("PopupVip/lstItems")) << "these gifts are the other ladder's";
}

}  // namespace ostravel

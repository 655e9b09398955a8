// Buying, using and claiming in the city, when replies are late or lost: players pay once for what
// they selected, and the window stays open with the new state.
#include "end_to_end/in_city.h"
#include "harness/screen.h"
#include "kingdom/obj_building.h"
#include "kingdom/popup_train_troops.h"
#include "quest/popup_quest.h"
#include "services/core.h"
#include "shop/popup_inventory.h"
#include "shop/popup_items_gain.h"
#include "shop/popup_shop.h"
#include "shop/popup_vip.h"
#include "shop/popup_vip_shop.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Places of buildings in the city.
constexpr int kTreasureHouse = 4, kAcademy = 5, kTradingPost = 9, kBarracks = 103,
              kSecondBarracks = 104;

struct Paying : InCity {
  void SetUp() override {
    InCity::SetUp();
    State(R"({"resources": [9000000, 9000000, 9000000, 9000000], "crystal": 9000,
              "buildings": {"1": 20, "4": 10, "5": 16, "103": [40100201, 16]},
              "researches": {"30101001": 3},
              "items": {"10101007": 40, "10101013": 12, "10104024": 0}})");
    play.For(1);
  }
  static int Owned(int code) { return Data()->GetNumItem(code); }
  int Heard(const std::string& path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
  bool Settles() {
    play.For(0.5);
    return play.Until([] {
      const auto all = FindAllActive<UI>();
      return std::none_of(all.begin(), all.end(), [](auto& one) { return one->IsLoading(); });
    });
  }
  void OpenDailyQuests() {
    Core::ui()->Popup<PopupQuest>()->selectedTabIndex = 1;
    play.For(1);
  }
};

// After a lost request or reply, the window and the selection stay.
TEST_F(Paying, KeepsTheWindowAfterALostReply) {
  constexpr int kChest = 10104024, kFood = 10101013, kPoints = 10101007;
  auto chosen = [] { return Core::ui()->Get<PopupShop>()->selectedItem->code; };
  const struct {
    const char* path;
    std::function<void()> open;
    const char* button;
    std::function<bool(bool)> seen;  // whether it was carried out
  } orders[] = {
      {"/kingdom/shop/items/buy",
       [&] {
         CityWindow::Open("PopupShop", kTradingPost);
         Settles();
         auto shop = Core::ui()->Get<PopupShop>();
         shop->popupBase->SetSelectTabIdx(3);
         for (int i = 0; i < shop->lstItems->datas.Count(); i++)
           if (shop->lstItems->GetData<ItemData>(i)->code == kChest) shop->lstItems->Select(i);
         harness::Type(*shop->inputField, "4");
       },
       "PopupShop/btnBuy",
       [&](bool done) { return Owned(kChest) == 4 * done && chosen() == kChest; }},
      {"/item/use", [] { Core::ui()->Open<PopupInventory>(); }, "PopupInventory/btnUse2",
       [&](bool done) { return Owned(kFood) == 12 - done; }},
      {"/item/use", [] { Core::ui()->Open<PopupVIPPoint>(); }, "PopupVIPPoint/objBtnUse",
       [&](bool done) { return Owned(kPoints) == 40 - done; }},
      {"/kingdom/arcademy/research",
       [&] {
         CityWindow::Open("PopupResearch", kAcademy);
         play.Tap("PopupResearch/imgIcon");
       },
       "PopupResearchInfo/btnResearch",
       [&](bool done) {
         return play.Sees("PopupResearchInfo/objPanelTime") == done &&
                play.Sees("PopupResearchInfo/btnResearch") != done;
       }},
      {"/item/freechest", [] { CityWindow::Open("PopupTreasureHouse", kTreasureHouse, 1); },
       "PopupTreasureHouse/btnFree",
       [](bool done) { return Data()->kingdom->freeChest->silver->num == int(done); }}};
  for (const auto& order : orders)
    for (const char* how : {"lost", "unheard"}) {
      SCOPED_TRACE(std::string(order.path) + " " + how);
      const std::string button = order.button, window = button.substr(0, button.find('/'));
      order.open();
      Settles();
      const int before = Heard(order.path);
      play.Answer(order.path, how, true);
      ASSERT_TRUE(play.Tap(button));
      ASSERT_TRUE(play.Until([&] { return play.Sees("PopupError"); }));
      ASSERT_TRUE(Settles());
      play.For(1);
      EXPECT_TRUE(play.Sees(window));
      EXPECT_TRUE(order.seen(how == std::string("unheard")));
      EXPECT_EQ(Heard(order.path), before + 1);
      Core::ui()->ClearPopups();
      play.For(0.7);
    }
}

// The day's quests are known from the first visit. A claim whose reply is lost changes them, too.
TEST_F(Paying, OffersNoRewardTwice) {
  CityWindow::Open("PopupTrainTroops", kBarracks);
  ASSERT_TRUE(play.Tap("PopupTrainTroops/btnInstantTrain"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupTrainTroops"); }));
  for (int i = 0; i < 2; i++) {
    Core::ui()->ClearPopups();
    play.For(0.7);
    OpenDailyQuests();
  }
  play.Answer("/quest/claim/daily", "unheard", true);
  ASSERT_TRUE(play.Tap("PopupQuest/btnClaim"));
  EXPECT_TRUE(play.Until([&] { return play.TextOf("txtDailyQuestPoint") != "0"; }));
  EXPECT_FALSE(play.Sees("PopupQuest/btnClaim"));
}

// Tabs can be used while a claim is pending. Its result is shown on each.
TEST_F(Paying, ShowsAClaimAfterAChangeOfTabs) {
  auto vip = Core::ui()->Open<PopupVip>();
  ASSERT_TRUE(Settles());
  play.Answer("/kingdom/vip/claim", "held", true);
  ASSERT_TRUE(play.Tap("PopupVip/btnClaim"));
  for (int tab : {1, 0}) {
    ASSERT_TRUE(play.TapAtOnce("PopupVip/objTab[" + std::to_string(tab) + "]"));
    ASSERT_TRUE(play.Until([&] { return !vip->IsLoading(); }));
  }
  EXPECT_TRUE(play.Sees("PopupVip/btnClaim"));
  ASSERT_TRUE(play.TapAtOnce("PopupVip/objTab[1]"));
  play.Tell("calm");
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupItemsGain"); })) << "what has come";
  Core::ui()->ClosePopup<PopupItemsGain>();
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupItemsGain"); }));
  ASSERT_TRUE(play.Tap("PopupVip/objTab[0]"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupVip/btnClaim"); }));
}

TEST_F(Paying, ClosesTheWindowOfADemolishedBuilding) {
  State(R"({"buildings": {"104": [40100201, 3]}})");
  play.For(1);
  CityWindow::Open("PopupBuildingInfo", kSecondBarracks);
  play.Answer("/kingdom/building/demolish", "unheard", true);
  ASSERT_TRUE(play.Tap("PopupBuildingInfo/btnDemolish"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([&] { return !At(kSecondBarracks) && !play.Sees("PopupBuildingInfo"); }));
}

// After an invalid reply, the shop's items are refetched.
TEST_F(Paying, RefetchesItemsAfterAnInvalidReply) {
  harness::AllowFailure("");
  CityWindow::Open("PopupVIPShop", kTradingPost);
  ASSERT_TRUE(Settles());
  auto& offers = Core::ui()->Get<PopupVIPShop>()->data;
  const int code = offers->items[0]->code;
  Json nonsense =
      Json::Object().Set("code", code).Set("numRemain", 5).Set("needs", Json::Array().Add(Json()));
  play.Answer("/kingdom/vipshop/buy", "members", Json::Object().Set("vipShopItem", nonsense));
  ASSERT_TRUE(play.Tap("PopupVIPShop/btnBuy"));
  EXPECT_TRUE(play.Until([&] { return offers->items[0]->numRemain == 5; }));
  EXPECT_TRUE(play.Until([&] { return offers->items[0]->numRemain == 19; }));
}

// The amounts of troops come after the player has made a choice.
TEST_F(Paying, TrainsTheSelectedAmount) {
  play.Answer("/kingdom/profile/troops", "held", true);
  CityWindow::Open("PopupTrainTroops", kBarracks);
  play.For(1);
  auto barracks = Core::ui()->Get<PopupTrainTroops>();
  harness::Type(*barracks->inputField, "50");
  play.Tell("calm");
  ASSERT_TRUE(play.Until([&] { return barracks->room > 0; }));
  EXPECT_EQ(UI::GetText(barracks->inputField), "50");
}

}  // namespace
}  // namespace ostravel

// Players pay only for what they have seen, even if they tap quickly and the server replies at
// once, so that another price is under the finger by the second tap. Only equal items are used as
// fast as one taps.
#include <chrono>
#include <thread>

#include "alliance/panel_ally_tech.h"
#include "alliance/popup_alliance.h"
#include "alliance/popup_ally_tech_info.h"
#include "end_to_end/in_city.h"
#include "engine/core/loop.h"
#include "engine/draw/screen.h"
#include "engine/draw/text.h"
#include "engine/ui/pointer.h"
#include "kingdom/obj_building.h"
#include "kingdom/popup_resource.h"
#include "net/api_alliance_work.h"
#include "net/api_city.h"
#include "net/network.h"
#include "profile/panel_treasure.h"
#include "profile/popup_skin.h"
#include "profile/popup_treasure.h"
#include "quest/popup_quest.h"
#include "services/core.h"
#include "shop/popup_inventory.h"
#include "shop/popup_vip.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/number_field.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Purse = std::map<std::string, int64_t>;

struct Seen : InCity {
  struct Deed {
    const char* path;
    std::function<void()> open;
    std::string button;
    const char* owns = "{}";  // in addition to the standard kingdom
  };
  struct Paid {
    Purse taken;
    int64_t seen = 0;  // price on the button
    int orders = 0;
  };

  void SetUp() override {
    InCity::SetUp();
    play.Tell("quiet");
    play.Tell("alliance", Json::Parse(R"({"rank": 1, "full": true})"));
    ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  }

  // The player's goods on the server.
  Purse Count() {
    const Json truth = play.Tell("state");
    Purse all{{"crystal", truth["crystal"].Long()}};
    for (int i = 0; i < 4; i++) all["resource " + std::to_string(i)] = truth["resources"][i].Long();
    truth["items"].Each([&](const std::string&, const Json& item) {
      all[item["code"].Str()] = item["amount"].Long();
    });
    return all;
  }
  static Purse Taken(const Purse& before, Purse after) {
    Purse taken;
    for (auto& [what, amount] : before)
      if (amount > after[what]) taken[what] = amount - after[what];
    return taken;
  }

  // Runs the game for a time, with a server that replies at once.
  static void Pass(double seconds) {
    constexpr double kFrame = 0.025;
    for (double passed = 0; passed < seconds - kFrame / 2; passed += kFrame) {
      harness::Play::Frame(kFrame);
      for (int i = 0; i < 500 && !Network::instance->lstRequest.empty(); i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        loop::Frame(1e-6);
      }
    }
  }
  // Taps one place several times, `pause` seconds apart.
  void Tap(Vec2 at, double pause, int times) {
    constexpr double kDown = 0.05;
    for (int i = 0; i < times; i++) {
      pointer::QueuePress(0, at);
      Pass(kDown);
      pointer::QueueRelease(0, at);
      Pass(pause - kDown);
    }
  }
  bool Settles() {
    play.For(0.7);
    return play.Until([] {
      const auto all = FindAllActive<UI>();
      return std::none_of(all.begin(), all.end(), [](auto& one) { return one->IsLoading(); });
    });
  }

  int Heard(const char* path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
  Paid Pay(const Deed& deed, double pause, int times) {
    Core::ui()->ClearPopups();
    State(R"({"crystal": 90000, "resources": [90000000, 90000000, 90000000, 90000000],
              "buildings": {"1": 20, "2": 12, "5": 16, "6": 20, "8": 9, "103": [40100201, 16]}})");
    State(deed.owns);
    Settles();
    deed.open();
    Settles();
    Node* button = play.Find(deed.button);
    EXPECT_TRUE(button) << deed.button;
    if (!button) return {};
    Paid paid;
    for (auto& text : button->AllHereOrBelow<Text>())
      paid.seen = std::max(paid.seen, ParseAmount(text->text()));
    const Purse before = Count();
    const int heard = Heard(deed.path);
    Tap(Screen::ToPixels(button->WorldRect().center()), pause, times);
    Settles();
    paid.orders = Heard(deed.path) - heard;
    paid.taken = Taken(before, Count());
    return paid;
  }

  void Research(int code) {
    Data()->popupInitParam = code;
    CityWindow::Open("PopupResearch", 5);
  }
  void Donation() {
    auto window = Core::ui()->Open<PopupAlliance>();
    ASSERT_TRUE(play.Until([&] { return window->mode != PopupAlliance::Mode::none; }));
    window->lstSide->Select(window->MENU_LIST[0].IndexOf("ALLIANCE_TECH"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyTech/NodeResearch"); }));
    NodeResearch::FindCell(Core::ui()->Get<PanelAllyTech>()->traContent,
                           Table::GetResearchAllyInfo(30201003, 1))
        ->OnClickResearch();
  }
  void Invitations() {
    constexpr int kCouncil = 2;
    auto window = Core::ui()->Open<PopupAlliance>();
    ASSERT_TRUE(play.Until([&] { return window->mode != PopupAlliance::Mode::none; }));
    window->lstTab->Select(kCouncil);
    window->lstSide->Select(window->MENU_LIST[kCouncil].IndexOf("ALLIANCE_INVITE"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("NodeAllyMemberInvite/btnInvite"); }));
  }
  void Hourglasses() {
    constexpr int kFarm = 2;
    if (!Data()->GetBuildTask(kFarm)) APIService::UpgradeBuilding(kFarm, 0, At(kFarm)->level);
    ASSERT_TRUE(play.Until([] { return bool(Data()->GetBuildTask(kFarm)); }));
    CityWindow::Open("PopupBoost", kFarm);
  }
  void Treasure() {
    auto panel = Core::ui()->Open<PopupTreasure>()->panelTreasure;
    Settles();
    panel->lstItems->Select(0);
  }
  static std::function<void()> City(const char* window, int position) {
    return [=] { CityWindow::Open(window, position); };
  }
  static std::function<void()> Window(const char* name) {
    return [=] { Core::ui()->Open(name); };
  }
};

TEST_F(Seen, IsThePriceOfADoubleTap) {
  const Deed deeds[] = {
      {"/item/buyuse", Window("PopupActionPoint"), "PopupActionPoint/objBtnBuyUse"},
      {"/item/buyuse", Window("PopupVIPPoint"), "PopupVIPPoint/objBtnBuyUse"},
      {"/item/buyuse", Window("PopupNeedGoldenHammer"), "PopupNeedGoldenHammer/btnCrystals[0]"},
      {"/item/buyuse", [] { Core::ui()->Open<PopupResource>()->SetData(0); },
       "PopupResource/objBtnBuyUse"},
      {"/kingdom/task/speedup", [&] { Hourglasses(); }, "PopupBoost/objBtnBuyUse"},
      {"/alliance/research/donate", [&] { Donation(); }, "PopupAllyTechInfo/btnCrystal"},
      {"/alliance/research/donate", [&] { Donation(); }, "PopupAllyTechInfo/btnDonation"},
      {"/kingdom/shop/items/buy", City("PopupShop", 9), "PopupShop/btnBuy"},
      {"/kingdom/vipshop/buy", City("PopupVIPShop", 9), "PopupVIPShop/btnBuy"},
      {"/kingdom/caravan/buy", City("PopupCaravan", 9), "PopupCaravan/btnBuy"},
      {"/kingdom/building/upgrade", City("PopupBuildingLevelUp", 8),
       "PopupBuildingLevelUp/btnInstantBuild"},
      {"/kingdom/barrack/train", City("PopupTrainTroops", 103), "PopupTrainTroops/btnInstantTrain"},
      {"/kingdom/arcademy/research", [&] { Research(30102001); }, "PopupResearchInfo/btnInstant"},
      {"/kingdom/heal/instant", City("PopupHospital", 6), "PopupHospital/btnInstantHealing",
       R"({"wounded": [[{"code": 50100101, "amount": 12000}]]})"},
      {"/kingdom/wall/extinguish", City("PopupWall", 8), "PopupWall/btnInstantBuild",
       R"({"wall": {"durability": 300, "fireType": 3}})"},
      {"/kingdom/treasure/skill/upgrade", [&] { Treasure(); }, "NodeTreasureAbility/btnUpgrade",
       R"({"items": {"10501001": 170}})"}};
  for (const Deed& deed : deeds)
    for (double pause : {0.1, 0.2, 0.3, 0.5}) {
      SCOPED_TRACE(deed.button + ", " + std::to_string(pause) + " s");
      Paid paid = Pay(deed, pause, 2);
      EXPECT_EQ(paid.orders, 1);
      if (paid.seen) {  // a new lord level brings some back
        EXPECT_LE(paid.taken["crystal"], paid.seen);
      }
    }
}

// Each gift is more expensive than the last one, also when the reply was lost.
TEST_F(Seen, IsThePriceOfTheNextGift) {
  State(R"({"crystal": 90000})");
  Donation();
  Settles();
  play.Answer("/alliance/research/info", "held", true, 9);
  APIService::AllianceResearchDonate(30201003, 1);
  play.For(1);
  const Purse before = Count();
  const int heard = Heard("/alliance/research/donate");
  ASSERT_TRUE(play.Tap("PopupAllyTechInfo/btnCrystal"));
  ASSERT_TRUE(play.Until([&] { return Heard("/alliance/research/donate") > heard; }));
  play.For(1);
  EXPECT_EQ(Taken(before, Count())["crystal"], 0);
  play.Tell("calm");
}

// The button to cancel the invitation appears under the finger.
TEST_F(Seen, InvitesAFriendOnce) {
  play.Tell("alliance", Json::Parse(R"({"rank": 99})"));
  const Deed invitation{"/alliance/invite", [&] { Invitations(); },
                        "NodeAllyMemberInvite/btnInvite"};
  for (double pause : {0.1, 0.2, 0.3}) {
    EXPECT_EQ(Pay(invitation, pause, 2).orders, 1) << pause;
    EXPECT_EQ(Heard("/alliance/invite/cancel"), 0) << pause;
  }
}

// The level was built, but the reply was lost. After the resync, the next level's price appears
// under the finger.
TEST_F(Seen, IgnoresTapsRightAfterAResync) {
  const char* path = "/kingdom/building/upgrade";
  // The lord has a high level already, since a new one would open a window.
  State(R"({"crystal": 90000, "resources": [90000000, 90000000, 90000000, 90000000],
            "buildings": {"1": 20, "2": 12}, "lord": {"level": 40}})");
  CityWindow::Open("PopupBuildingLevelUp", 2);
  ASSERT_TRUE(Settles());
  const std::string button = "PopupBuildingLevelUp/btnInstantBuild";
  auto price = [&] { return ParseAmount(play.TextOf("PopupBuildingLevelUp/txtInstantCost")); };
  const Vec2 at = Screen::ToPixels(play.Find(button)->WorldRect().center());
  for (double pause : {0.1, 0.2, 0.3}) {
    const int64_t seen = price();
    const int heard = Heard(path);
    play.Answer(path, "unheard", true);
    Tap(at, 0.1, 1);
    for (int i = 0; i < 400 && price() <= seen; i++) Pass(0.025);
    ASSERT_GT(price(), seen);
    Pass(pause);
    Tap(at, 0.1, 1);
    ASSERT_TRUE(Settles());
    Pass(1);  // pending requests get their replies
    EXPECT_EQ(Heard(path), heard + 1) << pause;
  }
}

// The last item of a kind is used, and another one takes its place under the finger.
TEST_F(Seen, DoesntUseTheNextItem) {
  const Deed deeds[] = {{"/item/use", [] { Core::ui()->Open<PopupResource>()->SetData(0); },
                         "PopupResource/objBtnUse", R"({"items": {"10101013": 1, "10101016": 5}})"},
                        {"/item/use", Window("PopupVIPPoint"), "PopupVIPPoint/objBtnUse",
                         R"({"items": {"10101007": 1}})"},
                        {"/item/use", [] { Core::ui()->Open<PopupInventory>(); },
                         "PopupInventory/btnUse2", R"({"items": {"10101013": 1, "10101016": 5}})"},
                        {"/kingdom/task/speedup", [&] { Hourglasses(); }, "PopupBoost/objBtnUse",
                         R"({"items": {"10103011": 1, "10103001": 5}})"}};
  for (const Deed& deed : deeds)
    for (double pause : {0.1, 0.2, 0.3, 0.5}) {
      SCOPED_TRACE(deed.button + ", " + std::to_string(pause) + " s");
      const Paid paid = Pay(deed, pause, 2);
      EXPECT_EQ(paid.orders, 1);
      ASSERT_EQ(paid.taken.size(), 1u);
      EXPECT_EQ(paid.taken.begin()->second, 1);
    }
}

TEST_F(Seen, UsesEqualItemsAsFastAsOneTaps) {
  const Deed deeds[] = {{"/item/use", [] { Core::ui()->Open<PopupResource>()->SetData(0); },
                         "PopupResource/objBtnUse", R"({"items": {"10101013": 12}})"},
                        {"/item/use", Window("PopupVIPPoint"), "PopupVIPPoint/objBtnUse",
                         R"({"items": {"10101007": 12}})"},
                        {"/item/use", [] { Core::ui()->Open<PopupInventory>(); },
                         "PopupInventory/btnUse2", R"({"items": {"10101013": 12}})"},
                        {"/kingdom/task/speedup", [&] { Hourglasses(); }, "PopupBoost/objBtnUse",
                         R"({"items": {"10103011": 12}})"}};
  constexpr double kQuick = 0.4;  // an hourglass waits for its reply for a moment
  for (const Deed& deed : deeds) EXPECT_EQ(Pay(deed, kQuick, 5).orders, 5) << deed.button;
}

// Claiming a prize costs nothing.
TEST_F(Seen, ClaimsPrizesAsFastAsOneTaps) {
  auto event = [&](int code) {
    return [&, code] { Core::ui()->Popup<PopupQuest>()->SetEventCode(code); };
  };
  const Deed deeds[] = {{"/quest/claim", Window("PopupQuest"), "NodeQuest/btnClaim"},
                        {"/event/claim", event(601001), "NodeEventTarget/btnClaim"}};
  for (const Deed& deed : deeds) EXPECT_EQ(Pay(deed, 0.3, 4).orders, 4) << deed.button;
}

}  // namespace
}  // namespace ostravel

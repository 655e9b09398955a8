// Research, shop and buildings of an alliance.
#include "alliance/panel_ally_building.h"
#include "alliance/panel_ally_shop.h"
#include "alliance/panel_ally_tech.h"
#include "alliance/popup_alliance_building_info.h"
#include "alliance/popup_ally_tech_info.h"
#include "alliance/popup_build_alliance_building.h"
#include "end_to_end/on_map.h"
#include "end_to_end/tour.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "harness/screen.h"
#include "net/api_alliance.h"
#include "net/api_alliance_work.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_toast.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr int kHorn = 10104013;

struct AllianceHalls : OnMap {
  Ptr<PopupAlliance> window;

  // Joins an alliance with this rank. One that isn't `full` has no history yet.
  void Join(int rank, bool full = true) {
    auto who = Json::Object();
    who.Set("rank", rank);
    who.Set("full", full);
    play.Tell("alliance", who);
    ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
    Open();
  }
  void Open() {
    window = Core::ui()->Open<PopupAlliance>();
    ASSERT_TRUE(play.Until([&] { return window->mode != PopupAlliance::Mode::none; }));
    play.For(0.5);
  }
  void Choose(const char* entry, const char* page) {
    window->lstSide->Select(window->MENU_LIST[0].IndexOf(entry));
    ASSERT_TRUE(play.Until([&] { return play.Sees(page); })) << entry;
    play.For(1);
  }
  // The nearest free place for a building of four cells.
  static Vec2 FreePlace(int x, int y) {
    auto free = [](int left, int bottom) {
      for (int i = 0; i < 4; i++)
        if (Grid::GetMap(left + i % 2, bottom + i / 2)->code != 0) return false;
      return true;
    };
    for (int ring = 2; ring < 12; ring++)
      for (int dx = -ring; dx <= ring; dx++)
        for (int dy : {-ring, ring})
          if (free(x + dx, y + dy)) return {float(x + dx), float(y + dy)};
    return {};
  }
  void Picture(const std::string& name) { play.Picture("halls_" + name); }
  static bool Told(const std::string& words) {
    auto toasts = FindAllActive<PopupToast>();
    return std::any_of(toasts.begin(), toasts.end(), [&](auto& toast) {
      return UI::GetText(toast->txtMessage).starts_with(words);
    });
  }
  static int Points() { return Data()->kingdom->alliancePoint; }

  Ptr<PopupAllyTechInfo> About(int code) {
    auto row = Table::GetResearchAllyInfo(code, 1);
    NodeResearch::FindCell(Core::ui()->Get<PanelAllyTech>()->traContent, row)->OnClickResearch();
    auto info = Core::ui()->Get<PopupAllyTechInfo>();
    EXPECT_TRUE(play.Until([&] { return bool(info->mData); }));
    play.For(0.5);
    return info;
  }
};

TEST_F(AllianceHalls, AdvanceResearchByDonations) {
  State(R"({"resources": [900000, 900000, 900000, 900000], "crystal": 900})");
  Join(1);
  Choose("ALLIANCE_TECH", "PanelAllyTech/NodeResearch");
  Picture("tech");
  ASSERT_TRUE(play.Sees("PanelAllyTech/objRecommend"));
  const struct {
    int code, status;
    const char* shows;
  } cases[] = {{30201001, Consts::ResearchStatus::max_level, "panelMaxLevelDesc"},
               {30201002, Consts::ResearchStatus::in_learning, "panelTime"},
               {30201005, Consts::ResearchStatus::in_learning, "txtOngoingDesc"},
               {30201006, Consts::ResearchStatus::not_enough_condition, "NodeNeedSkill"},
               {30201003, Consts::ResearchStatus::can_donation, "objAction"}};
  Ptr<PopupAllyTechInfo> info;
  for (auto& [code, status, shows] : cases) {
    info = About(code);
    EXPECT_EQ(info->mData->status, status) << code;
    EXPECT_TRUE(play.Sees(std::string("PopupAllyTechInfo/") + shows)) << code;
    Picture("tech_" + std::string(shows));
    if (status != Consts::ResearchStatus::can_donation) info->Hide();
    play.For(0.5);
  }
  const int before = info->mData->point;
  ASSERT_TRUE(play.Tap("PopupAllyTechInfo/btnDonation"));
  ASSERT_TRUE(play.Until([&] { return info->mData->point > before; }));
  EXPECT_EQ(info->mData->numDonation, 19);
  EXPECT_GT(Points(), 0);
  play.Answer("/alliance/research/info", "late", 4000);  // the price is known without this reply
  ASSERT_TRUE(play.Tap("PopupAllyTechInfo/btnCrystal"));
  ASSERT_TRUE(
      play.Until([&] { return play.TextOf("PopupAllyTechInfo/txtCrystalValue") == "20"; }, 3));
  ASSERT_TRUE(play.Tap("PopupAllyTechInfo/btnDonationAll"));
  ASSERT_TRUE(play.Until([&] { return info->mData->numDonation == 0; }));
  play.For(0.3);
  EXPECT_FALSE(info->btnDonation->Get<Group>()->touchable()) << "nothing is left to give";
  Picture("tech_given");
  info->Hide();
  // Donations have earned points for the alliance's shop.
  Choose("ALLIANCE_SHOP", "PanelAllyShop/NodeItem");
  auto shop = Core::ui()->Get<PanelAllyShop>();
  const int points = shop->alliancePoint;
  const int64_t stock = shop->selectedItem->amount;
  ASSERT_EQ(points, Points());
  ASSERT_TRUE(play.Tap("PanelAllyShop/btnMax"));
  EXPECT_EQ(shop->selectedAmount, std::min<int64_t>(stock, points / 500));
  Picture("shop_rich");
  ASSERT_TRUE(play.Tap("PanelAllyShop/btnMinus"));
  ASSERT_TRUE(play.Tap("PanelAllyShop/btnBuy"));
  EXPECT_TRUE(play.Until([] { return Told("Bought"); }));
  ASSERT_TRUE(play.Until([&] { return shop->alliancePoint < points; }));
  EXPECT_LT(shop->selectedItem->amount, stock);
}

TEST_F(AllianceHalls, SellWhatLeadersStock) {
  Join(99, false);
  Choose("ALLIANCE_SHOP", "PanelAllyShop/goEmptyItems");
  Picture("shop_empty");
  Choose("ALLIANCE_SHOP_SUPPLY", "PanelAllyShopSupply/NodeItem");
  Picture("supply");
  auto supply = Core::ui()->Get<PanelAllyShopSupply>();
  const int had = supply->ap;
  ASSERT_TRUE(play.Tap("PanelAllyShopSupply/btnPlus"));
  ASSERT_TRUE(play.Tap("PanelAllyShopSupply/btnBuy"));
  ASSERT_TRUE(play.Until([&] { return supply->ap < had; }));
  Choose("ALLIANCE_SHOP", "PanelAllyShop/NodeItem");
  auto shop = Core::ui()->Get<PanelAllyShop>();
  ASSERT_EQ(shop->itemList.Count(), 1);
  EXPECT_EQ(shop->selectedItem->amount, 2);
  // The leader marks the recommended research.
  Choose("ALLIANCE_TECH", "PanelAllyTech/NodeResearch");
  EXPECT_FALSE(play.Sees("PanelAllyTech/objRecommend"));
  auto info = About(30202001);
  ASSERT_TRUE(play.Tap("PopupAllyTechInfo/btnRecommend"));
  ASSERT_TRUE(play.Until([&] { return info->mData->recommend; }));
  info->Hide();
  Choose("ALLIANCE_TECH", "PanelAllyTech/objRecommend");
  EXPECT_EQ(Core::ui()->Get<PanelAllyTech>()->submenuIdx, 1);
  Picture("tech_home");

  // Buys items until none is left.
  State(R"({"resources": [900000, 900000, 900000, 900000], "crystal": 900})");
  APIService::AllianceResearchDonateAll(30202001);
  APIService::AllianceShopSupply(kHorn, 1);
  ASSERT_TRUE(play.Until([] { return Points() >= 600; }));
  Choose("ALLIANCE_SHOP", "PanelAllyShop/NodeItem");
  shop = Core::ui()->Get<PanelAllyShop>();
  ASSERT_EQ(shop->itemList.Count(), 2);
  shop->lstItem->Select(shop->itemList[0]->code == kHorn ? 0 : 1);
  ASSERT_TRUE(play.Tap("PanelAllyShop/btnBuy"));
  EXPECT_TRUE(play.Until([] { return Told("Bought: Hunting Horn"); }));
  EXPECT_TRUE(play.Until([] { return Data()->GetNumItem(kHorn) == 1; }));
  EXPECT_FALSE(Told("Found"));
}

// A new alliance's leader builds its first building, and demolishes it.
TEST_F(AllianceHalls, AreBuiltAndDemolished) {
  Join(99, false);
  Choose("ALLIANCE_BUILDING", "PanelAllyBuilding/NodeAllianceBuilding");
  Picture("building_new");
  ASSERT_TRUE(play.Tap("NodeAllianceBuilding/btnBuild"));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupAlliance"));
  auto overlay = Core::ui()->Get<PopupBuildAllianceBuilding>();
  ASSERT_TRUE(overlay);
  const auto castle = Castle();
  FieldControl::instance->SetGrid({float(castle->x()), float(castle->y())});
  play.For(0.5);
  Picture("build_refused");
  EXPECT_FALSE(overlay->goArea_2x2->IsCanMove);
  const Vec2 place = FreePlace(castle->x(), castle->y());
  FieldControl::instance->SetGrid(place);
  play.For(0.5);
  EXPECT_TRUE(overlay->goArea_2x2->IsCanMove);
  Picture("build");
  ASSERT_TRUE(play.Tap("PopupBuildAllianceBuilding/btnBuild"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupBuildAllianceBuilding"); }));
  ASSERT_TRUE(play.Until([&] {
    return Grid::GetMap(int(place.x), int(place.y))->code == Consts::FoCode::alliance_building_1;
  }));
  play.For(1);
  Picture("building_on_map");
  Open();
  Choose("ALLIANCE_BUILDING", "NodeAllianceBuilding/barTime");
  Picture("building_rising");
  ASSERT_TRUE(play.Tap("NodeAllianceBuilding/btnDestory"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([&] { return Grid::GetMap(int(place.x), int(place.y))->code == 0; }));
}

// Every part of a row opens the shrine on the map.
TEST_F(AllianceHalls, OpenTheirShrinesOnTheMap) {
  Join(2);
  Choose("ALLIANCE_SHRINE", "PanelAllyShrine/NodeAllianceShrine");
  ASSERT_TRUE(play.Tap("NodeAllianceShrine/lstTerritoryBonus"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupAlliance"); }));
}

// Members see their alliance's buildings in each state.
TEST_F(AllianceHalls, AreShownInEveryState) {
  Join(2);
  Choose("ALLIANCE_SHRINE", "PanelAllyShrine");
  Picture("shrine");
  Choose("ALLIANCE_SHOP", "PanelAllyShop/NodeItem");
  Picture("shop");
  Choose("ALLIANCE_BUILDING", "PanelAllyBuilding/NodeAllianceBuilding");
  Picture("building");
  auto& all = Core::ui()->Get<PanelAllyBuilding>()->data;
  ASSERT_EQ(all.Count(), 3);
  EXPECT_EQ(all[0]->building->status, Consts::AllianceBuildingStatus::in_fire);
  EXPECT_EQ(all[1]->building->status, Consts::AllianceBuildingStatus::building);
  EXPECT_FALSE(all[2]->building);
  EXPECT_FALSE(play.Sees("NodeAllianceBuilding/btnDestory"));
  auto rows = Core::ui()->Get<PanelAllyBuilding>()->lstBuilding;
  harness::Tap(*rows->Get<NodeAllianceBuilding>(2)->btnBuild);
  play.For(1);
  EXPECT_TRUE(play.Sees("PopupAlliance")) << "who may not build needn't seek a place";
  const List<int> loc = all[0]->building->loc;
  ASSERT_TRUE(play.Tap("NodeAllianceBuilding/imgInfoBuilding"));
  ASSERT_TRUE(play.Until([&] { return Grid::GetMap(loc[1], loc[2])->code != 0; }));
  play.For(1);
  Picture("building_burning");
  auto info = Core::ui()->Open<PopupAllianceBuildingInfo>();
  info->SetInfo(Grid::GetMap(loc[1], loc[2]));
  ASSERT_TRUE(play.Until([&] { return bool(info->data); }));
  play.For(0.5);
  Picture("building_info");
  const int64_t life = info->data->building->durability;
  EXPECT_TRUE(play.Until([&] { return info->data->building->durability < life; })) << "it burns";
  play.Answer("/field/building/info", "refuse", Json::Parse(R"({"code": "not_online"})"));
  play.For(5);
  ASSERT_TRUE(Find<PopupAllianceBuildingInfo>()) << "it stands as before";
  info->popupBase->SetSelectTabIdx(1);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupAllianceBuildingInfo/NodeAllyTroop"); }));
  play.For(0.5);
  Picture("building_garrison");
}

// --- on the tour: its guest joins an alliance, and leaves it at the end

constexpr const char* kFriends = "alliance1002";

// Opens a page when all earlier replies have come, unless the player has left for the title.
void TurnTo(const std::string& entry) {
  if (!Data()->kingdom) return;
  auto window = Core::ui()->Get<PopupAlliance>();
  if (window && !window->MENU_LIST.empty())
    return window->lstSide->Select(window->MENU_LIST[0].IndexOf(entry));
  if (!window && Data()->kingdom->alliance) Core::ui()->Open<PopupAlliance>();
  Core::time()->Invoke(Handler::Detached([entry] { TurnTo(entry); }), 0.2f);
}
void ShowPage(const char* entry) {
  if (!Data()->kingdom->alliance) APIService::AllianceJoin(kFriends);
  TurnTo(entry);
}
const Stop research{"PanelAllyTech", [] { ShowPage("ALLIANCE_TECH"); }};
const Stop about{
    "PopupAllyTechInfo", [] {
      Core::ui()->Open<PopupAllyTechInfo>()->SetInfo(Table::GetResearchAllyInfo(30202003, 1));
    }};
const Stop shop{"PanelAllyShop", [] { ShowPage("ALLIANCE_SHOP"); }};
const Stop buildings{"NodeAllianceBuilding", [] { ShowPage("ALLIANCE_BUILDING"); }};
const Stop shrines{"PanelAllyShrine", [] { ShowPage("ALLIANCE_SHRINE"); }};
const Stop home{"PanelTop", [] { APIService::SendMutation("/alliance/leave"); }};

}  // namespace
}  // namespace ostravel

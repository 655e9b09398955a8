// Taking and holding a shrine.
#include "contest/overlay_shrine.h"
#include "contest/popup_change_tax_rate.h"
#include "contest/popup_medal_shop.h"
#include "contest/popup_shrine_battle_info.h"
#include "contest/popup_shrine_info.h"
#include "end_to_end/on_map.h"
#include "end_to_end/tour.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/popup_world_map.h"
#include "field/site_tile.h"
#include "march/panel_garrison.h"
#include "march/popup_field_march.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "ui/popup_toast.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Shrines : OnMap {
  Shrines() { isAlone = true; }
  void SetUp() override {
    OnMap::SetUp();
    State(R"({"buildings": {"1": 10}, "troops": {"50100306": 14000}, "alliance": true})");
    ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  }
  bool TapButton(const char* name) {
    const int i = FieldMenu::instance->buttonNames.IndexOf(name);
    return i >= 0 && play.Tap("buttons[" + std::to_string(i) + "]");
  }
  void Choose(const Ref<FieldObject>& shrine, const char* button) {
    TapObject(shrine);
    play.For(0.6);
    ASSERT_TRUE(TapButton(button)) << button;
  }
  static const std::string& Ours() { return Data()->kingdom->allianceId; }
};

TEST_F(Shrines, AreTakenAndHeld) {
  auto shrine = Shrine(101, "open", R"(, "side": "")");  // the only one near the castle
  ASSERT_TRUE(shrine);
  Choose(shrine, "Battle");
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>(); }));
  ASSERT_TRUE(play.Until([] { return !Find<PopupFieldMarch>()->datas.empty(); }));
  play.For(0.5);
  play.Picture("Shrine_march");
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));  // to lose the peace shield
  auto held = [id = shrine->_id] {
    return Grid::GetMap(id)->param["siege"]["_id"].Str() == Ours();
  };
  ASSERT_TRUE(play.Until(held, 60));
  play.For(1);
  play.Picture("Shrine_taken");

  Choose(shrine, "Info");
  ASSERT_TRUE(play.Until([] { return Find<PopupShrineInfo>() && Find<PopupShrineInfo>()->data; }));
  play.For(0.5);
  play.Picture("Shrine_info");
  Find<PopupShrineInfo>()->popupBase->SetSelectTabIdx(2);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupShrineInfo/NodeAllyTroop"); }));
  play.For(0.5);
  play.Picture("Shrine_garrison");
  EXPECT_EQ(Find<PopupShrineInfo>()->garrison->troopsData[0]->kingdomId, Data()->kingdom->_id);

  // Held by others, it hides its guards again.
  Shrine(101, "open", R"(, "side": "alliance1001")");
  EXPECT_TRUE(play.Until([] {
    auto window = Find<PopupShrineInfo>();
    return window->data->siege->_id != Ours() && window->popupBase->GetSelectTabIdx() == 0;
  }));
}

TEST_F(Shrines, ShowWhenTheyOpenAgain) {
  auto shrine = Shrine(101, "open", R"(, "side": "")");
  Choose(shrine, "Battle");
  ASSERT_TRUE(play.Until(
      [] { return Find<PopupFieldMarch>() && !Find<PopupFieldMarch>()->datas.empty(); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  auto& tasks = Data()->fieldTasks;
  ASSERT_TRUE(play.Until([&] { return !tasks.empty(); }));
  Shrine(101, "rest", R"(, "side": "")");
  ASSERT_TRUE(play.Until([&] { return tasks[0]->code == Consts::TaskCode::support; }, 60));
  EXPECT_TRUE(play.Until(
      [&] { return play.TextOf("NodeFieldTask/txtTime") == Common::GetI2Text("reserved"); }));
  play.For(0.5);
  play.Picture("Shrine_waiting");
}

TEST_F(Shrines, SellToTheirHolders) {
  State(R"({"items": {"10104082": 300}})");
  auto shrine = Shrine(402, "rest", R"(, "side": "")");
  play.For(0.5);
  constexpr float kButtons = -216;  // their upper edge
  auto* tile = dynamic_cast<SiteTile*>(shrine->tile.get());
  ASSERT_TRUE(tile);
  EXPECT_GT(tile->imgState->node()->WorldRect().y, kButtons) << "its countdown lies under them";
  Choose(shrine, "MedalShop");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMedalShop/NodeMedalShopItem"); }));
  play.For(0.5);
  play.Picture("Shrine_shop");
  ASSERT_TRUE(play.Tap("NodeMedalShopItem/btnBuy"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); })) << "others hold it";
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  Find<PopupMedalShop>()->Hide();
  play.For(0.3);
  Shrine(402, "rest", (", \"side\": \"" + Ours() + "\"").c_str());
  Choose(shrine, "MedalShop");
  ASSERT_TRUE(play.Until([] { return Find<PopupMedalShop>() && Find<PopupMedalShop>()->owner; }));
  const auto first = Find<PopupMedalShop>()->data[0];
  EXPECT_EQ(play.TextOf("NodeMedalShopItem/txtCost"), std::to_string(first->cost));
  auto told = [] {
    std::string text;
    for (auto& toast : FindAllActive<PopupToast>()) text += UI::GetText(toast->txtMessage) + " ";
    return text.find("Bought") != std::string::npos;
  };
  State(R"({"items": {"10101014": 3}})");
  EXPECT_FALSE(play.Until(told, 2)) << "it was found";
  ASSERT_TRUE(play.Tap("NodeMedalShopItem/btnBuy"));
  ASSERT_TRUE(play.Until([&] { return Find<PopupMedalShop>()->medal == 300 - first->cost; }));
  EXPECT_EQ(Find<PopupMedalShop>()->data[0]->remain, first->remain - 1);
  EXPECT_TRUE(told());
  play.Answer("/field/shrine/medalshop/buy", "unheard", true);
  ASSERT_TRUE(play.Tap("NodeMedalShopItem/btnBuy"));
  EXPECT_TRUE(play.Until([&] { return Find<PopupMedalShop>()->medal == 300 - 2 * first->cost; }));
}

TEST_F(Shrines, ShowRoutesOnTheWorldMap) {
  Core::ui()->Open<PopupWorldMap>();
  ASSERT_TRUE(play.Until([] {
    auto layer = Find<OverlayShrine>();
    return layer && !layer->objects.empty();
  }));
  play.For(1);
  play.Picture("Shrine_ways");
  auto layer = Find<OverlayShrine>();
  EXPECT_EQ(layer->objects.Count(), 15);
  EXPECT_EQ(layer->traArrows1->ChildCount() + layer->traArrows2->ChildCount(), 14);
}

// --- on the tour

Ref<FieldObject> AnyShrine() {
  auto fo = Make<FieldObject>(804, 1457);
  fo->_id = "fo-1-804-1457";
  fo->code = 20400401;
  return fo;
}

const Stop info{"PopupShrineInfo",
                [] { Core::ui()->Popup<PopupShrineInfo>()->SetInfo(AnyShrine()); }};
const Stop battle{"PopupShrineBattleInfo", [] { Core::ui()->Popup<PopupShrineBattleInfo>(); }};
const Stop tax{"PopupChangeTaxRate", [] { Core::ui()->Popup<PopupChangeTaxRate>(); }};
const Stop shop{"PopupMedalShop",
                [] { Core::ui()->Popup<PopupMedalShop>()->SetInfo(AnyShrine()->_id); }};

}  // namespace
}  // namespace ostravel

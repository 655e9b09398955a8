// Treasures and mastery.
#include <cmath>

#include "cards/node_item.h"
#include "cards/treasures.h"
#include "end_to_end/in_city.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "engine/ui/widgets.h"
#include "field/grid.h"
#include "field/panel_find.h"
#include "harness/screen.h"
#include "net/api_skills.h"
#include "net/api_treasures.h"
#include "net/network.h"
#include "profile/panel_mastery.h"
#include "profile/panel_treasure.h"
#include "profile/popup_mastery.h"
#include "profile/popup_treasure.h"
#include "profile/popup_treasure_exchange.h"
#include "profile/popup_treasure_house.h"
#include "profile/popup_treasure_info.h"
#include "profile/popup_treasure_other.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr int kCap = 10501001, kHorn = 10503001;
constexpr int kFood = 2, kArchers = 57;  // abilities

struct Growth : InCity {
  static Ref<ItemData> Own(int code) { return Data()->GetTreasureData(code); }
  static float Boost(int ability) { return Data()->ApplyBoost(ability, 1); }

  Ptr<PopupTreasure> Treasures() {
    auto window = Core::ui()->Open<PopupTreasure>();
    play.For(1.5);
    return window;
  }
  // Taps the card of a treasure in the list.
  void Tap(int code) {
    auto panel = Core::ui()->Get<PopupTreasure>()->panelTreasure;
    for (int i = 0; i < panel->itemList.Count(); i++)
      if (panel->itemList[i]->code == code) panel->lstItems->Select(i);
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTreasureInfo"); }));
    play.For(1);
  }
  Ptr<PopupMastery> Mastery(const std::string& id) {
    auto window = Core::ui()->Open<PopupMastery>();
    window->SetMastery(id);
    play.For(1.5);
    return window;
  }
  void Learn(const char* skill) {
    ASSERT_TRUE(play.Tap(skill));
    ASSERT_TRUE(play.Tap("panelMasteryTooltip/btnGet"));
    play.For(0.7);
  }
};

// Uses the pieces that every new player has.
TEST_F(Growth, CombinesEquipsAndUpgradesATreasure) {
  Open(4, "Treasure", "PopupTreasureHouse");
  // level that unlocks the second place
  EXPECT_EQ(play.TextOf("PopupTreasureHouse/txtLockLv"), "Lv.3");
  ASSERT_TRUE(play.Tap("PopupTreasureHouse/txtLockLv"));
  EXPECT_TRUE(play.Until([] {
    const auto toasts = FindAllActive<PopupToast>();
    return std::any_of(toasts.begin(), toasts.end(), [](const Ptr<PopupToast>& toast) {
      return UI::GetText(toast->txtMessage) == "Needs Treasure House Lv.3";
    });
  }));
  const Json pages = play.Tell("requests", Json::Parse(R"({"path": "/kingdom/treasure/page"})"));
  EXPECT_EQ(pages.Count(), 1);
  ASSERT_TRUE(play.Tap("PopupTreasureHouse/NodeItem"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTreasureInfo"); }));
  play.For(0.5);
  play.Picture("treasure_make");
  ASSERT_TRUE(play.Tap("btnCompose"));
  play.Tap("btnCompose");  // a double tap combines only one
  ASSERT_TRUE(play.Until([&] { return Own(kCap) && Own(kCap)->amount == 1; }));
  const Json made = play.Tell("requests", Json::Parse(R"({"path": "/kingdom/treasure/upgrade"})"));
  EXPECT_EQ(made.Count(), 1);
  const float before = Boost(kFood);
  ASSERT_TRUE(play.Tap("btnEquip"));
  ASSERT_TRUE(play.Until([&] { return Own(kCap)->equipped; }));
  EXPECT_FALSE(play.Sees("PopupTreasureInfo"));
  EXPECT_TRUE(play.Until([&] { return Boost(kFood) > before; }));
  play.For(0.5);
  play.Picture("treasure_worn");

  ASSERT_TRUE(play.Tap("PopupTreasureHouse/NodeEquipItem150"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTreasureInfo"); }));
  EXPECT_EQ(play.TextOf("PopupTreasureInfo/txtEquip"), Common::GetI2Text("UNEQUIP"));
  const float worn = Boost(kFood);
  ASSERT_TRUE(play.Tap("NodeTreasureAbility/btnUpgrade"));
  ASSERT_TRUE(play.Until([&] { return Own(kCap)->skillLevel.Get(0) == 2; }));
  EXPECT_TRUE(play.Until([&] { return Boost(kFood) > worn; }));
  EXPECT_EQ(Own(kCap)->piece, 5);
  play.For(0.5);
  EXPECT_EQ(play.TextOf("PopupTreasureInfo/txtPiece"), "5");
  // more expensive than the player can pay
  ASSERT_TRUE(play.Tap("NodeTreasureAbility/btnUpgrade"));
  play.For(1);
  EXPECT_EQ(Own(kCap)->skillLevel.Get(0), 2);
}

TEST_F(Growth, EquipsATreasureWithASkill) {
  State(R"({"items": {"10503001": 1, "10603001": 170}})");
  auto window = Treasures();
  Tap(kHorn);
  ASSERT_TRUE(play.Tap("btnEquip"));
  ASSERT_TRUE(play.Until([&] { return Own(kHorn)->equipped; }));
  play.For(1);
  // Two abilities are complete, which makes one star. Only a second star lends the skill.
  const auto sum = Treasures::Sum(Data()->equippedTreasures);
  ASSERT_EQ(sum.Count(), 2);
  EXPECT_NEAR(sum[0]->value, 0.154, 1e-4);

  ASSERT_TRUE(play.Tap("PopupTreasure/objTab[1]"));
  play.For(0.5);
  play.Picture("treasure_chests");
  ASSERT_TRUE(play.Tap("PopupTreasure/objTab[0]"));

  // After a refusal, the old page stays selected.
  play.Answer("/kingdom/treasure/page", "refuse", Json::Parse(R"({"code": "wrong_amount"})"));
  ASSERT_TRUE(play.Tap("PopupTreasure/objTabText[2]"));
  play.For(1);
  EXPECT_TRUE(window->panelTreasure->objTab[0]->active());
  EXPECT_FALSE(window->panelTreasure->objTab[2]->active());
  // After quick taps, the last page is selected.
  play.Answer("/kingdom/treasure/page", "late", 1000);
  for (const char* tab : {"objTabText[1]", "objTabText[0]", "objTabText[1]"})
    ASSERT_TRUE(play.Tap(std::string("PopupTreasure/") + tab));
  play.For(2.5);
  EXPECT_TRUE(window->panelTreasure->objTab[1]->active());
  EXPECT_EQ(Data()->treasurePage, 1);
  EXPECT_FALSE(Own(kHorn)->equipped);

  // A third complete ability adds a star.
  Tap(kHorn);
  for (int level = 1; level <= 5; level++) {
    auto card = Core::ui()->Get<PopupTreasureInfo>();
    ASSERT_TRUE(play.Until([&] {
      auto row = card->lstTreasureBoost->Get<NodeTreasureAbility>(2);
      return row && !row->IsLoading();
    }));
    APIService::TreasureSkillUpgrade(card->data->_id, 2);
    ASSERT_TRUE(play.Until([&] { return Own(kHorn)->skillLevel.Get(2) == level; })) << level;
    play.For(0.2);  // the reply may come after the push
  }
  play.For(0.3);
  play.Picture("treasure_star");
  EXPECT_EQ(Own(kHorn)->level, 3);
}

TEST_F(Growth, ExchangesShardsForPieces) {
  State(R"({"items": {"10501001": 1, "10104028": 12}})");
  Treasures();
  Tap(kCap);
  ASSERT_TRUE(play.Tap("btnCharge"));
  auto exchange = Core::ui()->Get<PopupTreasureExchange>();
  ASSERT_TRUE(exchange);
  play.For(0.5);
  const struct {
    const char* typed;
    int taken;
  } cases[] = {{"50", 12}, {"-3", 0}, {"", 0}, {"5", 5}};
  for (auto& [typed, taken] : cases) {
    harness::Type(*exchange->inputField, typed);
    EXPECT_EQ(exchange->exchangeValue, taken) << typed;
  }
  EXPECT_EQ(play.TextOf("PopupTreasureExchange/txtValueL"), "7");
  EXPECT_EQ(exchange->txtWhyNot->text(), "");
  play.Picture("exchange");
  play.Answer("/kingdom/treasure/exchange", "refuse", Json::Parse(R"({"code": "no_treasure"})"));
  ASSERT_TRUE(play.Tap("btnExchange"));
  play.For(1);
  EXPECT_TRUE(exchange);  // stays open and usable
  EXPECT_FALSE(exchange->IsLoading());
  const int before = Own(kCap)->piece;
  ASSERT_TRUE(play.Tap("btnExchange"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupTreasureExchange"); }));
  EXPECT_TRUE(play.Until([&] { return Own(kCap)->piece == before + 5; }));
}

TEST_F(Growth, ExchangesNoMoreShardsThanATreasureNeeds) {
  State(R"({"items": {"10501001": 1, "10601001": 156, "10104028": 12}})");
  ASSERT_TRUE(play.Until([] { return Own(kCap) && Own(kCap)->amount > 0; }));
  Treasures();
  Tap(kCap);
  ASSERT_TRUE(play.Tap("btnCharge"));
  auto exchange = Core::ui()->Get<PopupTreasureExchange>();
  play.For(0.5);
  harness::Type(*exchange->inputField, "50");
  exchange->inputField->FinishEditing();
  EXPECT_EQ(exchange->exchangeValue, 4);
  ASSERT_TRUE(play.Tap("btnExchangeALL"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupTreasureExchange"); }));
  EXPECT_TRUE(play.Until([] { return Own(kCap)->piece == 160; }));
  EXPECT_EQ(Data()->GetItemData(10104028)->amount, 8);

  ASSERT_TRUE(play.Tap("btnCharge"));
  exchange = Core::ui()->Get<PopupTreasureExchange>();
  play.For(0.5);
  EXPECT_EQ(exchange->txtWhyNot->text(), Common::GetI2Text("error_enough_pieces"));
  ASSERT_TRUE(play.Tap("btnExchangeALL"));
  EXPECT_EQ(exchange->exchangeValue, 0);
  play.Picture("exchange_complete");
}

TEST_F(Growth, LearnsAndResetsMastery) {
  State(R"({"lord": {"point": 7}, "crystal": 1200})");
  auto window = Mastery(Data()->kingdom->_id);
  const float before = Boost(kArchers);
  ASSERT_TRUE(play.Tap("PopupMastery/lstNodeMasterGroup[0]"));
  play.For(1);
  Learn("NodeMastery_001");
  EXPECT_FALSE(play.Sees("PopupToast"));
  Learn("NodeMastery_002");  // requires the one above at its highest level
  play.Picture("mastery_closed");
  EXPECT_TRUE(play.Sees("PopupToast")) << "and says so";
  EXPECT_EQ(window->GetPoint(), 6);
  for (int i = 0; i < 4; i++) Learn("NodeMastery_001");
  Learn("NodeMastery_002");
  EXPECT_EQ(window->GetPoint(), 1);
  EXPECT_GT(Boost(kArchers), before);
  auto tree = window->curMastery;
  EXPECT_TRUE(tree->lstLine[0]->imgLine->active());
  ASSERT_TRUE(play.Tap("NodeMastery_005"));  // near the top, so its tooltip opens below
  play.For(0.3);
  play.Picture("mastery_tree");
  Core::ui()->ClosePopup();  // the back key closes one thing at a time
  play.For(0.3);
  EXPECT_FALSE(tree->panelMasteryTooltip->node()->active());
  Core::ui()->ClosePopup();
  play.For(0.5);
  EXPECT_TRUE(window->panelMasteryGroup->active());
  window->OpenMastery(11);
  play.For(1);
  tree = window->curMastery;
  ASSERT_TRUE(play.Tap("NodeMastery_005"));
  ASSERT_TRUE(play.TapAtOnce("NodeMastery_005"));
  play.For(0.3);
  EXPECT_TRUE(tree->panelMasteryTooltip->node()->active()) << "a double tap opens it";
  ASSERT_TRUE(play.Tap("NodeMastery_005"));  // closes the tooltip, and doesn't open the next one
  play.For(0.3);
  EXPECT_FALSE(tree->panelMasteryTooltip->node()->active());

  ASSERT_TRUE(play.Tap("btnReset"));
  play.For(0.5);
  play.Picture("mastery_reset");
  play.Answer("/lord/mastery/reset", "unheard", true);
  ASSERT_TRUE(play.Tap("PopupMessage_Img/btnYesCrystal"));
  ASSERT_TRUE(play.Until([&] { return window->GetPoint() == 7; }));
  EXPECT_TRUE(window->panelMasteryGroup->active());
  EXPECT_TRUE(play.Until([&] { return Data()->kingdom->crystal == 200; }));
  EXPECT_TRUE(play.Until([&] { return std::abs(Boost(kArchers) - before) < 0.001f; }));
}

// Dragging and zooming the tree doesn't open skills.
TEST_F(Growth, DragsAndZoomsTheTree) {
  auto window = Mastery(Data()->kingdom->_id);
  window->OpenMastery(13);
  play.For(1);
  auto tree = window->curMastery;
  const Vec2 skill = Screen::ToPixels(play.Find("NodeMastery_004")->WorldPosition().xy());
  auto drag = [&](float way) {
    pointer::QueuePress(0, skill);
    for (int step = 1; step <= 10; step++) {
      play.For(0.05);
      pointer::QueueMove(0, skill + Vec2{way * float(step) / 10, 0});
    }
    play.For(0.3);
    pointer::QueueRelease(0, skill + Vec2{way, 0});
    play.For(1);
  };
  drag(-700);
  EXPECT_EQ(tree->container->position().x, 400);
  EXPECT_FALSE(tree->panelMasteryTooltip->node()->active());

  for (int turn = 0; turn < 20; turn++) {
    pointer::ScrollOrZoom({960, 540}, 1);
    play.For(0.1);
  }
  EXPECT_FLOAT_EQ(PanelMastery::zoom, PanelMastery::ZOOM_MAX);
  play.For(0.5);
  play.Picture("mastery_near");
  window->ClearMastery();
  window->OpenMastery(14);  // with the same zoom as the last one
  play.For(1);
  tree = window->curMastery;
  EXPECT_FLOAT_EQ(tree->container->scale().x, PanelMastery::ZOOM_MAX);
  EXPECT_NEAR(tree->lstLine[0]->node()->size().x, 339, 1);  // from the first skill to the second
  PanelMastery::zoom = 1;

  const Vec2 place = tree->container->position().xy();
  Core::ui()->Popup<PopupMessage>();
  drag(-300);
  EXPECT_EQ(tree->container->position().xy(), place) << "it moves below a question";
}

TEST_F(Growth, FindsMonstersThatDropPieces) {
  auto go = [&](int route) {
    auto exchange = Core::ui()->Open<PopupTreasureExchange>();
    auto cap = Make<ItemData>();
    cap->code = kCap;
    exchange->SetInfo(cap);
    play.For(1);
    EXPECT_FALSE(exchange->txtWhyNot->text().empty()) << "he doesn't own it, and can't exchange";
    for (auto& row : exchange->lstView->items)
      if (auto* way = dynamic_cast<NodeGainPiece*>(row.get()); way->gainRoute == route)
        way->btnGo->Get<Button>()->Click();
  };
  go(Consts::GainRoute::silver);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTreasureHouse/panelChest"); }));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupTreasureHouse/panelTreasure"));
  EXPECT_FALSE(play.Sees("PopupTreasureExchange"));
  play.Picture("pieces_in_chests");
  State(R"({"items": {"10603004": 4}})");  // an item that the chest may contain
  ASSERT_TRUE(play.Tap("PopupTreasureHouse/objTab[0]"));
  play.For(0.5);
  EXPECT_EQ(Core::ui()->Get<PopupTreasureHouse>()->panelTreasure->itemList[0]->piece, 4);
  go(Consts::GainRoute::monster_20200101);
  EXPECT_TRUE(play.Until([&] { return play.Sees("UIField"); }));
  ASSERT_TRUE(play.Until([] { return !UIApp::instance->changing; }, 60));
  play.For(2);
  EXPECT_FALSE(play.Sees("PopupTreasureHouse"));
  // The map shows a monster that drops this piece, instead of the castle. Each level has other
  // monsters.
  const int piece = Treasures::PieceCodeOf(kCap);
  auto seen = PanelFind::FindNear(Grid::center, Consts::FoCode::monster_1, 0, piece);
  ASSERT_FALSE(seen.empty());
  EXPECT_LT((Vec2{float(seen[0]->loc[1]), float(seen[0]->loc[2])} - Grid::center).Length(), 3);
  for (auto& orc : seen) {
    auto row = Table::GetMonsterByCode(orc->code, orc->level);
    List<int> left;
    for (int i = 1; i <= 10; i++) left.Add((*row)["item_" + std::to_string(i)].IntOrThrow());
    EXPECT_TRUE(left.Contains(piece)) << "level " << orc->level;
  }
  play.Picture("pieces_on_the_map");
}

// A late reply about another lord or tree is ignored.
TEST_F(Growth, IgnoresStaleReplies) {
  State(R"({"lord": {"point": 7}})");
  const std::string own = Data()->kingdom->_id;
  for (int i = 0; i < 5; i++)
    Network::Send("/lord/mastery/train", Json::Object().Set("code", 11001));
  play.For(1);
  play.Answer("/kingdom/treasure/list", "late", 1500);
  play.Answer("/lord/mastery", "late", 1500);
  Core::ui()->Open<PopupTreasureOther>()->SetKingdomId("neighbour000000000001001");
  auto window = Mastery(own);
  window->OpenMastery(12);
  play.For(0.3);
  window->ClearMastery();
  window->OpenMastery(11);
  Core::ui()->HidePopup<PopupTreasureOther>();
  auto other = Core::ui()->Open<PopupTreasureOther>();
  other->SetKingdomId("neighbour000000000001002");
  play.For(3);
  ASSERT_FALSE(other->equippedList.empty());
  EXPECT_TRUE(other->equippedList[0]->item->_id.starts_with("neighbour000000000001002"));
  other->Close();
  EXPECT_EQ(window->curMastery->nodeMasterGroup->numPoint, 5);
}

TEST_F(Growth, ShowsTreasuresOfOthers) {
  auto mastery = Mastery("neighbour000000000001001");
  EXPECT_FALSE(play.Sees("btnReset"));
  ASSERT_TRUE(play.Tap("PopupMastery/lstNodeMasterGroup[0]"));
  play.For(0.5);
  EXPECT_FALSE(mastery->curMastery);
  play.Picture("mastery_other");
  mastery->Close();
  auto other = Core::ui()->Open<PopupTreasureOther>();
  other->SetKingdomId("neighbour000000000001001");
  ASSERT_TRUE(play.Until([&] { return !other->equippedList.empty(); }));
  // The player's own treasures have no effect here.
  const int worn = other->equippedList.Count(), stars = other->equippedList[0]->item->level;
  auto cell = other->lstEquippedTreasures->Get<NodeEquipItem>(0)->nodeItem;
  play.Tell("state", Json::Parse(R"({"items": {")" + std::to_string(cell->data->code) +
                                 R"(": 1, "10103001": 99}})"));
  APIService::TreasureList();
  play.For(1);
  EXPECT_EQ(other->equippedList.Count(), worn);
  EXPECT_EQ(cell->data->level, stars);
  EXPECT_FALSE(cell->data->_id.starts_with("kingdom"));
  play.Picture("treasure_other");
  ASSERT_TRUE(play.Tap("PopupTreasureOther/NodeEquipItem150"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupTreasureSpec"); }));
}

}  // namespace
}  // namespace ostravel

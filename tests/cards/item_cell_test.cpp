// The cell that shows an item everywhere, in all its states, and the window for a single prize.
#include "cards/node_item.h"
#include "cards/node_resource_use.h"
#include "engine/data/mapper.h"
#include "harness/legible.h"
#include "harness/stage.h"
#include "net/event_manager.h"
#include "quest/popup_gain_item.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"

namespace ostravel {
namespace {

struct Items : Stage {
  Items() {
    harness::LoadBundles({"ani"});
    ReadInto(R"({"item": [
      {"code": 10101013, "category": 1, "ability_1": 44, "ability_value_1": 1000000, "grade": 1,
       "asset": "icon_10101013"},
      {"code": 10103005, "category": 3, "ability_value_1": 3600, "grade": 3,
       "asset": "icon_10103005"},
      {"code": 10102026, "category": 2, "duration": 86400, "grade": 2, "asset": "icon_10102026"},
      {"code": 10104024, "category": 4, "grade": 5, "asset": "icon_10104024"},
      {"code": 10504001, "item_type": 5, "grade": 4, "asset": "icon_10504001"},
      {"code": 10505001, "item_type": 5, "grade": 5, "asset": "icon_10505001"},
      {"code": 10604001, "item_type": 6, "grade": 4, "asset": "icon_10504001"},
      {"code": 10701001, "item_type": 7, "grade": 3, "asset": "icon_10701001"}],
      "upgrade": [{"grade": 4, "level_1": 10, "level_2": 20, "level_3": 30, "level_4": 40,
                   "level_5": 50},
                  {"grade": 5, "level_1": 10, "level_2": 20, "level_3": 30, "level_4": 40,
                   "level_5": 50}],
      "ability": [{"ability": 67, "icon_skin": "icon40_atk"}, {"ability": 66, "icon_skin":
                   "icon40_deffence"}, {"ability": 68, "icon_skin": "icon40_speed"}]})",
             ClassOf<Table>(), Table::instance.get());
    Data()->kingdom = Make<KingdomData>();
  }
  static Ref<ItemData> Item(const std::string& json) { return Read<ItemData>(Json::Parse(json)); }
};

}  // namespace

TEST_F(Items, OfferOnlyPossibleUpgrades) {
  const struct {
    const char* item;
    bool better;
  } cases[] = {
      {R"({"code": 10504001, "amount": 1, "level": 4, "piece": 40, "skillLevel": [5, 3]})", true},
      {R"({"code": 10504001, "amount": 1, "level": 5, "piece": 99, "skillLevel": [5, 3]})", false},
      {R"({"code": 10505001, "amount": 1, "level": 5, "piece": 99, "skillLevel": [3]})", false},
      {R"({"code": 10504001, "amount": 1, "level": 3, "piece": 99, "skillLevel": [5]})", false},
      {R"({"code": 10504001, "amount": 0, "piece": 10})", true},
      {R"({"code": 10504001, "amount": 0, "piece": 9})", false},
      {R"({"code": 10504001, "amount": 0, "piece": 0})", false},
      {R"({"code": 10101013, "amount": 7})", false},
  };
  auto cell = Core::res()->Instant<NodeItem>(FindNode("View"));
  for (auto& [item, better] : cases) {
    cell->UpgradeVisible(true);
    cell->SetData(Item(item));
    EXPECT_EQ(cell->imgUpgrade->active(), better) << item;
    cell->UpgradeVisible(false);
    cell->Render();
    EXPECT_FALSE(cell->imgUpgrade->active());
  }
}

TEST_F(Items, UpdateWithTheBagUnlessTheyAreRewards) {
  auto data = Data();
  auto view = FindNode("View");
  auto owned = Core::res()->Instant<NodeItem>(view), reward = Core::res()->Instant<NodeItem>(view),
       prize = Core::res()->Instant<NodeItem>(view);
  reward->StopUpdate();  // before it starts
  for (auto& cell : {owned, reward, prize})
    cell->SetData(Item(R"({"code": 10504001, "amount": 1, "level": 1})"));
  Frames(2);
  prize->StopUpdate();
  data->treasures = {Item(R"({"code": 10504001, "amount": 1, "level": 4})")};
  EventManager::TriggerEvent("s/item/update", "s/item/update", Json::Object());
  Frames(1);
  EXPECT_EQ(owned->data->level, 4);
  EXPECT_EQ(reward->data->level, 1);
  EXPECT_EQ(prize->data->level, 1);
}

// The button to buy one more shows the price of one.
TEST_F(Items, AreSoldSinglyWhenNoneIsLeft) {
  auto row = Core::res()->Instant<NodeResourceUse>(FindNode("View"));
  row->Start();
  row->SetData(Item(R"({"code": 10101013, "amount": 12})"));
  harness::Type(*row->ifMultiUse, "9");
  for (auto& [left, meant] : {std::pair{11, 9}, {4, 4}, {0, 1}, {30, 1}}) {
    row->SetData(Item("{\"code\": 10101013, \"amount\": " + std::to_string(left) + "}"));
    EXPECT_EQ(row->inputMultiUse, meant) << left;
  }
}

TEST_F(Items, ShowTheBackgroundOfTheirGrade) {
  const std::pair<const char*, const char*> cases[] = {{"10101013", ""},
                                                       {"10102026", "bg_pop_magic"},
                                                       {"10103005", "bg_pop_epic"},
                                                       {"10504001", "bg_pop_legend"},
                                                       {"10104024", "bg_pop_myth"}};
  for (auto& [code, ground] : cases) {
    auto popup = Core::ui()->Popup<PopupGainItem>();
    popup->SetData(Item(std::string("{\"amount\": 3, \"code\": ") + code + "}"));
    Pass(0.5);
    Picture(std::string("prize_") + code);
    EXPECT_EQ(popup->imgBg->node()->active() ? popup->imgBg->sprite()->name : "", ground);
    Tap(popup->btnOk);
    EXPECT_FALSE(popup);
  }
}

// In Arabic, the skill's effects start at the right, where other languages show the level.
TEST_F(Items, ShowASkinsLevelBesideItsEffects) {
  for (const char* language : {"en", "ar"})
    for (const char* name : {"NodeItem", "NodeItemInven", "NodeItem180"}) {
      Font::SetLanguage(language);
      auto cell = Core::res()->Instant(name, FindNode("View"))->Get<NodeItem>();
      cell->SetData(Item(R"({"code": 10701001, "grade": 5, "skinEnchantLevel": 7,
                             "abilities": [[67, 2, 0.1], [66, 2, 0.1], [68, 2, 0.1]]})"));
      Frames(2);
      const Rect level = harness::Letters(*cell->txtEnchant);
      for (auto& power : cell->imgStats)
        EXPECT_FALSE(power->node()->WorldRect().Overlaps(level)) << language << " " << name;
    }
}

// Saves a picture of the cells in every state.
TEST_F(Items, DrawAllStates) {
  const char* states[] = {
      R"({"code": 10101013, "amount": 12345678})",
      R"({"code": 10103005, "amount": 0})",
      R"({"code": 10102026, "amount": -1})",
      R"({"code": 10104024, "amount": 1})",
      R"({"code": 10504001, "amount": 1, "level": 3, "equipped": true, "skillLevel": [1], "piece": 99})",
      R"({"code": 10505001, "amount": 12, "level": 5, "treasureAmount": true})",
      R"({"code": 10504001, "amount": 0, "piece": 3, "level": 1})",
      R"({"code": 10505001, "amount": 0})",
      R"({"code": 10604001, "amount": 25})",
      R"({"code": 10701001, "amount": 1, "grade": 4, "abilities": [[67, 2, 0.1], [66, 2, 0.1]]})",
      R"({"code": 10701001, "amount": 1, "grade": 5, "skinEnchantLevel": 7, "equipped": true,
          "nftId": "20481", "nftStatus": 4, "abilities": [[67, 2, 0.1], [66, 2, 0.1], [68, 2, 0.1]]})",
      R"({"code": -1, "equipped": true})",
  };
  auto data = Data();
  data->equippedTreasures =
      ReadList<Ref<EquippedTreasureData>>(Json::Parse(R"([{"item": {"code": 10504001}}])"));
  data->newGainItems = {{10101013, false}, {10103005, true}};
  Show("<Node at=\"fill\" color=\"#2c2638\"/>");
  const std::tuple<const char*, const char*, int> rows[] = {
      {"NodeItem", "cell=\"140\" columns=\"12\"", 40},
      {"NodeItemInven", "cell=\"140\" columns=\"12\"", 240},
      {"NodeItem180", "cell=\"180\" columns=\"9\"", 460}};
  for (auto& [name, size, y] : rows) {
    auto list = Show("<ListView at=\"wide top\" y=\"" + std::to_string(y) +
                     "\" margin=\"0 50\" h=\"400\"><Grid at=\"fill\" gap=\"12 40\" " + size +
                     "><Node name=\"" + name + "\"/></Grid></ListView>")
                    ->Get<ListView>();
    List<Ref<ItemData>> items;
    for (auto* state : states) items.Add(Item(state));
    list->Set(items);
    for (auto& row : list->items) {
      auto cell = dynamic_cast<NodeItem*>(row.get());
      cell->UpgradeVisible(true);
      if (row->index == 3)
        cell->SetCancelCallback(Callback<Ref<ItemData>>::Detached([](const Ref<ItemData>&) {}));
      if (row->index == 8) cell->SetChooseImage(true);
      if (row->index == 1) cell->ShowReddot(true);
      cell->GainAni(true);
      cell->Render();
    }
    list->SetHandler({});
    Tap(list->items[0]->node());
    EXPECT_EQ(list->selectedIndex, 0);
  }
  Pass(0.5);
  Picture("items");
}

}  // namespace ostravel

// The window with received items.
#include "cards/node_item.h"
#include "engine/ui/widgets.h"
#include "harness/stage.h"
#include "shop/popup_items_gain.h"
#include "state/core_records.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

struct Gains : Stage {
  Gains() {
    Table::instance = Make<Table>();
    for (auto [code, type, grade] : std::vector<std::array<int, 3>>{{10100001, 1, 1},
                                                                    {10101008, 1, 3},
                                                                    {10101013, 1, 3},
                                                                    {10500003, 5, 3},
                                                                    {10500001, 5, 3},
                                                                    {10600002, 1, 3},
                                                                    {10700001, 7, 1},
                                                                    {10103002, 1, 5}}) {
      auto row = Make<JDItem>();
      row->code = code;
      row->item_type = type;
      row->grade = grade;
      row->asset = "icon_" + std::to_string(code);
      Table::instance->item.Add(row);
    }
  }
  ~Gains() override { Table::instance = nullptr; }
  static Ref<ItemData> Item(int code, int64_t amount, int grade = 0) {
    auto item = Make<ItemData>();
    item->code = code;
    item->amount = amount;
    item->grade = grade;
    return item;
  }
  static std::string Shown(const Ptr<PopupItemsGain>& popup) {
    std::string all;
    for (auto& row : popup->lstItems->items) {
      auto item = row->GetData<ItemData>();
      all += std::to_string(item->code) + "x" + std::to_string(item->amount) + " ";
    }
    return all;
  }
};

TEST_F(Gains, AreMergedAndSorted) {
  List<Ref<ItemData>> gains{Item(10100001, 2),    Item(10101013, 1), Item(10600002, 1),
                            Item(10500003, 1),    Item(10100001, 3), Item(10700001, 1, 4),
                            Item(10700001, 2, 4), Item(10101008, 1), Item(10500001, 1),
                            Item(10103002, 1),    Item(77, 1)};
  auto popup = Core::ui()->Popup<PopupItemsGain>();
  popup->ViewItems(gains);
  const std::string expected =
      "10103002x1 10700001x1 10700001x1 10700001x1 10500001x1 10500003x1 10600002x1 10101008x1 "
      "10101013x1 10100001x5 77x1 ";
  EXPECT_EQ(Shown(popup), expected);
  popup->ViewItems(gains, "Daily chest");
  EXPECT_EQ(Shown(popup), expected);  // the reply's records are unchanged
  Pass(0.5);
  Picture("chest");
  Tap(popup->btnYes);
  EXPECT_FALSE(popup);
}

TEST_F(Gains, AppearOneByOneUnlessTapped) {
  List<Ref<ItemData>> gains;
  for (int i = 0; i < 16; i++) gains.Add(Item(10700001, 1, 1 + i % 5));
  auto popup = Core::ui()->Popup<PopupItemsGain>();
  int confirmed = 0;
  popup->SetItems(gains, Handler::Detached([&] { confirmed++; }));
  Pass(0.45);
  const int soon = popup->lstItems->items.Count();
  EXPECT_GT(soon, 1);
  EXPECT_LT(soon, 10);
  popup->OnConfirm();
  EXPECT_EQ(popup->lstItems->items.Count(), 16);
  EXPECT_EQ(confirmed, 0);
  Pass(0.5);
  EXPECT_EQ(popup->lstItems->items.Count(), 16);
  Picture("gains");
  Tap(popup->btnYes);
  EXPECT_EQ(confirmed, 1);
  EXPECT_FALSE(popup);

  popup = Core::ui()->Popup<PopupItemsGain>();
  popup->SetItems({gains[0], gains[3]});
  Pass(0.5);
  Picture("gains_few");
  popup->Hide();

  // Without a touch, the list scrolls to the latest item.
  popup = Core::ui()->Popup<PopupItemsGain>();
  popup->SetItems(gains);
  Pass(2.5);
  EXPECT_EQ(popup->lstItems->items.Count(), 16);
  EXPECT_LT(popup->lstItems->GetScrollRect()->Position().y, 0.01f);
}

}  // namespace ostravel

#include "shop/popup_shop.h"

#include <algorithm>

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "net/api_shop.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/number_field.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(ShopPage, Root)
FIELDS(PopupShop, KingdomFocusPopup, popupBase, lstItems, nodeSelectedItem, txtSelectedItemName,
       txtSelectedItemDesc, btnMinus, btnPlus, inputField, btnBuy, txtCost, goMain)

void PopupShop::Start() {
  node()->Add<ShopPage>();
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupShop::ChangeTab));
  lstItems->SetHandler(Handler(this, &PopupShop::OnSelect));
  AddClick(btnMinus, [this] { SetAmount(std::max(1, selectedAmount - 1)); });
  AddClick(btnPlus, [this] { SetAmount(selectedAmount + 1); });
  AddClick(btnBuy, &PopupShop::OnItemBuy);
  BindNumberField(inputField, {this, [this](int64_t typed) {
                                 SetAmount(int(std::clamp<int64_t>(typed, 1, 999)));
                               }});
  KingdomFocusPopup::Start();
  Query(
      goMain, [] { return APIService::ShopItemsList(); }, &PopupShop::OnShopItemsList);
}

void PopupShop::OnShopItemsList(const JSONObject& json) {
  const bool again = !data.empty();
  data.clear();
  for (auto& offer : ReadList<Ref<ShopItemData>>(json["allShopItems"])) {
    auto item = Make<ItemData>();
    item->code = offer->code;
    item->amount = -1;
    data.Add(item);
  }
  if (!again) return ChangeTab();
  lstItems->Renew(FilterList(popupBase->GetSelectTabIdx() + 1));  // keeps the selection
}

void PopupShop::ChangeTab() {
  lstItems->Set(FilterList(popupBase->GetSelectTabIdx() + 1));
  lstItems->ScrollToTop();
  if (auto first = lstItems->GetFirst()) lstItems->Select(first);
  Render();
}

List<Ref<ItemData>> PopupShop::FilterList(int category) const {
  List<Ref<ItemData>> list;
  for (auto& item : data)
    if (auto row = Table::GetItemByCode(item->code);
        row && row->category == category && row->shop == 1)
      list.Add(item);
  if (category == Consts::ItemCategory::others) SortingList(list);
  return list;
}

// Newest first, but the most wanted items are always at the end.
void PopupShop::SortingList(List<Ref<ItemData>>& list) {
  using Code = Consts::ItemCode;
  static const List<int> last{Code::random_teleport, Code::alliance_badge, Code::change_name,
                              Code::golden_pillar,   Code::silver_chest,   Code::gold_chest,
                              Code::platinum_chest};
  auto key = [](const Ref<ItemData>& item) {
    const int place = last.IndexOf(item->code);
    return std::pair{place, place < 0 ? -item->code : 0};
  };
  std::stable_sort(list.begin(), list.end(),
                   [&](const auto& a, const auto& b) { return key(a) < key(b); });
}

void PopupShop::OnSelect() {
  selectedItem = lstItems->selectedItem ? lstItems->selectedItem->GetData<ItemData>() : nullptr;
  Render();
}

void PopupShop::Render() {
  SetVisible(nodeSelectedItem, bool(selectedItem));
  SetButtonInteractive(btnBuy, bool(selectedItem));
  auto row = selectedItem ? Table::GetItemByCode(selectedItem->code) : nullptr;
  if (!row) return;
  nodeSelectedItem->SetData(selectedItem);
  SetText(txtSelectedItemName, Core::res()->GetItemName(row));
  SetText(txtSelectedItemDesc, Core::res()->GetItemDesc(row));
  SetText(inputField, std::to_string(selectedAmount));
  SetText(txtCost, Common::ConvertCommaNumber(Table::TotalPrice(row->cost, selectedAmount)));
}

void PopupShop::SetAmount(int amount) {
  selectedAmount = amount;
  Render();
}

void PopupShop::OnItemBuy() {
  if (!selectedItem) return;
  Core::sound()->Effect("osv_effect_buy");
  Mutate(
      goMain, [this] { return APIService::ShopItemsBuy(selectedItem->code, selectedAmount); },
      &PopupShop::Render);
}

void PopupShop::ToastPurchase(int code, int amount) {
  Core::ui()->AddToast(Common::GetI2Text("toast_buy_item",
                                         Common::GetI2Text("item_" + std::to_string(code)),
                                         Common::ConvertCommaNumber(int64_t(amount))));
}

}  // namespace ostravel

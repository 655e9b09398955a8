#include "alliance/panel_ally_shop.h"

#include <algorithm>

#include "alliance/pages.h"
#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "shop/popup_shop.h"
#include "state/alliance_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/number_field.h"

namespace ostravel {

FIELDS(AllianceShelf, UI, lstItem, nodeSelectedItem, txtSelectedItemName, txtSelectedItemDesc,
       btnMinus, btnPlus, inputField, btnBuy, contents, boxSelectAmount, goEmptyItems, txtMyAP,
       txtNeedAP)
FIELDS(PanelAllyShop, AllianceShelf, btnMax)
FIELDS(PanelAllyShopSupply, AllianceShelf)

void AllianceShelf::Start() {
  lstItem->SetHandler(Handler(this, &AllianceShelf::OnSelect));
  AddClick(btnMinus, [this] { SetAmount(std::max<int64_t>(1, selectedAmount - 1)); });
  AddClick(btnPlus, [this] { SetAmount(selectedAmount + 1); });
  AddClick(btnBuy, Handler(this, [this] {
             if (selectedItem)
               Mutate([this] { return OnItemPurchase(); }, &AllianceShelf::RefetchAfterPurchase,
                      &AllianceShelf::RefetchAfterPurchase);
           }));
  BindNumberField(inputField, {this, &AllianceShelf::SetAmount});
  Listen("s/alliance/shop/update", &AllianceShelf::Refetch);  // others buy, too
  EnableAmountAndBuyButtons(false);
}

void AllianceShelf::SetAmount(int64_t amount) {
  selectedAmount = std::clamp<int64_t>(amount, 0, StockOrUnlimited());
  Render();
}

// Leaders restock without a limit, except for what the request can hold.
int64_t AllianceShelf::StockOrUnlimited() const { return INT32_MAX; }

void AllianceShelf::EnableAmountAndBuyButtons(bool enabled) {
  for (auto& button : {btnMinus, btnPlus, btnBuy}) SetButtonInteractive(button, enabled);
}

void AllianceShelf::SelectFirst() {
  auto first = lstItem->GetFirst();
  SetVisible(Ptr<Node>(nodeSelectedItem->node()->parent()), bool(first));
  SetVisible(boxSelectAmount, bool(first));
  SetVisible(goEmptyItems, !first);
  EnableAmountAndBuyButtons(bool(first));
  if (first) return lstItem->Select(first);
  selectedItem = nullptr;
  ClearContents();
  for (auto& text : {txtSelectedItemName, txtSelectedItemDesc, txtNeedAP}) SetText(text, "");
  SetText(inputField, "");
}

void AllianceShelf::OnSelect() {
  selectedItem = lstItem->selectedItem ? lstItem->selectedItem->GetData<AllianceShopItemData>()
                                       : Ref<AllianceShopItemData>();
  if (selectedItem) nodeSelectedItem->SetData(selectedItem);
  Render();
}

void AllianceShelf::Render() {
  SetText(txtMyAP, AvailablePoints());
  auto row = selectedItem ? Table::GetItemByCode(selectedItem->code) : nullptr;
  if (!row) return;
  selectedAmount = std::min(selectedAmount, StockOrUnlimited());
  SetText(txtSelectedItemName, Core::res()->GetItemName(row));
  SetText(txtSelectedItemDesc, Core::res()->GetItemDesc(row));
  SetText(inputField, std::to_string(selectedAmount));
  SetText(txtNeedAP, Common::ConvertCommaNumber(Table::TotalPrice(Price(*row), selectedAmount)));
  SetButtonInteractive(btnBuy, selectedAmount > 0);
}

// --- for members

void PanelAllyShop::Start() {
  node()->Add<ShopPage>();
  AllianceShelf::Start();
  AddClick(btnMax, &PanelAllyShop::OnAmountMax);
  WatchQuery(
      node(), [] { return APIService::AllianceShopList(); }, &PanelAllyShop::OnAllianceShopList);
}

void PanelAllyShop::EnableAmountAndBuyButtons(bool enabled) {
  AllianceShelf::EnableAmountAndBuyButtons(enabled);
  SetButtonInteractive(btnMax, enabled);
}

int PanelAllyShop::Price(const JDItem& row) const { return row.ap_2; }

std::string PanelAllyShop::AvailablePoints() const {
  return Common::GetI2Text("num_item", Common::ConvertCommaNumber(int64_t(alliancePoint)));
}

int64_t PanelAllyShop::StockOrUnlimited() const {
  return selectedItem
             ? std::clamp<int64_t>(selectedItem->amount, 0, AllianceShelf::StockOrUnlimited())
             : 0;
}

// Selects the largest amount that is available and affordable.
void PanelAllyShop::OnAmountMax() {
  auto row = selectedItem ? Table::GetItemByCode(selectedItem->code) : nullptr;
  if (row)
    SetAmount(std::min(StockOrUnlimited(), Table::AffordableAmount(alliancePoint, Price(*row))));
}

void PanelAllyShop::OnSelect() {
  inputField->FinishEditing();  // the number was meant for the previous item
  selectedAmount = 1;
  AllianceShelf::OnSelect();
}

void PanelAllyShop::OnAllianceShopList(const JSONObject& json) {
  itemList = ReadList<Ref<AllianceShopItemData>>(json["allianceShopItems"]);
  std::stable_sort(itemList.begin(), itemList.end(),
                   [](const auto& a, const auto& b) { return a->code < b->code; });
  alliancePoint = json["alliancePoint"].Int();
  const bool begins = std::exchange(bought, false) && !inputField->focused();
  const int before = lstItem->selectedIndex;
  lstItem->Renew(itemList);
  const int now = lstItem->selectedIndex;
  if (before < 0 || itemList.empty())
    SelectFirst();
  else if (now >= 0 && !begins)
    AllianceShelf::OnSelect();  // with the selected amount
  else
    lstItem->Select(now < 0 ? before : now);
  Render();
}

void PanelAllyShop::RefetchAfterPurchase() {
  bought = true;
  Refetch();
}

APIService::Mutation PanelAllyShop::OnItemPurchase() {
  Core::sound()->Effect("osv_effect_buy");
  return APIService::AllianceShopBuy(selectedItem->code, int(selectedAmount));
}

// --- for leaders

void PanelAllyShopSupply::Start() {
  AllianceShelf::Start();
  // Donations bring points
  WatchQuery(node(), [] { return APIService::AllianceShopSupplyList(); },
             &PanelAllyShopSupply::OnAllianceShopSupplyList, {"s/alliance/level/update"});
}

int PanelAllyShopSupply::Price(const JDItem& row) const { return row.ap_1; }

std::string PanelAllyShopSupply::AvailablePoints() const {
  return Common::ConvertCommaNumber(int64_t(ap));
}

void PanelAllyShopSupply::OnAllianceShopSupplyList(const JSONObject& json) {
  itemList = ReadList<Ref<AllianceShopItemData>>(json["items"]);
  ap = json["ap"].Int();
  if (!lstItem->selectedItem) {
    lstItem->Set(itemList);
    SelectFirst();
  }
  Render();
}

APIService::Mutation PanelAllyShopSupply::OnItemPurchase() {
  return APIService::AllianceShopSupply(selectedItem->code, int(selectedAmount));
}

}  // namespace ostravel

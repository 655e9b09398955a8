#include "shop/popup_need_items.h"

#include <algorithm>

#include "cards/node_item.h"
#include "net/api_shop.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupNeedItems, BackPopup, nodeItem, txtNum, btnBuy, txtCost)

void PopupNeedItems::SetInfo(int code, int amount) {
  itemCode = code;
  needAmount = amount;
  wanted = int64_t(amount) + Data()->GetNumItem(code);
  Render();
}

void PopupNeedItems::Start() {
  Listen("s/item/update", &PopupNeedItems::OnItemUpdate);
  AddClick(btnBuy, &PopupNeedItems::OnClickBuy);
}

// The player may gain some meanwhile.
void PopupNeedItems::OnItemUpdate() {
  const int64_t missing = wanted - Data()->GetNumItem(itemCode);
  needAmount = int(std::min<int64_t>(needAmount, missing));
  needAmount > 0 ? Render() : Close();
}

void PopupNeedItems::Render() {
  auto row = Table::GetItemByCode(itemCode);
  if (!row) return;
  nodeItem->ShowWithoutAmount(itemCode);
  SetText(txtNum, Core::res()->GetItemName(row) + " X " + Common::ConvertCommaNumber(needAmount));
  SetText(txtCost, Common::ConvertCommaNumber(Table::TotalPrice(row->cost, needAmount)));
}

void PopupNeedItems::OnClickBuy() {
  Core::sound()->Effect("osv_effect_buy");
  APIService::ShopItemsBuy(itemCode, needAmount);
  Close();
}

}  // namespace ostravel

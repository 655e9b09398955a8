#include "cards/node_resource_use.h"

#include <algorithm>

#include "cards/node_item.h"
#include "net/api_items.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "shop/popup_package.h"
#include "state/chain_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/item_sound.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeResourceUse, Item, nodeItem, txtTitle, txtDesc, txtOwn, ifMultiUse, objBtnUse,
       objBtnMultiUse, objBtnBuyUse, objBtnUse10, objBtnUse100, txtCost, txtMultiUse, mData)

List<Ref<ItemData>> NodeResourceUse::ItemsWithAbility(int ability) {
  List<Ref<ItemData>> things, missing;
  for (auto& row : Table::items()) {
    if (row->ability_1 != ability) continue;
    auto item = Data()->GetItemData(row->code);
    const bool owned = item && item->amount > 0;
    if (!owned) {
      item = Make<ItemData>();
      item->code = row->code;
    }
    (owned ? things : missing).Add(item);
  }
  for (auto& item : missing) things.Add(item);
  return things;
}

// --- drawing

void NodeResourceUse::SetData(const Ref<Record>& record) {
  const int before = mData ? mData->code : 0;
  mData = record.As<ItemData>();
  nodeItem->ShowWithoutAmount(mData->code);
  SetAmount(mData->code == before ? inputMultiUse : 1);
  SetVisible(objBtnMultiUse, false);
  SetVisible(objBtnUse10, false);
  SetVisible(objBtnUse100, false);
  Render();
}

// Limits the amount to what the player owns. Without any, offers one to buy, with its price.
void NodeResourceUse::SetAmount(int64_t amount) {
  inputMultiUse = int(std::clamp<int64_t>(amount, 1, std::max<int64_t>(1, mData->amount)));
  SetText(ifMultiUse, "X" + std::to_string(inputMultiUse));
}

bool NodeResourceUse::IsLandPoints() const {
  constexpr int kLandPoints = 121;
  auto row = Table::GetItemByCode(mData->code);
  return row && row->ability_1 == kLandPoints;
}

void NodeResourceUse::Render() {
  auto row = Table::GetItemByCode(mData->code);
  if (!row) return;
  SetText(txtTitle, Core::res()->GetItemName(row));
  SetText(txtDesc, Core::res()->GetItemDesc(row));
  SetText(txtOwn, Common::GetI2Text("num_item", Common::ConvertCommaNumber(mData->amount)));
  SetText(txtCost, Common::ConvertCommaNumber(row->cost));
  bool owned = mData->amount >= 1, land = IsLandPoints();
  SetVisible(txtOwn, owned || land);
  SetVisible(objBtnUse, owned || land);
  if (land) SetButtonImages(objBtnUse, "Image/btn/btn80_yellow");
  SetButtonInteractive(objBtnUse, owned && !rests);
  SetButtonInteractive(objBtnBuyUse, !rests);
  SetVisible(objBtnBuyUse, !owned && !land);
  SetVisible(ifMultiUse, owned && !rests);
}

void NodeResourceUse::SetMultiUseInfo(int64_t needResource) {
  auto row = Table::GetItemByCode(mData->code);
  if (!row || row->ability_value_1 <= 0) return;
  auto count = int64_t(double(needResource) / double(row->ability_value_1));
  int code = mData->code;
  // Packs cover the missing amount completely. Points are only used as far as none is wasted.
  if ((code >= Consts::ItemCode::food_1k && code <= Consts::ItemCode::gold_10m) ||
      (code >= Consts::ItemCode::food_50m && code <= Consts::ItemCode::gold_100m))
    ++count;
  count = std::min(count, mData->amount);
  numMultiUse = int(std::clamp<int64_t>(count, 0, 1'000'000'000));
  SetVisible(objBtnMultiUse, numMultiUse > 0);
  SetText(txtMultiUse, "X" + Common::ConvertCommaNumber(numMultiUse));
}

void NodeResourceUse::SetMultiUseInfo() {
  if (mData->amount >= 10) SetVisible(objBtnUse10, true);
  if (mData->amount >= 100) SetVisible(objBtnUse100, true);
}

void NodeResourceUse::DisableRow() {
  rests = true;
  Render();
}

// --- spending

void NodeResourceUse::Start() {
  AddClick(objBtnUse, &NodeResourceUse::OnClickUse);
  AddClick(objBtnBuyUse, &NodeResourceUse::OnClickUse);
  AddClick(objBtnMultiUse, &NodeResourceUse::OnClickMultiUse);
  auto several = [this](int amount) {
    Data()->usedResourceItemCode = mData->code;
    UseOrBuy(amount);
  };
  AddClick(objBtnUse10, [several] { several(10); });
  AddClick(objBtnUse100, [several] { several(100); });
  BindNumberField(ifMultiUse, {this, &NodeResourceUse::SetAmount});
}

void NodeResourceUse::OnClickUse() {
  auto data = Data();
  data->usedResourceItemCode = mData->code;
  auto row = Table::GetItemByCode(mData->code);
  if (mData->amount >= 1 || (row && data->kingdom->crystal >= row->cost))
    return UseOrBuy(inputMultiUse);
  if (IsLandPoints()) return;
  AskPlayer("", Common::GetI2Text("error_insufficient_crystal"), Handler::Detached([] {
              Core::ui()->ClearPopups();
              Core::ui()->Open<PopupPackage>();
            }));
}

void NodeResourceUse::OnClickMultiUse() {
  if (numMultiUse <= 0) return;
  Data()->usedResourceItemCode = 0;
  UseOrBuy(numMultiUse);
}

void NodeResourceUse::UseOrBuy(int amount) {
  bool owned = mData->amount >= 1;
  if (IsLandPoints()) {
    const int land = SessionState<ChainState>()->landId;
    if (owned)
      Mutate([=, code = mData->code] { return APIService::UseDevPoint(land, code, amount); },
             &UI::Render, &UI::Render);
    return;
  }
  if (owned) ItemSound::PlayUse(mData->code);
  Mutate(
      [owned, code = mData->code, amount] {
        return owned ? APIService::ItemUse(code, amount) : APIService::ItemBuyUse(code, amount);
      },
      &UI::Render, &UI::Render);
}

}  // namespace ostravel

#include "kingdom/popup_resource.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "cards/node_item.h"
#include "cards/node_resource_use.h"
#include "net/api_items.h"
#include "services/common.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupResource, BackPopup, imgResource, popupBase, goInfo, barNeedResource, txtNeedResource,
       goMain, lstView)
FIELDS(PopupActionPoint, BackPopup, barNeedResource, txtNeedResource, lstView)

namespace {

using Ability = Consts::AbilityCode;

Ref<ItemData> MakeUnownedItem(int itemCode) {
  auto item = Make<ItemData>();
  item->code = itemCode;
  return item;
}

Ref<ItemData> FindOwnedItem(int code) {
  for (auto& item : Data()->items)
    if (item->code == code && item->amount > 0) return item;
  return nullptr;
}

}  // namespace

// --- resources

void PopupResource::Start() {
  auto data = Data();
  data->usedResourceItemCode = 0;
  Listen("/item/use", &PopupResource::OnItemList);
  Listen("/item/buyuse", &PopupResource::OnItemBuyUse);
  Listen("s/item/update", &PopupResource::OnItemUpdate);
  Listen("s/resource/update", &PopupResource::OnResourceUpdate);
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupResource::OnChangeTab));
  Query(lstView->node(), APIService::ItemList, &PopupResource::OnItemList,
        &PopupResource::OnItemList);
}

void PopupResource::SetData(int index) {
  SetVisible(goInfo, false);
  insufficientResources.clear();
  SelectTab(index);
}

void PopupResource::SetData(const List<int64_t>& needed) {
  insufficientResources = needed;
  SetVisible(goInfo, true);
  int first = -1, count = 0;
  for (int i = 0; i < popupBase->objTab.Count(); ++i) {
    bool wanted = needed.Get(i) > 0;
    SetVisible(popupBase->objTab[i], wanted);
    if (wanted && count++ == 0) first = i;
  }
  SetVisible(popupBase, count > 1);  // a single tab is hidden
  SelectTab(std::max(0, first));
}

void PopupResource::SelectTab(int index) {
  if (index != popupBase->GetSelectTabIdx()) popupBase->SetSelectTabIdx(index);
  OnChangeTab();
}

void PopupResource::OnChangeTab() {
  resourceIdx = popupBase->GetSelectTabIdx();
  SetImage(imgResource, Core::res()->GetResourceSpr(resourceIdx));
  before = 0;
  SetItemList();
  lstView->ScrollToTop();  // owned items are at the top
}

// Remembers the last used pack. Its reply and the pushes about pack and resources come in any
// order.
void PopupResource::TakeOverUsedItemCode() {
  int& code = Data()->usedResourceItemCode;
  if (code == 0) return;
  usedCode = std::exchange(code, 0);
  flown = false;
}

void PopupResource::SetItemList() {
  TakeOverUsedItemCode();
  RefreshResource(false);
  itemList.clear();
  int ability = Ability::food + resourceIdx;  // wood, stone and gold follow
  for (auto& row : Table::items())
    if (row->ability_1 == ability)
      if (auto item = FindOwnedItem(row->code)) itemList.Add(item);
  for (auto& row : Table::items())
    if (row->ability_1 == ability && row->shop == 1) itemList.Add(MakeUnownedItem(row->code));
  lstView->Renew(itemList);
  OfferMultiUseAfterFirst();
}

// After the first pack, offers to open several at once.
void PopupResource::OfferMultiUseAfterFirst() {
  auto row = LastUsedRow();
  if (!row) return;
  if (insufficientResources.empty()) return row->SetMultiUseInfo();
  int64_t missing =
      insufficientResources.Get(resourceIdx) - Data()->kingdom->resources.Get(resourceIdx);
  if (missing > 0)
    row->SetMultiUseInfo(missing);
  else
    SetVisible(row->objBtnMultiUse, false);
}

Ptr<NodeResourceUse> PopupResource::LastUsedRow() const {
  for (int i = 0; usedCode != 0 && i < std::min(itemList.Count(), lstView->items.Count()); ++i)
    if (itemList[i]->code == usedCode) return lstView->Get<NodeResourceUse>(i);
  return nullptr;
}

void PopupResource::RefreshResource(bool isOnResourceUpdate) {
  if (insufficientResources.empty()) return;
  int64_t owned = Data()->kingdom->resources.Get(resourceIdx);
  int64_t needed = insufficientResources.Get(resourceIdx);
  if (isOnResourceUpdate && before > 0 && owned > before)
    FloatingText::Show(txtNeedResource, owned - before);
  bool enough = owned >= needed;
  before = enough ? 0 : owned;
  SetImage(barNeedResource->fill, enough ? "Image/img/gauge_green" : "Image/img/gauge_red");
  barNeedResource->SetValue(enough ? 1 : float(owned) / float(needed));
  SetText(txtNeedResource,
          enough ? Common::GetI2Text("Enough")
                 : Common::ConvertCommaNumber(owned) + "/" + Common::ConvertCommaNumber(needed));
}

// Animates the gained resources once.
void PopupResource::AnimateGain() {
  TakeOverUsedItemCode();
  auto row = flown ? nullptr : LastUsedRow();
  if (!row) return;
  flown = true;
  On<GoodsWon>::Publish({row->nodeItem->node()->WorldPosition(), resourceIdx, 5});
}

void PopupResource::OnItemList(const std::string&, const JSONObject& json) {
  if (json["result"].Bool())
    SetItemList();
  else
    Data()->usedResourceItemCode = 0;  // the request has failed
}

void PopupResource::OnItemBuyUse(const std::string& cmd, const JSONObject& json) {
  TakeOverUsedItemCode();
  if (json["result"].Bool() && usedCode)
    Core::ui()->AddToast(Common::GetI2Text(
        "toast_buy_item", Common::GetI2Text("item_" + std::to_string(usedCode)), 1));
  OnItemList(cmd, json);
}

void PopupResource::OnItemUpdate(const std::string&, const JSONObject&) {
  AnimateGain();
  SetItemList();
}

void PopupResource::OnResourceUpdate(const std::string&, const JSONObject&) {
  RefreshResource(true);
  AnimateGain();
  OfferMultiUseAfterFirst();
}

// --- action points

void PopupActionPoint::Start() {
  ListenSuccess("/item/use", &PopupActionPoint::SetItemList);
  ListenSuccess("/item/buyuse", &PopupActionPoint::SetItemList);
  Listen("s/item/update", &PopupActionPoint::OnItemUpdate);
  Listen("s/actionPoint/update", &PopupActionPoint::OnActionPointUpdate);
  EveryFixedFrame(Handler(this, &PopupActionPoint::UpdateActionPoint));
  SetItemList();
  Query(nullptr, APIService::ItemList, &PopupActionPoint::SetItemList);
}

void PopupActionPoint::UpdateActionPoint() {
  auto data = Data();
  if (!data->kingdom->actionPoint) return;
  const int points = data->GetActionPoint(), most = data->GetMaxActionPoint();
  SetText(txtNeedResource,
          Common::ConvertCommaNumber(points) + " / " + Common::ConvertCommaNumber(most));
  barNeedResource->SetValue(points < most ? float(points) / float(most) : 1);
}

void PopupActionPoint::SetItemList() {
  Render();
  itemList.clear();
  for (auto& row : Table::items())
    if (row->ability_1 == Ability::action_point_refill)
      if (auto item = FindOwnedItem(row->code)) itemList.Add(item);
  for (auto& row : Table::items())
    if (row->ability_1 == Ability::action_point_refill &&
        std::none_of(itemList.begin(), itemList.end(),
                     [&row](const auto& item) { return item->code == row->code; }))
      itemList.Add(MakeUnownedItem(row->code));
  lstView->Renew(itemList);
}

}  // namespace ostravel

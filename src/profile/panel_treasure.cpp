#include "profile/panel_treasure.h"

#include <algorithm>
#include <tuple>

#include "cards/node_item.h"
#include "cards/treasures.h"
#include "net/api_treasures.h"
#include "profile/popup_treasure_info.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_codes.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/tooltips.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeEquipItem, Item, nodeItem, goBG, goLock, txtLockLv)
FIELDS(PanelTreasure, UI, objTabText, objTab, lstItems, lstEquippedTreasures, abilityInfo)

namespace {

constexpr int kPlaces = 6;

// 0 if no level unlocks the slot.
int TreasureHouseLevelFor(int slot) {
  for (int level = 1; level <= Consts::Global::MaxBuildingLevel; level++) {
    auto row = Table::GetBuildingInfo(Consts::BuildingCode::treasurehouse, level);
    if (row && row->ability_value_1 > float(slot)) return level;
  }
  return 0;
}

void ToastTreasureHouseLevelFor(int slot) {
  Core::ui()->AddToast(Common::GetI2Text(
      "research_waits", Core::res()->GetBuildingName(Consts::BuildingCode::treasurehouse) + " Lv." +
                            std::to_string(TreasureHouseLevelFor(slot))));
}

List<Ref<ItemData>> AllTreasures() {
  List<Ref<ItemData>> all;
  for (auto& row : Table::GetItemsByType(Consts::ItemType::treasure)) {
    if (Common::GetItemGroup(row->code) != Consts::ItemGroup::treasure) continue;
    auto own = Data()->GetTreasureData(row->code);
    if (!own) {
      own = Make<ItemData>();
      own->code = row->code;
    }
    all.Add(own);
  }
  return all;
}

// Sorts worn treasures first, then owned ones, then those with pieces.
void Sort(List<Ref<ItemData>>& treasures) {
  using Key = std::tuple<bool, bool, int, bool, int, int>;
  std::vector<std::pair<Key, Ref<ItemData>>> keyed;
  for (auto& one : treasures) {
    auto row = one->jdItem();
    const int grade = row ? row->grade : 0;
    if (one->amount > 0)
      keyed.emplace_back(Key{false, !one->equipped, -grade, !one->IsUpgradable(), -one->level,
                             -one->GetSkillLevel()},
                         one);
    else
      keyed.emplace_back(Key{true, one->piece <= 0, -grade, false, 0, 0}, one);
  }
  std::stable_sort(keyed.begin(), keyed.end(), [](auto& a, auto& b) { return a.first < b.first; });
  treasures.clear();
  for (auto& [key, one] : keyed) treasures.Add(one);
}

}  // namespace

// --- slot

void NodeEquipItem::SetData(const Ref<Record>& record) {
  data = record.As<EquippedTreasureData>();
  if (data) Render();
}

void NodeEquipItem::SetLock(bool lock) {
  SetVisible(goLock, lock);
  SetText(txtLockLv, "Lv." + std::to_string(TreasureHouseLevelFor(index)));
}

void NodeEquipItem::Start() {
  nodeItem->StopUpdate();  // otherwise it would show the player's own treasure
  AddClick(node(), [this] { Select(); });
}

void NodeEquipItem::Render() {
  if (!data) return;
  SetVisible(nodeItem, bool(data->item));
  SetVisible(goBG, !data->item);
  if (!data->item) return;
  nodeItem->SetData(data->item);
  SetVisible(nodeItem->imgEquip, false);  // all treasures in slots are worn
}

void NodeEquipItem::Fill(const Ptr<ListView>& list, const List<Ref<EquippedTreasureData>>& places) {
  list->Set(places);
  for (int i = places.Count(); i < kPlaces; i++) {
    auto closed = list->CreateItem(Core::res()->Instant("NodeEquipItem150", Ptr<Node>()), nullptr);
    if (auto* place = dynamic_cast<NodeEquipItem*>(closed.get())) {
      SetVisible(place->nodeItem, false);
      place->SetLock(true);
    }
  }
}

// --- all treasures

void PanelTreasure::Start() {
  ListenSuccess("/kingdom/treasure/list", &PanelTreasure::RefreshListAndReselectPage);
  Listen("/kingdom/treasure/page", &PanelTreasure::OnPageSwitched);
  ListenSuccess("/kingdom/treasure/equip", &PanelTreasure::OnChanged);
  ListenSuccess("/kingdom/treasure/upgrade", &PanelTreasure::OnChanged);
  Listen("s/item/update", &PanelTreasure::OnItemUpdate);
  for (auto& tab : objTabText) AddClick(tab, [this, tab] { OnClickTreasureTab(tab); });
  lstItems->SetHandler(
      Handler(this, [this] { OpenCard(lstItems->selectedItem->GetData<ItemData>()); }));
  lstEquippedTreasures->SetHandler(Handler(this, [this] {
    auto& chosen = lstEquippedTreasures->selectedItem;
    auto place = chosen->GetData<EquippedTreasureData>();
    if (!place) return ToastTreasureHouseLevelFor(chosen->index);
    if (place->item) OpenCard(place->item);
  }));
  SelectPageTab(Data()->treasurePage);
  Query(
      nullptr, [] { return APIService::TreasureList(); }, nullptr);
}

// Opens the card with the treasure's own record, which knows whether it is worn; the copy in a slot
// doesn't.
void PanelTreasure::OpenCard(const Ref<ItemData>& treasure) {
  auto own = Data()->GetTreasureData(treasure->code);
  if (auto card = Core::ui()->Open<PopupTreasureInfo>()) card->SetInfo(own ? own : treasure);
}

// A treasure was made or upgraded. The push may come after the reply.
void PanelTreasure::OnItemUpdate() {
  const int code = Data()->updateItem->item->code;
  if (Common::GetItemGroup(code) == Consts::ItemGroup::treasure) RefreshTreasureList(false);
}

void PanelTreasure::RefreshTreasureList(bool resetScroll) {
  itemList = AllTreasures();
  Sort(itemList);
  equippedList = Data()->equippedTreasures;
  lstItems->Unselect();
  lstItems->Renew(itemList);
  for (auto& item : lstItems->items)
    if (auto* cell = dynamic_cast<NodeItem*>(item.get())) {
      cell->UpgradeVisible(true);
      cell->Render();
    }
  NodeEquipItem::Fill(lstEquippedTreasures, equippedList);
  abilityInfo->SetInfo(Treasures::Sum(equippedList));
  if (resetScroll) lstItems->ScrollToTop();
}

// --- pages

void PanelTreasure::SelectPageTab(int page) {
  tabIdx = page;
  for (int i = 0; i < objTab.Count(); i++) SetVisible(objTab[i], i == page);
}

// Requests one page at a time, even if the player taps faster.
void PanelTreasure::OnClickTreasureTab(const Ptr<Node>& tab) {
  SelectPageTab(objTabText.IndexOf(tab));
  if (turning < 0) SendPageSwitch();
}

void PanelTreasure::SendPageSwitch() {
  APIService::Mutation order;
  Mutate(
      lstEquippedTreasures->node(), [&] { return order = APIService::TreasurePage(tabIdx); },
      nullptr);
  if (order && order->isMutation) turning = tabIdx;
}

// Selects the current page, unless the player has just chosen another one.
void PanelTreasure::RefreshListAndReselectPage() {
  RefreshTreasureList(false);
  const int page = Data()->treasurePage;
  if (turning >= 0 || page < 0 || page >= objTabText.Count()) return;
  SelectPageTab(page);
  APIService::TreasurePage(page);
}

// If the server refuses a page, the old one stays.
void PanelTreasure::OnPageSwitched(const JSONObject& json, const Ref<cRequest>& request) {
  const bool turned = json["result"].Bool();
  const int page = Data()->treasurePage;
  const bool chosen = request && request->param["page"].Int() == turning;
  if (chosen) {
    turning = -1;
    if (turned && page != tabIdx) return SendPageSwitch();
    SelectPageTab(page);
  }
  if (turned) RefreshTreasureList(chosen);
}

}  // namespace ostravel

#include "profile/popup_treasure.h"

#include "cards/treasures.h"
#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "net/api_treasures.h"
#include "profile/panel_treasure.h"
#include "profile/popup_treasure_house.h"
#include "profile/popup_treasure_other.h"
#include "profile/popup_treasure_spec.h"
#include "quest/panel_chest.h"
#include "state/core_records.h"
#include "state/shop_records.h"
#include "ui/tabs.h"
#include "ui/tooltips.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupTreasure, BackPopup, mPopupBase, panelTreasure, panelChest)
FIELDS(PopupTreasureHouse, KingdomFocusPopup, mPopupBase, panelTreasure, panelChest,
       panelTreasureHouse)
FIELDS(PopupTreasureOther, BackPopup, mPopupBase, lstEquippedTreasures, abilityInfo)

namespace {
constexpr int kTreasures = 0, kChests = 1;  // tabs
}

// --- from the profile

void PopupTreasure::Start() {
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupTreasure::ChangeTab));
  ChangeTab();
}

void PopupTreasure::ChangeTab() {
  const int tab = mPopupBase->GetSelectTabIdx();
  SetVisible(panelTreasure, tab == kTreasures);
  SetVisible(panelChest, tab == kChests);
  if (tab == kTreasures) panelTreasure->RefreshTreasureList(true);
  if (tab == kChests) panelChest->Render();
}

// --- from the city

void PopupTreasureHouse::SetInfo(int position, int selectTab) {
  if (position == -1) return;
  KingdomFocusPopup::SetInfo(position);
  mPopupBase->SetSelectTabIdx(selectTab);
}

void PopupTreasureHouse::Start() {
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupTreasureHouse::ChangeTab));
  KingdomFocusPopup::Start();
  ChangeTab();
}

void PopupTreasureHouse::ChangeTab() {
  const int tab = mPopupBase->GetSelectTabIdx();
  for (int i = 0; i < panelTreasureHouse.Count(); i++) SetVisible(panelTreasureHouse[i], i == tab);
  if (tab == kTreasures) panelTreasure->RefreshTreasureList(true);
  if (tab == kChests) panelChest->Render();
}

// --- another lord's treasures

void PopupTreasureOther::Start() {
  lstEquippedTreasures->SetHandler(Handler(this, &PopupTreasureOther::OnSelect));
  Render();
  Query(
      lstEquippedTreasures->node(), [this] { return APIService::TreasureList(kingdomId); },
      &PopupTreasureOther::OnTreasures);
}

void PopupTreasureOther::OnTreasures(const JSONObject& json) {
  equippedList = ReadList<Ref<EquippedTreasureData>>(json["equipped"]);
  Render();
}

void PopupTreasureOther::Render() {
  NodeEquipItem::Fill(lstEquippedTreasures, equippedList);
  abilityInfo->SetInfo(Treasures::Sum(equippedList));
}

void PopupTreasureOther::OnSelect() {
  auto place = lstEquippedTreasures->selectedItem->GetData<EquippedTreasureData>();
  if (!place || !place->item) return;
  if (auto card = Core::ui()->Open<PopupTreasureSpec>()) card->SetInfo(place->item);
}

}  // namespace ostravel

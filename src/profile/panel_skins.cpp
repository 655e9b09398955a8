#include "profile/panel_skins.h"

#include "chain/outside_handlers.h"
#include "net/api_skins.h"
#include "profile/skins.h"
#include "state/core_records.h"

namespace ostravel {

FIELDS(SkinPage, UI, lstSkins)
FIELDS(PanelSkins, SkinPage, btnChange)

void SkinPage::Wake() {
  lstSkins->SetHandler(Handler(this, [this] {
    selectCallback(SelectedSkin());
    OnSkinSelected();
  }));
}

void SkinPage::UnselectAndRefetch() {
  lstSkins->Unselect();
  FetchList(node());
}

void SkinPage::FetchList(const Ptr<Node>& area) {
  constexpr int kAll = 0;
  Query(
      area, [] { return APIService::SkinList(kAll); }, &SkinPage::ShowSkinsIfPageIsVisible);
}

// Only the visible page may change the castle's preview.
void SkinPage::ShowSkinsIfPageIsVisible(const JSONObject& json) {
  if (node()->active()) OnSkins(json);
}

void SkinPage::Show(const List<Ref<ItemData>>& fitting, int at, bool news) {
  news ? lstSkins->Renew(fitting) : lstSkins->Set(fitting);
  fitting.empty() ? selectCallback(nullptr) : lstSkins->Select(at);
}

Ref<ItemData> SkinPage::SelectedSkin() const {
  return lstSkins->selectedItem ? lstSkins->selectedItem->GetData<ItemData>() : nullptr;
}

// --- selection

void PanelSkins::Wake() {
  SkinPage::Wake();
  AddClick(btnChange, &PanelSkins::Change);
  // Skins may be on their way to or from the wallet.
  PollAfterOutsidePages(this, {this, [this] { FetchList(nullptr); }});
}

void PanelSkins::OnSkins(const JSONObject& json) {
  skins = Skins::Read(json);
  int worn = 0;
  for (int i = 0; i < skins.Count(); ++i)
    if (skins[i]->equipped) worn = i + 1;
  auto none = Make<ItemData>();
  none->code = -1;
  none->equipped = worn == 0;
  skins.Insert(0, none);
  lstSkins->Renew(skins);
  // Keeps the selected skin when the list is refetched.
  if (lstSkins->selectedItem) return lstSkins->Select(lstSkins->selectedIndex);
  lstSkins->Select(worn);
  lstSkins->ScrollToRow(*lstSkins->selectedItem);
}

void PanelSkins::OnSkinSelected() {
  selectedItem = SelectedSkin();
  SetButtonInteractive(btnChange, selectedItem && !selectedItem->equipped);
}

void PanelSkins::Change() {
  if (!selectedItem) return;
  auto wear = [this] {
    const bool none = selectedItem->code == -1;
    return none ? APIService::SkinEquip() : APIService::SkinEquip(selectedItem->_id);
  };
  Mutate(wear);
}

}  // namespace ostravel

#include "profile/panel_enchant_skin.h"

#include "cards/node_item.h"
#include "engine/data/text.h"
#include "net/api_skins.h"
#include "profile/popup_compose_skin.h"
#include "profile/popup_skin_enchant_info.h"
#include "profile/skins.h"
#include "services/common.h"
#include "services/core.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelEnchantSkin, SkinPage, txtHaveDsa, selectItem, btnEnchantInfo, panelUpgrade, txtBefore,
       txtAfter, panelNeedDsa, needItem, txtNeedDsa, txtPercentage, panelDesc, btnPlace, btnSelect,
       btnCancel, btnEnchant)

namespace {

int64_t OwnedDsa() {
  auto item = Data()->GetItemData(Consts::ItemCode::dsa);
  return item ? item->amount : 0;
}

}  // namespace

void PanelEnchantSkin::Wake() {
  SkinPage::Wake();
  Listen("s/item/update", &PanelEnchantSkin::Render);
  selectItem->StopUpdate();
  selectItem->SetCancelCallback(
      Callback<Ref<ItemData>>(this, [this](const Ref<ItemData>&) { SelectSkin(nullptr); }));
  needItem->ShowWithoutAmount(Consts::ItemCode::dsa);
  AddClick(btnCancel, [this] { SelectSkin(nullptr); });
  for (auto& button : {btnPlace, btnSelect})
    AddClick(button, [this] { SelectSkin(SelectedSkin()); });
  AddClick(btnEnchant, &PanelEnchantSkin::EnchantForDsa);
  AddClick(btnEnchantInfo, [this] {
    if (auto popup = Core::ui()->Popup<PopupSkinEnchantInfo>()) popup->SetData(selectedItem);
  });
  Render();
}

void PanelEnchantSkin::SetSkins(const JSONObject& json, bool afterEnchant) {
  skins = Skins::Read(json);
  const std::string chosen = selectedItem ? selectedItem->_id : "";
  selectedItem = nullptr;  // the skin may be used up on the page that combines skins
  List<Ref<ItemData>> fitting;
  int at = 0;
  for (auto& skin : skins) {
    const bool again = !chosen.empty() && skin->_id == chosen;
    if (again && afterEnchant) enchantItem = skin;
    if (Consts::ItemCode::CheckEventSkin(skin->code) ||
        skin->skinEnchantLevel >= Consts::Global::max_skin_enchant_level)
      continue;
    if (again) selectedItem = skin, at = fitting.Count();
    fitting.Add(skin);
  }
  Show(fitting, at, afterEnchant);
  Render();
}

void PanelEnchantSkin::SelectSkin(const Ref<ItemData>& skin) {
  selectedItem = skin;
  Render();
}

void PanelEnchantSkin::Render() {
  SetText(txtHaveDsa, OwnedDsa());
  auto row = selectedItem ? Table::GetSkinEnchantProb(selectedItem->skinEnchantLevel) : nullptr;
  for (auto& part : {btnEnchantInfo, panelUpgrade, panelNeedDsa, btnCancel})
    SetVisible(part, bool(row));
  SetVisible(selectItem, bool(row));
  for (auto& part : {panelDesc, btnSelect}) SetVisible(part, !row);
  SetButtonImages(btnEnchant, row ? "Image/btn/btn80_yellow_m" : "Image/btn/btn80_blue_m");
  SetButtonInteractive(btnEnchant, bool(row));
  SetButtonInteractive(btnSelect, bool(SelectedSkin()));
  if (!row) return;
  selectItem->SetData(selectedItem);
  SetText(txtBefore, selectedItem->skinEnchantLevel);
  SetText(txtAfter, selectedItem->skinEnchantLevel + 1);
  SetText(txtNeedDsa, "X " + Common::ConvertCommaNumber(row->dsa));
  SetText(txtPercentage, Common::GetI2Text("skin_enchant_percentage",
                                           FormatValue(double(row->prob) * 100, "0.##")));
}

void PanelEnchantSkin::EnchantForDsa() {
  auto row = selectedItem ? Table::GetSkinEnchantProb(selectedItem->skinEnchantLevel) : nullptr;
  if (!row) return;
  if (OwnedDsa() < row->dsa) return Core::ui()->AddToast(Common::GetI2Text("error_not_enough_dsa"));
  Mutate([this] { return APIService::EnchantSkin(selectedItem->_id); },
         &PanelEnchantSkin::OnEnchant);
}

void PanelEnchantSkin::OnEnchant(const JSONObject& json) {
  SetSkins(json, true);
  auto skin = std::exchange(enchantItem, nullptr);
  if (!skin) return;
  if (auto result = Core::ui()->Popup<PopupComposeSkin>())
    result->SetInfo(skin, true, json["enchant"]["result"].Bool());
}

}  // namespace ostravel

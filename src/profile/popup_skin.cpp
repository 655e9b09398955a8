#include "profile/popup_skin.h"

#include "field/panel_area.h"
#include "profile/panel_compose_skins.h"
#include "profile/panel_enchant_skin.h"
#include "profile/panel_skins.h"
#include "profile/skins.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "ui/main_background.h"
#include "ui/tabs.h"

namespace ostravel {

FIELDS(PopupSkin, MainPopup, panelLocation, imgGrade, txtSkinNo, txtSkinName, goSkinInfo, objStats,
       txtSkinKey, txtSkinValue, lstTab, panelSkins, panelComposeSkins, panelEnchantSkin)

namespace {

enum Tab { kWear, kCompose, kMythic, kEnchant };

}  // namespace

void PopupSkin::Set(const Ref<FieldObject>& castle, int tab) {
  if (!castle || !castle->occupied) return Hide();
  obj = castle->FromMap();
  oldSkin = obj->occupied->skin;
  oldSkinGrade = obj->occupied->skinGrade;
  oldSkinEnchant = obj->occupied->skinEnchantLevel;
  selectTab = tab;
  obj->Focus();
  panelLocation->Set(obj);
}

void PopupSkin::Start() {
  for (const char* path : {"/kingdom/skin/list", "/item/enchant/skin"})
    ListenSuccess(path, &PopupSkin::SetSkinToRestore);
  ListenSuccess("/kingdom/skin/equip", &PopupSkin::HideAfterEquip);
  UncoverMap();
  SetVisible(goSkinInfo, false);
  Callback<Ref<ItemData>> tryOn(this, [this](const Ref<ItemData>& skin) { OnSelect(skin); });
  for (SkinPage* page :
       {static_cast<SkinPage*>(panelSkins.get()), static_cast<SkinPage*>(panelComposeSkins.get()),
        static_cast<SkinPage*>(panelEnchantSkin.get())})
    page->SetSelectedCallback(tryOn);
  lstTab->SetHandler(Handler(this, &PopupSkin::OnTab));
  lstTab->Set(TabsOf({"EQUIP", "COMPOSE", "mythic_compose", "ENCHANT"}));
  lstTab->Select(selectTab);
}

// Removes the darkening of the map, so that the castle shows its real colours.
void PopupSkin::UncoverMap() {
  page = Find<UIPage>();
  if (page) page->SetVisible(false);
  auto shade = node()->parent()->HereOrBelow<MainBackground>();
  if (!shade) return;
  SetVisible(shade->imgBlur, false);
  SetVisible(shade->imgBack, false);
}

void PopupSkin::OnTab() {
  if (!obj) return Hide();
  selectTab = lstTab->selectedIndex;
  OnSelect(nullptr);
  const bool composes = selectTab == kCompose || selectTab == kMythic;
  SetVisible(panelSkins, selectTab == kWear);
  SetVisible(panelComposeSkins, composes);
  SetVisible(panelEnchantSkin, selectTab == kEnchant);
  if (selectTab == kWear) panelSkins->UnselectAndRefetch();
  if (composes) panelComposeSkins->SetMythic(selectTab == kMythic);
  if (selectTab == kEnchant) panelEnchantSkin->UnselectAndRefetch();
}

// --- preview

void PopupSkin::OnSelect(const Ref<ItemData>& skin) {
  selectedItem = skin;
  Render();
}

void PopupSkin::Render() {
  const bool none = !selectedItem || selectedItem->code == -1;
  SetVisible(goSkinInfo, !none);
  if (!selectedItem) return EndPreview();
  const ItemData& skin = *selectedItem;
  triedOn = none ? Look() : Look{skin.code, skin.grade, skin.skinEnchantLevel};
  Preview(*triedOn);
  if (none) return;
  const std::string code = std::to_string(skin.code);
  SetImage(imgGrade, Core::res()->GetSkinTitleBG(skin.grade));
  SetText(txtSkinNo, Common::GetI2Text("item_" + code));
  SetText(txtSkinName, Common::GetI2Text("item_desc_" + code));
  Skins::ShowAbilities(skin, objStats, txtSkinKey, txtSkinValue);
}

void PopupSkin::Preview(const Look& look) {
  auto castle = obj ? obj->FromMap() : nullptr;
  if (!castle || !castle->occupied) return;
  castle->occupied->skin = look.skin;
  castle->occupied->skinGrade = look.grade;
  castle->occupied->skinEnchantLevel = look.enchant;
  castle->UpdateTile();
}

void PopupSkin::EndPreview() {
  triedOn.reset();
  Preview({oldSkin, oldSkinGrade, oldSkinEnchant});
}

// Pushes reset the castle to its real skin: restores the preview.
void PopupSkin::LateFrame() {
  auto castle = triedOn && obj ? obj->FromMap() : nullptr;
  if (!castle || !castle->occupied) return;
  const Occupied& told = *castle->occupied;
  if (Look{told.skin, told.skinGrade, told.skinEnchantLevel} == *triedOn) return;
  oldSkin = told.skin, oldSkinGrade = told.skinGrade, oldSkinEnchant = told.skinEnchantLevel;
  Preview(*triedOn);
}

// --- the castle's real skin

void PopupSkin::SetSkinToRestore(const JSONObject& json) {
  const Json& worn = json["equipped"];
  oldSkin = worn["code"].Int();
  oldSkinGrade = worn["grade"].Int();
  oldSkinEnchant = worn["skinEnchantLevel"].Int();
}

void PopupSkin::HideAfterEquip(const JSONObject& json) {
  SetSkinToRestore(json);
  Hide();
}

void PopupSkin::Hide() {
  if (node()->destroyed()) return;
  MainPopup::Hide();
  if (obj) obj->FromMap()->Unfocus();
}

// Ends the preview, however the window closes.
void PopupSkin::OnDestroy() {
  EndPreview();
  if (page) page->SetVisible(true);
  MainPopup::OnDestroy();
}

}  // namespace ostravel

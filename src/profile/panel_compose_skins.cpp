#include "profile/panel_compose_skins.h"

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "net/api_skins.h"
#include "profile/popup_compose_skin.h"
#include "profile/skins.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelComposeSkins, SkinPage, lstSelectItemBg, lstNodeItem, imgResult, imgResultFrame,
       txtDesc, btnSelect, txtSelect, btnCompose)

namespace {

constexpr int kEpic = 3, kLegendary = 4, kMythic = 5;

}  // namespace

void PanelComposeSkins::Wake() {
  SkinPage::Wake();
  AddClick(btnSelect, &PanelComposeSkins::ToggleSelectedSkin);
  AddClick(btnCompose, &PanelComposeSkins::Compose);
  for (auto& place : lstSelectItemBg) AddClick(place, &PanelComposeSkins::Fill);
  for (auto& place : lstNodeItem) {
    place->StopUpdate();
    place->SetCancelCallback(Callback<Ref<ItemData>>(
        this, [this](const Ref<ItemData>& skin) { CancelComposeList(skin); }));
  }
}

void PanelComposeSkins::SetMythic(bool mythic) {
  IsMythic = mythic;
  SetImage(imgResult, Core::res()->GetGradeBG(mythic ? kMythic : kLegendary));
  SetImage(imgResultFrame, Core::res()->GetGradeFrame(mythic ? kMythic : kLegendary));
  lstComposeItem.clear();
  Render();
  UnselectAndRefetch();
}

void PanelComposeSkins::OnSkins(const JSONObject& json) {
  skins = Skins::Read(json);
  List<Ref<ItemData>> fitting;
  selectedItem = nullptr;
  for (auto& skin : skins) {
    if (skin->equipped) selectedItem = skin;
    if (skin->grade == (IsMythic ? kLegendary : kEpic)) fitting.Add(skin);
  }
  lstComposeItem.clear();
  Show(fitting, 0);
  Render();
}

void PanelComposeSkins::OnSkinSelected() {
  auto skin = SelectedSkin();
  if (skin && skin->nftStatus > 0)
    Core::ui()->TooltipDesc(lstSkins->selectedItem->node(), Common::GetI2Text("lock_nft_title"),
                            Common::GetI2Text("lock_nft"));
  Render();
}

void PanelComposeSkins::Render() {
  const int chosen = lstComposeItem.Count(), places = lstNodeItem.Count();
  for (int i = 0; i < places; ++i) {
    SetVisible(lstSelectItemBg[i], i >= chosen);
    SetVisible(lstNodeItem[i], i < chosen);
    if (i >= chosen) continue;
    lstNodeItem[i]->SetData(lstComposeItem[i]);
    SetVisible(lstNodeItem[i]->goChoose, false);  // only used in the list
  }
  auto picked = SelectedSkin();
  const bool taken = picked && lstComposeItem.Contains(picked), full = chosen == places;
  SetButtonImages(btnSelect, taken ? "Image/btn/btn80_gray" : "Image/btn/btn80_blue_m");
  SetText(txtSelect, Common::GetI2Text(taken ? "UNEQUIP" : "CHOOSE"));
  SetButtonInteractive(btnSelect,
                       taken || (picked && !picked->equipped && picked->nftStatus == 0 && !full));
  SetButtonImages(btnCompose, full ? "Image/btn/btn80_yellow_m" : "Image/btn/btn80_blue_m");
  SetButtonInteractive(btnCompose, full);
  constexpr int kPercent = 10;
  const char* promise = IsMythic ? "mythic_skin_percentage" : "skin_percentage";
  SetText(txtDesc, full ? Common::GetI2Text(promise, kPercent)
                        : Common::GetI2Text("skin_compose_select_desc"));
}

// --- selection

void PanelComposeSkins::AddComposeList(const Ref<ItemData>& skin) {
  if (!skin || lstComposeItem.Contains(skin)) return;
  skin->chooseCompose = true;
  lstComposeItem.Add(skin);
  lstSkins->Redraw();
  Render();
}

void PanelComposeSkins::RemoveComposeList(const Ref<ItemData>& skin) {
  if (!skin) return;
  skin->chooseCompose = false;
  lstComposeItem.Remove(skin);
  lstSkins->Redraw();
  Render();
}

void PanelComposeSkins::ToggleSelectedSkin() {
  auto skin = SelectedSkin();
  lstComposeItem.Contains(skin) ? RemoveComposeList(skin) : AddComposeList(skin);
}

// Puts the selected skin into a free place, or tells what is missing.
void PanelComposeSkins::Fill() {
  auto skin = SelectedSkin();
  if (skin && (skin->equipped || skin->nftStatus > 0))
    return Core::ui()->AddErrorToast("locked_skin");
  if (!skin || lstComposeItem.Contains(skin))
    return Core::ui()->AddToast(Common::GetI2Text("skin_compose_select_desc"));
  AddComposeList(skin);
}

// --- result

void PanelComposeSkins::Compose() {
  constexpr int kNeeded = 3;
  if (lstComposeItem.Count() != kNeeded) return;
  List<std::string> ids;
  for (auto& skin : lstComposeItem) ids.Add(skin->_id);
  Combine(ids);
}

void PanelComposeSkins::Combine(const List<std::string>& ids) {
  auto combine = IsMythic ? APIService::CombineMythicSkin : APIService::CombineLegendsSkin;
  Mutate([&] { return combine(ids); }, &PanelComposeSkins::OnCompose);
}

void PanelComposeSkins::OnCompose(const JSONObject& json) {
  lstComposeItem.clear();
  Render();
  // With luck there are two new skins, which are shown one after the other.
  for (const char* made : {"second", "skin"})
    if (auto skin = Read<ItemData>(json[made]))
      if (auto result = Core::ui()->Popup<PopupComposeSkin>()) result->SetInfo(skin, false, false);
  UnselectAndRefetch();
}

}  // namespace ostravel

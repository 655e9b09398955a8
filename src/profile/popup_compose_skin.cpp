#include "profile/popup_compose_skin.h"

#include "profile/skins.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(PopupComposeSkin, BackPopup, txtTitle, spineKingdom, imgEffectBg, spineEffect_L,
       spineEffect_M, imgGrade, txtSkinNo, txtSkinName, txtSkinEnchant, objStats, txtSkinKey,
       txtSkinValue, btnOk)

void PopupComposeSkin::SetInfo(const Ref<ItemData>& skin, bool enchanting, bool succeeded) {
  itemData = skin;
  enchant = enchanting;
  enchantResult = succeeded;
  Render();
}

void PopupComposeSkin::Start() {
  AddClick(btnOk, [this] { Close(); });
}

void PopupComposeSkin::Render() {
  if (!itemData) return;
  const ItemData& skin = *itemData;
  const bool failed = enchant && !enchantResult, legend = skin.grade == 4, myth = skin.grade == 5;
  SetText(txtTitle, Common::GetI2Text(failed ? "fail" : "congratulation"));
  spineKingdom->SetSpine("building", Core::res()->GetKingdomSkinAniName(skin.code), true);
  spineKingdom->PlayAnimation(myth ? "action_mythic" : legend ? "action_legend" : "action", true);
  SetVisible(spineEffect_L, legend && !failed);
  SetVisible(spineEffect_M, myth && !failed);
  SetVisible(imgEffectBg, (legend || myth) && !failed);
  if (legend || myth)
    SetImage(imgEffectBg, myth ? "Image/bg/bg_skin_myth_02" : "Image/bg/bg_skin_legend_02");
  SetImage(imgGrade, Core::res()->GetSkinTitleBG(skin.grade));
  SetText(txtSkinNo, Skins::NumberOf(skin));
  SetText(txtSkinName, Common::GetI2Text("item_" + std::to_string(skin.code)));
  SetText(txtSkinEnchant, Skins::EnchantOf(skin));
  Skins::ShowAbilities(skin, objStats, txtSkinKey, txtSkinValue);
}

}  // namespace ostravel

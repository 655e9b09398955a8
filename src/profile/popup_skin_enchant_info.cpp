#include "profile/popup_skin_enchant_info.h"

#include <cmath>

#include "kingdom/building_info.h"
#include "services/core.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/menu_rows.h"

namespace ostravel {

FIELDS(PopupSkinEnchantInfo, BackPopup, traHeads, lstEnchantInfo, btnOk)
FIELDS(NodeSkinEnchantInfo, Item, imgAbility, txtAbilityName, txtAbility, traLevelInfos)

void PopupSkinEnchantInfo::SetData(const Ref<ItemData>& skin) {
  skinData = skin;
  Render();
}

void PopupSkinEnchantInfo::Start() {
  AddClick(btnOk, [this] { Close(); });
}

void PopupSkinEnchantInfo::Render() {
  if (!skinData) return;
  ClearChildren(traHeads);
  for (int level = 1; level <= Consts::Global::max_skin_enchant_level; ++level) {
    auto head = Core::res()->Instant<NodeHead>(traHeads);
    SetText(head->txtTitle, "+" + std::to_string(level));
    if (level == skinData->skinEnchantLevel) head->SetSelect();
  }
  const auto& powers = skinData->abilities;
  constexpr float kFrame = 330, kRow = 108;
  node()->SetSize({node()->size().x, kFrame + kRow * float(std::max(powers.Count(), 1))});
  for (int i = 0; i < lstEnchantInfo.Count(); ++i) {
    const bool shown = i < powers.Count() && !powers[i].empty();
    SetVisible(lstEnchantInfo[i], shown);
    if (shown)
      lstEnchantInfo[i]->SetCode(powers[i][0], skinData->grade, skinData->skinEnchantLevel);
  }
}

void NodeSkinEnchantInfo::SetCode(float code, int grade, int enchantLevel) {
  abilityCode = int(std::lround(code));
  skinGrade = grade;
  curLv = enchantLevel;
  Render();
}

void NodeSkinEnchantInfo::Render() {
  auto row = Table::GetSkinData(abilityCode);
  if (!row) return;
  auto power = row->GetAbility(skinGrade);
  auto res = Core::res();
  SetText(txtAbilityName, res->GetAbilityName(power->code));
  if (auto ability = Table::GetAbilityData(power->code))
    SetImage(imgAbility, "Image/Icon/icon_type/" + ability->icon_skin);
  SetText(txtAbility, res->GetAbilityDesc(power->type, power->value, power->code));
  auto levels = skinGrade == 5   ? row->GetMythic(skinGrade)
                : skinGrade == 4 ? row->GetLegendary(skinGrade)
                                 : row->GetNormal(skinGrade);
  ClearChildren(traLevelInfos);
  for (int i = 0; i < levels.Count(); ++i) {
    auto cell = res->Instant("NodeEnchantInfo", traLevelInfos)->Get<NodeBuildingLevelInfoItem>();
    cell->SetData(levels[i], false);
    if (i == curLv - 1) cell->SetSelect();
  }
}

}  // namespace ostravel

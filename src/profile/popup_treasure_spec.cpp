#include "profile/popup_treasure_spec.h"

#include <algorithm>

#include "cards/treasures.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupTreasureSpec, BackPopup, imgBg, txtName, imgItem, spineEffect, imgStar, imgStar2,
       txtStat, txtMaster, imgMasterSkill)

void PopupTreasureSpec::SetInfo(const Ref<ItemData>& treasure) {
  data = treasure;
  Render();
}

Ref<JDItem> PopupTreasureSpec::Row() const { return Table::GetItemByCode(itemcode); }

void PopupTreasureSpec::Start() {
  AddClick(imgItem->node(), [this] {
    if (auto row = Row())
      Core::ui()->TooltipDesc(imgItem->node(), Core::res()->GetItemName(row),
                              Core::res()->GetItemDesc(row));
  });
  for (int i = 0; i < txtStat.Count(); i++)
    AddClick(txtStat[i]->node(),
             [this, i] { Treasures::ShowLevelsTooltip(txtStat[i]->node(), Row(), i); });
  for (int i = 0; i < txtMaster.Count(); i++)
    for (Node* part : {txtMaster[i]->node(), imgMasterSkill[i]->node()})
      AddClick(part, [this, i] { Treasures::ShowSkillTooltip(txtMaster[i]->node(), Row(), i); });
}

void PopupTreasureSpec::Render() {
  if (!data) return;
  const bool piece = Common::GetItemGroup(data->code) == Consts::ItemGroup::treasure_piece;
  itemcode = piece ? Treasures::TreasureCodeOf(data->code) : data->code;
  auto row = Row();
  if (!row) return;
  Treasures::Show(row, imgBg, imgItem, spineEffect);
  SetText(txtName, Core::res()->GetItemName(row));
  for (auto* rows : {&imgStar, &imgStar2})
    for (int i = 0; i < rows->Count(); i++) SetVisible((*rows)[i], i <= row->grade);
  for (int i = 0; i < txtStat.Count(); i++)
    if (auto power = Treasures::PassiveSkillOf(row, i))
      SetText(txtStat[i], Treasures::Describe(*power, power->level_value_5));
  const auto bonuses = Treasures::BonusesOf(row);
  for (int i = 0; i < std::min(txtMaster.Count(), bonuses.Count()); i++) {
    const bool skill = Treasures::IsLordSkill(*bonuses[i]);
    SetText(txtMaster[i], Treasures::Describe(*bonuses[i], i < data->level));
    SetVisible(imgMasterSkill[i], skill);
    if (skill)
      SetImage(imgMasterSkill[i], "Image/Icon/icon_skill/icon_" + std::to_string(bonuses[i]->code));
  }
}

}  // namespace ostravel

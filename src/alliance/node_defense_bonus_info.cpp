#include "alliance/node_defense_bonus_info.h"

#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(NodeDefenseBonusInfo, Item, imgIcon, txtName, txtValue)

void NodeDefenseBonusInfo::Render() {
  if (!data) return;
  auto row = Table::GetAbilityData(data->code);
  SetVisible(imgIcon, bool(row));
  if (row) SetImage(imgIcon, "Image/Icon/icon_type/" + row->icon);
  SetText(txtName, Core::res()->GetAbilityName(data->code));
  SetText(txtValue, Core::res()->GetAbilityDesc(data->type, data->value, data->code));
}

List<Ref<Abilities>> NodeDefenseBonusInfo::ToAbilities(const List<List<float>>& codeTypeValues) {
  List<Ref<Abilities>> list;
  for (auto& bonus : codeTypeValues) {
    auto ability = Make<Abilities>();
    ability->code = int(bonus.Get(0));
    ability->type = int(bonus.Get(1));
    ability->value = bonus.Get(2);
    list.Add(ability);
  }
  return list;
}

}  // namespace ostravel

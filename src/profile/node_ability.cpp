#include "profile/node_ability.h"

#include <cmath>

#include "services/core.h"
#include "services/resource_manager.h"
#include "state/core_records.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(NodeAbility, Item, imgIcon, txtTitle, txtValue, txtNow, objNow)

void NodeAbility::SetData(const Ref<Record>& record) {
  mCurData = nullptr;
  ItemOf::SetData(record);
}

void NodeAbility::SetCurData(const Ref<Abilities>& now) {
  mCurData = now;
  Render();
}

void NodeAbility::Render() {
  constexpr int kLastAbility = 10000;  // above are skills, whose value is a level
  auto res = Core::res();
  auto row = data->code > kLastAbility ? nullptr : Table::GetAbilityData(data->code);
  SetVisible(imgIcon, bool(row));
  SetVisible(txtValue, bool(row));
  SetVisible(objNow, row && mCurData);
  if (data->code > kLastAbility)
    return SetText(txtTitle, res->GetSkillName(data->code) + " " +
                                 std::to_string(int64_t(std::floor(data->value))));
  SetText(txtTitle, row ? res->GetAbilityName(data->code) : "");
  if (!row) return;
  auto shown = [&](const Abilities& one) {
    return res->GetAbilityDesc(one.type, one.value, one.code);
  };
  SetImage(imgIcon, "Image/Icon/icon_type/" + row->icon);
  SetText(txtValue, shown(*data));
  if (mCurData) SetText(txtNow, shown(*mCurData));
}

void NodeAbility::SetValueColor() { SetTextColor(txtValue, data->value > 0 ? 0x18ff00 : 0xf01908); }

}  // namespace ostravel

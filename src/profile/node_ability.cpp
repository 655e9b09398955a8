#include "profile/node_ability.h"

#include <algorithm>
#include <cmath>

#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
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
  constexpr int kLastAbility = 10000;  // codes above are skills, whose value is a level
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
  // Beside the current value, the new one is shown without a sign, which would look like a
  // difference.
  auto shown = [&](const Abilities& one) {
    std::string text = res->GetAbilityDesc(one.type, one.value, one.code);
    return mCurData ? text.substr(std::min(text.find_first_not_of(" +"), text.size())) : text;
  };
  SetImage(imgIcon, "Image/Icon/icon_type/" + row->icon);
  SetText(txtValue, shown(*data));
  if (!mCurData) return;
  SetText(txtNow, shown(*mCurData));
  SetVisible(objNow, GetText(txtNow) != GetText(txtValue));
}

void NodeAbility::SetValueColor() { SetTextColor(txtValue, data->value > 0 ? 0x18ff00 : 0xff9a80); }

}  // namespace ostravel

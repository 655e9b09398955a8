#include "profile/node_ability.h"

#include <cmath>

#include "services/core.h"
#include "services/resource_manager.h"
#include "state/core_records.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(NodeAbility, Item, imgIcon, txtTitle, txtValue, txtNow, objNow, mData, mCurData)

void NodeAbility::SetData(const Ref<Record>& record) {
  mData = record.As<Abilities>();
  mCurData = nullptr;
  Render();
}

Ref<Record> NodeAbility::GetData() const { return mData; }

void NodeAbility::SetCurData(const Ref<Abilities>& now) {
  mCurData = now;
  Render();
}

void NodeAbility::Render() {
  constexpr int kLastAbility = 10000;  // above are skills, whose value is a level
  auto res = Core::res();
  bool skill = mData->code > kLastAbility;
  auto row = skill ? nullptr : Table::GetAbilityData(mData->code);
  SetVisible(imgIcon, !skill);
  SetVisible(objNow, !skill && mCurData);
  SetVisible(txtValue, !skill);
  if (skill)
    return SetText(txtTitle, res->GetSkillName(mData->code) + " " +
                                 std::to_string(int64_t(std::floor(mData->value))));
  if (!row) return;
  auto shown = [&](const Abilities& one) {
    return res->GetAbilityDesc(one.type, one.value, one.code);
  };
  SetImage(imgIcon, "Image/Icon/icon_type/" + row->icon);
  SetText(txtTitle, res->GetAbilityName(mData->code));
  SetText(txtValue, shown(*mData));
  if (mCurData) SetText(txtNow, shown(*mCurData));
}

void NodeAbility::SetValueColor() {
  SetTextColor(txtValue, mData->value > 0 ? 0x18ff00 : 0xf01908);
}

}  // namespace ostravel

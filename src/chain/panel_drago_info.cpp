#include "chain/panel_drago_info.h"

#include "services/core.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(NodeDragoAbility, Item, imgParts, imgFrame, txtTitle, txtValue, imgLine, partsData)
FIELDS(NodeDragoBonus, Item, txtTitle, txtValue, ability)
FIELDS(PanelDragoInfo, UI, lstAbility, lstBonus, dragoData)

namespace {
std::string InGold(const std::string& text) { return "<color=#ffd900>" + text + "</color>"; }
}  // namespace

void PanelDragoInfo::SetData(const Ref<DragoData>& data) {
  dragoData = data;
  Render();
}

void PanelDragoInfo::Render() {
  if (!dragoData) return;
  lstAbility->Set(dragoData->parts);
  lstBonus->Set(dragoData->bonus);
}

// --- a part

void NodeDragoAbility::SetData(const Ref<Record>& record) {
  partsData = record.As<DragoPartsData>();
  Render();
}
Ref<Record> NodeDragoAbility::GetData() const { return partsData; }

void NodeDragoAbility::Render() {
  if (!partsData) return;
  auto res = Core::res();
  SetVisible(imgLine, index > 0);
  auto picture = res->GetDragoParts(index, partsData->attr);
  SetImage(imgParts, picture);
  SetVisible(imgParts, bool(picture));
  auto frame = res->GetDragoPartsFrame(partsData->grade);
  SetImage(imgFrame, frame);
  SetVisible(imgFrame, bool(frame));

  auto ability = partsData->ability;
  if (!ability) return;
  const std::string name = res->GetAbilityName(ability->code);
  if (partsData->grade == Consts::DragoPartsGrade::normal) SetText(txtTitle, name);
  if (partsData->grade == Consts::DragoPartsGrade::legendery) SetText(txtTitle, InGold(name));
  std::string value = res->GetAbilityDesc(ability->type, ability->value, ability->code);
  if (float more = partsData->legendsBonus; more != 0)
    value += " " + InGold(res->GetAbilityDesc(ability->type, more, ability->code));
  SetText(txtValue, value);
}

// --- a further bonus

void NodeDragoBonus::SetData(const Ref<Record>& record) {
  ability = record.As<Abilities>();
  Render();
}
Ref<Record> NodeDragoBonus::GetData() const { return ability; }

void NodeDragoBonus::Render() {
  if (!ability) return;
  SetText(txtTitle, Core::res()->GetAbilityName(ability->code));
  SetText(txtValue, Core::res()->GetAbilityDesc(ability->type, ability->value, ability->code));
}

}  // namespace ostravel

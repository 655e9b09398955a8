#include "chain/popup_drago_enchant_info.h"

#include <cmath>

#include "kingdom/building_info.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/menu_rows.h"

namespace ostravel {

FIELDS(PopupDragoEnchantInfo, BackPopup, traHeads, traLevelInfos, lstEnchantInfo, btnOk)
FIELDS(NodeDragoEnchantInfo, Item, imgParts, imgFrame, txtAbilityName, txtAbility, traLevelInfos)

namespace {

// Creates a cell for each fusion, and marks the dragon's current one.
template <class F>
void Fill(const Ptr<Node>& row, int own, F value) {
  UI::ClearChildren(row);
  auto& steps = Table::dragoFusion();
  for (int level = 1; level < steps.Count(); level++) {
    auto cell = Core::res()->Instant("NodeEnchantInfo", row)->Get<NodeBuildingLevelInfoItem>();
    cell->SetData(value(*steps[level]), false);
    UI::SetTextColor(cell->txtTitle, 0xFFFFFF);  // readable on dark rows
    if (level == own) cell->SetSelect();
  }
}

// Adds the bonuses of a part and of the dragon's legendary parts with the server's precision, like
// the dragon's card.
float Sum(float part, float legends) {
  constexpr double kExact = 10000;
  return float((std::round(part * kExact) + std::round(part * legends * kExact)) / kExact);
}

Ref<Abilities> MakeAbility(int code, int type, float value) {
  auto ability = Make<Abilities>();
  ability->code = code;
  ability->type = type;
  ability->value = value;
  return ability;
}

}  // namespace

void PopupDragoEnchantInfo::SetData(const Ref<DragoData>& drago) {
  dragoData = drago;
  Render();
}

void PopupDragoEnchantInfo::Start() { AddClick(btnOk, &PopupDragoEnchantInfo::Close); }

void PopupDragoEnchantInfo::Render() {
  if (!dragoData) return;
  const int own = dragoData->fusion;
  for (int i = 0; i < traHeads->ChildCount(); i++) {
    auto head = traHeads->Child(i)->Get<NodeHead>();
    SetText(head->txtTitle, "+" + std::to_string(i + 1));
    if (i + 1 == own) head->SetSelect();
  }
  Fill(traLevelInfos, own, [](const JDDragoFusion& row) {
    return MakeAbility(row.ability_1, row.ability_type_1, row.ability_value_1);
  });
  for (int i = 0; i < lstEnchantInfo.Count(); i++) {
    const bool known = i < dragoData->parts.Count() && dragoData->parts[i];
    SetVisible(lstEnchantInfo[i], known);
    if (!known) continue;
    lstEnchantInfo[i]->SetIndex(i);
    lstEnchantInfo[i]->SetCode(dragoData->parts[i], dragoData->level, own, dragoData->grade);
  }
}

// --- a part

void NodeDragoEnchantInfo::SetCode(const Ref<DragoPartsData>& data, int dragoLevel,
                                   int enchantLevel, int grade) {
  partsData = data;
  level = dragoLevel;
  curEnchant = enchantLevel;
  legendary = grade;
  Render();
}

void NodeDragoEnchantInfo::Render() {
  if (!partsData || !partsData->ability) return;
  auto res = Core::res();
  SetImage(imgParts, res->GetDragoParts(index, partsData->attr));
  auto frame = res->GetDragoPartsFrame(partsData->grade);
  SetImage(imgFrame, frame);
  SetVisible(imgFrame, bool(frame));
  const Abilities& own = *partsData->ability;
  const std::string name = res->GetAbilityName(own.code);
  const bool rare = partsData->grade == Consts::DragoPartsGrade::legendery;
  SetText(txtAbilityName, rare ? "<color=#ffd900>" + name + "</color>" : name);

  auto stat = Table::GetDragoStat(own.code);
  auto grown = Table::GetDragoLevelData(level);
  auto bonus = Table::GetDragoLegendaryBonus(legendary);
  if (!stat || !grown) return;
  const float part = stat->ability_value_1 * grown->stat, legends = bonus ? bonus->bonus : 0;
  const float plain = Sum(part, legends);
  std::string value = Format("{0:#,0.#}", plain);
  if (own.type == Consts::AbilityType::multi)
    value = (own.value > 0 ? "+" : "") + punctuation::Percent(plain * 100, "#0.0");
  if (own.type == Consts::AbilityType::unlock) value = Common::GetI2Text("unlock");
  SetText(txtAbility, value);
  Fill(traLevelInfos, curEnchant, [&](const JDDragoFusion& row) {
    return MakeAbility(own.code, own.type, Sum(part * row.bonus, legends));
  });
}

}  // namespace ostravel

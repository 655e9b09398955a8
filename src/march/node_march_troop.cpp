#include "march/node_march_troop.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/widgets.h"
#include "kingdom/troops.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "services/utilities.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/number_field.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeMarchTroop, Item, txtAmount, imgTroopFrame, imgTroopBG, goSelected, imgTroop, btnDismiss)
OPTIONAL(NodeMarchTroop, imgTroopBG, goSelected, btnDismiss)
FIELDS(NodeMarchTroopsAmount, Item, txtTotal, inputField, imgTroopFrame, imgTroopBG, goSelected,
       imgTroop, slider)
OPTIONAL(NodeMarchTroopsAmount, imgTroopBG, goSelected)

int NodeMarchTroopsAmount::remain = 0;

namespace {

using Ability = Consts::AbilityCode;

std::string Line(const char* what, const std::string& value) {
  return punctuation::Labeled(Common::GetI2Text(std::string("troop_") + what), value);
}
std::string Line(const char* what, double value) {
  return Line(what, StringUtil::Get(Json(value)));
}

// A line for a value of the troops, with the part that comes from bonuses.
std::string BoostedLine(const char* what, float base, int abilityOfAllTroops, int abilityOfKind) {
  const List<int> abilities{abilityOfAllTroops, abilityOfKind};
  float more = std::floor(Data()->ApplyBoost(abilities, base)) - base;
  std::string value = StringUtil::Get(Json(base));
  if (more > 0) value += " + <color=#197830>" + StringUtil::Get(Json(more)) + "</color>";
  return Line(what, value);
}

List<std::string> TroopStatLines(const JDTroops& row, bool withoutBonuses) {
  List<std::string> lines{Line("kind", Core::res()->GetTroopType(row.type))};
  const struct {
    const char* what;
    float value;
    int general, infantry;  // abilities; the codes for archers and cavalry follow that for infantry
  } stats[] = {{"hp", float(row.hp), Ability::troops_hp, Ability::infantry_hp},
               {"attack", float(row.attack), Ability::troops_attack, Ability::infantry_attack},
               {"defense", float(row.defense), Ability::troops_defense, Ability::infantry_defense},
               {"speed", float(row.speed), Ability::troops_speed, Ability::infantry_speed},
               {"carry", row.carry, Ability::troops_storage, Ability::infantry_storage}};
  for (auto& s : stats)
    lines.Add(withoutBonuses ? Line(s.what, s.value)
                             : BoostedLine(s.what, s.value, s.general, s.infantry + row.type - 1));
  return lines;
}

// A report without a level has the monster's own values.
List<std::string> MonsterStatLines(const TroopsData& troop) {
  auto row = troop.level > 0 ? Table::GetMonsterByCode(troop.code, troop.level) : nullptr;
  return {Line("hp", row ? row->hp : troop.hp), Line("attack", row ? row->attack : troop.attack),
          Line("defense", row ? row->defense : troop.defense)};
}

}  // namespace

// --- a cell

void NodeMarchTroop::Start() {
  AddClick(node(), [this] { Select(); });
  if (btnDismiss) AddClick(btnDismiss, &NodeMarchTroop::OnClickDismiss);
}

void NodeMarchTroop::Render() {
  if (!data) return;
  SetActive(data->select > 0);
  SetText(txtAmount, data->select);
  SetImage(imgTroop, Core::res()->GetUITroopSpr(data->code));
  auto frame = Core::res()->GetUITroopFrameSpr(data->code);
  SetImage(imgTroopFrame, frame);
  SetVisible(imgTroopFrame, bool(frame));
}

void NodeMarchTroop::Tooltip() {
  if (!data) return;
  auto res = Core::res();
  const std::string icon = "Image/icon/icon140_battle";
  if (Consts::FoCode::IsMonster(data->code))
    Core::ui()->Tooltip(node(), res->GetMonsterName(data->code), icon, MonsterStatLines(*data));
  else if (auto row = Table::GetTroopByCode(data->code))
    Core::ui()->Tooltip(node(), res->GetTroopName(data->code), icon, TroopStatLines(*row, isMail));
}

void NodeMarchTroop::OnClickDismiss() {
  if (auto popup = Core::ui()->Popup<PopupDismissTroops>()) popup->SetInfo(data);
}

void HideOwnBonusesInTooltips(const Ptr<ListView>& troops) {
  for (int i = 0; i < troops->items.Count(); i++) troops->Get<NodeMarchTroop>(i)->SetIsMail(true);
}

// --- a row to choose an amount

void NodeMarchTroopsAmount::Start() {
  AddClick(node(), [this] { Select(); });
  slider->OnChange.Add(Callback<float>(this, &NodeMarchTroopsAmount::OnChange));
  BindNumberField(inputField, {this, &NodeMarchTroopsAmount::SetAmountToSend});
}

void NodeMarchTroopsAmount::Render() {
  if (!data || !slider) return;
  drawing = true;
  slider->SetRange(0, float(data->amount));
  slider->SetValue(float(data->select));
  drawing = false;
  SetText(txtTotal, data->amount);
  SetText(inputField, std::to_string(data->select));
  auto res = Core::res();
  const int tier = data->code % 10;
  constexpr int kMythic = 5;  // grade of the two highest tiers
  SetImage(imgTroopBG, tier > 5 ? res->GetGradeBG(kMythic) : res->GetTroopBG(tier));
  SetImage(imgTroopFrame, tier > 5 ? res->GetGradeFrame(kMythic) : res->GetTroopFrame(tier));
  SetImage(imgTroop, res->GetUITroop_sSpr(data->code));
}

void NodeMarchTroopsAmount::OnChange(float value) {
  if (!data || drawing) return;
  // A slider is imprecise for large armies: its end selects all of them.
  SetAmountToSend(value >= float(data->amount) ? data->amount : int64_t(value));
}

void NodeMarchTroopsAmount::SetAmountToSend(int64_t amount) {
  const int64_t room = int64_t(data->select) + std::max(remain, 0);
  const int chosen = int(std::max<int64_t>(0, std::min({amount, room, int64_t(data->amount)})));
  remain = int(room - chosen);
  data->select = chosen;
  if (listView) listView->handler();
  Render();
}

}  // namespace ostravel

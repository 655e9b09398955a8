#include "field/panel_skill_list.h"

#include "cards/node_skill.h"
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "net/api_skills.h"
#include "profile/popup_skill_info.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "state/ability_codes.h"
#include "state/contest_records.h"
#include "state/profile_records.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelSkillList, UI, txtTitle, lstSkills)

void PanelSkillList::Start() { EveryFrame(Handler(this, &PanelSkillList::CloseOnTapOutside)); }

void PanelSkillList::ShowSKills(int kind, const Ref<FieldObject>& target) {
  constexpr int kBuffs = 1;
  type = kind;
  targetFo = target;
  SetText(txtTitle, Common::GetI2Text(kind == kBuffs ? "BUFF SKILL LIST" : "DEBUFF SKILL LIST"));
  SetActive(true);
  Query(lstSkills->node(), APIService::SkillList, &PanelSkillList::OnSkillList);
}

void PanelSkillList::HideSKills() {
  CancelQueries();
  SetActive(false);
}

// Lists all skills that treasures can lend, with the state of the player's own.
void PanelSkillList::OnSkillList(const JSONObject& json) {
  List<Ref<SkillData>> all;
  for (auto& row : Table::askills()) {
    if (row->code == Consts::A_SkillCode::marchSpeedUp || row->treasure_1 == 0) continue;
    if (!all.empty() && all.back()->code == row->code) continue;
    all.Add(Make<SkillData>());
    all.back()->code = row->code;
  }
  for (auto& own : ReadList<Ref<SkillData>>(json["skills"])) {
    auto row = std::find_if(all.begin(), all.end(),
                            [&](const auto& skill) { return skill->code == own->code; });
    if (row != all.end()) *row = own;
  }
  lstSkills->Set(all);
  lstSkills->Filter(type);
  lstSkills->SetHandler(Handler(this, &PanelSkillList::OnSelect));
}

void PanelSkillList::OnSelect() {
  auto skill = lstSkills->selectedItem->GetData<SkillData>();
  if (auto popup = Core::ui()->Popup<PopupSkillInfo>()) popup->SetInfo(skill, targetFo);
  HideSKills();
}

// Closes the list when the player touches anything else.
void PanelSkillList::CloseOnTapOutside() {
  if (IsVisible() && (Core::input()->IsTouchStart() || application::BackPressed())) HideSKills();
}

}  // namespace ostravel

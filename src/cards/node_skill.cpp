#include "cards/node_skill.h"

#include "engine/ui/template.h"
#include "services/common.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(NodeSkill, Item, imgSkill, imgSkillCooltime, imgLevel, txtCooltime, useAnimation)
OPTIONAL(NodeSkill, imgSkillCooltime, txtCooltime, useAnimation)

void NodeSkill::Start() {
  AddClick(node(), &Item::Select);
  EveryFixedFrame(Handler(this, &NodeSkill::Tick));
}

void NodeSkill::SetData(const Ref<Record>& record) {
  data = record.As<SkillData>();
  jdSkill = Table::GetASkillInfo(data->code, std::max(data->level, 1));
  Render();
}

bool NodeSkill::Filter(const std::any& kind) {
  constexpr int kCurse = 3, kBuffs = 1;
  using Code = Consts::A_SkillCode;
  bool curse = (jdSkill && jdSkill->type == kCurse) || data->code == Code::meteorStrike ||
               data->code == Code::HeavensJudgment;
  return curse != (std::any_cast<int>(kind) == kBuffs);
}

void NodeSkill::Render() {
  if (!data) return;
  auto icon = Core::res()->GetSkillIcon(data->code);
  SetImage(imgSkill, icon);
  SetImage(imgSkillCooltime, icon);
  bool known = data->level > 0;
  SetVisible(imgLevel, known);
  SetVisible(imgSkillCooltime, !known);
  SetVisible(txtCooltime, false);
  if (known) SetImage(imgLevel, "Image/Icon/icon_skill/icon_lv" + std::to_string(data->level));
  if (!known && imgSkillCooltime) imgSkillCooltime->SetFillAmount(1);
  Tick();
}

void NodeSkill::Tick() {
  if (!data || data->level <= 0) return;
  auto state = Data();
  bool works = state->GetRemainSec(data->endTime) > 0;
  int64_t rest = state->GetRemainSec(data->nextSkillTime);
  SetVisible(useAnimation, works);
  SetVisible(imgSkillCooltime, !works && rest > 0);
  SetVisible(txtCooltime, !works && rest > 0);
  if (works || rest <= 0) return;
  if (imgSkillCooltime)
    imgSkillCooltime->SetFillAmount(
        data->coolTime > 0 ? std::min(1.f, float(rest) / float(data->coolTime)) : 0);
  SetText(txtCooltime, Common::ConvertSecToTimeString(rest));
}

}  // namespace ostravel

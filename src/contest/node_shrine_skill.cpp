#include "contest/node_shrine_skill.h"

#include "contest/popup_ruler.h"
#include "engine/data/text.h"
#include "engine/ui/tween.h"
#include "services/common.h"
#include "services/punctuation.h"
#include "services/sound_manager.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeShrineSkill, Item, imgSkill, lstItems, txtName, txtAmount, txtMedal, txtNextSkillTime,
       btnUse, btnInUse, btnMedalUse, btnCantUse, txtAbility, txtAbilityAmount)
FIELDS(PopupShrineSkillCutIn, Over, txtName, imgSkill)
OPTIONAL(NodeShrineSkill, lstItems, txtAmount)

namespace {

std::string PictureOf(int skill) { return "Image/img/img_ruler_skill_" + std::to_string(skill); }

}  // namespace

void NodeShrineSkill::Start() {
  AddClick(btnUse, &NodeShrineSkill::OnClickUse);
  AddClick(btnMedalUse, &NodeShrineSkill::OnClickUse);
  EveryFixedFrame(Handler(this, &NodeShrineSkill::ShowButtonsToKing));
}

void NodeShrineSkill::Render() {
  if (!data) return;
  SetImage(imgSkill, PictureOf(data->skillCode));
  SetText(txtName, Core::res()->GetShrineSkillName(data->skillCode));
  if (!data->abilities.empty()) {
    auto& first = data->abilities[0];
    SetText(txtAbility[0], Common::GetI2Text("ability_" + std::to_string(int(first.Get(0)))));
    SetText(txtAbilityAmount[0], "+" + punctuation::Percent(first.Get(2) * 100, "#,0.##"));
  }
  SetText(txtAbilityAmount[1], Common::ConvertSecToTimeString4(data->duration));
  SetText(txtAbilityAmount[2], Common::ConvertSecToTimeString4(data->coolTime));
  const bool king = Data()->IsKing();
  SetVisible(btnCantUse, !king);
  for (auto& button : {btnUse, btnInUse, btnMedalUse}) SetVisible(button, false);
  ShowButtonsToKing();
}

void NodeShrineSkill::ShowButtonsToKing() {
  if (!data || !Data()->IsKing()) return;
  const int64_t left = Data()->GetRemainSec(data->nextSkillTime);
  const bool rests = left > 0, costs = data->needMedal > 0;
  SetVisible(btnInUse, rests);
  SetVisible(btnUse, !rests && !costs);
  SetVisible(btnMedalUse, !rests && costs);
  if (rests) SetText(txtNextSkillTime, Common::ConvertSecToTimeString(left));
  if (!rests && costs) SetText(txtMedal, std::to_string(data->needMedal));
}

void NodeShrineSkill::OnClickUse() {
  auto window = Ptr<PopupRuler>(node()->HereOrAbove<PopupRuler>());
  if (!window) return;
  if (data->needMedal > Data()->GetNumItem(Consts::ItemCode::alliance_medal))
    return Core::ui()->AddErrorToast("not_enough_medal");
  const std::string name = Core::res()->GetShrineSkillName(data->skillCode);
  AskPlayer("", Common::GetI2Text("confirm_skill_use", name),
            Handler(window.get(), [window, skill = data] {
              window->SetShrineSkillUse(skill);
              window->UseSkillAndClose();
            }));
}

// --- full-screen announcement

void PopupShrineSkillCutIn::Start() {
  Core::sound()->Effect("osv_effect_skill_instant");
  SetImage(imgSkill, PictureOf(skillCode));
  SetText(txtName, Core::res()->GetShrineSkillName(skillCode));
  Run(Play());
}

Sequence PopupShrineSkillCutIn::Play() {
  for (Node* part : {txtName->node(), imgSkill->node()})
    tween::Scale(part, 1, 1).Ease(Easing::kOutElastic);
  co_await Seconds(2.2f);
  for (Node* part : {txtName->node(), imgSkill->node()}) tween::Scale(part, 0, 1);
  co_await Seconds(1.3f);
  Close();
}

}  // namespace ostravel

#include "profile/popup_skill_info.h"

#include "cards/node_skill.h"
#include "cards/node_stat.h"
#include "cards/treasures.h"
#include "engine/ui/tween.h"
#include "field/grid.h"
#include "field/popup_move_kingdom.h"
#include "net/api_skills.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "state/ability_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/flying.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeGetSkillTreasureLv, Item, imgLv, lstItems)
FIELDS(NodeGetSkillTreasure, Item, imgBg, imgIcon, imgFrame, txtName, imgStars)
FIELDS(PopupSkillInfo, BackPopup, txtTitle, txtDesc, txtNextSkillTime, nodeSkill, lstAbility,
       lstTreasure, btnUse, btnInUse, txtDisable)
FIELDS(PopupSkillCutIn, Over, txtName, txtDesc, nodeSkill)

using Ability = Consts::AbilityCode;
using Code = Consts::A_SkillCode;

// --- rows

void NodeGetSkillTreasureLv::SetData(const Ref<Record>& record) {
  data = record.As<SkillTreasures>();
  SetImage(imgLv, "Image/Icon/icon_skill/icon_lv" + std::to_string(data->level));
  lstItems->Set(data->treasures);
}
void NodeGetSkillTreasure::Render() {
  auto row = Table::GetItemByCode(data->code);
  if (!row) return;
  SetImage(imgBg, Core::res()->GetItemBG(row));
  SetImage(imgFrame, Core::res()->GetItemFrame(row));
  SetImage(imgIcon, Core::res()->GetItemIcon(row));
  SetText(txtName, Core::res()->GetItemName(row));
  for (int i = 0; i < imgStars.Count(); i++) SetVisible(imgStars[i], i < data->level);
}
// --- the card

void PopupSkillInfo::SetInfo(const Ref<SkillData>& skill, const Ref<FieldObject>& target) {
  data = skill;
  targetFo = target;
  Render();
}

void PopupSkillInfo::Start() {
  AddClick(btnUse, &PopupSkillInfo::OnClickUse);
  EveryFixedFrame(Handler(this, &PopupSkillInfo::UpdateCountdownsAndButtons));
}

void PopupSkillInfo::Render() {
  if (!data) return;
  jdSkill = Table::GetASkillInfo(data->code, std::max(data->level, 1));
  std::string level = data->level > 0 ? " Lv." + std::to_string(data->level) : "";
  SetText(txtTitle, Core::res()->GetSkillName(data->code) + level);
  SetText(txtDesc, Common::GetI2Text("skill_desc_" + std::to_string(data->code)));
  nodeSkill->SetData(data);
  ShowAbilitiesDurationAndCooldown();
  ShowTreasures();
  UpdateCountdownsAndButtons();
}

void PopupSkillInfo::ShowAbilitiesDurationAndCooldown() {
  if (!jdSkill) return;
  List<Ref<StatData>> rows;
  for (auto& ability : jdSkill->GetAbilities()) {
    if (ability->code == Ability::dispell) continue;
    auto row = Table::GetAbilityData(ability->code);
    constexpr size_t kFolder = std::string_view("icon40_").size();
    std::string icon = row && row->icon.size() > kFolder ? row->icon.substr(kFolder) : "power";
    rows.Add(Make<StatData>(
        Core::res()->GetAbilityName(ability->code),
        Core::res()->GetAbilityDesc(ability->type, ability->value, ability->code), icon));
  }
  auto boosted = [](int ability, int seconds) {
    return Common::ConvertSecToTimeString5(int64_t(Data()->ApplyBoost(ability, float(seconds))));
  };
  lasts = jdSkill->duration == 0 ? Common::GetI2Text("instant skill")
                                 : boosted(Ability::increase_buff_duration, jdSkill->duration);
  rows.Add(Make<StatData>(Common::GetI2Text("Duration"), lasts, "time"));
  rows.Add(Make<StatData>(Common::GetI2Text("Cool time"),
                          boosted(Ability::skill_cooltime_reduce, jdSkill->cooltime), "time"));
  lstAbility->Set(rows);
}

void PopupSkillInfo::ShowTreasures() {
  List<Ref<SkillTreasures>> rows;
  for (int level = 1; level <= 3; level++) {
    auto skill = Table::GetASkillInfo(data->code, level);
    if (!skill || skill->GetTreasure().empty()) continue;
    auto row = Make<SkillTreasures>();
    row->level = level;
    for (int code : skill->GetTreasure()) {
      auto treasure = Make<ItemData>();
      treasure->code = code;
      treasure->amount = 1;
      treasure->level = Treasures::StarsNeededForSkill(treasure->jdItem(), data->code, level);
      row->treasures.Add(treasure);
    }
    rows.Add(row);
  }
  lstTreasure->Set(rows);
}

void PopupSkillInfo::UpdateCountdownsAndButtons() {
  if (!data) return;
  auto state = Data();
  constexpr int kFixedRows = 2;  // duration and cooldown
  int64_t works = state->GetRemainSec(data->endTime),
          rest = state->GetRemainSec(data->nextSkillTime);
  if (int count = lstAbility->GetCount(); count > kFixedRows)
    SetText(lstAbility->Get<NodeStat>(count - kFixedRows)->txtValue,
            works > 0 ? punctuation::Noted(lasts, Common::ConvertSecToTimeString(works)) : lasts);
  SetVisible(btnInUse, rest > 0);
  SetVisible(btnUse, rest <= 0 && data->level > 0);
  SetVisible(txtDisable, rest <= 0 && data->level == 0);
  SetText(txtNextSkillTime, Common::ConvertSecToTimeString(std::max<int64_t>(rest, 0)));
}

// Whether the skill harms others.
bool PopupSkillInfo::HarmsOthers() const {
  return data->code == Code::meteorStrike || data->code == Code::HeavensJudgment;
}

void PopupSkillInfo::UseSkillAndClose() {
  std::optional<std::string> target;
  if (targetFo && targetFo->occupied) target = targetFo->occupied->id;
  Mutate([&] { return APIService::SkillUse(data->code, target); },
         &PopupSkillInfo::PlayEffectAndClose);
}

void PopupSkillInfo::OnClickUse() {
  if (data->code != Code::teleport) {
    if (HarmsOthers() && targetFo && targetFo->occupied && targetFo->occupied->shield)
      return Core::ui()->AddErrorToast("in_shield");
    if (!HarmsOthers() || Worlds::IsCastleOut() || Data()->HaveBuff(Ability::ban_shield))
      return UseSkillAndClose();
    AskPlayer("", Common::GetI2Text("confirm_skill_ban_shield"), Handler(this, [this] {
                if (!Data()->IsShield()) return UseSkillAndClose();
                AskPlayer("", Common::GetI2Text("confirm_skill_in_shield"),
                          Handler(this, &PopupSkillInfo::UseSkillAndClose));
              }));
    return;
  }
  if (GameSceneManager::GetCurrentScene() != GameSceneManager::SCENE_IDX::field)
    return TellPlayer("", Common::GetI2Text("alert_skill_teleport"));
  const int level = data->level;
  Close();
  GameSceneManager::Go("Field", Handler::Detached([level] {
                         if (auto move = Core::ui()->Open<PopupMoveKingdom>())
                           move->SetTeleportType(level);
                       }),
                       {});
}

void PopupSkillInfo::PlayEffectAndClose() {
  if (!data) return;
  constexpr int kIcons = 5;
  if (data->code == Code::instantHarvest)
    for (int resource = 0; resource < 4; resource++)
      On<GoodsWon>::Publish({btnUse->WorldPosition(), resource, kIcons});
  if (data->code >= Code::battleCry_Infantry && data->code <= Code::battleCry_Speed) {
    OpenMapAndPlayUsedSkill(data->code, data->level);
    return Close();
  }
  if (HarmsOthers())
    if (auto target = targetFo ? Grid::GetMap(targetFo->_id) : nullptr)
      target->ActiveSkill(data->code, data->level);
  PlayUsedSkillCutIn(data->code, data->level);
  Close();
}

void PopupSkillInfo::PlayUsedSkillCutIn(int code, int level) {
  if (auto words = Core::ui()->Over<PopupSkillCutIn>()) words->SetInfo(code, level);
}

// Shows a skill on the map, where all players nearby can see it: at the castle, with the skill's
// name. If the castle isn't in view, shows only the name.
void PopupSkillInfo::OpenMapAndPlayUsedSkill(int code, int level) {
  const bool there = GameSceneManager::GetCurrentScene() == GameSceneManager::SCENE_IDX::field &&
                     !Data()->isVisitWorld;
  auto cry = Handler::Detached([code, level] {
    const Vec2 home = Data()->kingdom->GetLoc();
    const auto castle = Grid::GetMap(int(home.x), int(home.y));
    const bool seen = castle->tile && castle->IsVisible();
    seen ? castle->ActiveSkill(code, level) : PlayUsedSkillCutIn(code, level);
  });
  GameSceneManager::Go("Field", {}, Handler::Detached([cry, wait = there ? 0.f : 2.5f] {
                         Core::time()->Invoke(cry, wait);
                       }));
}

// --- announcement

void PopupSkillCutIn::SetInfo(int code, int level) {
  skillCode = code;
  skillLevel = level;
}

void PopupSkillCutIn::Start() {
  Core::sound()->Effect("osv_effect_skill_instant");
  auto skill = Make<SkillData>();
  skill->code = skillCode;
  skill->level = skillLevel;
  nodeSkill->SetData(skill);
  SetText(txtName, Core::res()->GetSkillName(skillCode));
  std::string effects;
  if (auto row = Table::GetASkillInfo(skillCode, skillLevel))
    for (auto& ability : row->GetAbilities()) {
      if (!effects.empty()) effects += " / ";
      effects += Treasures::NameAndValue(
          Core::res()->GetAbilityName(ability->code),
          Core::res()->GetAbilityDesc(ability->type, ability->value, ability->code));
    }
  SetText(txtDesc, effects);
  Run(Play());
}

Sequence PopupSkillCutIn::Play() {
  for (Node* part : {txtName->node(), txtDesc->node(), nodeSkill->node()}) {
    part->SetScale(0.01f);
    tween::Scale(part, 1, 1).Ease(Easing::kOutElastic);
  }
  co_await Seconds(2.2f);
  for (Node* part : {txtName->node(), txtDesc->node(), nodeSkill->node()}) tween::Scale(part, 0, 1);
  co_await Seconds(1.3f);
  Close();
}

}  // namespace ostravel

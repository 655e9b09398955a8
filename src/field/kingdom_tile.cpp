#include "field/kingdom_tile.h"

#include "field/game_map.h"
#include "field/grid.h"
#include "profile/popup_skill_info.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(KingdomTile, LabelTile, objKingdomTag, objKingdomTagLite, imgKingdomTag, imgKingdomTagLite,
       txtKingdomLevel, txtKingdomName, txtKingdomLevelLite, panelKingdomTitle, imgKingdomTitle,
       txtKingdomTitle, objEnchant, txtEnchant, objServerImg, imgServerImg, txtServer)

namespace {

constexpr float kCutIn = 2.8f;  // after the lord's portrait has passed
const Vec2 kMiddle{70, 70};     // of the castle
const Vec2 kFoot{70, -30};

}  // namespace

void KingdomTile::SetTile(const Ref<FieldObject>& fo) {
  LabelTile::SetTile(fo);
  if (obj->IsKingdom()) SetKingdom();
}

void KingdomTile::SetKingdom() {
  const Occupied nobody, &holder = obj->occupied ? *obj->occupied : nobody;
  if (kingdomLevel == obj->level && skin == holder.skin && skinGrade == holder.skinGrade &&
      skinEnchantLv == holder.skinEnchantLevel)
    return;
  kingdomLevel = obj->level;
  skin = holder.skin, skinGrade = holder.skinGrade, skinEnchantLv = holder.skinEnchantLevel;
  if (skin && Table::GetItemByCode(skin)) {
    spineTile->Load("building", Core::res()->GetKingdomSkinAniName(skin), 1, "default");
    spineTile->Play(skinGrade == 5 ? "action_mythic" : skinGrade == 4 ? "action_legend" : "action");
  } else {  // also for skins that this version doesn't know
    spineTile->Load("building", Core::res()->GetKingdomAniName(kingdomLevel), 1, "default");
    spineTile->Play("action");
  }
  SetVisible(objEnchant, skinEnchantLv > 0);
  SetText(txtEnchant, "+" + std::to_string(skinEnchantLv));
}

void KingdomTile::Render() {
  if (!obj || !obj->occupied) return;
  SetKingdom();
  const Occupied& holder = *obj->occupied;
  SetText(txtKingdomLevel, std::to_string(obj->level));
  SetTextColor(txtKingdomLevel, 0x000000);
  SetImage(imgKingdomTag, Core::res()->GetKingdomTagSpr(obj));
  SetName(txtKingdomName, holder.GetName());
  SetTextColor(txtKingdomName, Core::res()->GetKingdomTagColor(obj));
  RenderWorldInWar(holder.worldId);
  SetText(txtKingdomLevelLite, std::to_string(obj->level));
  SetTextColor(txtKingdomLevelLite, 0x000000);
  SetImage(imgKingdomTagLite, Core::res()->GetKingdomTagLiteSpr(obj));
  RenderTag();
  spineFire = ShowKingdomState(spineFire, "fire", obj->fireType > 1);
  spineShield = ShowKingdomState(spineShield, "shield", holder.shield > 0);
  RenderTitle(holder.titleCode);
  emojiControl.EMOJI_POSITION = {70, 210, 0};
  emojiControl.ShowEmoji(obj->param, node());
}

void KingdomTile::RenderWorldInWar(int world) {
  const bool war = Data()->IsInBF();
  SetVisible(objServerImg, war);
  if (!war) return;
  const bool own = world == Data()->kingdom->worldId;
  SetImage(imgServerImg, own ? "icon30_battlemap_blue" : "icon30_battlemap_red");
  SetText(txtServer, std::to_string(world));
}

void KingdomTile::RenderTitle(int code) {
  SetVisible(panelKingdomTitle, code != 0);
  if (!code) return;
  const bool low = code >= 110 && code <= 113;
  SetText(txtKingdomTitle, Common::GetI2Text("title_" + std::to_string(code)));
  SetTextColor(txtKingdomTitle, low ? 0xC3EBEB : 0x1FFF00);
  SetImage(imgKingdomTitle, code == 101 ? "bg_congress_title_01"
                            : low       ? "bg_congress_title_03"
                                        : "bg_congress_title_02");
  FitText(txtKingdomTitle);
}

void KingdomTile::RenderTag() {
  const bool near = Grid::zoom > 0.5f;
  SetVisible(objKingdomTag, near);
  SetVisible(objKingdomTagLite, !near);
  ScaleTag(near ? objKingdomTag : objKingdomTagLite, 1.25f);
}

Ptr<SpineObject> KingdomTile::ShowKingdomState(const Ptr<SpineObject>& current,
                                               const std::string& asset, bool flag) {
  return ShowState(current, asset, flag, asset == "fire" ? kFoot : kMiddle);
}

// --- fire, blows and other effects

void KingdomTile::Disabled() {
  LabelTile::Disabled();
  SetVisible(spineTile, true);
  spineTile->SetColor({});
}

void KingdomTile::RemoveTeleport() {
  if (!node()->ActiveInTree()) return LabelTile::RemoveTeleport();
  Core::sound()->Effect("osv_effect_teleport");
  ShowOnce("teleport", "teleport_out", kMiddle);
  Core::time()->Invoke(Handler(this, [this] { node()->Destroy(); }), 1);
}

void KingdomTile::ShowTeleport() {
  SetVisible(spineTile, false);
  Core::sound()->Effect("osv_effect_teleport");
  ShowOnce("teleport", "teleport_in", kMiddle);
  Core::time()->Invoke(Handler(this, [this] { SetVisible(spineTile, true); }), 1);
}

void KingdomTile::ShowDebuff(int debuff) {
  if (!debuff) return;
  RunLaterIfStillShown(kCutIn, [this, debuff] {
    Core::sound()->Effect("osv_effect_skill_debuff");
    ShowOnce("debuff" + std::to_string(debuff), "animation", kMiddle);
  });
}

void KingdomTile::ShowActiveSkill(int skillCode, int skillLv) {
  using Skill = Consts::A_SkillCode;
  if (skillCode >= Skill::battleCry_Infantry && skillCode <= Skill::battleCry_Speed) {
    if (auto portrait = Core::ui()->Over<PopupSkillCutIn>()) portrait->SetInfo(skillCode, skillLv);
    RunLaterIfStillShown(kCutIn, [this] { ShowOnce("buff_war_cry", "animation", kMiddle); });
  } else if (skillCode == Skill::meteorStrike || skillCode == Skill::HeavensJudgment) {
    RunLaterIfStillShown(kCutIn, [this, skillCode] {
      Core::sound()->Effect("osv_effect_skill_debuff");
      const float length = ShowOnce(std::to_string(skillCode), "animation", kMiddle);
      Run(KingdomDamageAni(skillCode, length));
    });
  }
}

Sequence KingdomTile::KingdomDamageAni(int skillCode, float duration) {
  constexpr float kBeat = 0.1f;
  const bool meteors = skillCode == Consts::A_SkillCode::meteorStrike;
  if (meteors || skillCode == Consts::A_SkillCode::HeavensJudgment) {
    const float fall = meteors ? 0.6f : 0.1f;  // until the first impact
    const float calm = meteors ? 0.4f : 0.9f;  // after the last one
    co_await Seconds(fall);
    duration -= fall;
    while (duration > calm) {
      spineTile->SetColor(Color::Rgb(0x200000));
      duration -= kBeat;
      co_await Seconds(kBeat);
      spineTile->SetColor(Color::Rgb(0xFF0000));
      duration -= kBeat;
      co_await Seconds(kBeat);
    }
  }
  spineTile->SetColor({});
  co_await NextFrame();
}

}  // namespace ostravel

#include "kingdom/kingdom_buffs.h"

#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(NodeBuff, Item, imgIconBg, imgIcon, imgIconFrame, txtTitle, txtTime, slTime)
FIELDS(UIBoost, Item, imgIcon, imgArrow, txtTitle, txtValue)

namespace {

using Type = Consts::BuffType;

std::string SignedPercent(float fraction) {
  return (fraction < 0 ? " " : " +") + punctuation::Percent(fraction * 100, "F1");
}

// The value of an effect, or "" if it is only on or off.
std::string AmountText(int ability, int type, float value) {
  using Ability = Consts::AbilityCode;
  const bool isSwitch = type == Consts::AbilityType::unlock || ability == Ability::kingdom_shield ||
                        ability == Ability::advanced_construction;
  if (isSwitch) return "";
  if (type == Consts::AbilityType::plus && std::abs(value) >= 1)
    return (value < 0 ? " " : " +") + Common::ConvertCommaNumber(double(value));
  return SignedPercent(value);
}

Ref<Sprite> Picture(const std::string& path) { return Core::res()->Get<Sprite>(path); }

Ref<Sprite> AbilityIcon(int code) {
  auto row = Table::GetAbilityData(code);
  return row ? Picture("Image/Icon/icon_type/" + row->icon) : nullptr;
}

// The icon of an effect. Curses have icons of their own, unless they only weaken an ability.
Ref<Sprite> SkillOrAbilityIcon(int code) {
  auto icon = Core::res()->GetSkillIcon(code);
  return icon ? icon : AbilityIcon(code);
}

Ref<Sprite> EventIcon(int code) {
  constexpr int kGiantCurse = 252, kGiantBlessing = 251;
  return SkillOrAbilityIcon(code == kGiantCurse ? 10104 : code == kGiantBlessing ? 10103 : code);
}

std::string EventTitle(int code) {
  return code == 252   ? Common::GetI2Text("giant_fail_debuff")
         : code == 251 ? Common::GetI2Text("giant_success_buff")
                       : Core::res()->GetAbilityName(code);
}

Ref<Sprite> BattlefieldIcon(int code, float value) {
  if (code != Consts::AbilityCode::troops_attack) return AbilityIcon(code);
  return Picture(value < 0.1f ? "Image/Icon/icon_skill/icon_10101"
                              : "Image/Icon/icon_skill/icon_10102");
}

}  // namespace

// --- an effect

void NodeBuff::Start() { EveryFixedFrame(Handler(this, &NodeBuff::UpdateRemainingTime)); }

void NodeBuff::Show(const Ref<Sprite>& icon, const std::string& title) {
  SetImage(imgIcon, icon);
  SetText(txtTitle, title);
}

void NodeBuff::Render() {
  if (!data) return;
  UpdateRemainingTime();
  auto res = Core::res();
  const List<float> entry = data->ability.Get(0);
  const int ability = int(entry.Get(0)), type = int(entry.Get(1));
  const float value = entry.Get(2);
  const Json& param = data->param;
  const int code = param["code"].Int();
  SetVisible(imgIconBg, data->buffType == Type::item);
  SetVisible(imgIconFrame, data->buffType == Type::item);
  switch (data->buffType) {
    case Type::item: {
      auto item = Table::GetItemByCode(param["itemCode"].Int());
      if (!item) return;
      SetImage(imgIconBg, res->GetItemBG(item));
      SetImage(imgIconFrame, res->GetItemFrame(item));
      return Show(res->GetItemIcon(item),
                  res->GetItemName(item) + AmountText(ability, type, value));
    }
    case Type::skill: {
      int skill = param["skillCode"].Int();
      if (skill)
        Show(res->GetSkillIcon(skill), res->GetSkillName(skill) + AmountText(ability, type, value));
      return;
    }
    case Type::charm: {
      int charm = param["charmCode"].Int();
      auto row = Table::GetCharmData(charm);
      if (row)
        Show(Picture("Image/Icon/icon_item/icon_" + param["foCode"].Str()),
             res->GetCharmName(charm) + SignedPercent(row->ability_value_1));
      return;
    }
    case Type::debuff: {
      constexpr int kPlain = 254;
      const std::string amount = type == Consts::AbilityType::unlock ? ""
                                 : ability == kPlain
                                     ? Format(" {0}", value)
                                     : " " + punctuation::Percent(value * 100, "F1");
      return Show(SkillOrAbilityIcon(ability), res->GetAbilityName(ability) + amount);
    }
    case Type::congressBuff: {
      std::string name = Common::GetI2Text("ruler_skill_" + std::to_string(code));
      if (name.empty()) name = res->GetAbilityName(ability);
      return Show(Picture("Image/img/img_ruler_skill_" + std::to_string(code)),
                  name + SignedPercent(value));
    }
    case Type::evt:
      return Show(EventIcon(code), EventTitle(code));
    case Type::bf:
      return Show(BattlefieldIcon(code, value),
                  Common::GetI2Text("bf_buff_" + std::to_string(code)) + SignedPercent(value));
  }
}

void NodeBuff::UpdateRemainingTime() {
  if (!data) return;
  int64_t left = std::max<int64_t>(Data()->GetRemainSec(data->expiredDate), 0);
  SetText(txtTime, Common::ConvertSecToTimeString(left));
  slTime->SetValue(data->time > 0 ? float(left) / float(data->time) : 0);
}

// --- an ability

void UIBoost::Render() {
  const Json& entry = data->value;
  const int code = entry[0].Int(), type = entry[1].Int(), compared = entry[3].Int();
  SetImage(imgIcon, AbilityIcon(code));
  SetText(txtTitle, Core::res()->GetAbilityName(code));
  SetText(txtValue, Core::res()->GetAbilityDesc(type, float(entry[2].Double()), code));
  SetVisible(imgArrow, compared == 1 || compared == -1);
  SetImage(imgArrow, compared > 0 ? "Image/Icon/icon20_up_arrow" : "Image/Icon/icon20_down_arrow");
}

}  // namespace ostravel

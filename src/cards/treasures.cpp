#include "cards/treasures.h"

#include <algorithm>
#include <cmath>

#include "services/common.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/obj_spine_ani.h"
#include "ui/tween_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

using Group = Consts::ItemGroup;

namespace {

std::string Level(const Abilities& skill) {
  return " Lv." + std::to_string(int(std::floor(skill.value)));
}

void Add(List<Ref<Abilities>>& sums, int code, int type, float value) {
  for (auto& sum : sums)
    if (sum->code == code && sum->type == type) {
      sum->value += value;
      return;
    }
  auto sum = Make<Abilities>();
  sum->code = code;
  sum->type = type;
  sum->value = value;
  sums.Add(sum);
}

}  // namespace

std::string Treasures::NameAndValue(const std::string& name, const std::string& value) {
  return name + (value.empty() || value.starts_with(" ") ? "" : " ") + value;
}

int Treasures::SkillSlotCount(int grade) { return grade == 5 ? 5 : grade + 1; }

int Treasures::ShardCodeOf(int grade) {
  using Shard = Consts::PieceCode;
  constexpr int kShards[] = {Shard::normal, Shard::magic, Shard::epic, Shard::legendary,
                             Shard::mythic};
  return grade >= 1 && grade <= 5 ? kShards[grade - 1] : 0;
}

int Treasures::PieceCodeOf(int treasureCode) {
  return treasureCode % 100000 + Group::treasure_piece * 100000;
}
int Treasures::TreasureCodeOf(int pieceCode) {
  return pieceCode % 100000 + Group::treasure * 100000;
}

int Treasures::PiecesToMaxLevel(const Ref<ItemData>& treasure) {
  auto row = treasure->jdItem();
  if (!row) return 0;
  int needed = 0;
  for (int slot = 0; slot < SkillSlotCount(row->grade); slot++)
    for (int level = treasure->skillLevel.Get(slot);
         level < Consts::Global::max_treasure_skill_level; level++)
      needed += Table::GetNeedPiece(row->grade, level);
  return std::max(needed - treasure->piece, 0);
}

// --- powers and bonuses

Ref<JDPSkill> Treasures::PassiveSkillOf(const Ref<JDItem>& row, int slot) {
  const auto powers = row ? row->GetAbilities() : List<Ref<Abilities>>();
  return slot < powers.Count() ? Table::GetPSkillInfo(powers[slot]->code) : nullptr;
}

float Treasures::ValueAtLevel(const JDPSkill& power, int level) {
  const auto values = power.GetLevelValue();
  return level >= 1 && level <= values.Count() ? values[level - 1] : 0;
}

std::string Treasures::Describe(const JDPSkill& power, float value) {
  return NameAndValue(Core::res()->GetAbilityName(power.ability),
                      Core::res()->GetAbilityDesc(power.ability_type, value, power.ability));
}

bool Treasures::IsLordSkill(const Abilities& bonus) { return bonus.code > 10000; }

std::string Treasures::Describe(const Abilities& bonus, bool appendUnlockedWord) {
  std::string name = Core::res()->GetAbilityName(bonus.code);
  if (bonus.type == Consts::AbilityType::unlock) {
    name += Level(bonus);
    if (!appendUnlockedWord) return name;
  }
  return NameAndValue(name, Core::res()->GetAbilityDesc(bonus.type, bonus.value, bonus.code));
}

List<Ref<Abilities>> Treasures::BonusesOf(const Ref<JDItem>& row) {
  auto master = row ? Table::GetMasterData(row->master) : nullptr;
  return master ? master->GetAbilities() : List<Ref<Abilities>>();
}

int Treasures::StarsNeededForSkill(const Ref<JDItem>& row, int skill, int level) {
  const auto bonuses = BonusesOf(row);
  for (int i = 0; i < bonuses.Count(); i++)
    if (bonuses[i]->code == skill && int(std::floor(bonuses[i]->value)) == level) return i + 1;
  return 0;
}

List<Ref<Abilities>> Treasures::Sum(const List<Ref<EquippedTreasureData>>& worn) {
  List<Ref<Abilities>> sums;
  for (auto& place : worn) {
    auto row = place && place->item ? place->item->jdItem() : nullptr;
    if (!row) continue;
    const auto& levels = place->item->skillLevel;
    for (int slot = 0; slot < std::min(SkillSlotCount(row->grade), levels.Count()); slot++) {
      auto power = levels[slot] > 0 ? PassiveSkillOf(row, slot) : nullptr;
      if (power) Add(sums, power->ability, power->ability_type, ValueAtLevel(*power, levels[slot]));
    }
    const auto bonuses = BonusesOf(row);
    for (int star = 0; star < std::min(place->item->level, bonuses.Count()); star++)
      if (auto& bonus = bonuses[star]; !IsLordSkill(*bonus))
        Add(sums, bonus->code, bonus->type, bonus->value);
  }
  return sums;
}

bool Treasures::IsEquipped(int treasureCode) {
  for (auto& place : Data()->equippedTreasures)
    if (place->item && place->item->code == treasureCode) return true;
  return false;
}

bool Treasures::CanUpgradeAny() {
  return std::ranges::any_of(Data()->treasures,
                             [](const auto& one) { return one && one->IsUpgradable(); });
}

// --- tooltips

void Treasures::ShowLevelsTooltip(const Ptr<Node>& beside, const Ref<JDItem>& row, int slot) {
  auto power = PassiveSkillOf(row, slot);
  if (!power) return;
  List<std::string> lines;
  for (float value : power->GetLevelValue()) lines.Add(Describe(*power, value));
  Core::ui()->Tooltip(beside, Common::GetI2Text("TREASURE BOOST"), "Image/icon/icon140_list",
                      lines);
}

void Treasures::ShowSkillTooltip(const Ptr<Node>& beside, const Ref<JDItem>& row, int bonusIndex) {
  const auto bonuses = BonusesOf(row);
  if (bonusIndex >= bonuses.Count()) return;
  auto& lent = bonuses[bonusIndex];
  auto skill = Table::GetASkillInfo(lent->code, int(std::floor(lent->value)));
  if (!skill) return;
  auto lasting = [](int seconds) { return Common::ConvertSecToTimeString5(seconds); };
  List<std::string> lines;
  for (auto& one : skill->GetAbilities())
    lines.Add(NameAndValue(Common::GetI2Text("ability_" + std::to_string(one->code)),
                           Core::res()->GetAbilityDesc(one->type, one->value, one->code)));
  lines.Add(Common::GetI2Text("Duration") + " " +
            (skill->duration == 0 ? Common::GetI2Text("instant skill") : lasting(skill->duration)));
  lines.Add(Common::GetI2Text("Cool time") + " " + lasting(skill->cooltime));
  Core::ui()->Tooltip(beside, Core::res()->GetAbilityName(lent->code) + Level(*lent),
                      "Image/Icon/icon_skill/icon_" + std::to_string(lent->code), lines);
}

// --- the picture

// Rare treasures float in a glow.
void Treasures::Show(const Ref<JDItem>& row, const Ptr<Image>& frame, const Ptr<Image>& picture,
                     const Ptr<objSpineAni>& effect) {
  constexpr const char* kFrames[] = {"normal", "magic", "epic", "legend", "myth"};
  constexpr int kEpic = 3;
  if (!row || row->grade < 1 || row->grade > 5) return;
  const std::string name = kFrames[row->grade - 1];
  const bool rare = row->grade >= kEpic;
  UI::SetImage(frame, "Image/Icon/icon_frame/treasure_frame_" + name);
  UI::SetImage(picture,
               rare ? Core::res()->GetItemImage(row->code) : Core::res()->GetItemIcon(row));
  if (auto* floating = picture->node()->Get<TweenMoveLoop>()) floating->SetEnabled(rare);
  UI::SetVisible(effect, rare);
  if (!rare) return;
  effect->SetSpine("fx", "fx_treasure_" + name);
  effect->PlayAnimation("animation", true);
}

}  // namespace ostravel

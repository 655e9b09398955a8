// Shared by all windows about treasures: texts for powers and bonuses, and the glow of rare ones.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

struct Treasures {
  static int SkillSlotCount(int grade);  // slots for powers, as many as stars and bonuses
  static int ShardCodeOf(
      int grade);  // the shard that can be exchanged for pieces of this grade, or 0
  static int PieceCodeOf(int treasureCode);
  static int TreasureCodeOf(int pieceCode);
  // Pieces that it takes to complete a treasure, besides those that the player has
  static int PiecesToMaxLevel(const Ref<ItemData>& treasure);

  // Joins an ability with its value, which may begin with a blank.
  static std::string NameAndValue(const std::string& name, const std::string& value);
  static Ref<JDPSkill> PassiveSkillOf(const Ref<JDItem>& row, int slot);
  static float ValueAtLevel(const JDPSkill& power, int level);
  static std::string Describe(const JDPSkill& power, float value);
  static std::string Describe(const Abilities& bonus, bool appendUnlockedWord);
  static bool IsLordSkill(const Abilities& bonus);  // a skill of the lord
  static List<Ref<Abilities>> BonusesOf(const Ref<JDItem>& row);
  // Stars at which the treasure lends the skill at this level, or 0.
  static int StarsNeededForSkill(const Ref<JDItem>& row, int skill, int level);

  // The sum of all worn treasures, without the lord's skills.
  static List<Ref<Abilities>> Sum(const List<Ref<EquippedTreasureData>>& worn);
  static bool IsEquipped(int treasureCode);  // on the current page of treasures
  static bool CanUpgradeAny();           // there are enough pieces to make or improve one

  // Shows a tooltip: a power at all levels, or the skill that a bonus lends.
  static void ShowLevelsTooltip(const Ptr<Node>& beside, const Ref<JDItem>& row, int slot);
  static void ShowSkillTooltip(const Ptr<Node>& beside, const Ref<JDItem>& row, int bonusIndex);

  static void Show(const Ref<JDItem>& row, const Ptr<Image>& frame, const Ptr<Image>& picture,
                   const Ptr<objSpineAni>& effect);
};

}  // namespace ostravel

// What all windows about treasures share: their powers and bonuses in words, and how they shine.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

struct Treasures {
  static int SlotsOf(int grade);  // places for powers; the treasure has as many stars and bonuses
  static int ShardOf(int grade);  // the shard that turns into pieces of this grade; 0: none
  static int PieceOf(int treasureCode);
  static int WholeOf(int pieceCode);

  // An ability and its value, some of which begin with a blank of their own
  static std::string Joined(const std::string& name, const std::string& value);
  static Ref<JDPSkill> PowerOf(const Ref<JDItem>& row, int slot);
  static float ValueOf(const JDPSkill& power, int level);
  static std::string Describe(const JDPSkill& power, float value);
  static std::string Describe(const Abilities& bonus, bool open);
  static bool IsSkill(const Abilities& bonus);  // of the lord
  static List<Ref<Abilities>> BonusesOf(const Ref<JDItem>& row);
  // The stars that a treasure needs to lend the skill at this level; 0: it never lends it.
  static int StarsToLend(const Ref<JDItem>& row, int skill, int level);

  // What all worn treasures give together, without the lord's skills.
  static List<Ref<Abilities>> Sum(const List<Ref<EquippedTreasureData>>& worn);
  static bool IsWorn(int treasureCode);  // on the page of treasures that the lord wears now
  static bool AnyReady();                // there are pieces enough to make or raise one

  // Beside what was tapped: a power at all levels, or the skill that a bonus lends.
  static void TellLevels(const Ptr<Node>& beside, const Ref<JDItem>& row, int slot);
  static void TellSkill(const Ptr<Node>& beside, const Ref<JDItem>& row, int bonus);

  static void Show(const Ref<JDItem>& row, const Ptr<Image>& frame, const Ptr<Image>& picture,
                   const Ptr<objSpineAni>& effect);
};

}  // namespace ostravel

// Rows of the static tables. Their fields are the columns of the table file.
#pragma once

#include "state/forward.h"

namespace ostravel {

// A cell of a row. Use the type of the column: LongOrThrow() of an int column throws.
class PolyObject {
 public:
  PolyObject() = default;  // a column that doesn't exist: 0 and ""
  // Keeps both pointers without copying the cell, so the row has to stay alive while this object
  // is in use. The type must be the one the cell really has.
  PolyObject(const Type* type, const void* cell) : type_(type), cell_(cell) {}
  int IntOrThrow() const { return As<int>(Kind::kInt); }
  int64_t LongOrThrow() const { return As<int64_t>(Kind::kLong); }
  float FloatOrThrow() const { return As<float>(Kind::kFloat); }
  std::string TextOrThrow() const { return As<std::string>(Kind::kText); }
  std::string ToString() const;

 private:
  // T and kind must belong together, as in the four readers above, because the cast below relies
  // on the kind alone.
  template <class T>
  T As(Kind kind) const {
    // Tested first, since a missing column has no type to look at. T() gives 0 for numbers and an
    // empty string for text.
    if (!type_) return T();
    // Has to come before the cast: reading an int cell as int64_t, for instance, would run past
    // its end.
    if (type_->kind != kind) ThrowMissing("column of this type");
    return *static_cast<const T*>(cell_);
  }
  // Null marks a missing column; cell_ is then null as well and is never read.
  const Type* type_ = nullptr;
  const void* cell_ = nullptr;
};

// Base of the rows whose columns can be read by name. Rows that derive directly from Record don't
// get this operator and are read through their members or list methods.
struct JDObject : Record {
  // For numbered columns, by name.
  PolyObject operator[](std::string_view column) const;
};

// Six pairs of a code and an amount; a code of 0 marks an empty slot, whatever its amount.
struct JDReward : JDObject {
  // GetRewards and GetRewardItems find these by name, so the number has to stay at the end and run
  // from 1 to 6.
  int reward_code_1 = 0, reward_value_1 = 0, reward_code_2 = 0, reward_value_2 = 0,
      reward_code_3 = 0, reward_value_3 = 0, reward_code_4 = 0, reward_value_4 = 0,
      reward_code_5 = 0, reward_value_5 = 0, reward_code_6 = 0, reward_value_6 = 0;

  List<Ref<RewardItemData>> GetRewards() const;
  List<Ref<ItemData>> GetRewardItems() const;
};

// Adds 17 ability slots and six costs to the rewards. Every row type built on this one has all
// three sets, even if its table fills none of them.
struct JDAbility : JDReward {
  int ability_1 = 0, ability_type_1 = 0;
  // The values must stay float and the codes and types int: the readers compare the exact kind and
  // would take a changed column as 0.
  float ability_value_1 = 0;
  int ability_2 = 0, ability_type_2 = 0;
  float ability_value_2 = 0;
  int ability_3 = 0, ability_type_3 = 0;
  float ability_value_3 = 0;
  int ability_4 = 0, ability_type_4 = 0;
  float ability_value_4 = 0;
  int ability_5 = 0, ability_type_5 = 0;
  float ability_value_5 = 0;
  int ability_6 = 0, ability_type_6 = 0;
  float ability_value_6 = 0;
  int ability_7 = 0, ability_type_7 = 0;
  float ability_value_7 = 0;
  int ability_8 = 0, ability_type_8 = 0;
  float ability_value_8 = 0;
  int ability_9 = 0, ability_type_9 = 0;
  float ability_value_9 = 0;
  int ability_10 = 0, ability_type_10 = 0;
  float ability_value_10 = 0;
  int ability_11 = 0, ability_type_11 = 0;
  float ability_value_11 = 0;
  int ability_12 = 0, ability_type_12 = 0;
  float ability_value_12 = 0;
  int ability_13 = 0, ability_type_13 = 0;
  float ability_value_13 = 0;
  int ability_14 = 0, ability_type_14 = 0;
  float ability_value_14 = 0;
  int ability_15 = 0, ability_type_15 = 0;
  float ability_value_15 = 0;
  int ability_16 = 0, ability_type_16 = 0;
  float ability_value_16 = 0;
  int ability_17 = 0, ability_type_17 = 0;
  float ability_value_17 = 0;
  int need_code_1 = 0;
  // 64-bit, unlike the reward values. By name it needs LongOrThrow, while need_code_1 needs
  // IntOrThrow.
  int64_t need_value_1 = 0;
  int need_code_2 = 0;
  int64_t need_value_2 = 0;
  int need_code_3 = 0;
  int64_t need_value_3 = 0;
  int need_code_4 = 0;
  int64_t need_value_4 = 0;
  int need_code_5 = 0;
  int64_t need_value_5 = 0;
  int need_code_6 = 0;
  int64_t need_value_6 = 0;

  List<Ref<Abilities>> GetAbilities() const;
  List<Ref<NeedResourceData>> GetNeed() const;
};

struct JDASkill : JDAbility {
  int code = 0, type = 0, level = 0, duration = 0, cooltime = 0, treasure_1 = 0, treasure_2 = 0,
      treasure_3 = 0, treasure_4 = 0;

  // Returns from none to four codes; zeros are dropped, so a position doesn't tell which column a
  // code came from.
  List<int> GetTreasure() const;
};

struct JDAbilityData : Record {
  int ability = 0, group = 0, sub = 0, order = 0;
  std::string sub_name, icon, icon_skin;
};

struct JDAllianceAuth : Record {
  int auth = 0, rank_99 = 0, rank_4 = 0, rank_3 = 0, rank_2 = 0, rank_1 = 0;
};

struct JDAllianceLevelData : Record {
  int level = 0, point = 0;
};

struct JDBuilding : JDAbility {
  int code = 0;
  std::string name;
  int level = 0, building_1 = 0, building_level_1 = 0, building_2 = 0, building_level_2 = 0,
      time = 0, power = 0;
};

struct JDCVCObjects : Record {
  int x = 0, y = 0, d = 0;
  std::string zones;
};

struct JDCharmData : JDAbility {
  int code = 0, grade = 0, duration = 0;
};

struct JDCvCContinentRanking : JDAbility {
  int rank = 0, ranking_1 = 0, ranking_2 = 0, ranking_3 = 0, ranking_4 = 0, ranking_5 = 0,
      ranking_6 = 0, ranking_7 = 0, ranking_8 = 0;
};

struct JDCvCPointReward : JDAbility {
  int level = 0, point = 0;
  std::string asset;
};

struct JDCvCRanking : JDAbility {
  int rank = 0;
  // The only bool column in these rows. PolyObject has no typed reader for it, so by name it can
  // only be read through ToString.
  bool mine = false;
};

// Built on JDReward and not JDAbility, so it has rewards but no abilities or costs.
struct JDDailyQuestReward : JDReward {
  int min = 0, max = 0, level = 0, point = 0;
  std::string asset;
  int klay = 0;
};

// Has one ability slot as plain members. It doesn't derive from JDAbility, so there is no
// GetAbilities and the three members are read directly.
struct JDDragoFusion : Record {
  int fusion = 0;
  float bonus = 0;
  int soul = 0;
  float prob = 0;
  int need_dsa = 0, dsa = 0, ability_1 = 0, ability_type_1 = 0;
  float ability_value_1 = 0;
};

struct JDDragoLegendaryBonus : Record {
  int legendary = 0;
  float bonus = 0;
};

struct JDDragoLevel : Record {
  int level = 0, xp = 0;
  float stat = 0, mint_time = 0;
};

struct JDDragoSoulExtract : Record {
  int legendary = 0, soul_min = 0, soul_max = 0;
};

struct JDDragoStat : Record {
  // Text here, whereas type is an int in rows such as JDEvent and JDTroops.
  std::string type;
  int attr = 0, code = 0, ability_1 = 0, ability_type_1 = 0;
  float ability_value_1 = 0;
};

struct JDDsaVipBonus : JDAbility {
  int level = 0, pledging = 0;
};

struct JDEvent : JDAbility {
  int code = 0, type = 0, purpose_1 = 0, purpose_2 = 0;
  // The value and the three desc_value columns are 64-bit while the codes around them are int,
  // which decides the reader to use by name.
  int64_t value = 0;
  int name_code = 0, desc_code = 0;
  int64_t desc_value_1 = 0, desc_value_2 = 0, desc_value_3 = 0;
  int limit = 0;
  std::string asset;
};

struct JDEventPoint : Record {
  int code = 0, tier = 0, point = 0;
};

struct JDFieldObject : JDObject {
  int code = 0;
  std::string name;
  // An int in this table but text in others such as JDItem, so TextOrThrow would throw here;
  // ToString works for both.
  int level = 0, production = 0, gathering = 0, asset = 0;
  float duration = 0;
};

// Apart from code, the columns read by GetRoutes act as flags, and only a value of 1 counts as
// set.
struct JDGainRoute : Record {
  int code = 0, monster_20200101 = 0, monster_20200102 = 0, monster_20200103 = 0,
      monster_20200201 = 0, monster_20200202 = 0, monster_20200203 = 0, monster_20200204 = 0,
      silver = 0, gold = 0, vipshop = 0, caravan = 0, vippackage = 0, piece = 0, gathering = 0,
      platinum = 0;

  List<int> GetRoutes() const;
};

struct JDGold : Record {
  int uid = 0, amount = 0, price = 0;
};

struct JDItem : JDAbility {
  int code = 0;
  std::string name;
  int master = 0, duration = 0, cost = 0, category = 0, shop = 0, order = 0, item_type = 0,
      grade = 0;
  std::string asset;
  int canuse = 0, multiuse = 0, use = 0, ap_1 = 0, ap_2 = 0;
  std::string worlds;
};

struct JDKingdomBuildingPosition : Record {
  int position_code = 0, x = 0, y = 0, lockLevel = 0;
};

struct JDOsvaStaking : Record {
  int tier = 0, staking = 0;
  float resource_regen = 0, crystal_regen = 0, monster_regen = 0, medal_bonus = 0, cvc_reward = 0,
        troops_buff = 0, dsa_regen = 0;
};

// Repeats five reward pairs as its own columns instead of deriving from JDReward, which has six.
// That is why it has its own GetRewards with a count of 5.
struct JDLordLevel : Record {
  int level = 0, mastery = 0, xp = 0, reward_code_1 = 0, reward_value_1 = 0, reward_code_2 = 0,
      reward_value_2 = 0, reward_code_3 = 0, reward_value_3 = 0, reward_code_4 = 0,
      reward_value_4 = 0, reward_code_5 = 0, reward_value_5 = 0;

  List<Ref<RewardItemData>> GetRewards() const;
};

struct JDMaster : JDAbility {
  int code = 0;
};

// Holds three ability slots itself, so its GetAbilities stops at 3 where the one in JDAbility goes
// up to 17.
struct JDMastery : Record {
  int group = 0, grade = 0, code = 0, level = 0, ability_1 = 0, ability_type_1 = 0;
  float ability_value_1 = 0;
  int ability_2 = 0, ability_type_2 = 0;
  float ability_value_2 = 0;
  int ability_3 = 0, ability_type_3 = 0;
  float ability_value_3 = 0;
  int pre_1 = 0, pre_2 = 0, pre_3 = 0;
  std::string asset;

  List<Ref<Abilities>> GetAbilities() const;
  // Only the nonzero codes; an empty list means that no pre column is set.
  List<int> GetPre() const;
};

struct JDMedalShopData : Record {
  int code = 0, sell_1 = 0, sell_2 = 0, sell_3 = 0, count_1 = 0, count_2 = 0, count_3 = 0,
      cost_1 = 0, cost_2 = 0, cost_3 = 0, count = 0, cost = 0, sort = 0;
};

// A new row doesn't start at zero but as a small working monster with 1 hp, 5 attack and 5
// defense. The ten groups of item, count and prob have no list method; a loop can reach them by
// name, such as "item_3" through operator[].
struct JDMonster : JDObject {
  int code = 20200100;
  std::string name = "Poochi";
  int name_code = 1147, level = 0, amount = 10, hp = 1, attack = 5, defense = 5, action_point = 0,
      power = 0, desc_1 = 1356, desc_2 = 1357, desc_3 = 1358, alliance_gift_1 = 0,
      alliance_gift_count_1 = 0, item_1 = 0, count_1 = 0, prob_1 = 0, item_2 = 0, count_2 = 0,
      prob_2 = 0, item_3 = 0, count_3 = 0, prob_3 = 0, item_4 = 0, count_4 = 0, prob_4 = 0,
      item_5 = 0, count_5 = 0, prob_5 = 0, item_6 = 0, count_6 = 0, prob_6 = 0, item_7 = 0,
      count_7 = 0, prob_7 = 0, item_8 = 0, count_8 = 0, prob_8 = 0, item_9 = 0, count_9 = 0,
      prob_9 = 0, item_10 = 0, count_10 = 0, prob_10 = 0, xp = 0, asset = 0;
};

struct JDPSkill : Record {
  int code = 0, ability = 0, ability_type = 0;
  float level_value_1 = 0, level_value_2 = 0, level_value_3 = 0, level_value_4 = 0,
        level_value_5 = 0;

  // Always five values, so level n is at index n - 1.
  List<float> GetLevelValue() const;
};

struct JDPackage : Record {
  int code = 0, cost_code = 0, item_code_1 = 0, item_amount_1 = 0, item_code_2 = 0,
      item_amount_2 = 0, item_code_3 = 0, item_amount_3 = 0, item_code_4 = 0, item_amount_4 = 0,
      item_code_5 = 0, item_amount_5 = 0, item_code_6 = 0, item_amount_6 = 0, item_code_7 = 0,
      item_amount_7 = 0, item_code_8 = 0, item_amount_8 = 0, item_code_9 = 0, item_amount_9 = 0,
      item_code_10 = 0, item_amount_10 = 0, item_code_11 = 0, item_amount_11 = 0, item_code_12 = 0,
      item_amount_12 = 0;

  // Up to twelve items; slots without a code are skipped even if they have an amount.
  List<Ref<ItemData>> GetItems() const;
};

struct JDPower : Record {
  // 64-bit here, while the power of troops, monsters and buildings is an int.
  int64_t power = 0;
  int damage = 0;
};

struct JDQuest : JDAbility {
  int code = 0, pre = 0, group = 0, type = 0, purpose_1 = 0, purpose_2 = 0;
  // As in JDEvent, the value and the desc_value columns are 64-bit and the codes are int.
  int64_t value = 0;
  int recommend = 0, name_code = 0, desc_code = 0;
  int64_t desc_value_1 = 0, desc_value_2 = 0, desc_value_3 = 0;
  std::string asset;
};

struct JDRaidRankingReward : JDAbility {
  int rank = 0;
};

struct JDResearch : JDAbility {
  int code = 0, group = 0;
  std::string name;
  // The number sits in the middle of pre_1_level but at the end of building_level_1, so a name
  // built for one group doesn't fit the other.
  int level = 0, pre_1 = 0, pre_1_level = 0, pre_2 = 0, pre_2_level = 0, pre_3 = 0, pre_3_level = 0,
      building_1 = 0, building_level_1 = 0, max_level = 0, horizontal = 0, vertical = 0, time = 0,
      power = 0;
};

// Inherits the whole research row, including its costs, abilities and rewards, and adds only the
// rp columns.
struct JDResearchAlly : JDResearch {
  int need_rp = 0, rp_1 = 0, rp_2 = 0, rp_3 = 0, rp_4 = 0;
};

struct JDServer : Record {
  // This code is text; in the other rows that have a code column it is an int.
  std::string code, domain;
};

struct JDShrine : Record {
  int code = 0;
  std::string name;
  int ability_1 = 0, ability_type_1 = 0;
  float ability_value_1 = 0;
  int ability_2 = 0, ability_type_2 = 0;
  float ability_value_2 = 0;
  int ability_3 = 0, ability_type_3 = 0;
  float ability_value_3 = 0;
  // The buff slots have the same int, int, float layout as the ability slots, but no list method
  // reads them.
  int buff_1 = 0, buff_type_1 = 0;
  float buff_value_1 = 0;
  int buff_2 = 0, buff_type_2 = 0;
  float buff_value_2 = 0;
  int buff_3 = 0, buff_type_3 = 0;
  float buff_value_3 = 0;
  int attack_1 = 0, attack_2 = 0, attack_3 = 0, attack_4 = 0, attack_5 = 0, size = 0, troops = 0,
      amount = 0, reserved = 0, medal = 0, active = 0;

  // Zero entries are left out, so the list has at most five codes.
  List<int> GetAttack() const;
};

// The three ability slots stand for grades 3, 4 and 5. The enchant columns hold values only; their
// code and type come from the slot of the grade asked for.
struct JDSkin : Record {
  int code = 0, prob = 0, ability_1 = 0, ability_type_1 = 0;
  float ability_value_1 = 0;
  int ability_2 = 0, ability_type_2 = 0;
  float ability_value_2 = 0;
  int ability_3 = 0, ability_type_3 = 0;
  // All 30 enchant columns have to be float, or the steps built from them would get the value 0.
  float ability_value_3 = 0, normal_enchant_1 = 0, normal_enchant_2 = 0, normal_enchant_3 = 0,
        normal_enchant_4 = 0, normal_enchant_5 = 0, normal_enchant_6 = 0, normal_enchant_7 = 0,
        normal_enchant_8 = 0, normal_enchant_9 = 0, normal_enchant_10 = 0, legendary_enchant_1 = 0,
        legendary_enchant_2 = 0, legendary_enchant_3 = 0, legendary_enchant_4 = 0,
        legendary_enchant_5 = 0, legendary_enchant_6 = 0, legendary_enchant_7 = 0,
        legendary_enchant_8 = 0, legendary_enchant_9 = 0, legendary_enchant_10 = 0,
        mythic_enchant_1 = 0, mythic_enchant_2 = 0, mythic_enchant_3 = 0, mythic_enchant_4 = 0,
        mythic_enchant_5 = 0, mythic_enchant_6 = 0, mythic_enchant_7 = 0, mythic_enchant_8 = 0,
        mythic_enchant_9 = 0, mythic_enchant_10 = 0;

  // By the skin's grade, 3 to 5; each of these tracks has ten steps.
  Ref<Abilities> GetAbility(int grade) const;
  // Ten new objects, with step 1 at index 0. A grade outside 3 to 5 still gives ten steps with the
  // track's values, on abilities without a code from the row.
  List<Ref<Abilities>> GetNormal(int grade) const;
  List<Ref<Abilities>> GetLegendary(int grade) const;
  List<Ref<Abilities>> GetMythic(int grade) const;
};

struct JDSkinEnchantProb : Record {
  int level = 0;
  // 64-bit, unlike the int column of the same name in JDDragoFusion.
  int64_t dsa = 0;
  float prob = 0;
};

struct JDStage : Record {
  int stage = 0, monster = 0, grade = 0;
  // Stage hp is 64-bit, while the hp of JDMonster and JDTroops is an int; copying it into one of
  // those could lose the upper part.
  int64_t hp = 0;
  int turn = 0, level_limit = 0, damage_limit = 0, weak_1 = 0, weak_2 = 0, strong_1 = 0,
      strong_2 = 0, reward_code_1 = 0, reward_value_1 = 0;
};

struct JDTHBonusBox : Record {
  int level = 0, item = 0, count = 0;
};

// Like JDMonster, a new row starts with working values, here those of a horseman, so nonzero
// fields are no proof that a row was filled from a table.
struct JDTroops : JDAbility {
  int code = 50100302;
  std::string name = "horseman";
  int name_code = 1245, type = 3, hp = 32, attack = 20, defense = 4, speed = 20, power = 20;
  // A float, as is heal_time, although time and promote_time are int.
  float carry = 1;
  int time = 6;
  float heal_time = 1;
  int promote_time = 1, promote_code_1 = 0;
  int64_t promote_value_1 = 0;
  int promote_code_2 = 0;
  int64_t promote_value_2 = 0;
  int promote_code_3 = 0;
  int64_t promote_value_3 = 0;
  int promote_code_4 = 0;
  int64_t promote_value_4 = 0;
  int promote_code_5 = 0;
  int64_t promote_value_5 = 0;

  List<Ref<NeedResourceData>> GetNeedPromote() const;
  // Power decides and type only breaks ties: the defaults give 20 * 100 - 3 = 1997, and type 1
  // with the same power gives 1999. This holds as long as types differ by less than 100. With a
  // 32-bit int, a power above 21474836 overflows.
  int seq() const { return power * 100 - type; }  // strongest last
};

struct JDTutorial : Record {
  int code = 0;
  std::string view;
  int type = 0;
  float delay = 0;
  // Both parameters are text, so numbers in them have to be parsed by whoever uses them.
  std::string param_1, param_2;
};

struct JDTutorialActingPosition : Record {
  int type = 0, x = 0, y = 0;
  std::string param_1, param_2;
};

// The levels are numbered columns, but this row has no operator[] from JDObject, so they are read
// as members.
struct JDUpgrade : Record {
  int grade = 0, level_1 = 0, level_2 = 0, level_3 = 0, level_4 = 0, level_5 = 0;
};

struct JDVIP : JDAbility {
  int level = 0, point = 0;
};

struct JDVIPBonus : Record {
  int day = 0, point = 0;
};

struct JDWatchtower : Record {
  int code = 0, time = 0, distance = 0, unlock = 0;
};

}  // namespace ostravel

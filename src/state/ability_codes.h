// Codes of abilities, which make a lord stronger, and of their sources.
#pragma once

namespace ostravel::Consts {

// The values that boosts, items, research, buildings and skills change.
struct AbilityCode {
  static constexpr int power = 1, food_production = 2, wood_production = 3, stone_production = 4,
                       silver_production = 5, food_capacity = 6, wood_capacity = 7,
                       stone_capacity = 8, silver_capacity = 9, vip_point = 10, march_limit = 11,
                       march_size = 12, troops_limit = 13, research_speed = 14,
                       resource_protect = 15, spying_level = 16, advanced_construction = 17,
                       rally_attack_amount = 19, support_troop_amount = 20, food_protect = 21,
                       wood_protect = 22, stone_protect = 23, silver_protect = 24,
                       tresure_slot = 25, wall_durability = 26, wall_attack_buff = 27,
                       wall_defense_buff = 28, hospital_capacity = 29, healing_time_reduced = 30,
                       first_aid_rate = 31, alliance_help_time = 32, alliance_help_speedup = 33,
                       alliance_size = 34, gathering_speed = 35, construction_speed = 36,
                       food_gathering_speed = 37, wood_gathering_speed = 38,
                       stone_gathering_speed = 39, silver_gathering_speed = 40,
                       gold_gathering_speed = 41, trading_volume = 42, transaction_fee = 43,
                       food = 44, wood = 45, stone = 46, gold = 47, crystal = 48, task_speedup = 49,
                       infantry_hp = 50, ranged_hp = 51, cavalry_hp = 52, infantry_defense = 53,
                       ranged_defense = 54, cavalry_defense = 55, infantry_attack = 56,
                       ranged_attack = 57, cavalry_attack = 58, infantry_speed = 59,
                       ranged_speed = 60, cavalry_speed = 61, infantry_storage = 62,
                       ranged_storage = 63, cavalry_storage = 64, troops_hp = 65,
                       troops_defense = 66, troops_attack = 67, troops_speed = 68,
                       troops_storage = 69, t2_infantry_unlock = 70, t2_ranged_unlock = 71,
                       t2_cavalry_unlock = 72, t3_infantry_unlock = 73, t3_ranged_unlock = 74,
                       t3_cavalry_unlock = 75, t4_infantry_unlock = 76, t4_ranged_unlock = 77,
                       t4_cavalry_unlock = 78, t5_infantry_unlock = 79, t5_ranged_unlock = 80,
                       t5_cavalry_unlock = 81, troops_training_amount = 82,
                       troops_training_speed = 83, troops_training_cost = 84, random_teleport = 85,
                       advanced_teleport = 86, kingdom_first_aid_bonus = 87,
                       infantry_training_amount = 88, ranged_training_amount = 89,
                       cavalry_training_amount = 90, infantry_training_speed = 91,
                       ranged_training_speed = 92, cavalry_training_speed = 93,
                       infantry_training_cost = 94, ranged_training_cost = 95,
                       cavalry_training_cost = 96, task_build_speedup = 97,
                       task_research_speedup = 98, task_training_speedup = 99,
                       max_action_point = 100, action_point_refill = 101,
                       task_healing_speedup = 102, teleport_limit = 103, package_item = 106,
                       instant_harvest = 107, instant_return = 108, kingdom_shield = 111,
                       recall_monster = 115, recall_resource = 116, action_point_regen = 117,
                       daily_free_chest = 118, dispell = 120, dev_point = 121, ban_teleport = 126,
                       ban_shield = 127, recruit_T1 = 128, xp_point_gain = 132,
                       cav_spd_when_atkkingdom = 153, cav_spd_when_atkgathering = 154,
                       cav_spd_when_onlycav = 157, troops_spd_when_rally = 158, ap_reduce = 163,
                       troops_spd_when_monster = 164, troops_size_when_monster = 167,
                       increase_buff_duration = 168, skill_cooltime_reduce = 170,
                       siege_point_1 = 176, siege_point_2 = 177, siege_point_bonus = 178,
                       march_speedup = 203, arch_spd_when_onlyarch = 204,
                       inf_spd_when_onlyinf = 205, t6_1_infantry_unlock = 216,
                       t6_1_archery_unlock = 217, t6_1_cavalry_unlock = 218,
                       t6_2_infantry_unlock = 219, t6_2_archery_unlock = 220,
                       t6_2_cavalry_unlock = 221, meteo = 228, thunder = 229;
};

struct AbilityType {
  static constexpr int plus = 1, multi = 2, unlock = 3, _static = 4;
};

struct AbilityGroup {
  static constexpr int battle = 1, economy = 2;
};

// The source of a buff.
struct BuffType {
  static constexpr int item = 1, skill = 2, charm = 3, debuff = 4, congressBuff = 5, evt = 6,
                       bf = 7;
};

struct A_SkillCode {
  static constexpr int instantHarvest = 10001, teleport = 10008, summonMonster = 10023,
                       marchSpeedUp = 10029, battleCry_Infantry = 10030, battleCry_Ranged = 10031,
                       battleCry_Cavalry = 10032, battleCry_Attack = 10033, battleCry_Speed = 10034,
                       meteorStrike = 10035, HeavensJudgment = 10036;
};

}  // namespace ostravel::Consts

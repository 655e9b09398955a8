'use strict';
// Abilities of a kingdom: code, name in the tables, list of the status window, icon. Players read the texts
// ability_CODE of assets/text/en/kingdom.txt.
// Lists of one tab are numbered as they first appear, so keep their rows together.
const lists = {
  economy: ['Production', 'Gatering', 'Development'],
  battle: ['troops', 'Training', 'March', 'healing'],
};
const abilities = [
  [1, 'power', '', 'power'],
  [2, 'food_production', 'Production', 'food'],
  [3, 'wood_production', 'Production', 'wood'],
  [4, 'stone_production', 'Production', 'stone'],
  [5, 'silver_production', 'Production', 'gold'], // Gold production
  [15, 'resource_protect', 'Production', 'protect'],
  [35, 'gathering_speed', 'Gatering', 'gathering'],
  [37, 'food_gathering_speed', 'Gatering', 'food'],
  [38, 'wood_gathering_speed', 'Gatering', 'wood'],
  [39, 'stone_gathering_speed', 'Gatering', 'stone'],
  [40, 'silver_gathering_speed', 'Gatering', 'gold'], // Gold gathering
  [41, 'gold_gathering_speed', 'Gatering', 'crystal'], // Crystal gathering
  [36, 'construction_speed', 'Development', 'build'],
  [14, 'research_speed', 'Development', 'research'],
  [65, 'troops_hp', 'troops', 'hp'],
  [66, 'troops_defense', 'troops', 'deffence'],
  [67, 'troops_attack', 'troops', 'atk'],
  [50, 'infantry_hp', 'troops', 'hp'],
  [53, 'infantry_defense', 'troops', 'deffence'],
  [56, 'infantry_attack', 'troops', 'atk'],
  [51, 'ranged_hp', 'troops', 'hp'],
  [54, 'ranged_defense', 'troops', 'deffence'],
  [57, 'ranged_attack', 'troops', 'atk'],
  [52, 'cavalry_hp', 'troops', 'hp'],
  [55, 'cavalry_defense', 'troops', 'deffence'],
  [58, 'cavalry_attack', 'troops', 'atk'],
  [83, 'troops_training_speed', 'Training', 'training'],
  [84, 'troops_training_cost', 'Training', 'cost'],
  [91, 'infantry_training_speed', 'Training', 'training'],
  [92, 'ranged_training_speed', 'Training', 'training'],
  [93, 'cavalry_training_speed', 'Training', 'training'],
  [94, 'infantry_training_cost', 'Training', 'cost'],
  [95, 'ranged_training_cost', 'Training', 'cost'],
  [96, 'cavalry_training_cost', 'Training', 'cost'],
  [68, 'troops_speed', 'March', 'speed'],
  [59, 'infantry_speed', 'March', 'speed'],
  [60, 'ranged_speed', 'March', 'speed'],
  [61, 'cavalry_speed', 'March', 'speed'],
  [164, 'troops_spd_when_monster', 'March', 'speed'],
  [158, 'troops_spd_when_rally', 'March', 'speed'],
  [69, 'troops_storage', 'March', 'carrying'],
  [19, 'rally_attack_amount', 'March', 'march_capacity'], // Rally size
  [30, 'healing_time_reduced', 'healing', 'heal'],
  [31, 'first_aid_rate', 'healing', 'heal'],
  [87, 'kingdom_first_aid_bonus', 'healing', 'heal'],
  // Shown with buildings, items and skills, but in no list of the status window.
  [6, 'food_capacity', '', 'food'],
  [7, 'wood_capacity', '', 'wood'],
  [8, 'stone_capacity', '', 'stone'],
  [9, 'silver_capacity', '', 'gold'], // Gold capacity
  [10, 'vip_point', '', 'vip'],
  [11, 'march_limit', '', 'march_capacity'],
  [12, 'march_size', '', 'march_capacity'],
  [13, 'troops_limit', '', 'troops'],
  [16, 'spying_level', '', 'spy'], // Search level
  [17, 'advanced_construction', '', 'build'], // Second builder
  [20, 'support_troop_amount', '', 'support'], // Room for reinforcements
  [21, 'food_protect', '', 'food'],
  [22, 'wood_protect', '', 'wood'],
  [23, 'stone_protect', '', 'stone'],
  [24, 'silver_protect', '', 'gold'], // Protected gold
  [25, 'tresure_slot', '', 'treasure'],
  [26, 'wall_durability', '', 'wall'],
  [27, 'wall_attack_buff', '', 'atk'],
  [28, 'wall_defense_buff', '', 'deffence'],
  [29, 'hospital_capacity', '', 'heal'],
  [32, 'alliance_help_time', '', 'time'],
  [33, 'alliance_help_speedup', '', 'time'],
  [34, 'alliance_size', '', 'member'],
  [42, 'trading_volume', '', 'caravan'],
  [43, 'transaction_fee', '', 'cost'],
  [44, 'food', '', 'food'],
  [45, 'wood', '', 'wood'],
  [46, 'stone', '', 'stone'],
  [47, 'gold', '', 'gold'],
  [48, 'crystal', '', 'crystal'],
  [49, 'task_speedup', '', 'time'],
  [62, 'infantry_storage', '', 'carrying'],
  [63, 'ranged_storage', '', 'carrying'],
  [64, 'cavalry_storage', '', 'carrying'],
  [70, 't2_infantry_unlock', '', 'unlock'],
  [73, 't3_infantry_unlock', '', 'unlock'],
  [76, 't4_infantry_unlock', '', 'unlock'],
  [79, 't5_infantry_unlock', '', 'unlock'],
  [71, 't2_ranged_unlock', '', 'unlock'],
  [74, 't3_ranged_unlock', '', 'unlock'],
  [77, 't4_ranged_unlock', '', 'unlock'],
  [80, 't5_ranged_unlock', '', 'unlock'],
  [72, 't2_cavalry_unlock', '', 'unlock'],
  [75, 't3_cavalry_unlock', '', 'unlock'],
  [78, 't4_cavalry_unlock', '', 'unlock'],
  [81, 't5_cavalry_unlock', '', 'unlock'],
  [82, 'troops_training_amount', '', 'training'],
  [85, 'random_teleport', '', 'teleport'],
  [86, 'advanced_teleport', '', 'teleport'], // Chosen move
  [88, 'infantry_training_amount', '', 'training'],
  [89, 'ranged_training_amount', '', 'training'],
  [90, 'cavalry_training_amount', '', 'training'],
  [97, 'task_build_speedup', '', 'time'],
  [98, 'task_research_speedup', '', 'time'],
  [99, 'task_training_speedup', '', 'time'],
  [100, 'max_action_point', '', 'action'],
  [101, 'action_point_refill', '', 'action'],
  [102, 'task_healing_speedup', '', 'time'],
  [103, 'teleport_limit', '', 'teleport'],
  [106, 'package_item', '', 'gift'],
  [107, 'instant_harvest', '', 'food'],
  [108, 'instant_return', '', 'speed'],
  [111, 'kingdom_shield', '', 'shield'],
  [115, 'recall_monster', '', 'monster'], // Monsters called
  [116, 'recall_resource', '', 'gathering'], // Fields found
  [117, 'action_point_regen', '', 'action'],
  [118, 'daily_free_chest', '', 'gift'],
  [120, 'dispell', '', 'heal'], // Remove curses
  [121, 'dev_point', '', 'build'],
  [126, 'ban_teleport', '', 'teleport'],
  [127, 'ban_shield', '', 'shield'],
  [128, 'recruit_T1', '', 'troops'],
  [132, 'xp_point_gain', '', 'xp'],
  [153, 'cav_spd_when_atkkingdom', '', 'speed'],
  [154, 'cav_spd_when_atkgathering', '', 'speed'],
  [157, 'cav_spd_when_onlycav', '', 'speed'],
  [163, 'ap_reduce', '', 'action'],
  [167, 'troops_size_when_monster', '', 'march_capacity'],
  [168, 'increase_buff_duration', '', 'time'],
  [170, 'skill_cooltime_reduce', '', 'time'],
  [176, 'siege_point_1', '', 'victory'], // Points when taken
  [177, 'siege_point_2', '', 'time'], // Points every minute
  [178, 'siege_point_bonus', '', 'victory'], // More points
  [203, 'march_speedup', '', 'speed'],
  [204, 'arch_spd_when_onlyarch', '', 'speed'],
  [205, 'inf_spd_when_onlyinf', '', 'speed'],
  [216, 't6_1_infantry_unlock', '', 'unlock'],
  [219, 't6_2_infantry_unlock', '', 'unlock'],
  [217, 't6_1_archery_unlock', '', 'unlock'],
  [220, 't6_2_archery_unlock', '', 'unlock'],
  [218, 't6_1_cavalry_unlock', '', 'unlock'],
  [221, 't6_2_cavalry_unlock', '', 'unlock'],
  [228, 'meteo', '', 'atk'], // Wall damage
  [229, 'thunder', '', 'atk'], // Troops struck
  [231, 'nest_places', '', 'protect'],
  [232, 'nest_guards', '', 'deffence'],
  [233, 'nest_workers', '', 'build'],
  [234, 'guard_points', '', 'victory'], // War points for guarding
  [251, 'giant_won', '', 'power'], // Giant's blessing
  [252, 'giant_lost', '', 'power'], // Giant's curse
];

// AbilityCode.food_production is 2, and so on.
const AbilityCode = Object.fromEntries(abilities.map(([code, name]) => [name, code]));
exports.AbilityCode = AbilityCode;

const TROOPS = [undefined, 'infantry', 'ranged', 'cavalry'];
const GOODS = ['food', 'wood', 'stone', 'silver', 'gold'];
// The ability of one kind of troops or goods, by the number of that kind:
// troopsGift(1, 'speed') is infantry_speed, goodsGift(0, 'protect') is food_protect. Gold is called silver
// there, and crystals gold.
exports.troopsGift = (type, what) => AbilityCode[`${TROOPS[type]}_${what}`];
exports.goodsGift = (kind, what) => AbilityCode[`${GOODS[kind]}_${what}`];
exports.troopsUnlock = (type, tier) =>
  tier < 6
    ? AbilityCode[`t${tier}_${TROOPS[type]}_unlock`]
    : AbilityCode[`t6_${tier - 5}_${type === 2 ? 'archery' : TROOPS[type]}_unlock`];
// Speed bonus of troops that march only with their own kind
const ALONE = [
  undefined,
  AbilityCode.inf_spd_when_onlyinf,
  AbilityCode.arch_spd_when_onlyarch,
  AbilityCode.cav_spd_when_onlycav,
];
exports.aloneGift = type => ALONE[type];

exports.tables = {
  ability: abilities.map(([code, , list, icon], i) => {
    const group = lists.battle.includes(list) ? 1 : lists.economy.includes(list) ? 2 : 0;
    const names = group === 1 ? lists.battle : lists.economy;
    return {
      ability: code,
      group,
      sub: names.indexOf(list) + 1,
      order: i + 1,
      sub_name: list,
      icon: `icon40_${icon}`,
      icon_skin: `icon40_${icon}`,
    };
  }),
};

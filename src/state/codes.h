// The integer codes that server, tables and game share: a struct for each kind of code.
#pragma once

#include <string>

namespace ostravel {

struct ConnectURL;

namespace Consts {

// --- general limits and times

// Limits, and times in seconds. From `use_over_crystal` crystals on, an action asks first.
struct Global {
  static constexpr int MaxBuildingLevel = 35, MaxAllianceRank4Members = 8, MaxActionPoint = 150,
                       FreeSilverChestTime = 300, FreeGoldChestTime = 172800,
                       FreePlatinumChestTime = 604800, max_treasure_level = 5,
                       max_treasure_skill_level = 5, max_troops_tier = 7,
                       max_skin_enchant_level = 10, use_over_crystal = 2000, cvc_time = 2419200,
                       cvc_interval_time = 4838400;
  static constexpr float ActionPointRegenTime = 300.0;
};

// --- resources

struct ResourceCode {
  static constexpr int food = 10100001, wood = 10100002, stone = 10100003, gold = 10100004,
                       crystal = 10100005;
};

// Places in the kingdom's list of resources.
struct ResourceIdx {
  static constexpr int food = 0, wood = 1, stone = 2, gold = 3, crystal = 4, dsa = 5;
};

// Crystal prices of fixed actions.
struct NeedCrystal {
  static constexpr int alliance_create = 200, alliance_change_tag = 100, alliance_change_name = 100,
                       alliance_change_flag = 100, change_name = 100, march_boost = 100,
                       mastery_reset = 1000;
};

// --- buildings

struct BuildingCode {
  static constexpr int castle = 40100101, storage = 40100102, watchtower = 40100103,
                       treasurehouse = 40100104, arcademy = 40100105, hospital = 40100106,
                       hallofalliance = 40100107, wall = 40100108, tradingpost = 40100109,
                       dragonest = 40100110, barrack = 40100201, farm = 40100202,
                       lumbercamp = 40100203, quarry = 40100204, goldmine = 40100205;
};

struct BuildingState {
  static constexpr int normal = 1, in_construct = 2, in_destroy = 3;
};

// City slots: the first and last inside and outside the wall.
struct PositionCode {
  static constexpr int minInner = 1, maxInner = 10, minOuter = 101, maxOuter = 116;
};

// --- troops

struct TroopType {
  static constexpr int infantry = 1, ranged = 2, cavalry = 3;
};

struct TroopCode {
  static constexpr int militia = 50100101, warrior = 50100102, knight = 50100103,
                       guardian = 50100104, crusader = 50100105, paladin = 50100106,
                       destroyer = 50100107, hunter = 50100201, longbowman = 50100202,
                       ranger = 50100203, crossbowman = 50100204, sniper = 50100205,
                       marksman = 50100206, musketeer = 50100207, stableman = 50100301,
                       horseman = 50100302, heavycavalry = 50100303, ironcavalry = 50100304,
                       dragoon = 50100305, marauder = 50100306, valkyrie = 50100307;
};

struct TrainStatus {
  static constexpr int can_train = 1, in_training = 2, not_enough_condition = 4;
};

// --- tasks and research

struct TaskCode {
  static constexpr int build = 1, march = 2, train = 3, gather = 4, march_return = 5, research = 6,
                       support = 7, adv_build = 8, rally = 9, rally_joined = 10, rally_march = 11,
                       heal = 12, build_alliance_building = 13, search = 14,
                       alliance_research = 101, valliance_build = 102;
};

struct TaskStatus {
  static constexpr int run = 1, claimed = 2, complete = 3, cancel = 99;
};

struct ResearchStatus {
  static constexpr int can_learn = 1, in_learning = 2, max_level = 3, not_enough_condition = 4,
                       can_donation = 5;
};

// --- abilities and skills

// What boosts, items, research, buildings and skills act on.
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

// Where a buff comes from.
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

// --- items

struct ItemCode {
  static constexpr int food = 10100001, wood = 10100002, stone = 10100003, gold = 10100004,
                       crystal = 10100005, vip_10 = 10101007, victor_medal = 10100011,
                       vip_10k = 10101012, change_name = 10104030, crystal_10 = 10101001,
                       crystal_100 = 10101002, crystal_500 = 10101003, crystal_1k = 10101004,
                       crystal_5k = 10101005, crystal_10k = 10101006, food_1k = 10101013,
                       food_1m = 10101019, food_5m = 10101020, food_10m = 10101021,
                       wood_1m = 10101028, wood_5m = 10101029, wood_10m = 10101030,
                       stone_1m = 10101037, stone_5m = 10101038, stone_10m = 10101039,
                       gold_1m = 10101046, gold_5m = 10101047, gold_10m = 10101048,
                       food_50m = 10101058, food_100m = 10101059, wood_50m = 10101060,
                       wood_100m = 10101061, stone_50m = 10101062, stone_100m = 10101063,
                       gold_50m = 10101064, gold_100m = 10101065, golden_hammer_1 = 10102023,
                       golden_hammer_3 = 10102024, golden_hammer_7 = 10102025,
                       kingdom_shield_8h = 10102026, kingdom_shield_1d = 10102027,
                       kingdom_shield_7d = 10102028, alliance_badge = 10104022,
                       golden_pillar = 10104029, reset_mastery = 10104133, silver_chest = 10104024,
                       gold_chest = 10104025, platinum_chest = 10104142, skin_chest = 10104123,
                       random_teleport = 10104001, target_teleport = 10104002,
                       teleport_level_1 = 10104003, teleport_level_2 = 10104004,
                       teleport_level_3 = 10104005, alliance_teleport = 10104091,
                       continent_teleport = 10104129, halloween_candy = 10104131,
                       christmas_decoration = 10104132, anniversary_decoration = 10104139,
                       anniversary_decoration3 = 10104143, blue_crystal = 10104144,
                       valentines_chocolate = 10104149, messenger_scroll = 10104150, dsa = 10104137,
                       osva_token = 10104136, ds = 10104140, heartseeker = 10504013,
                       merry_christmas = 10706001, roaming_spirits = 10711001,
                       happy_anniversary = 10719001, sweet_anniversary = 10722001,
                       roaming_spirits_2 = 10725001, valentine_skin = 10726001;
  static bool IsCollectible(int code);  // of a season's event
  static bool CheckEventSkin(int code);
};

struct ItemType {
  static constexpr int primitive = 0, consumable = 1, treasure = 5, skin = 7;
};

// An item code divided by 100000.
struct ItemGroup {
  static constexpr int treasure = 105, treasure_piece = 106, skin = 107;
};

struct ItemCategory {
  static constexpr int primitive = 0, resources = 1, buff = 2, speedup = 3, others = 4;
};

struct ItemGrade {
  static constexpr int normal = 1, magic = 2, epic = 3, legend = 4, mythic = 5;
};

struct PieceCode {
  static constexpr int legendary = 10104023, epic = 10104026, magic = 10104027, normal = 10104028,
                       mythic = 10104141;
};

// Ways to come by an item.
struct GainRoute {
  static constexpr int monster_20200101 = 0, monster_20200102 = 1, monster_20200103 = 2,
                       monster_20200201 = 3, silver = 4, gold = 5, vipshop = 6, caravan = 7,
                       vippackage = 8, monster_20200202 = 9, monster_20200203 = 10,
                       monster_20200204 = 11, gathering = 12, platinum = 13, piece = 14;
};

struct AllyGiftCode {
  static constexpr int bronze = 10105001, silver = 10105002, gold = 10105003, platinum = 10105004,
                       diamond = 10105005, dragonLv1 = 10105012, dragonLv2 = 10105013,
                       dragonLv3 = 10105014;
};

// --- packages

struct PkgCode {
  static constexpr int crystal_30days = 80300101, halloween = 80800601, christmas = 80801601,
                       happyNewYear = 80802001, blackFriday = 80802301, anniversary = 80802201,
                       anniversary_3 = 80802501, valentines_day = 80802401,
                       aegisProtection = 80802601, aegisProtection_2 = 80802602,
                       valentine_day = 80803301, treasureHunt_platinum = 80802701;
};

struct PkgType {
  static constexpr int crystal = 9, daily = 2, subscription = 3, growth = 4, today = 5, vip = 6,
                       _event = 7, popup = 8, premium = 10, treasureHunt = 11, nft = 12,
                       blueCrystal = 13, limited = 15;
};

struct KingdomPackageStatus {
  static constexpr int normal = 0, buying = 1, verified = 2;
};

// --- quests, events and red dots

struct QuestGroup {
  static constexpr int main = 1, side = 2, daily = 11, weekly = 12;
};

struct QuestStatus {
  static constexpr int notOpen = 0, run = 1, complete = 2, claim = 3, cancel = 99;
};

struct QuestType {
  static constexpr int build_target = 101, research_target = 102, build = 103, research = 104,
                       harvest = 105, gathering_target = 106, monster_target = 107, monster = 108,
                       use_item_target = 109, use_boost_item = 110, use_resource_item = 111,
                       use_speedup_item = 112, help = 113, train_target = 114, train = 115,
                       alliance_join = 116, kill_troops = 117, heal_troops = 118,
                       power_target = 119, power_up = 120, building_power_up = 121,
                       research_power_up = 122, troops_power_up = 123, build_multi_target = 124,
                       change_profile_img = 125, spy = 127, use_speedup_item_duration = 128,
                       buy_caravan = 129, train_start = 130, total_troops = 131,
                       equip_treasure = 133, change_profile_name = 134, gathering = 135,
                       train_infantry = 136, train_ranged = 137, train_cavalry = 138,
                       event_point = 139, monster_target_no_level = 140, recycle = 148,
                       collect_build = 151, collect_research = 152, collect_harvest = 153,
                       collect_gathering = 154, collect_kill_monster = 155, collect_help = 156,
                       collect_train = 157, siege_object = 183, friend_kingdom_growth = 190,
                       gain_item_target = 191;
};

struct EventType {
  static constexpr int normal = 1, personal = 2, unlimited = 3, point_ranking = 4,
                       point_ranking2 = 5, collect = 6, exchange = 7, gathering = 8,
                       battlefield_point = 9, battlefield = 10, monster_invade = 16, cvc = 18,
                       cvc_point = 19, cvc_ranking = 20, cvc_donation = 21, cvc_exchange = 22;
};

struct EventStatus {
  static constexpr int notOpen = 0, run = 1, finished = 99;
};

struct EventMastCode {
  static constexpr int best_of_kingdom = 602, halloween = 603, christmas = 604, settler = 605,
                       anniversary = 606, anniversary_3 = 607, valentine = 608,
                       halloween_piece = 601034, christmas_piece = 601035,
                       anniversary_piece = 601085, anniversary_3_piece = 601086,
                       valentine_piece = 601088, monster_invade = 601073,
                       cvc_personal_ranking = 601080, cvc_alliance_ranking = 601081,
                       cvc_continent_ranking = 601082;
};

// Places in the list of news counters; `max` is the list's length.
struct ReddotIdx {
  static constexpr int quest_main = 0, quest_daily = 1, message_personal = 2, message_report = 3,
                       message_system = 4, message_alliance = 5, alliance_help = 6,
                       alliance_battle = 7, alliance_donate = 8, alliance_gift = 9,
                       alliance_request = 10, vip_bonus = 11, quest_event = 12,
                       pkg_subscription = 13, alliance_poll = 14, quest_event_bf = 15,
                       pkg_limited = 17, max = 18;
};

// --- mail and chat

struct MailType {
  static constexpr int normal = 0, alliance = 1, alliance_invite = 2,
                       alliance_monster_invade_start = 3, system = 11, system_package_purchase = 12,
                       system_event = 13, system_nft = 14, system_notice = 15, system_welcome = 16,
                       system_shrine_event_result = 18, system_cvc_reward = 19,
                       system_monster_invade_result = 20, report_battle = 21, report_gather = 22,
                       report_monster = 23, report_spy = 24, report_debuff = 25,
                       report_spy_resource = 26, report_spied = 27, report_spied_resource = 28,
                       report_shrine_battle = 29, report_spied_shrine = 30,
                       report_building_battle = 31, report_spied_building = 32, report_search = 34,
                       report_monster_invade_battle = 35, system_cvc_king_kick = 36,
                       report_buff = 39, report_atk_skill = 40;
};

struct MailCategory {
  static constexpr int personal = 0, report = 1, alliance = 2, system = 3, like = 4, sent = 5;
  static int Of(int mailType);
};

struct MailStatus {
  static constexpr int unread = 0, read = 1, deleted = 99;
};

// Kinds of the parts of a mail.
struct MailModType {
  static constexpr int obtain_resource = 1, obtain_token = 2, obtain_item = 3, battle_title = 4,
                       battle_troops_info = 7, debuff = 18, drago_exp_level = 46, buff = 50,
                       skill_attack = 51, kingdom_wall_durability = 52;
};

struct BattleResult {
  static constexpr int win = 1, epic_win = 2, lose = 3, epic_lose = 4;
};

struct SpyResult {
  static constexpr int success = 1, fail = 2;
};

struct ChatChannel {
  static constexpr int world = 1, guild = 2, user = 3;
};

struct ChatType {
  static constexpr int text = 1, location = 2, info = 3, mail = 4, time = 5, date = 6, emoji = 7;
};

// --- marches and the world map

struct MarchType {
  static constexpr int gather = 1, battle = 2, gathering = 3, occupy = 4, attack_monster = 5,
                       spy = 6, support = 7, rally_join = 8, monster_invade = 9,
                       attack_fortress = 10;
};

struct MarchState {
  static constexpr int prepare = 0, march = 1, working = 2, returning = 3, rally = 4,
                       rally_joined = 5, attack = 6, finished = 99, cancel = -1;
};

struct RallyTime {
  static constexpr int min_5 = 5, min_10 = 10, min_15 = 15, min_30 = 30;
};

struct AlarmType {
  static constexpr int attack = 1, spy = 2, support = 3;
};

struct SupportStatus {
  static constexpr int supporting = 1, waiting = 2, reserved = 3, build_supporting = 4;
};

struct SearchType {
  static constexpr int resource = 0, monster = 1;
};

struct ObjectType {
  static constexpr int my = 0, alliance_leader = 1, alliance_members = 2, shrine = 3, council = 4,
                       alliance_center_my = 5, alliance_center_enemy = 6, bf_council = 7,
                       bf_shrine = 8, bf_citadel = 9, bf_tower = 10, cvc_ancient_temple = 11,
                       cvc_fortress_a = 12, cvc_fortress_b = 13, cvc_gate_1 = 14, cvc_gate_2 = 15,
                       cvc_gate_3 = 16, cvc_gate_4 = 17, cvc_gate_5 = 18, monster_gargantua = 19,
                       alliance_resource = 20;
};

struct MonsterInvadeDifficulty {
  static constexpr int easy = 1, normal = 2, hard = 3;
  static std::string GetDifficultyI2Text(int difficulty);
};

struct FireType {
  static constexpr int none = 0, smoke = 1, small_fire = 2, big_fire = 3;
};

// --- alliance

struct MemberRank {
  static constexpr int rank_1 = 1, rank_2 = 2, rank_3 = 3, rank_4 = 4, rank_leader = 99;
};

struct AllowType {
  static constexpr int always = 1, request = 2;
};

struct DonateType {
  static constexpr int resource = 0, gold = 1;
};

struct PollStatus {
  static constexpr int empty = 0, run = 1, finished = 2, cancel = 99;
};

struct AllianceBuildingStatus {
  static constexpr int building = 0, normal = 1, in_fire = 2, repair = 3, not_siege = 4,
                       destoryed = 99;
};

// --- contests and rankings

// Titles that a ruler grants.
struct ShrineTitleCode {
  static constexpr int king = 101, queen = 102, duke = 103, count = 104, baron = 105, general = 106,
                       minister = 107, architect = 108, alchemist = 109, maid = 110, clown = 111,
                       butcher = 112, slave = 113;
};

struct BFStatus {
  static constexpr int offline = 0, online = 1;
};

struct CVCLeague {
  static constexpr int league1 = 1, league2 = 2, league3 = 3, rookie = 4, rookie_2 = 5, minor_1 = 6;
  static std::string GetTextCVCLeague(int league);
};

struct ProfileRankingType {
  static constexpr int alliance_power = 1, alliance_kill = 2, kingdom_power = 3, kingdom_kill = 4,
                       kingdom_level = 5, kingdom_gathering = 6;
};

// --- chain assets and dragons

struct Network {
  static constexpr int ETHEREUM = 0, POLYGON = 1;
};

struct NftTokenType {
  static constexpr int resource = 0, item = 1, invite = 100;
};

struct NftItemStatus {
  static constexpr int created = 0, mint_requested = 1, minted = 4, use_requested = 5, used = 6,
                       cancelled = 99;
};

struct ResourceNftStatus {
  static constexpr int minted = 4, gift = 7, cancelled = 99;
};

struct LandType {
  static constexpr int my = 0;
};

struct DragoStatus {
  static constexpr int egg = 0, drago = 2;
};

struct DragoParts {
  static constexpr int horn = 0, eye = 1, head = 2, body = 3, wing = 4, leg = 5, tail = 6;
};

struct DragoPartsGrade {
  static constexpr int normal = 1, legendery = 2;
};

struct DragoAttribute {
  static constexpr int fire = 0, aqua = 1, light = 2, terra = 3, dark = 4;
};

struct DragoLairStatus {
  static constexpr int none = 0, joined = 1, defense = 2, march = 3, mint = 4;
};

struct DragoRentStatus {
  static constexpr int none = 0, rent = 1;
};

struct DragoNetwork {
  static constexpr int eth = 0, polygon = 1;
};

// --- sound and mini game

struct BgmMode {
  static constexpr int peace = 1, attack = 2, rally_attack = 3, under_attack = 4,
                       under_rally_attack = 5;
};

struct Puzzle_Attribute {
  static constexpr int fire = 1, aqua = 2, light = 3, terra = 4, dark = 5;
};

// --- objects of the world map

// Codes of objects on the map: the digits 20, then family, group and number. A code of six digits
// stands for every code that begins with it.
struct FoCode {
  static constexpr int kingdom = 20300101, mine_food = 20100101, mine_wood = 20100102,
                       mine_stone = 20100103, mine_gold = 20100104, mine_crystal = 20100105,
                       mine_dsa = 20100106, alliance_food = 20100107, alliance_wood = 20100108,
                       alliance_stone = 20100109, alliance_gold = 20100110,
                       alliance_crystal = 20100111, bf_mine_food = 20800101,
                       bf_mine_wood = 20800102, bf_mine_stone = 20800103, bf_mine_gold = 20800104,
                       bf_mine_crystal = 20800105, cvc_mine_food = 20700601,
                       cvc_mine_wood = 20700602, cvc_mine_stone = 20700603,
                       cvc_mine_gold = 20700604, cvc_mine_crystal = 20700605, monster = 202001,
                       monster_0 = 20200100, monster_1 = 20200101, monster_2 = 20200102,
                       monster_3 = 20200103, monster_4 = 20200104, monster_5 = 20200105,
                       monster_6 = 20200106, monster_7 = 20200107, monster_8 = 20200108,
                       monster_9 = 20200109, monster_10 = 20200110, rare_monster_1 = 20200201,
                       monster_gd = 20200202, monster_rd = 20200203, monster_golddragon = 20200204,
                       monster_magdar = 20200205, monster_pantagruel = 20200206,
                       monster_gargantua = 20200207, monster_max = 20200299, bf_monster = 208004,
                       bf_monster_0 = 20800400, bf_monster_1 = 20800401, bf_monster_2 = 20800402,
                       bf_monster_3 = 20800403, bf_monster_4 = 20800404, bf_monster_5 = 20800405,
                       bf_monster_6 = 20800406, bf_monster_7 = 20800407, bf_monster_8 = 20800408,
                       bf_monster_9 = 20800409, bf_monster_10 = 20800410,
                       bf_rare_monster_1 = 20800501, bf_monster_gd = 20800502,
                       bf_monster_rd = 20800503, bf_monster_golddragon = 20800504,
                       bf_monster_magdar = 20800505, bf_monster_max = 20800599,
                       cvc_monster = 207004, cvc_monster_0 = 20700400, cvc_monster_1 = 20700405,
                       cvc_monster_2 = 20700406, cvc_monster_3 = 20700407,
                       cvc_rare_monster_1 = 20700501, cvc_monster_gd = 20700502,
                       cvc_monster_rd = 20700503, cvc_monster_golddragon = 20700504,
                       cvc_monster_magdar = 20700505, cvc_monster_spatoi = 20700506,
                       cvc_monster_max = 20700599, parliament = 20400101, shrine_1 = 20400201,
                       shrine_2 = 20400301, shrine_3 = 20400401, charm_1 = 20500101,
                       charm_2 = 20500102, charm_3 = 20500103, charm_4 = 20500104,
                       alliance_building_1 = 20600101, alliance_building_2 = 20600102,
                       alliance_building_3 = 20600103, bf_shrine_1 = 20800201,
                       bf_shrine_2 = 20800202, bf_shrine_3 = 20800203, bf_center = 20800301,
                       bf_tower = 20800302, cvc_gate_1 = 20700101, cvc_gate_2 = 20700102,
                       cvc_gate_3 = 20700103, cvc_gate_4 = 20700104, cvc_gate_5 = 20700105,
                       cvc_fortress_1 = 20700201, cvc_fortress_2 = 20700202,
                       cvc_ancient_temple = 20700301, monster_fortress = 20100201;

  static bool IsKingdom(int code);
  static bool IsResource(int code);
  static bool IsAllianceResource(int code);
  static bool IsMonster(int code);
  static bool IsRareMonster(int code);
  static bool IsMagdar(int code);
  static bool IsSummon(int code);
  static bool IsMonsterFortress(int code);
  static bool IsParliament(int code);
  static bool IsShrine(int code);
  static bool IsShrine1(int code);
  static bool IsShrine2(int code);
  static bool IsShrine3(int code);
  static bool IsCvCGate(int code);
  static bool IsCvCFortress(int code);
  static bool IsCVCAncientTemple(int code);
  static bool IsCharm(int code);
  static bool IsAllianceBuilding(int code);
  static bool IsAllianceBuilding1(int code);
  static bool IsAllianceBuilding2(int code);
  static bool IsAllianceBuilding3(int code);
  static bool IsBFObject(int code);
  static bool IsBFShrine(int code);
  static bool IsBFShrine1(int code);
  static bool IsBFShrine2(int code);
  static bool IsBFShrine3(int code);
  static bool IsBFBuilding(int code);
  static bool IsBFBuilding1(int code);
  static bool IsBFBuilding2(int code);
};

}  // namespace Consts
}  // namespace ostravel

// Codes of items, their kinds, and the ways to get them.
#pragma once

namespace ostravel::Consts {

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
                       alliance_medal = 10104082, golden_pillar = 10104029,
                       reset_mastery = 10104133, silver_chest = 10104024, gold_chest = 10104025,
                       platinum_chest = 10104142, skin_chest = 10104123, random_teleport = 10104001,
                       target_teleport = 10104002, teleport_level_1 = 10104003,
                       teleport_level_2 = 10104004, teleport_level_3 = 10104005,
                       alliance_teleport = 10104091, continent_teleport = 10104129,
                       halloween_candy = 10104131, christmas_decoration = 10104132,
                       anniversary_decoration = 10104139, anniversary_decoration3 = 10104143,
                       blue_crystal = 10104144, valentines_chocolate = 10104149,
                       messenger_scroll = 10104150, dsa = 10104137, osva_token = 10104136,
                       ds = 10104140, heartseeker = 10504013, merry_christmas = 10706001,
                       roaming_spirits = 10711001, happy_anniversary = 10719001,
                       sweet_anniversary = 10722001, roaming_spirits_2 = 10725001,
                       valentine_skin = 10726001;
  static bool IsSeasonEventItem(int code);  // an item of a season's event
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

// Ways to get an item.
struct GainRoute {
  static constexpr int monster_20200101 = 0, monster_20200102 = 1, monster_20200103 = 2,
                       monster_20200201 = 3, silver = 4, gold = 5, vipshop = 6, caravan = 7,
                       vippackage = 8, monster_20200202 = 9, monster_20200203 = 10,
                       monster_20200204 = 11, gathering = 12, platinum = 13, piece = 14;
};

}  // namespace ostravel::Consts

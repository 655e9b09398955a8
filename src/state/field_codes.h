// Codes of objects on the world map.
#pragma once

namespace ostravel::Consts {

// A code is 20, then family, group and number. A code of six digits stands for all codes that begin
// with it.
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

struct ObjectType {
  static constexpr int my = 0, alliance_leader = 1, alliance_members = 2, shrine = 3, council = 4,
                       alliance_center_my = 5, alliance_center_enemy = 6, bf_council = 7,
                       bf_shrine = 8, bf_citadel = 9, bf_tower = 10, cvc_ancient_temple = 11,
                       cvc_fortress_a = 12, cvc_fortress_b = 13, cvc_gate_1 = 14, cvc_gate_2 = 15,
                       cvc_gate_3 = 16, cvc_gate_4 = 17, cvc_gate_5 = 18, monster_gargantua = 19,
                       alliance_resource = 20;
};

struct SearchType {
  static constexpr int resource = 0, monster = 1;
};

}  // namespace ostravel::Consts

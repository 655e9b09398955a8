/*
 * Lists the base and the column names of each row struct, so that code can find a column by its
 * text name at run time and learn its kind and place in a row. The numbered readers, such as
 * GetRewards and GetAbilities, build names like "reward_code_2" and look them up here, and
 * JDObject's operator[] does the same with a name from its caller. A name in these lists therefore
 * has to match both the struct member and the pattern used by the reader. A column the lookup
 * can't find raises no error in those readers: it reads as 0 or as an empty cell.
 */
#include "state/rows.h"

namespace ostravel {

// The first argument is the struct, the second its base, and the rest are the columns it adds.
// Structs that derive directly from Record have Root as their base here. Inherited columns aren't
// repeated: JDResearchAlly lists five of its own and names JDResearch, which leads on to
// JDAbility, JDReward and JDObject. When a struct gets a new base or member, change its entry too.
// Renaming a numbered column such as need_value_3 would still compile if struct and entry agree,
// but GetNeed would then read an amount of 0 for that slot.
FIELDS(JDObject, Root)
FIELDS(JDReward, JDObject, reward_code_1, reward_value_1, reward_code_2, reward_value_2,
       reward_code_3, reward_value_3, reward_code_4, reward_value_4, reward_code_5, reward_value_5,
       reward_code_6, reward_value_6)
FIELDS(JDAbility, JDReward, ability_1, ability_type_1, ability_value_1, ability_2, ability_type_2,
       ability_value_2, ability_3, ability_type_3, ability_value_3, ability_4, ability_type_4,
       ability_value_4, ability_5, ability_type_5, ability_value_5, ability_6, ability_type_6,
       ability_value_6, ability_7, ability_type_7, ability_value_7, ability_8, ability_type_8,
       ability_value_8, ability_9, ability_type_9, ability_value_9, ability_10, ability_type_10,
       ability_value_10, ability_11, ability_type_11, ability_value_11, ability_12, ability_type_12,
       ability_value_12, ability_13, ability_type_13, ability_value_13, ability_14, ability_type_14,
       ability_value_14, ability_15, ability_type_15, ability_value_15, ability_16, ability_type_16,
       ability_value_16, ability_17, ability_type_17, ability_value_17, need_code_1, need_value_1,
       need_code_2, need_value_2, need_code_3, need_value_3, need_code_4, need_value_4, need_code_5,
       need_value_5, need_code_6, need_value_6)
FIELDS(JDASkill, JDAbility, code, type, level, duration, cooltime, treasure_1, treasure_2,
       treasure_3, treasure_4)
FIELDS(JDAbilityData, Root, ability, group, sub, order, sub_name, icon, icon_skin)
FIELDS(JDAllianceAuth, Root, auth, rank_99, rank_4, rank_3, rank_2, rank_1)
FIELDS(JDAllianceLevelData, Root, level, point)
FIELDS(JDBuilding, JDAbility, code, name, level, building_1, building_level_1, building_2,
       building_level_2, time, power)
FIELDS(JDCVCObjects, Root, x, y, d, zones)
FIELDS(JDCharmData, JDAbility, code, grade, duration)
FIELDS(JDCvCContinentRanking, JDAbility, rank, ranking_1, ranking_2, ranking_3, ranking_4,
       ranking_5, ranking_6, ranking_7, ranking_8)
FIELDS(JDCvCPointReward, JDAbility, level, point, asset)
FIELDS(JDCvCRanking, JDAbility, rank, mine)
FIELDS(JDDailyQuestReward, JDReward, min, max, level, point, asset, klay)
FIELDS(JDDragoFusion, Root, fusion, bonus, soul, prob, need_dsa, dsa, ability_1, ability_type_1,
       ability_value_1)
FIELDS(JDDragoLegendaryBonus, Root, legendary, bonus)
FIELDS(JDDragoLevel, Root, level, xp, stat, mint_time)
FIELDS(JDDragoSoulExtract, Root, legendary, soul_min, soul_max)
FIELDS(JDDragoStat, Root, type, attr, code, ability_1, ability_type_1, ability_value_1)
FIELDS(JDDsaVipBonus, JDAbility, level, pledging)
FIELDS(JDEvent, JDAbility, code, type, purpose_1, purpose_2, value, name_code, desc_code,
       desc_value_1, desc_value_2, desc_value_3, limit, asset)
FIELDS(JDEventPoint, Root, code, tier, point)
FIELDS(JDFieldObject, JDObject, code, name, level, production, gathering, asset, duration)
FIELDS(JDGainRoute, Root, code, monster_20200101, monster_20200102, monster_20200103,
       monster_20200201, monster_20200202, monster_20200203, monster_20200204, silver, gold,
       vipshop, caravan, vippackage, piece, gathering, platinum)
FIELDS(JDGold, Root, uid, amount, price)
FIELDS(JDItem, JDAbility, code, name, master, duration, cost, category, shop, order, item_type,
       grade, asset, canuse, multiuse, use, ap_1, ap_2, worlds)
FIELDS(JDKingdomBuildingPosition, Root, position_code, x, y, lockLevel)
FIELDS(JDOsvaStaking, Root, tier, staking, resource_regen, crystal_regen, monster_regen,
       medal_bonus, cvc_reward, troops_buff, dsa_regen)
FIELDS(JDLordLevel, Root, level, mastery, xp, reward_code_1, reward_value_1, reward_code_2,
       reward_value_2, reward_code_3, reward_value_3, reward_code_4, reward_value_4, reward_code_5,
       reward_value_5)
FIELDS(JDMaster, JDAbility, code)
FIELDS(JDMastery, Root, group, grade, code, level, ability_1, ability_type_1, ability_value_1,
       ability_2, ability_type_2, ability_value_2, ability_3, ability_type_3, ability_value_3,
       pre_1, pre_2, pre_3, asset)
FIELDS(JDMedalShopData, Root, code, sell_1, sell_2, sell_3, count_1, count_2, count_3, cost_1,
       cost_2, cost_3, count, cost, sort)
FIELDS(JDMonster, JDObject, code, name, name_code, level, amount, hp, attack, defense, action_point,
       power, desc_1, desc_2, desc_3, alliance_gift_1, alliance_gift_count_1, item_1, count_1,
       prob_1, item_2, count_2, prob_2, item_3, count_3, prob_3, item_4, count_4, prob_4, item_5,
       count_5, prob_5, item_6, count_6, prob_6, item_7, count_7, prob_7, item_8, count_8, prob_8,
       item_9, count_9, prob_9, item_10, count_10, prob_10, xp, asset)
FIELDS(JDPSkill, Root, code, ability, ability_type, level_value_1, level_value_2, level_value_3,
       level_value_4, level_value_5)
FIELDS(JDPackage, Root, code, cost_code, item_code_1, item_amount_1, item_code_2, item_amount_2,
       item_code_3, item_amount_3, item_code_4, item_amount_4, item_code_5, item_amount_5,
       item_code_6, item_amount_6, item_code_7, item_amount_7, item_code_8, item_amount_8,
       item_code_9, item_amount_9, item_code_10, item_amount_10, item_code_11, item_amount_11,
       item_code_12, item_amount_12)
FIELDS(JDPower, Root, power, damage)
FIELDS(JDQuest, JDAbility, code, pre, group, type, purpose_1, purpose_2, value, recommend,
       name_code, desc_code, desc_value_1, desc_value_2, desc_value_3, asset)
FIELDS(JDRaidRankingReward, JDAbility, rank)
FIELDS(JDResearch, JDAbility, code, group, name, level, pre_1, pre_1_level, pre_2, pre_2_level,
       pre_3, pre_3_level, building_1, building_level_1, max_level, horizontal, vertical, time,
       power)
FIELDS(JDResearchAlly, JDResearch, need_rp, rp_1, rp_2, rp_3, rp_4)
FIELDS(JDServer, Root, code, domain)
FIELDS(JDShrine, Root, code, name, ability_1, ability_type_1, ability_value_1, ability_2,
       ability_type_2, ability_value_2, ability_3, ability_type_3, ability_value_3, buff_1,
       buff_type_1, buff_value_1, buff_2, buff_type_2, buff_value_2, buff_3, buff_type_3,
       buff_value_3, attack_1, attack_2, attack_3, attack_4, attack_5, size, troops, amount,
       reserved, medal, active)
FIELDS(JDSkin, Root, code, prob, ability_1, ability_type_1, ability_value_1, ability_2,
       ability_type_2, ability_value_2, ability_3, ability_type_3, ability_value_3,
       normal_enchant_1, normal_enchant_2, normal_enchant_3, normal_enchant_4, normal_enchant_5,
       normal_enchant_6, normal_enchant_7, normal_enchant_8, normal_enchant_9, normal_enchant_10,
       legendary_enchant_1, legendary_enchant_2, legendary_enchant_3, legendary_enchant_4,
       legendary_enchant_5, legendary_enchant_6, legendary_enchant_7, legendary_enchant_8,
       legendary_enchant_9, legendary_enchant_10, mythic_enchant_1, mythic_enchant_2,
       mythic_enchant_3, mythic_enchant_4, mythic_enchant_5, mythic_enchant_6, mythic_enchant_7,
       mythic_enchant_8, mythic_enchant_9, mythic_enchant_10)
FIELDS(JDSkinEnchantProb, Root, level, dsa, prob)
FIELDS(JDStage, Root, stage, monster, grade, hp, turn, level_limit, damage_limit, weak_1, weak_2,
       strong_1, strong_2, reward_code_1, reward_value_1)
FIELDS(JDTHBonusBox, Root, level, item, count)
FIELDS(JDTroops, JDAbility, code, name, name_code, type, hp, attack, defense, speed, power, carry,
       time, heal_time, promote_time, promote_code_1, promote_value_1, promote_code_2,
       promote_value_2, promote_code_3, promote_value_3, promote_code_4, promote_value_4,
       promote_code_5, promote_value_5)
FIELDS(JDTutorial, Root, code, view, type, delay, param_1, param_2)
FIELDS(JDTutorialActingPosition, Root, type, x, y, param_1, param_2)
FIELDS(JDUpgrade, Root, grade, level_1, level_2, level_3, level_4, level_5)
FIELDS(JDVIP, JDAbility, level, point)
FIELDS(JDVIPBonus, Root, day, point)
FIELDS(JDWatchtower, Root, code, time, distance, unlock)

}  // namespace ostravel

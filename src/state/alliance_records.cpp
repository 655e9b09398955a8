#include "state/alliance_records.h"

namespace ostravel {

FIELDS(AllianceBattleData, Root, _id, marchType, isRally, param, fromLoc, toLoc, startTime, endTime,
       state, distance, time, fromAlliance, toAlliance, leaderKingdom, targetKingdom,
       targetBuilding, targetWorldId, targetMonster, targetShrine, leaderFO, numTroops, maxTroops,
       rallyTroops, isJoined, message, isBF, ignore)
FIELDS(AllianceBuildingData, Root, code, number, building, info)
FIELDS(AllianceBuildingData_Building, Root, _id, code, status, durability, maxDurability, loc,
       buildTask, alliance, power, lastRepaired, lastFireUpdated, siege)
FIELDS(AllianceBuildingData_BuildTask, Root, _id, cosumedResources, helpList, allianceId, code,
       status, param, started, expectedEnded, time, __v)
FIELDS(AllianceBuildingData_Info, Root, code, name, number, durability, repair, buff_1, buff_type_1,
       buff_value_1, buff_2, buff_type_2, buff_value_2, buff_3, buff_type_3, buff_value_3,
       need_code_1, need_value_1, need_code_2, need_value_2, need_code_3, need_value_3, need_code_4,
       need_value_4, troops, time, territory, point_1, point_2, point_bonus, ability_1,
       ability_type_1, ability_value_1, ability_2, ability_type_2, ability_value_2, ability_3,
       ability_type_3, ability_value_3)
FIELDS(AllianceInfoData, Root, _id, name, tag, power, leaderKingdomId, leaderKingdom, description,
       numMembers, maxMembers, flag, option, langCode, level, exp, my, worldId, nft)
FIELDS(AllianceLevelData, Root, id, level, exp)
FIELDS(AllianceMedalData, Root, kingdomId, delta)
FIELDS(AllianceMemberRankUpdateData, Root, kingdom, rank)
FIELDS(AllianceMembersData, Root, kingdomId, name, power, rank, lastLogined, faceCode, logined,
       selected, medal, delta)
FIELDS(AllianceMembersList, Root, members)
FIELDS(AllianceMemberTitleUpdateData, Root, kingdom, title)
FIELDS(AllianceOption, Root, allowType, minPower, minLevel)
FIELDS(AllianceOptionData, Root, allowType, minPower, minLevel)
FIELDS(AlliancePollData, Root, _id, allianceId, status, subject, options, processTime, registered,
       processExpired, postExpired, selectedOption)
FIELDS(AlliancePollOptionData, Root, idx, content, numVote, members)
FIELDS(AllianceRankingDashboardData, Root, dashboard, expired, time)
FIELDS(AllianceRankingDashboardItem, Root, type, kingdom)
FIELDS(AllianceRankingData, Root, _id, name, point, faceCode)
FIELDS(AllianceRankMembersData, Root, _id, members)
FIELDS(AllianceRequestData, Root, _id, faceCode, name, power, kill, invited)
FIELDS(AllianceResearchData, Root, _id, code, level, point)
FIELDS(AllianceResearchInfo, Root, status, point, level, needs, abilities, recommend, numDonation,
       lastDonationCheckTime, todayRP, task, crystal)
FIELDS(AllianceResearchList, Root, researches, recommendResearch, task, numDonation,
       lastDonationCheckTime, todayRP)
FIELDS(AllianceShopItemData, ItemData, ap_1, ap_2)
FIELDS(AllienceGift, Root, item, claimed, gainItems, _id, fromName, expireTime)
FIELDS(AllienceGiftList, Root, gifts)
FIELDS(DonateInfo, Root, allianceResearch, gainRP, crystal)
FIELDS(Flag, Root, backShape, backColor, patternShape, patternColor)
FIELDS(HelpItemData, Root, _id, code, expectedEnded, time, param, numHelp, maxHelp, totalReductTime,
       kingdomId, kingdomName, faceCode)
FIELDS(HelpListData, Root, myTasks, otherTasks, maxHP, todayHP, expired)
FIELDS(HelpUpdateData, Root, helper, task)
FIELDS(MedalHistoryData, Root, logDate, kingdom, delta, after)
FIELDS(MonsterData, Root, _id, code, level, param)
FIELDS(NFTProj, Root, index, num)
FIELDS(RallyItemData, Root, kingdom, items)
FIELDS(RallyTroopsData, Root, kingdomId, moId, mo, rallyMoId, troops, status)

}  // namespace ostravel

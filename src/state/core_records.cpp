/*
 * Lists the data members of the kingdom's records, one FIELDS line for each struct in
 * core_records.h. The names are the header's own, with leading underscores kept, so a member that
 * is added or renamed there has to be changed in its line here as well. Root is the second
 * argument throughout, and the lines do not depend on each other's order.
 */
#include "state/core_records.h"

namespace ostravel {

// Only data that belongs to one record is listed: the static OnChanged is shared by all kingdoms
// and stays out. Values looked up later are treated in two ways: ItemData names its table row
// _jdItem along with the data, whereas NftItemData leaves out its private item_. Check which of
// the two is meant before adding another such member.
FIELDS(KingdomData, Root, boost, level, resources, crystal, power, worldId, alliancePoint, todayHP,
       todayRP, bf, publicKey, _id, bookmarks, researches, buildings, troops, userId, name,
       faceCode, loc, fieldObjectId, allianceId, alliance, vip, numSeriesLogin, actionPoint,
       dragoActionPoint, freeChest, congressTitle, lord, tutorialType, tutorials, logging,
       dragoCountSnap)
FIELDS(UserData, Root, _id, userKey, publicKey, authType, wallet, agree, isVerified)
FIELDS(TaskData, Root, _id, code, status, started, expectedEnded, ended, time, param, wounded,
       cured)
FIELDS(TroopsData, Root, code, level, select, amount, dead, wounded, kingdom, dragos, drago, moId,
       hp, attack, defense, seq)
FIELDS(TroopUpdate, Root, troopCode, delta, value)
FIELDS(ItemData, Root, code, amount, _id, level, skillLevel, piece, equipped, treasureAmount, nftId,
       nftStatus, tokenId, grade, skinEnchantLevel, abilities, chooseCompose, _jdItem)
FIELDS(ItemUpdate, Root, item, delta)
FIELDS(Abilities, Root, code, value, type)
FIELDS(AlarmData, Root, _id, type, ignore, kingdom, mo)
FIELDS(AlarmUpdate, Root, count, beep)
FIELDS(ResourceNftData, Root, _id, mintKingdomId, mintKingdomName, tokenId, tokenType, itemCode,
       status)
FIELDS(WorldObjectData, Root, type, loc, shrine, worldId, open)
FIELDS(DragoData, Root, tokenId, owner, status, breed, fusion, parents, grade, parts, bonus, level,
       xp, _id, lair, rent, network)
FIELDS(AllianceData, Root, _id, name, tag, description, power, leaderKingdomId, numMembers,
       maxMembers, leaderKingdom, flag, option, langCode, level, exp, worldId, started, nft)
FIELDS(BFData, Root, worldId, entered, status)
FIELDS(VIPData, Root, level, point, pledging, nextRewardDate, isClaimed)
FIELDS(FreeChestData, Root, silver, gold, platinum)
FIELDS(NeedResourceData, Root, code, amount)
FIELDS(NeedsItems, Root, code, amount)
FIELDS(RewardItemData, Root, code, amount)
FIELDS(NftItemData, Root, _id, mintKingdomId, mintKingdomName, minterAddress, mintCode, mintTxHash,
       useKingdomId, userAddress, useCode, useTxHash, tokenId, tokenType, itemCode, itemId, status)
FIELDS(AllianceFlagData, Root, backShape, patternShape)
FIELDS(ActionPointData, Root, value, lastUpdated)
FIELDS(Research, Root, _id, code, level)
FIELDS(StatData, Root, icon, label, value)
FIELDS(ChestData, Root, num, next)
FIELDS(Boost, Root, total)
FIELDS(Lord, Root, level, xp, point)
FIELDS(KingdomBuffData, Root, _id, ability, expiredDate, time, buffType, param)
FIELDS(BookmarkData, Root, _id, name, loc, mark)
FIELDS(CaptchaData, Root, next, last)
FIELDS(PuzzleStatusInfo, Root, stageNum, life, lifeMax, regenTime, regenInterval)

}  // namespace ostravel

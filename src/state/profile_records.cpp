#include "state/profile_records.h"

namespace ostravel {

FIELDS(KingdomProfileData, Root, _id, name, level, power, kill, alliance, faceCode, actionPoint,
       dragoActionPoint, medal, worldId, lord)
FIELDS(KingdomProfileHistoryData, Root, power, stats)
FIELDS(LordLevel, Root, oldLevel, newLevel, incPoint, point, rewards)
FIELDS(LordExp, Root, oldLevel, newLevel, xp, incXP, kingdomId)
FIELDS(DragoInfo, Root, drago, incXP, oldLevel, newLevel)
FIELDS(DragoLairInfo, Root, status, lairId, joinDate, leaveDate)
FIELDS(DragoMintTime, Root, amount, mintTimeInSecond)
FIELDS(DragoMintTimeInfo, Root, reducePercentage, requireTime)
FIELDS(DragoPartsData, Root, ability, code, attr, grade, legendsBonus)
FIELDS(DragoRentInfo, Root, status, to, from, startDate, expireDate)
FIELDS(DragoResourceMintInfo, Root, drago, tokenType, itemCode, started, expectedEnded, time,
       status)
FIELDS(I2Data, Root, key, isI2)
FIELDS(MasteryDashboardData, Root, groups, point)
FIELDS(MasteryDashboardGroupData, Root, group, numPoint)
FIELDS(MasteryData, Root, group, skills)
FIELDS(MasteryMailData, Root, groups, level)
FIELDS(MasterySkillData, Root, code, point)
FIELDS(MessengerData, Root, name, world, alliance, text)
FIELDS(NFTActivityData, Root, logDate, status, itemCode, tokenId, takeTxHash, mintTxHash, useTxHash)
FIELDS(NftAvatarProject, Root, index, network, address, name, code, type, url)
FIELDS(NFTCountData, Root, land, resources, skin, drago)
FIELDS(NoticeData, Root, _id, text, started, expired, loop, loopInterval, show, lastShow)
FIELDS(NoticeDisplayData, Root, i2Key, param)
FIELDS(ProfileBattleStatsData, Root, victory, defeated, kill, death)
FIELDS(ProfileEconomyStatsData, Root, gathering)
FIELDS(ProfilePowerData, Root, building, research, troops, total)
FIELDS(ProfileStatsData, Root, battle, economy)
FIELDS(ProfileTroopsData, Root, total, kingdom, field, info)
FIELDS(ProfileTroopsInfoData, Root, numTroops, maxTroops, marchLimit, hospitalCapacity, troopsPower,
       marchSize)
FIELDS(SkillData, Root, code, level, coolTime, nextSkillTime, duration, endTime)
FIELDS(Skin, Root)
FIELDS(SkinData, Root, name, code, level)
FIELDS(WalletData, Root, publicKey, wallet, network)

}  // namespace ostravel

#include "state/shop_records.h"

namespace ostravel {

FIELDS(PkgData, Root, code, sku, asset, type, sort, tag, costCode, crystal1, crystal2, bonusRate,
       limitDaily, limit, pre, duration, klay, items, spItem, packageItemCode)
FIELDS(KingdomPkgData, Root, _id, numRemain, expired, nextUpdate, package, todayClaimed, status,
       totalInventory, salesAvail)
FIELDS(KingdomPkgTypeData, Root, pkgType)
FIELDS(CaravanItemData, ItemData, costItemCode, cost, saleRate)
FIELDS(CaravanData, Root, _id, kingdomId, started, expired, items, time)
FIELDS(BonusRewardsData, Root, level, need, rewards)
FIELDS(THTreasureData, Root, status, code, amount)
FIELDS(DailyQuestData, Root, _id, point, rewards, quests, expired, dragoCountSnap)
FIELDS(DailyQuestRewardData, Root, level, point, status, rewards)
FIELDS(EquippedTreasureData, Root, slot, item)
FIELDS(EventInfoData, Root, _id, isRoot, mastCode, rootEventId, events, time, idx, startDate,
       endDate, param, status, eventType)
FIELDS(EventKingdomData, Root, eventId, kingdomId, point, rank, events, eventType, cvcEventId,
       cvcPeriod, cvcPoint, cvcAlliancePoint, cvcContinentPoint, cvcRewardClaimed,
       cvcAllianceRewardClaimed, cvcContinentRewardClaimed, ranking, myRanking)
FIELDS(EventListData, Root, _id, mastCode, order, startDate, endDate, seasonEnd, time, status,
       reddot)
FIELDS(EventRankingItem, Root, kingdom, worldId, alliance, point, rank, rewards, cvcPeriod, eventId)
FIELDS(EventTargetData, Root, _id, code, questType, purpose, value, rewards)
FIELDS(EventUnlockData, Root, premium, package, cost)
FIELDS(GatheringDashboardData, Root, rootEventId, total, point, num, level, totalNeed, need, unlock,
       created, rewards)
FIELDS(GatheringRewardData, Root, level, items, claimed, unlocked, status)
FIELDS(QuestData, Root, _id, group, code, questType, value, status, targetCode, targetCode2,
       targetValue, completeRate, count)
FIELDS(RouletteDashboard, Root, remain, next, freePickRemain, dsa)
FIELDS(RouletteGain, Root, facebook, twitter, follow, discord)
FIELDS(ShopItemData, Root, code, cost, category)
FIELDS(VIPShopData, Root, code, vip, pledging, discount, lockState, numRemain, needs)
FIELDS(VIPShopInfo, Root, items, expired, time)
FIELDS(VIPUpdate, Root, delta, vip)

std::optional<float> PkgData::price() const {
  if (costCode < 0 || costCode >= int(std::size(PRICES))) return std::nullopt;
  return PRICES[costCode];
}

void KingdomPkgData::SetStatus(int s) {
  status = s;
  draw();
}

}  // namespace ostravel

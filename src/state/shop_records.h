// Quests, events, shops and packages.
#pragma once

#include <optional>

#include "state/core_records.h"

namespace ostravel {

struct PkgData : Record {
  static constexpr float PRICES[] = {0,      0.99f,  4.99f,   9.99f,   19.99f,
                                     49.99f, 99.99f, 199.99f, 299.99f, 499.99f};

  int code = 0;
  std::string sku, asset;
  int type = 0, sort = 0, tag = 0, costCode = 0, crystal1 = 0, crystal2 = 0;
  std::string bonusRate;
  int limitDaily = 0, limit = 0, pre = 0, duration = 0, klay = 0;
  List<Ref<ItemData>> items;
  Ref<ItemData> spItem;
  int packageItemCode = 0;

  // In US dollars. No value for a price class that this version doesn't know: such a package isn't
  // free.
  std::optional<float> price() const;
};

struct KingdomPkgData : Record {
  std::string _id;
  int numRemain = 0;
  Time expired, nextUpdate;
  Ref<PkgData> package;
  bool todayClaimed = false;
  int status = 0, totalInventory = 0, salesAvail = 0;
  Handler draw;  // renders the row of this package

  void SetStatus(int s);
};

// A tab of the shop.
struct KingdomPkgTypeData : Record {
  int pkgType = 0;
};

struct CaravanItemData : ItemData {
  int costItemCode = 0, cost = 0, saleRate = 0;
};

struct CaravanData : Record {
  std::string _id, kingdomId;
  Time started, expired;
  List<Ref<CaravanItemData>> items;
  int time = 0;
};

struct BonusRewardsData : Record {
  int level = 0, need = 0;
  List<Ref<ItemData>> rewards;
};

// A chest of the treasure hunt.
struct THTreasureData : Record {
  int status = 0, code = 0, amount = 0;
};

struct DailyQuestData : Record {
  std::string _id;
  int point = 0;
  List<Ref<DailyQuestRewardData>> rewards;
  List<Ref<QuestData>> quests;
  Time expired;
  int dragoCountSnap = 0;
};

struct DailyQuestRewardData : Record {
  int level = 0, point = 0, status = 0;
  List<Ref<ItemData>> rewards;
};

struct EquippedTreasureData : Record {
  int slot = 0;
  Ref<ItemData> item;
};

struct EventInfoData : Record {
  std::string _id;
  bool isRoot = false;
  int mastCode = 0;
  std::string rootEventId;
  List<Ref<EventTargetData>> events;
  int time = 0, idx = 0;
  Time startDate, endDate;
  Json param;
  int status = 0, eventType = 0;
};

struct EventKingdomData : Record {
  std::string eventId, kingdomId;
  int64_t point = 0;
  int rank = 0;
  List<Ref<QuestData>> events;
  int eventType = 0;
  std::string cvcEventId;
  int cvcPeriod = 0;
  int64_t cvcPoint = 0, cvcAlliancePoint = 0, cvcContinentPoint = 0;
  List<int> cvcRewardClaimed, cvcAllianceRewardClaimed, cvcContinentRewardClaimed;
  List<Ref<EventRankingItem>> ranking;
  Ref<EventRankingItem> myRanking;
};

struct EventListData : Record {
  std::string _id;
  int mastCode = 0, order = 0;
  Time startDate, endDate;
  Time seasonEnd;  // end of a season that continues when its market is renewed
  int time = 0, status = 0, reddot = 0;
};

struct EventRankingItem : Record {
  Ref<KingdomData> kingdom;
  int worldId = 0;
  Ref<AllianceData> alliance;
  int64_t point = 0;
  int rank = 0;
  List<Ref<ItemData>> rewards;
  int cvcPeriod = 0;
  std::string eventId;
};

struct EventTargetData : Record {
  std::string _id;
  int code = 0, questType = 0;
  List<int> purpose;
  int value = 0;
  List<Ref<ItemData>> rewards;
};

struct EventUnlockData : Record {
  bool premium = false, package = false;
  int cost = 0;
};

struct GatheringDashboardData : Record {
  std::string rootEventId;
  int total = 0, point = 0, num = 0, level = 0, totalNeed = 0, need = 0;
  Ref<EventUnlockData> unlock;
  Time created;
  List<Ref<GatheringRewardData>> rewards;
};

struct GatheringRewardData : Record {
  int level = 0;
  List<Ref<ItemData>> items;
  List<uint8_t> claimed;
  bool unlocked = false;
  int status = 0;
};

struct QuestData : Record {
  std::string _id;
  int group = 0, code = 0, questType = 0, value = 0, status = 0, targetCode = 0, targetCode2 = 0,
      targetValue = 0;
  float completeRate = 0;
  int count = 0;
};

struct RouletteDashboard : Record {
  int remain = 0;
  Time next;
  bool freePickRemain = false;
  double dsa = 0;
};

struct RouletteGain : Record {
  bool facebook = false, twitter = false, follow = false, discord = false;
};

struct ShopItemData : Record {
  int code = 0, cost = 0, category = 0;
};

struct VIPShopData : Record {
  int code = 0, vip = 0, pledging = 0;
  float discount = 0;
  bool lockState = false;
  int numRemain = 0;
  List<Ref<ItemData>> needs;
};

struct VIPShopInfo : Record {
  List<Ref<VIPShopData>> items;
  Time expired;
  int time = 0;
};

struct VIPUpdate : Record {
  int delta = 0;
  Ref<VIPData> vip;
};

}  // namespace ostravel

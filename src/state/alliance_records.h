// The alliance: members, research, gifts, help, battles.
#pragma once

#include "state/core_records.h"

namespace ostravel {

struct AllianceBattleData : Record {
  std::string _id;
  int marchType = 0;
  bool isRally = false;
  Json param;
  List<int> fromLoc, toLoc;
  Time startTime, endTime;
  int state = 0, distance = 0, time = 0;
  Ref<AllianceData> fromAlliance, toAlliance;
  Ref<KingdomData> leaderKingdom, targetKingdom;
  Ref<AllianceBuildingData> targetBuilding;
  int targetWorldId = 0;
  Ref<MonsterData> targetMonster;
  Ref<ShrineData> targetShrine;
  Ref<FieldObject> leaderFO;
  int numTroops = 0, maxTroops = 0;
  List<Ref<RallyTroopsData>> rallyTroops;
  bool isJoined = false;
  std::string message;
  bool isBF = false, ignore = false;
};

struct AllianceBuildingData : Record {
  int code = 0, number = 0;
  Ref<AllianceBuildingData_Building> building;
  Ref<AllianceBuildingData_Info> info;
};

struct AllianceBuildingData_Building : Record {
  std::string _id;
  int code = 0, status = 0, durability = 0, maxDurability = 0;
  List<int> loc;
  Ref<AllianceBuildingData_BuildTask> buildTask;
  Ref<AllianceData> alliance;
  int64_t power = 0;
  Time lastRepaired, lastFireUpdated;
  Ref<BFSiegeData> siege;
};

struct AllianceBuildingData_BuildTask : Record {
  std::string _id;
  List<Json> cosumedResources;
  List<Ref<HelpItemData>> helpList;
  std::string allianceId;
  int code = 0, status = 0;
  Json param;
  Time started, expectedEnded;
  int time = 0, __v = 0;
};

struct AllianceBuildingData_Info : Record {
  int code = 0;
  std::string name;
  int number = 0, durability = 0, repair = 0, buff_1 = 0, buff_type_1 = 0;
  float buff_value_1 = 0;
  int buff_2 = 0, buff_type_2 = 0;
  float buff_value_2 = 0;
  int buff_3 = 0, buff_type_3 = 0;
  float buff_value_3 = 0;
  int need_code_1 = 0, need_value_1 = 0, need_code_2 = 0, need_value_2 = 0, need_code_3 = 0,
      need_value_3 = 0, need_code_4 = 0, need_value_4 = 0, troops = 0, time = 0, territory = 0;
  int64_t point_1 = 0, point_2 = 0;
  float point_bonus = 0;
  int ability_1 = 0, ability_type_1 = 0;
  float ability_value_1 = 0;
  int ability_2 = 0, ability_type_2 = 0;
  float ability_value_2 = 0;
  int ability_3 = 0, ability_type_3 = 0;
  float ability_value_3 = 0;
};

struct AllianceInfoData : Record {
  std::string _id, name, tag;
  int64_t power = 0;
  std::string leaderKingdomId;
  Ref<KingdomData> leaderKingdom;
  std::string description;
  int numMembers = 0, maxMembers = 0;
  Ref<AllianceFlagData> flag;
  Ref<AllianceOption> option;
  std::string langCode;
  int level = 0, exp = 0;
  Ref<AllianceMembersData> my;
  int worldId = 0;
  Ref<NFTProj> nft;
};

struct AllianceLevelData : Record {
  std::string id;
  int level = 0, exp = 0;
};

struct AllianceMedalData : Record {
  std::string kingdomId;
  int delta = 0;
};

struct AllianceMemberRankUpdateData : Record {
  Ref<KingdomData> kingdom;
  int rank = 0;
};

struct AllianceMembersData : Record {
  std::string kingdomId, name;
  int power = 0, rank = 0;
  Time lastLogined;
  int faceCode = 0;
  bool logined = false, selected = false;
  int medal = 0, delta = 0;
};

struct AllianceMembersList : Record {
  List<Ref<AllianceRankMembersData>> members;
};

struct AllianceMemberTitleUpdateData : Record {
  Ref<KingdomData> kingdom;
  int title = 0;
};

struct AllianceOption : Record {
  int allowType = 0, minPower = 0, minLevel = 0;
};

struct AllianceOptionData : Record {
  int allowType = 0, minPower = 0, minLevel = 0;
};

struct AlliancePollData : Record {
  std::string _id, allianceId;
  int status = 0;
  std::string subject;
  List<Ref<AlliancePollOptionData>> options;
  int processTime = 0;
  Time registered, processExpired, postExpired;
  int selectedOption = 0;
};

struct AlliancePollOptionData : Record {
  int idx = 0;
  std::string content;
  int numVote = 0;
  List<Ref<AllianceMembersData>> members;
};

struct AllianceRankingDashboardData : Record {
  List<Ref<AllianceRankingDashboardItem>> dashboard;
  Time expired;
  int time = 0;
};

struct AllianceRankingDashboardItem : Record {
  std::string type;
  Ref<AllianceRankingData> kingdom;
};

struct AllianceRankingData : Record {
  std::string _id, name;
  int64_t point = 0;
  int faceCode = 0;
};

struct AllianceRankMembersData : Record {
  int _id = 0;
  List<Ref<AllianceMembersData>> members;
};

struct AllianceRequestData : Record {
  std::string _id;
  int faceCode = 0;
  std::string name;
  int power = 0;
  int64_t kill = 0;
  bool invited = false;
};

struct AllianceResearchData : Record {
  std::string _id;
  int code = 0, level = 0, point = 0;
};

struct AllianceResearchInfo : Record {
  int status = 0, point = 0, level = 0;
  Ref<NeedsAllianceResearch> needs;
  List<Ref<Abilities>> abilities;
  bool recommend = false;
  int numDonation = 0;
  Time lastDonationCheckTime;
  int todayRP = 0;
  Ref<TaskData> task;
  int crystal = 0;
};

struct AllianceResearchList : Record {
  List<Ref<AllianceResearchData>> researches;
  int recommendResearch = 0;
  Ref<TaskData> task;
  int numDonation = 0;
  Time lastDonationCheckTime;
  int todayRP = 0;
};

struct AllianceShopItemData : ItemData {
  int ap_1 = 0, ap_2 = 0;
};

struct AllienceGift : Record {
  Ref<RewardItemData> item;
  bool claimed = false;
  List<Ref<ItemData>> gainItems;
  std::string _id, fromName;
  Time expireTime;
};

struct AllienceGiftList : Record {
  List<Ref<AllienceGift>> gifts;
};

struct DonateInfo : Record {
  Ref<AllianceResearchData> allianceResearch;
  int gainRP = 0, crystal = 0;
};

struct Flag : Record {
  int backShape = 0, backColor = 0, patternShape = 0, patternColor = 0;
};

struct HelpItemData : Record {
  std::string _id;
  int code = 0;
  Time expectedEnded;
  int time = 0;
  Json param;
  int numHelp = 0, maxHelp = 0, totalReductTime = 0;
  std::string kingdomId, kingdomName;
  int faceCode = 0;
};

struct HelpListData : Record {
  List<Ref<HelpItemData>> myTasks, otherTasks;
  int maxHP = 0, todayHP = 0;
  Time expired;
};

struct HelpUpdateData : Record {
  Ref<KingdomData> helper;
  Ref<TaskData> task;
};

struct MedalHistoryData : Record {
  Time logDate;
  Ref<KingdomData> kingdom;
  int delta = 0, after = 0;
};

struct MonsterData : Record {
  std::string _id;
  int code = 0, level = 0;
  Json param;
};

struct NFTProj : Record {
  int index = 0, num = 0;
};

struct RallyItemData : Record {
  Ref<KingdomData> kingdom;
  List<Ref<ItemData>> items;
};

struct RallyTroopsData : Record {
  std::string kingdomId, moId;
  Ref<MarchObject> mo;
  std::string rallyMoId;
  List<Ref<TroopsData>> troops;
  int status = 0;
};

}  // namespace ostravel

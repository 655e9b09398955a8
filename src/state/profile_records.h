// Mastery, dragons, wallet and notices.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct KingdomProfileData : Record {
  std::string _id, name;
  int level = 0, power = 0;
  int64_t kill = 0;
  Ref<AllianceInfoData> alliance;
  int faceCode = 0;
  Ref<ActionPointData> actionPoint, dragoActionPoint;
  int medal = 0, worldId = 0;
  Ref<Lord> lord;
};

struct KingdomProfileHistoryData : Record {
  Ref<ProfilePowerData> power;
  Ref<ProfileStatsData> stats;
};

struct LordLevel : Record {
  int oldLevel = 0, newLevel = 0, incPoint = 0, point = 0;
  List<Ref<ItemData>> rewards;
};

struct LordExp : Record {
  int oldLevel = 0, newLevel = 0, xp = 0, incXP = 0;
  std::string kingdomId;
};

struct DragoInfo : Record {
  Ref<DragoData> drago;
  int incXP = 0, oldLevel = 0, newLevel = 0;
};

struct DragoLairInfo : Record {
  int status = 0;
  std::string lairId;
  Time joinDate, leaveDate;
};

struct DragoMintTime : Record {
  int amount = 0, mintTimeInSecond = 0;
};

struct DragoMintTimeInfo : Record {
  float reducePercentage = 0;
  List<Ref<DragoMintTime>> requireTime;
};

struct DragoPartsData : Record {
  Ref<Abilities> ability;
  int code = 0, attr = 0, grade = 0;
  float legendsBonus = 0;
};

struct DragoRentInfo : Record {
  int status = 0;
  std::string to, from;
  Time startDate, expireDate;
};

struct DragoResourceMintInfo : Record {
  Ref<DragoData> drago;
  int tokenType = 0, itemCode = 0;
  Time started, expectedEnded;
  int time = 0, status = 0;
};

struct I2Data : Record {
  std::string key;
  bool isI2 = false;
};

struct MasteryDashboardData : Record {
  List<Ref<MasteryDashboardGroupData>> groups;
  int point = 0;
};

struct MasteryDashboardGroupData : Record {
  int group = 0, numPoint = 0;
};

struct MasteryData : Record {
  int group = 0;
  List<Ref<MasterySkillData>> skills;
};

struct MasteryMailData : Record {
  List<Ref<MasteryDashboardGroupData>> groups;
  int level = 0;
};

struct MasterySkillData : Record {
  int code = 0, point = 0;
};

struct MessengerData : Record {
  std::string name;
  int world = 0;
  std::string alliance, text;
};

struct NFTActivityData : Record {
  Time logDate;
  int status = 0, itemCode = 0;
  std::string tokenId, takeTxHash, mintTxHash, useTxHash;
};

struct NftAvatarProject : Record {
  int index = 0, network = 0;
  std::string address, name, code;
  int type = 0;
  std::string url;
};

struct NFTCountData : Record {
  int land = 0, resources = 0, skin = 0, drago = 0;
};

struct NoticeData : Record {
  std::string _id;
  Json text;
  Time started, expired;
  bool loop = false;
  int loopInterval = 0;
  bool show = false;
  Time lastShow;
};

struct NoticeDisplayData : Record {
  std::string i2Key;
  List<Ref<I2Data>> param;
};

struct ProfileBattleStatsData : Record {
  int victory = 0, defeated = 0;
  int64_t kill = 0;
  int death = 0;
};

struct ProfileEconomyStatsData : Record {
  uint64_t gathering = 0;
};

struct ProfilePowerData : Record {
  int building = 0, research = 0, troops = 0, total = 0;
};

struct ProfileStatsData : Record {
  Ref<ProfileBattleStatsData> battle;
  Ref<ProfileEconomyStatsData> economy;
};

struct ProfileTroopsData : Record {
  List<Ref<TroopsData>> total, kingdom;
  List<Ref<MarchObject>> field;
  Ref<ProfileTroopsInfoData> info;
};

struct ProfileTroopsInfoData : Record {
  int numTroops = 0, maxTroops = 0, marchLimit = 0, hospitalCapacity = 0, troopsPower = 0,
      marchSize = 0;
};

struct SkillData : Record {
  int code = 0, level = 0, coolTime = 0;
  Time nextSkillTime;
  int duration = 0;
  Time endTime;
};

struct Skin : Record {};

struct SkinData : Record {
  std::string name;
  int code = 0, level = 0;
};

struct WalletData : Record {
  std::string publicKey, wallet, network;
};

}  // namespace ostravel

// The kingdom, its people and goods: records that nearly every screen reads.
#pragma once

#include "engine/core/callback.h"
#include "state/forward.h"

namespace ostravel {

// The player's own kingdom is the one in DataManager::kingdom, but the type also serves for
// others, such as the leader of an alliance. The four resources are found by code minus
// ResourceCode::food, so index 0 is food. The list loc holds the world id first and then the two
// map coordinates. The references boost, bf, actionPoint and alliance may be null and are tested
// before use.
struct KingdomData : Record {
  Ref<Boost> boost;
  int level = 0;
  List<int64_t> resources;
  int64_t crystal = 0;
  int power = 0, worldId = 0, alliancePoint = 0, todayHP = 0, todayRP = 0;
  Ref<BFData> bf;
  std::string publicKey, _id;
  List<Ref<BookmarkData>> bookmarks;
  List<Ref<Research>> researches;
  List<Ref<Buildings>> buildings;
  List<Ref<TroopsData>> troops;
  std::string userId, name;
  int faceCode = 0;
  List<int> loc;
  std::string fieldObjectId, allianceId;
  Ref<AllianceData> alliance;
  Ref<VIPData> vip;
  int numSeriesLogin = 0;
  Ref<ActionPointData> actionPoint, dragoActionPoint;
  Ref<FreeChestData> freeChest;
  int congressTitle = 0;
  Ref<Lord> lord;
  int tutorialType = 0;
  List<std::string> tutorials;
  bool logging = false;
  int dragoCountSnap = 0;

  // Called when the kingdom's goods have changed and no other event says so.
  static Event<> OnChanged;

  // The tutorial is running as long as this list has an entry; no separate flag has to be kept in
  // step.
  bool IsTutorial() const { return !tutorials.empty(); }
  std::string GetAllianceTag() const;  // "[TAG] ", or ""
  std::string GetName() const { return GetAllianceTag() + name; }
  // Skips index 0, which is the world: a loc of {12, 300, 450} gives the point (300, 450).
  Vec2 GetLoc() const { return {float(loc.Get(1)), float(loc.Get(2))}; }
  // the healing in the hospital as a task; null if nobody is being healed
  Ref<TaskData> GetHealTask() const;
};

struct UserData : Record {
  std::string _id, userKey, publicKey, authType, wallet;
  bool agree = false;
  bool isVerified = false;  // the e-mail address is confirmed
};

// Work that takes time. The lists of running tasks are searched by code for the kind of work and
// by status for its progress, so a task that is complete can still be found there. For building
// work param holds the "position" of the building, which is how a task is matched to its place in
// the city.
struct TaskData : Record {
  std::string _id;
  int code = 0, status = 0;
  Time started, expectedEnded, ended;
  int time = 0;
  Json param;
  List<List<Ref<NeedsItems>>> wounded, cured;

  bool IsBuild() const;
  bool IsMarch() const;
  bool IsSupport(bool onlySupport) const;
  bool IsBuildAllianceBuilding() const;
  bool IsRallyJoined() const;
  bool IsRallyMarch() const;
  bool IsGather() const;
  bool IsHeal() const;
};

struct TroopsData : Record {
  int code = 0, level = 0, select = 0, amount = 0, dead = 0, wounded = 0;
  Ref<KingdomData> kingdom;
  List<Ref<DragoData>> dragos;
  Ref<DragoData> drago;
  std::string moId;
  int hp = 0, attack = 0, defense = 0, seq = 0;

  // Has to be written out, because the constructor below would otherwise suppress the default one.
  TroopsData() = default;
  TroopsData(int c, int a) : code(c), amount(a) {}
  void UpdateSeq();
  void Sum(const List<Ref<TroopsData>>& troops);
};

// DataManager has a method of the same name, which hides this type inside that class; there it
// must be written as ostravel::TroopUpdate. The same holds for ItemUpdate and AlarmUpdate.
struct TroopUpdate : Record {
  int troopCode = 0, delta = 0, value = 0;
};

// An entry with an amount of 0 may stay in the player's list, so finding the record does not prove
// that the player owns one: test the amount too. The amount has 64 bits, and GetNumItem caps it
// when an int is wanted.
struct ItemData : Record {
  int code = 0;
  int64_t amount = 0;
  std::string _id;
  int level = 0;
  List<int> skillLevel;
  int piece = 0;
  bool equipped = false, treasureAmount = false;
  std::string nftId;
  int nftStatus = 0;
  std::string tokenId;
  int grade = 0, skinEnchantLevel = 0;
  List<List<float>> abilities;
  bool chooseCompose = false;
  Ref<JDItem> _jdItem;

  Ref<JDItem> jdItem();  // the item's row of the table, looked up once
  int GetSkillLevel() const;
  bool IsUpgradable();
};

struct ItemUpdate : Record {
  Ref<ItemData> item;
  int delta = 0;
};

// A single bonus: which value it changes (code), how it is combined (type: added, multiplied or
// replacing) and by how much. ApplyBoost reads these from a drago's bonus list.
struct Abilities : Record {
  int code = 0;
  float value = 0;
  int type = 0;
};

struct AlarmData : Record {
  std::string _id;
  int type = 0;
  bool ignore = false;
  Json kingdom, mo;

  std::string GetTitle() const;
  std::string GetInfo() const;
};

struct AlarmUpdate : Record {
  Json count, beep;
};

struct ResourceNftData : Record {
  std::string _id, mintKingdomId, mintKingdomName;
  int tokenId = 0, tokenType = 0, itemCode = 0, status = 0;

  Ref<ItemData> item() const;
};

struct WorldObjectData : Record {
  int type = 0;
  List<int> loc;
  Ref<ShrineData> shrine;
  int worldId = 0;
  Ref<OpenTime> open;

  // As in KingdomData, index 0 of loc is not a coordinate and is left out.
  Vec2 GetLoc() const { return {float(loc.Get(1)), float(loc.Get(2))}; }
};

// Bonuses come from two places, the ability of each part and the bonus list, and ApplyBoost adds
// up both. A part may have no ability, and lair is null for a drago without one.
struct DragoData : Record {
  int tokenId = 0;
  std::string owner;
  int status = 0, breed = 0, fusion = 0;
  List<int> parents;
  int grade = 0;
  List<Ref<DragoPartsData>> parts;
  List<Ref<Abilities>> bonus;
  int level = 0, xp = 0;
  std::string _id;
  Ref<DragoLairInfo> lair;
  Ref<DragoRentInfo> rent;
  int network = 0;

  // Both ends belong to the range: 10001 and 20000 are genesis tokens, 10000 and 20001 are not.
  bool IsGenesis() const { return tokenId >= 10001 && tokenId <= 20000; }
};

struct AllianceData : Record {
  std::string _id, name, tag, description;
  int64_t power = 0;
  std::string leaderKingdomId;
  int numMembers = 0, maxMembers = 0;
  Ref<KingdomData> leaderKingdom;
  Ref<AllianceFlagData> flag;
  Ref<AllianceOptionData> option;
  std::string langCode;
  int level = 0, exp = 0, worldId = 0;
  Time started;
  Ref<NFTProj> nft;
};

// While status is online and the player visits no other world, worldId here takes the place of the
// kingdom's own world.
struct BFData : Record {
  int worldId = 0;
  Time entered;
  int status = 0;
};

struct VIPData : Record {
  int level = 0, point = 0;
  int64_t pledging = 0;
  Time nextRewardDate;
  bool isClaimed = false;
};

struct FreeChestData : Record {
  Ref<ChestData> silver, gold, platinum;
};

struct NeedResourceData : Record {
  int code = 0;
  int64_t amount = 0;
};

// One required good. The code may be a resource or an ordinary item; GetNeedCrystal tells them
// apart by the range of the code.
struct NeedsItems : Record {
  int code = 0;
  int64_t amount = 0;
};

struct RewardItemData : Record {
  int code = 0, amount = 0;
};

// tokenId is text here but a number in ResourceNftData and DragoData, so the ids need converting
// before they are compared.
struct NftItemData : Record {
  std::string _id, mintKingdomId, mintKingdomName, minterAddress, mintCode, mintTxHash,
      useKingdomId, userAddress, useCode, useTxHash, tokenId;
  int tokenType = 0, itemCode = 0;
  std::string itemId;
  int status = 0;

  // The token as an item for an item cell, with its state in place of the amount.
  Ref<ItemData> item();

 private:
  Ref<ItemData> item_;
};

struct AllianceFlagData : Record {
  int backShape = 1, patternShape = 1;
};

// The points as they stood at lastUpdated, not as they are now. GetActionPoint adds what has grown
// back since then, so the two fields must be changed together.
struct ActionPointData : Record {
  int value = 0;
  Time lastUpdated;
};

struct Research : Record {
  std::string _id;
  int code = 0, level = 0;
};

struct StatData : Record {
  std::string icon, label, value;

  StatData() = default;
  // The icon comes last here although it is the first member. Inside each pair of brackets the
  // name means the parameter, not the member, so the moves take from the arguments.
  StatData(std::string label, std::string value, std::string icon)
      : icon(std::move(icon)), label(std::move(label)), value(std::move(value)) {}
};

struct ChestData : Record {
  int num = 0;
  Time next;
};

// Each row of total is {ability code, type, value}. ApplyBoost skips rows with fewer than three
// numbers.
struct Boost : Record {
  List<List<float>> total;
};

struct Lord : Record {
  int level = 0, xp = 0, point = 0;
};

struct KingdomBuffData : Record {
  std::string _id;
  List<List<float>> ability;
  Time expiredDate;
  int time = 0, buffType = 0;
  Json param;
};

struct BookmarkData : Record {
  std::string _id, name;
  List<int> loc;
  int mark = 0;
};

struct CaptchaData : Record {
  Time next, last;
};

struct PuzzleStatusInfo : Record {
  int stageNum = 0, life = 0, lifeMax = 0;
  Time regenTime;
  float regenInterval = 0;
};

}  // namespace ostravel

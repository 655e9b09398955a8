// Mails and chat.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct MailBattleResult;
struct MailKingdomData;
struct MailMonsterData;
struct MailParam;
struct MailTroopsData;
struct MailWallData;

struct MailData : Record {
  std::string _id, to, mailOutboxId;
  int type = 0, status = 0;
  Time receiveDate, readDate;
  Json subject, from;
  std::string content, translatedContent;
  List<Ref<MailParam>> param;  // the mail's parts in order
  bool sent = false, like = false, bookmarked = false, selected = false;
  bool isEmpty = false;  // there is nothing to claim
  bool leadsOn = false;  // the mail is only a link to what its button opens
  std::string teller;    // the owner of a shared report

  // Reads mails of a reply. A mail that can't be read is left out, and so is a part that can't be
  // read.
  static Ref<MailData> From(const Json& json);
  static List<Ref<MailData>> ListFrom(const Json& json);

  std::string GetTitle(bool isTranslated) const;
  std::string GetSubtitle(bool isTranslated) const;
  // the summary that others see if `who` shares the mail
  std::string GetSharedSummary(const std::string& who) const;
  std::string GetTime() const;     // time since the mail came
  std::string GetUTCTime() const;  // when the mail came
  bool IsWon() const;              // the reader won the battle
};

// A part of a mail. `type` selects the panel that shows it, and determines which other fields are
// set. Lists with two sides begin with the attacker; `my` is the reader's index.
struct MailParam : Record {
  static const List<std::string> TYPES;  // names of the panels' templates, "" for none

  int type = 0;
  List<int> transport;
  List<int64_t> resources;
  int token = 0, my = 0;
  Ref<MailKingdomData> kingdom;
  Ref<FieldObject> fo;
  Ref<MailMonsterData> monster;
  List<Ref<ItemData>> items;
  Ref<ShrineResult> shrineResult;
  List<Ref<BFResultData>> cvcResults;
  List<Ref<FieldObject>> objects;
  List<Ref<RallyItemData>> rallyItems;
  List<Ref<MailKingdomData>> kingdoms;
  Ref<ShrineData> shrine;
  Ref<MailKingdomData> leaderKingdom;
  List<List<Ref<MailTroopsData>>> troops;
  List<Ref<TroopsData>> guardians;
  Ref<MailBattleResult> battleResult;
  List<List<List<float>>> boosts;
  int package = 0;
  bool claimed = false;
  Ref<AllianceInfoData> alliance;
  std::string from;
  int status = 0;
  Ref<SkillData> skill;
  Ref<EventInfoData> eventInfo;
  int rank = 0;
  int64_t point = 0;
  int itemCode = 0;
  std::string tokenId, txHash;
  int rankType = 0;
  List<List<Ref<EquippedTreasureData>>> treasures;
  List<Ref<LordExp>> xp;
  List<Ref<MasteryMailData>> masteries;
  Ref<AllianceBuildingData> building;
  bool isBF = false;
  std::string confirm, background, content, command, translatedContent, strImageUrl, strLinkUrl;
  Ref<DragoData> drago;
  List<Ref<DragoData>> dragos;
  Ref<DragoInfo> dragoInfo;
  int difficulty = 0, wave = 0, maxWave = 0;
  Ref<WallInfo> oldDurability;

  std::string GetClass() const;  // "" for a type that has no panel
  int enemy() const { return (my + 1) % 2; }
};

struct MailKingdomData : Record {
  std::string _id;
  int level = 0, power = 0;
  std::string name;
  int faceCode = 0, worldId = 0;
  List<int> loc;
  Ref<MailWallData> wall;
  Ref<AllianceData> alliance;

  std::string GetName() const;  // with the tag of the kingdom's alliance
};

struct MailWallData : Record {
  int maxDurability = 0, durability = 0;
  float atkBuf = 0, defBuf = 0;
};

struct MailMonsterData : Record {
  std::string _id;
  int level = 0, code = 0, power = 0, state = 0;
  List<int> loc;
  Json param;

  std::string name() const;  // with the monster's level
  int monsterPower() const;
};

// The troops of one player on a side of the battle.
struct MailTroopsData : Record {
  int type = 0;
  Ref<KingdomData> kingdom;
  List<Ref<TroopsData>> troops;
  Ref<DragoData> drago;
  List<Ref<DragoData>> dragos;
  int numTotal = 0;
  Ref<WallData> wallInfo;
};

struct MailTroopsInfoData : Record {
  int type = 0;
  List<Ref<MailTroopsData>> troops;
};

struct MailTroop : Record {};

// The result of a battle, side by side. A side may be missing.
struct MailBattleResult : Record {
  int my = 0, winner = 0;
  List<int> deltaPower;
  List<List<Ref<MailTroopsData>>> deltaTroops, before, after;

  Ref<TroopsData> SumTroops(int side) const;  // `select`: the number that came out unharmed
  static Ref<WallData> GetWall(const List<Ref<MailTroopsData>>& troops);
  List<int> GetWallInfo(int side) const;  // the wall's strength before and after, or nothing
};

struct ChannelData : Record {
  std::string _id, title, channel;
  int chatChannel = 0;
  Time time;
  int faceCode = 0;
  std::string kingdomId;
  Ref<AllianceFlagData> flag;

  int64_t flow() const;  // seconds since the last message
  // The order of channels: higher numbers come first. Depends on the time.
  int64_t seq() const;
  bool IsBlocked() const;  // a talk with a player who is blocked
  // Channels with unread messages come first; within both groups the latest message comes first.
  static List<Ref<ChannelData>> Sorted(const List<Ref<ChannelData>>& channels);
  // The other player of a private channel, or "".
  std::string GetToId() const;
};

struct ChatLogAllianceData : Record {
  std::string _id, tag;
};

struct ChatParamData : Record {
  std::string name;
  List<int> loc;
  std::string mailId;
  int type = 0;
};

struct ChatLogData : Record {
  std::string _id;
  int type = 1;
  std::string from, fromId;
  int faceCode = 0;
  std::string channel, text, translatedText;
  Ref<ChatLogAllianceData> alliance;
  Ref<ChatParamData> param;
  Time registered;

  std::string GetSide() const;   // "R" for the player's own lines, which are on the right
  std::string GetClass() const;  // the template of the line's row
  std::string GetName() const;   // with the alliance's tag
  std::string emoji() const;     // "soldier_hi"
  uint32_t GetChatColor() const { return 0; }
};

}  // namespace ostravel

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
  List<Ref<MailParam>> param;  // the mail's parts, in their order
  bool sent = false, like = false, bookmarked = false, selected = false;
  bool isEmpty = false;  // nothing in it waits to be taken
  bool leadsOn = false;  // its button is the only way to what it opens
  std::string teller;    // whose report it is, where he has shared it with the reader

  // Reads mails from the server's answers. A mail that can't be read is left out, and the rest of
  // the list stays; a part that can't be read is left out of its mail.
  static Ref<MailData> From(const Json& json);
  static List<Ref<MailData>> ListFrom(const Json& json);

  std::string GetTitle(bool isTranslated) const;
  std::string GetSubtitle(bool isTranslated) const;
  std::string GetTale(const std::string& who) const;  // what others read when `who` shares it
  std::string GetTime() const;                        // how long ago the mail came
  std::string GetUTCTime() const;                     // when
  bool IsWon() const;  // the reader won the battle that the mail tells of
};

// A part of a mail: `type` says which panel draws the part and which other fields are filled. Lists
// with two sides begin with the attacker; `my` is the reader's place in such a list.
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

// The troops that one player brought to a side of the battle.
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

// How a battle went, side by side; a side may be missing.
struct MailBattleResult : Record {
  int my = 0, winner = 0;
  List<int> deltaPower;
  List<List<Ref<MailTroopsData>>> deltaTroops, before, after;

  Ref<TroopsData> SumTroops(int side) const;  // `select`: who came out unharmed
  static Ref<WallData> GetWall(const List<Ref<MailTroopsData>>& troops);
  List<int> GetWallInfo(int side) const;  // what the wall held before and after, or nothing
};

struct ChannelData : Record {
  std::string _id, title, channel;
  int chatChannel = 0;
  Time time;
  int faceCode = 0;
  std::string kingdomId;
  Ref<AllianceFlagData> flag;

  int64_t flow() const;  // seconds since somebody wrote in this channel
  // Channels with a higher number stand earlier in a list; changes with the clock.
  int64_t seq() const;
  bool IsBlocked() const;  // a talk with somebody of whom the player wants to hear no more
  // Channels with unread messages come first; within both groups the latest message comes first.
  static List<Ref<ChannelData>> Sorted(const List<Ref<ChannelData>>& channels);
  // The player whom a message in a personal channel goes to; "" in a channel for many.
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

  std::string GetSide() const;   // "R" for the player's own
  std::string GetClass() const;  // the template of the row that shows the message
  std::string GetName() const;   // with the alliance's tag
  std::string emoji() const;     // "soldier_hi"
  uint32_t GetChatColor() const { return 0; }
};

}  // namespace ostravel

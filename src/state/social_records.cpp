#include "state/social_records.h"

#include <algorithm>
#include <cmath>

#include "engine/core/log.h"
#include "engine/data/mapper.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/chat_codes.h"
#include "state/city_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/social_state.h"
#include "state/table.h"

namespace ostravel {

FIELDS(MailData, Root, _id, to, mailOutboxId, type, status, receiveDate, readDate, subject, from,
       content, translatedContent, param, sent, like, bookmarked, selected, isEmpty, leadsOn)
FIELDS(MailParam, Root, type, transport, resources, token, my, kingdom, fo, monster, items,
       shrineResult, cvcResults, objects, rallyItems, kingdoms, shrine, leaderKingdom, troops,
       guardians, battleResult, boosts, package, claimed, alliance, from, status, skill, eventInfo,
       rank, point, itemCode, tokenId, txHash, rankType, treasures, xp, masteries, building, isBF,
       confirm, background, content, command, translatedContent, strImageUrl, strLinkUrl, drago,
       dragos, dragoInfo, difficulty, wave, maxWave, oldDurability)
FIELDS(MailKingdomData, Root, _id, level, power, name, faceCode, worldId, loc, wall, alliance)
FIELDS(MailWallData, Root, maxDurability, durability, atkBuf, defBuf)
FIELDS(MailMonsterData, Root, _id, level, code, power, state, loc, param)
FIELDS(MailTroopsData, Root, type, kingdom, troops, drago, dragos, numTotal, wallInfo)
FIELDS(MailTroopsInfoData, Root, type, troops)
FIELDS(MailTroop, Root)
FIELDS(MailBattleResult, Root, my, winner, deltaPower, deltaTroops, before, after)
FIELDS(ChannelData, Root, _id, title, channel, chatChannel, time, faceCode, kingdomId, flag)
FIELDS(ChatLogAllianceData, Root, _id, tag)
FIELDS(ChatParamData, Root, name, loc, mailId, type)
FIELDS(ChatLogData, Root, _id, type, from, fromId, faceCode, channel, text, translatedText,
       alliance, param, registered)

namespace {

template <class T>
std::string Tagged(const Ref<T>& alliance, const std::string& name) {
  return alliance ? "[" + alliance->tag + "]" + name : name;
}

// The record, or null if the server sent something else.
template <class T>
Ref<T> ReadIfValid(const Json& json) {
  try {
    return Read<T>(json);
  } catch (const BadValue& e) {
    log::Warning(std::string("left out of the mail: ") + e.what());
    return nullptr;
  }
}

}  // namespace

// --- mail

Ref<MailData> MailData::From(const Json& json) {
  if (!json.IsObject()) return nullptr;
  Json header = Json::Object();
  json.Each([&](const std::string& member, const Json& value) {
    if (member != "param") header.Set(member, value);
  });
  auto mail = ReadIfValid<MailData>(header);
  const Json parts = json["param"];
  for (int i = 0; mail && parts.IsArray() && i < parts.Count(); i++)
    if (auto part = ReadIfValid<MailParam>(parts[i])) mail->param.Add(part);
  return mail;
}

List<Ref<MailData>> MailData::ListFrom(const Json& json) {
  List<Ref<MailData>> mails;
  for (int i = 0; json.IsArray() && i < json.Count(); i++)
    if (auto mail = From(json[i])) mails.Add(mail);
  return mails;
}

std::string MailData::GetTime() const {
  const double age = Data()->GetServerTime() - receiveDate;
  return Common::ConvertSecToAgoString(std::llround(age));
}

std::string MailData::GetUTCTime() const { return Common::ConverTimeString(receiveDate); }

const List<std::string> MailParam::TYPES = {
    "",  // 0
    "PanelMailResource",
    "PanelMailToken",
    "PanelMailItem",
    "PanelMailKingdom",
    "PanelMailBattleTroops",  // 5
    "PanelMailBoost",
    "PanelMailTroopsInfo",
    "PanelMailBoosts",
    "PanelMailMonster",
    "PanelMailMonsterInfo",  // 10
    "PanelMailSpy",
    "PanelMailSpyResource",
    "PanelMailSpyTroopsInfo",
    "PanelMailSpyBoosts",
    "PanelMailPackagePurchase",  // 15
    "PanelMailClaimItems",
    "PanelMailAllianceInvite",
    "PanelMailDebuff",
    "PanelMailEventReward",
    "PanelMailMintNFT",  // 20
    "PanelMailUseNFT",
    "PanelMailItemInRally",
    "PanelMailSpyFieldResource",
    "PanelMailFieldResource",
    "PanelMailShrineBattle",  // 25
    "PanelMailShrineBattleTroops",
    "PanelMailSpyShrineTitle",
    "PanelMailSpyTroopsInfo",
    "PanelMailTreasureList",
    "PanelMailXp",  // 30
    "PanelMailMastery",
    "PanelMailBuildingBattleTitle",
    "PanelMailBuildingBattleDashboard",
    "PanelMailSpyBuildingTitle",
    "PanelMailSpyTroopsInfo",  // 35
    "PanelMailShrineResult",
    "PanelMailConfirm",
    "PanelMailNotice",
    "PanelMailSearchResult",
    "PanelMailCvcResult",  // 40
    "PanelMailItem",
    "PanelMailMonsterInvasionResult",
    "PanelMailImage",
    "PanelMailShrineResult",
    "PanelMailFailDsaMine",  // 45
    "PanelMailDragoXp",
    "PanelMailMonsterInvasionStart",
    "PanelMailMonsterInvasionWaveResult",
    "",
    "PanelMailAttackSkill",  // 50
    "PanelMailAttackSkill",
    "PanelMailWallInfo",
};

std::string MailParam::GetClass() const { return TYPES.Get(type); }

std::string MailKingdomData::GetName() const { return Tagged(alliance, name); }

std::string MailMonsterData::name() const {
  auto row = Table::GetMonsterByCode(code, level);
  if (!row) return "";
  const std::string translated = Core::res()->GetMonsterName(code);
  return (translated.empty() ? row->name : translated) + " Lv." + std::to_string(row->level);
}

int MailMonsterData::monsterPower() const {
  auto row = Table::GetMonsterByCode(code, level);
  return row ? row->amount : 0;
}

Ref<TroopsData> MailBattleResult::SumTroops(int side) const {
  auto sum = Make<TroopsData>();
  for (const auto& one : deltaTroops.Get(side))
    if (one) sum->Sum(one->troops);
  sum->select = sum->amount - sum->dead - sum->wounded;
  return sum;
}

Ref<WallData> MailBattleResult::GetWall(const List<Ref<MailTroopsData>>& troops) {
  for (const auto& one : troops)
    if (one && one->wallInfo) return one->wallInfo;
  return nullptr;
}

List<int> MailBattleResult::GetWallInfo(int side) const {
  auto old = GetWall(before.Get(side)), now = GetWall(after.Get(side));
  if (!old || !now) return {};
  return {old->durability, now->durability};
}

// --- chat

int64_t ChannelData::flow() const {
  auto last = SessionState<SocialState>()->GetChatNew(channel);
  return Data()->GetFlowSec(last ? last->registered : time);
}

int64_t ChannelData::seq() const {
  const bool unread = SessionState<SocialState>()->privateMsgList.Get(channel) > 0;
  return (unread ? 20000000 : 10000000) - flow();
}

bool ChannelData::IsBlocked() const { return Data()->blockUserIds.Contains(kingdomId); }

List<Ref<ChannelData>> ChannelData::Sorted(const List<Ref<ChannelData>>& channels) {
  std::vector<std::pair<int64_t, Ref<ChannelData>>> keyed;
  for (const auto& one : channels) keyed.emplace_back(-one->seq(), one);
  std::stable_sort(keyed.begin(), keyed.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  List<Ref<ChannelData>> sorted;
  for (const auto& [key, one] : keyed) sorted.Add(one);
  return sorted;
}

std::string ChannelData::GetToId() const {
  constexpr size_t kOwn = 26;  // "p", the player's own id and "-"
  if (!kingdomId.empty() || !channel.starts_with("p")) return kingdomId;
  return channel.size() > kOwn ? channel.substr(kOwn) : "";
}

std::string ChatLogData::GetSide() const { return fromId == Data()->kingdom->_id ? "R" : "L"; }

std::string ChatLogData::GetClass() const {
  using Type = Consts::ChatType;
  switch (type) {
    case Type::info:
    case Type::time:
    case Type::date:
      return "NodeChatInfo";
    case Type::location:
      return "NodeChatLocation" + GetSide();
    case Type::mail:
      return "NodeChatMail" + GetSide();
    case Type::emoji:
      return "NodeChatEmoji" + GetSide();
  }
  return "NodeChatLog" + GetSide();
}

std::string ChatLogData::GetName() const { return Tagged(alliance, from); }

std::string ChatLogData::emoji() const {
  std::string id = text;
  std::erase_if(id, [](char c) { return c == '[' || c == ']'; });
  return id;
}

}  // namespace ostravel

// What the store keeps from each reply.
#include "engine/data/mapper.h"
#include "kingdom/kingdom_control.h"
#include "net/api_service.h"
#include "net/event_manager.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/alliance_records.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "state/social_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Takes the claimed quest off a board, and what else the claim changed.
void Claimed(const Ref<DailyQuestData>& board, const JSONObject& json, const char* member) {
  if (!board) return;
  for (int i = 0; i < board->quests.Count(); i++)
    if (board->quests[i]->code == json["questCode"].Int()) {
      board->quests.RemoveAt(i);
      break;
    }
  auto now = Read<DailyQuestData>(json[member]);
  if (!now) return;
  board->point = now->point;
  board->rewards = now->rewards;
  board->expired = now->expired;
}

}  // namespace

void DataManager::Keep(const std::string& path, std::function<void(Reply)> keep) {
  EventManager::StartListening(this, path,
                               Listener(this, [keep](const std::string&, const JSONObject& json) {
                                 if (json["result"].Bool()) keep(json);
                               }));
}

void DataManager::ListenToReplies() {
  using Method = void (DataManager::*)(const std::string&, Reply);
  const std::pair<const char*, Method> logins[] = {
      {"/auth/login", &DataManager::OnLogin},
      {"/auth/connect", &DataManager::OnLogin},
      {"/auth/join", &DataManager::OnJoin},
      {"/auth/link", &DataManager::OnJoin},
      {"/kingdom/enter", &DataManager::OnKingdomEnter}};
  for (auto [path, method] : logins)
    EventManager::StartListening(this, path, Listener(this, method));

  // --- the city
  Keep("/kingdom/task/all", [this](Reply json) {
    fieldTasks = ReadList<Ref<TaskData>>(json["fieldTasks"]);
    kingdomTasks = ReadList<Ref<TaskData>>(json["kingdomTasks"]);
    // A house that was done before the city could hear of it would stay a site.
    bool missed = kingdom && KingdomControl::instance &&
                  std::any_of(kingdom->buildings.begin(), kingdom->buildings.end(),
                              [this](const auto& building) {
                                return building->state == Consts::BuildingState::in_construct &&
                                       !GetBuildTask(building->position);
                              });
    if (missed) APIService::EnterKingdom();
  });
  for (const char* path :
       {"/kingdom/wall/info", "/kingdom/wall/repair", "/kingdom/wall/extinguish"})
    Keep(path, [this](Reply json) { wall = Read<WallData>(json["wall"]); });
  Keep("/kingdom/building/demolish", [this](Reply json) { BuildDemolish(json["position"].Int()); });
  Keep("/kingdom/arcademy/research/list",
       [this](Reply json) { kingdom->researches = ReadList<Ref<Research>>(json["researches"]); });
  Keep("/kingdom/resource/harvest", [this](Reply json) {
    for (const auto& one : ReadList<Ref<Harvested>>(json["harvested"])) {
      auto building = GetBuildingInfo(one->position);
      if (!building) continue;
      building->harvested = 0;
      building->lastHarvested = one->lastHarvested;
      if (auto city = KingdomControl::instance) city->SetHarvestInfo(one->position, one->harvested);
    }
  });
  for (const char* path : {"/kingdom/task/speedup", "/kingdom/heal/speedup", "/item/use"})
    EventManager::StartListening(
        this, path, Listener(this, [this](const std::string&, const JSONObject& json) {
          if (json["result"].Bool()) return ApplyUsedItem();
          usedItem = Make<RewardItemData>();  // refused: a later reply must not take it away
        }));

  // --- items and treasures
  Keep("/item/list", [this](Reply json) {
    items = ReadList<Ref<ItemData>>(json["items"]);
    SortItems();
  });
  Keep("/item/freechest",
       [this](Reply json) { kingdom->freeChest = Read<FreeChestData>(json["freeChest"]); });
  auto page = [this](Reply json) {
    equippedTreasures = ReadList<Ref<EquippedTreasureData>>(json["equipped"]);
    if (json.Has("page")) treasurePage = json["page"].Int();
    CheckEquipped();
  };
  Keep("/kingdom/treasure/list", [this, page](Reply json) {
    if (!json.Has("page")) return;  // another kingdom's
    treasures = ReadList<Ref<ItemData>>(json["treasures"]);
    page(json);
  });
  Keep("/kingdom/treasure/page", page);
  Keep("/kingdom/treasure/equip", page);

  // --- quests and events
  Keep("/quest/list", [this](Reply json) {
    mainQuests = ReadList<Ref<QuestData>>(json["mainQuests"]);
    sideQuests = ReadList<Ref<QuestData>>(json["sideQuests"]);
  });
  Keep("/quest/main", [this](Reply json) { mainQuest = Read<QuestData>(json["mainQuest"]); });
  Keep("/quest/claim", [this](Reply json) {
    if (mainQuest && json.Has("questCode") && json["questCode"].Int() == mainQuest->code)
      APIService::MainQuest();
    if (json.Has("mainQuests")) mainQuests = ReadList<Ref<QuestData>>(json["mainQuests"]);
    if (json.Has("sideQuests")) sideQuests = ReadList<Ref<QuestData>>(json["sideQuests"]);
  });
  Keep("/quest/list/daily",
       [this](Reply json) { dailyQuest = Read<DailyQuestData>(json["dailyQuest"]); });
  Keep("/quest/list/weekly",
       [this](Reply json) { weeklyQuest = Read<DailyQuestData>(json["weeklyQuest"]); });
  Keep("/quest/claim/daily", [this](Reply json) { Claimed(dailyQuest, json, "dailyQuest"); });
  Keep("/quest/claim/weekly", [this](Reply json) { Claimed(weeklyQuest, json, "weeklyQuest"); });
  Keep("/quest/claim/daily/level", [](Reply json) {
    if (json["level"].Int() == 5) Core::ui()->ShowReviewPopup();
  });
  Keep("/kingdom/review", [](Reply) { Core::native()->Call("google.review"); });
  Keep("/event/list",
       [this](Reply json) { events = ReadList<Ref<EventListData>>(json["events"]); });
  Keep("/event/list/cvc",
       [this](Reply json) { bfEvents = ReadList<Ref<EventListData>>(json["events"]); });
  Keep("/event/cvc/open",
       [this](Reply json) { cvcEventOpen = Read<BFEventOpenData>(json["cvcEvent"]); });
  Keep("/event/roulette/open",
       [this](Reply json) { rouletteEventOpen = Read<BFEventOpenData>(json["event"]); });
  Keep("/event/cvc/dashboard",
       [this](Reply json) { cvcDashboard = Read<CvCDashboard>(json["dashboard"]); });

  // --- the alliance
  Keep("/alliance/recommend", [this](Reply json) {
    popupInitParam = Read<AllianceData>(json["alliance"]);
    if (!Core::ui()->Over("OverRecommendAlliance")) popupInitParam.reset();
  });
  Keep("/alliance/info/my",
       [this](Reply json) { myAllianceInfo = Read<AllianceInfoData>(json["alliance"]); });
  Keep("/alliance/battle/list/v2", [this](Reply json) {
    allianceBattles = ReadList<Ref<AllianceBattleData>>(json["battles"]);
  });
  Keep("/alliance/research/list",
       [this](Reply json) { allianceResearchList = Read<AllianceResearchList>(json); });
  for (const char* path : {"/alliance/leave", "/alliance/destroy"})
    Keep(path, [this](Reply) {
      kingdom->alliance = nullptr;
      kingdom->allianceId.clear();
    });
  Keep("/alliance/invite/accept",
       [this](Reply json) { kingdom->alliance = Read<AllianceData>(json["alliance"]); });

  // --- chat, mail, packages
  Keep("/chat/channels", [this](Reply json) {
    chatChannels.clear();
    personalChatChannels.clear();
    for (const auto& one : ReadList<Ref<ChannelData>>(json["chatChannels"]))
      (one->chatChannel == Consts::ChatChannel::user ? personalChatChannels : chatChannels)
          .Add(one);
  });
  Keep("/chat/logs", [this](Reply json) {
    for (const auto& line : ReadList<Ref<ChatLogData>>(json["chatLogs"])) AddChatLog(line);
  });
  Keep("/mail/list", [this](Reply json) {
    mails = ReadList<Ref<MailData>>(json["mails"]);
    mailCategory = json["category"].Int();
  });
  Keep("/pkg/list", [this](Reply json) {
    using Type = Consts::PkgType;
    auto pkgs = ReadList<Ref<KingdomPkgData>>(json["pkgs"]);
    if (pkgs.empty() || !pkgs[0]->package) return;
    int type = pkgs[0]->package->type;
    if (type == Type::popup || type == Type::treasureHunt) popupPkgs = pkgs;
  });
  Keep("/pkg/recommend", [this](Reply json) {
    if (auto one = Read<KingdomPkgData>(json["recommend"]))
      recommendPkgs = {one};
    else
      recommendPkgs = ReadList<Ref<KingdomPkgData>>(json["recommends"]);
  });

  // --- the lord, and where the kingdom stands
  Keep("/kingdom/profile/change/name",
       [this](Reply json) { kingdom->name = json["profile"]["name"].Str(); });
  Keep("/kingdom/profile/change/face",
       [this](Reply json) { kingdom->faceCode = json["profile"]["faceCode"].Int(); });
  Keep("/kingdom/block", [this](Reply json) {
    std::string id = json["targetKingdomId"].Str();
    if (json["isBlock"].Bool())
      blockUserIds.Add(id);
    else
      blockUserIds.Remove(id);
  });
  for (const char* path : {"/auth/captcha/confirm", "/auth/verisoul/confirm"})
    Keep(path, [this](Reply json) {
      if (json["valid"].Bool()) captcha = nullptr;
    });
  Keep("/drago/lair/list",
       [this](Reply json) { dragos = ReadList<Ref<DragoData>>(json["dragos"]); });
  Keep("/field/teleport", [this](Reply json) {
    if (json["fo"]["loc"].Count() >= 3) kingdom->loc = ReadList<int>(json["fo"]["loc"]);
  });
  for (const char* path : {"/kingdom/world/change", "/kingdom/world/immigration"})
    Keep(path, [this](Reply json) { MoveKingdom(json["fo"], true); });
  auto season = [this](bool online) {
    if (!kingdom->bf) kingdom->bf = Make<BFData>();
    kingdom->bf->status = online ? Consts::BFStatus::online : Consts::BFStatus::offline;
    if (online) kingdom->bf->worldId = kingdom->loc.Get(0);
    if (cvcEventOpen) cvcEventOpen->isOnline = online;
  };
  Keep("/event/cvc/enter", [this, season](Reply json) {
    MoveKingdom(json["fo"], false);
    season(true);
  });
  Keep("/event/cvc/leave", [this, season](Reply json) {
    MoveKingdom(json["fo"], true);
    season(false);
  });
}

// `home` tells whether the new world is the one that the kingdom belongs to from now on.
void DataManager::MoveKingdom(const JSONObject& fo, bool home) {
  auto loc = ReadList<int>(fo["loc"]);
  if (loc.size() < 3) return;
  kingdom->fieldObjectId = fo["_id"].Str();
  kingdom->loc = loc;
  if (home) kingdom->worldId = loc[0];
}

void DataManager::CheckEquipped() {
  for (auto& treasure : treasures) {
    treasure->equipped = false;
    for (const auto& slot : equippedTreasures)
      if (slot->item && slot->item->_id == treasure->_id) treasure->equipped = true;
  }
}

void DataManager::SetUsedItem(int code, int amount) {
  usedItem->code = code;
  usedItem->amount = amount;
  usedItemGone = false;
}

void DataManager::ApplyUsedItem() {
  if (usedItem->code == 0 || usedItem->amount == 0) return;
  auto used = usedItem;
  bool gone = usedItemGone;
  usedItem = Make<RewardItemData>();
  usedItemGone = false;
  APIService::CallbackItemUpdate("item/use", used->code, used->amount);
  if (!gone) useItem(used->code, used->amount);
}

// --- chat lines, oldest first

List<Ref<ChatLogData>>& DataManager::GetChatLogs(const std::string& channel) {
  return chatLogs[channel];
}

List<Ref<ChatLogData>> DataManager::GetChatLogs(const std::string& channel, int count) {
  auto& lines = chatLogs[channel];
  if (count <= 0 || count >= lines.Count()) return lines;
  return {lines.end() - count, lines.end()};
}

Ref<ChatLogData> DataManager::GetChatNew(const std::string& channel) {
  auto& lines = chatLogs[channel];
  return lines.empty() ? nullptr : lines.back();
}

bool DataManager::HasMore(const std::string& channel, int count) const {
  return chatLogs.Get(channel).Count() > count;
}

void DataManager::AddChatLog(const Ref<ChatLogData>& chat) {
  auto& lines = chatLogs[chat->channel];
  int place = 0;
  for (; place < lines.Count(); place++) {
    if (lines[place]->_id == chat->_id) return;
    if (lines[place]->registered > chat->registered) break;
  }
  lines.Insert(place, chat);
}

void DataManager::AddChatLogData(const Ref<ChatLogData>& chat) {
  newchat = chat;
  AddChatLog(chat);
  if (!chat->channel.starts_with("p")) return;
  if (++privateMsgList[chat->channel] == 1) OnChangedMsgList();
}

void DataManager::RemoveChatLogData(const std::string& channel) {
  privateMsgList.erase(channel);
  OnChangedMsgList();
}

void DataManager::SetChannelToWorld() { channel = "w" + std::to_string(kingdom->worldId); }
void DataManager::SetChannelToAllience() { channel = "a" + kingdom->allianceId; }

}  // namespace ostravel

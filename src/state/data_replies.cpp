// What the store keeps from each reply.
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "kingdom/kingdom_control.h"
#include "net/api_service.h"
#include "net/connect.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "net/news.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/resource_manager.h"
#include "services/texture_util.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "state/social_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

// One small function for each reply that changes the state. None hears of a refusal.
struct DataManager::Replies {
  using Data = DataManager&;

  // --- the city
  static void OnTaskAll(Data data, Reply json) {
    data.fieldTasks = ReadList<Ref<TaskData>>(json["fieldTasks"]);
    data.kingdomTasks = ReadList<Ref<TaskData>>(json["kingdomTasks"]);
    if (!data.kingdom || !KingdomControl::instance) return;
    // A house that was done before the city could hear of it would stay a site.
    auto missed = [&](const auto& building) {
      return building->state == Consts::BuildingState::in_construct &&
             !data.GetBuildTask(building->position);
    };
    const auto& buildings = data.kingdom->buildings;
    if (std::any_of(buildings.begin(), buildings.end(), missed)) APIService::EnterKingdom();
  }
  static void OnWallInfo(Data data, Reply json) { data.wall = Read<WallData>(json["wall"]); }
  static void OnBuildingDemolish(Data data, Reply json) {
    data.BuildDemolish(json["position"].Int());
  }
  static void OnResearchList(Data data, Reply json) {
    data.kingdom->researches = ReadList<Ref<Research>>(json["researches"]);
  }
  static void OnClaimHarvest(Data data, Reply json) {
    for (const auto& one : ReadList<Ref<Harvested>>(json["harvested"])) {
      auto building = data.GetBuildingInfo(one->position);
      if (!building) continue;
      building->harvested = 0;
      building->lastHarvested = one->lastHarvested;
      if (auto city = KingdomControl::instance) city->SetHarvestInfo(one->position, one->harvested);
    }
  }

  // --- items and treasures
  static void OnItemList(Data data, Reply json) {
    data.items = ReadList<Ref<ItemData>>(json["items"]);
    data.SortItems();
  }
  static void OnItemFreechest(Data data, Reply json) {
    data.kingdom->freeChest = Read<FreeChestData>(json["freeChest"]);
  }
  static void OnTreasureList(Data data, Reply json) {
    if (!json.Has("page")) return;  // another kingdom's
    data.treasures = ReadList<Ref<ItemData>>(json["treasures"]);
    OnTreasurePage(data, json);
  }
  static void OnMastery(Data data, Reply json) {
    if (data.kingdom->lord) data.kingdom->lord->point = json["dashboard"]["point"].Int();
  }
  static void OnTreasurePage(Data data, Reply json) {
    data.equippedTreasures = ReadList<Ref<EquippedTreasureData>>(json["equipped"]);
    if (json.Has("page")) data.treasurePage = json["page"].Int();
    data.CheckEquipped();
  }

  // --- quests and events
  static void OnQuestList(Data data, Reply json) {
    data.mainQuests = ReadList<Ref<QuestData>>(json["mainQuests"]);
    data.sideQuests = ReadList<Ref<QuestData>>(json["sideQuests"]);
  }
  static void OnMainQuest(Data data, Reply json) {
    data.mainQuest = Read<QuestData>(json["mainQuest"]);
  }
  static void OnQuestClaim(Data data, Reply json) {
    if (data.mainQuest && json.Has("questCode") && json["questCode"].Int() == data.mainQuest->code)
      APIService::MainQuest();
    if (json.Has("mainQuests")) data.mainQuests = ReadList<Ref<QuestData>>(json["mainQuests"]);
    if (json.Has("sideQuests")) data.sideQuests = ReadList<Ref<QuestData>>(json["sideQuests"]);
  }
  static void OnDailyQuestList(Data data, Reply json) {
    data.dailyQuest = Read<DailyQuestData>(json["dailyQuest"]);
  }
  static void OnWeeklyQuestList(Data data, Reply json) {
    data.weeklyQuest = Read<DailyQuestData>(json["weeklyQuest"]);
  }
  static void OnDailyQuestClaim(Data data, Reply json) {
    Claimed(data.dailyQuest, json, "dailyQuest");
  }
  static void OnWeeklyQuestClaim(Data data, Reply json) {
    Claimed(data.weeklyQuest, json, "weeklyQuest");
  }
  // Takes the claimed quest off its board, and what else the claim changed.
  static void Claimed(const Ref<DailyQuestData>& board, Reply json, const char* member) {
    if (!board) return;
    const int code = json["questCode"].Int();
    auto& quests = board->quests;
    auto claimed = std::find_if(quests.begin(), quests.end(),
                                [code](const auto& quest) { return quest->code == code; });
    if (claimed != quests.end()) quests.erase(claimed);
    auto now = Read<DailyQuestData>(json[member]);
    if (!now) return;
    board->point = now->point;
    board->rewards = now->rewards;
    board->expired = now->expired;
  }
  static void OnClaimDailyLevel(Data, Reply json) {
    if (json["level"].Int() == 5) Core::ui()->ShowReviewPopup();
  }
  static void OnReview(Data, Reply) { Core::native()->Call("google.review"); }
  static void OnEventList(Data data, Reply json) {
    data.events = ReadList<Ref<EventListData>>(json["events"]);
  }
  static void OnCVCEventList(Data data, Reply json) {
    data.bfEvents = ReadList<Ref<EventListData>>(json["events"]);
  }
  static void OnCVCOpen(Data data, Reply json) {
    data.cvcEventOpen = Read<BFEventOpenData>(json["cvcEvent"]);
  }
  static void OnRouletteOpen(Data data, Reply json) {
    data.rouletteEventOpen = Read<BFEventOpenData>(json["event"]);
  }
  static void OnCvCDashboard(Data data, Reply json) {
    data.cvcDashboard = Read<CvCDashboard>(json["dashboard"]);
  }

  // --- packages
  // An offer that doesn't say what it sells can't be shown.
  static List<Ref<KingdomPkgData>> Offers(Reply list) {
    auto offers = ReadList<Ref<KingdomPkgData>>(list);
    std::erase_if(offers, [](const auto& offer) { return !offer || !offer->package; });
    return offers;
  }
  static void OnPkgList(Data data, Reply json) {
    using Type = Consts::PkgType;
    auto offers = Offers(json["pkgs"]);
    if (offers.empty()) return;
    int type = offers[0]->package->type;
    if (type == Type::popup || type == Type::treasureHunt) data.popupPkgs = offers;
  }
  static void OnPkgRecommend(Data data, Reply json) {
    const Json one = json["recommend"];
    data.recommendPkgs = Offers(one ? Json::Array().Add(one) : json["recommends"]);
  }

  // --- the lord, and where the kingdom stands
  static void OnProfileChangeName(Data data, Reply json) {
    data.kingdom->name = json["profile"]["name"].Str();
  }
  // A new photo shows everywhere at once, not only after the next start.
  static void OnProfileChangeFace(Data data, Reply json) {
    data.kingdom->faceCode = json["profile"]["faceCode"].Int();
    auto asked = Network::Answered();
    auto photo = asked ? TextureUtil::Base64ToTexture(asked->param["image"].Str()) : nullptr;
    if (!photo) return;
    const std::string url =
        Consts::Connect::URL->s3 + Consts::Connect::FACE_IMG_URL + UrlEncode(data.kingdom->_id);
    Core::res()->urls[url] = Sprite::Whole(photo, url);
  }
  static void OnKingdomBlock(Data data, Reply json) {
    const std::string id = json["targetKingdomId"].Str();
    if (json["isBlock"].Bool())
      data.blockUserIds.Add(id);
    else
      data.blockUserIds.Remove(id);
  }
  static void OnCaptchaConfirm(Data data, Reply json) {
    if (json["valid"].Bool()) data.captcha = nullptr;
  }
  static void OnDragoList(Data data, Reply json) {
    data.dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  }
  static void OnTeleport(Data data, Reply json) {
    if (json["fo"]["loc"].Count() >= 3) data.kingdom->loc = ReadList<int>(json["fo"]["loc"]);
  }
  static void OnWorldChange(Data data, Reply json) { data.MoveKingdom(json["fo"], true); }
  static void OnEnterCVC(Data data, Reply json) {
    data.MoveKingdom(json["fo"], false);
    SetSeason(data, true);
    data.kingdom->bf->worldId = data.kingdom->loc.Get(0);
  }
  static void OnLeaveCVC(Data data, Reply json) {
    data.MoveKingdom(json["fo"], true);
    SetSeason(data, false);
  }
  static void SetSeason(Data data, bool online) {
    if (!data.kingdom->bf) data.kingdom->bf = Make<BFData>();
    data.kingdom->bf->status = online ? Consts::BFStatus::online : Consts::BFStatus::offline;
    if (data.cvcEventOpen) data.cvcEventOpen->isOnline = online;
  }

  static const std::pair<const char*, void (*)(Data, Reply)> byPath[];
};

const std::pair<const char*, void (*)(DataManager&, const JSONObject&)>
    DataManager::Replies::byPath[] = {{"/kingdom/task/all", OnTaskAll},
                                      {"/kingdom/wall/info", OnWallInfo},
                                      {"/kingdom/wall/repair", OnWallInfo},
                                      {"/kingdom/wall/extinguish", OnWallInfo},
                                      {"/kingdom/building/demolish", OnBuildingDemolish},
                                      {"/kingdom/arcademy/research/list", OnResearchList},
                                      {"/kingdom/resource/harvest", OnClaimHarvest},
                                      {"/item/list", OnItemList},
                                      {"/item/freechest", OnItemFreechest},
                                      {"/kingdom/treasure/list", OnTreasureList},
                                      {"/kingdom/treasure/page", OnTreasurePage},
                                      {"/lord/mastery/train", OnMastery},
                                      {"/lord/mastery/reset", OnMastery},
                                      {"/kingdom/treasure/equip", OnTreasurePage},
                                      {"/quest/list", OnQuestList},
                                      {"/quest/main", OnMainQuest},
                                      {"/quest/claim", OnQuestClaim},
                                      {"/quest/list/daily", OnDailyQuestList},
                                      {"/quest/list/weekly", OnWeeklyQuestList},
                                      {"/quest/claim/daily", OnDailyQuestClaim},
                                      {"/quest/claim/weekly", OnWeeklyQuestClaim},
                                      {"/quest/claim/daily/level", OnClaimDailyLevel},
                                      {"/kingdom/review", OnReview},
                                      {"/event/list", OnEventList},
                                      {"/event/list/cvc", OnCVCEventList},
                                      {"/event/cvc/open", OnCVCOpen},
                                      {"/event/roulette/open", OnRouletteOpen},
                                      {"/event/cvc/dashboard", OnCvCDashboard},
                                      {"/pkg/list", OnPkgList},
                                      {"/pkg/recommend", OnPkgRecommend},
                                      {"/kingdom/profile/change/name", OnProfileChangeName},
                                      {"/kingdom/profile/change/face", OnProfileChangeFace},
                                      {"/kingdom/block", OnKingdomBlock},
                                      {"/auth/captcha/confirm", OnCaptchaConfirm},
                                      {"/auth/verisoul/confirm", OnCaptchaConfirm},
                                      {"/drago/lair/list", OnDragoList},
                                      {"/field/teleport", OnTeleport},
                                      {"/kingdom/world/change", OnWorldChange},
                                      {"/kingdom/world/immigration", OnWorldChange},
                                      {"/event/cvc/enter", OnEnterCVC},
                                      {"/event/cvc/leave", OnLeaveCVC}};

void DataManager::ListenToReplies() {
  auto hear = [this](const char* path, void (DataManager::*method)(const std::string&, Reply)) {
    EventManager::StartListening(this, path, Listener(this, method));
  };
  hear("/auth/login", &DataManager::OnLogin);
  hear("/auth/connect", &DataManager::OnLogin);
  hear("/auth/join", &DataManager::OnJoin);
  hear("/auth/link", &DataManager::OnJoin);
  hear("/kingdom/enter", &DataManager::OnKingdomEnter);
  for (const char* path : {"/kingdom/task/speedup", "/kingdom/heal/speedup", "/item/use"})
    hear(path, &DataManager::OnItemUse);
  for (auto [path, keep] : Replies::byPath) {
    auto listener = [this, keep](const std::string&, Reply json) {
      if (json["result"].Bool()) keep(*this, json);
    };
    EventManager::StartListening(this, path, Listener(this, listener));
  }
  OnReply::Each([this](const std::string& path, OnReply::Action action) {
    auto listener = [action](const std::string&, Reply json) {
      if (json["result"].Bool()) action(json);
    };
    EventManager::StartListening(this, path, Listener(this, listener));
  });
  // What the city is drawn from. These change nothing, and may be asked again.
  for (const char* path :
       {"/kingdom/task/all", "/kingdom/wall/info", "/quest/main", "/item/list",
        "/kingdom/treasure/list", "/event/list", "/event/cvc/open", "/event/roulette/open",
        "/chat/logs", "/pkg/recommend", "/pkg/list", "/drago/lair/list"})
    hear(path, &DataManager::AskUntilThere);
}

// A city without its quests or its chat would stay so until the line breaks: what gets lost on
// entering is asked again until it is there.
void DataManager::AskUntilThere(const std::string& path, Reply json) {
  using Code = Network::ResponseCode;
  auto request = Network::Answered();
  const int status = json["status"].Int();
  const bool over = status == Code::CryptFail || status == Code::OldClient;
  if (!request || !kingdom || over) return;
  const std::string asked = path + request->param.Text();
  if (!json["noAnswer"].Bool())
    there.insert(asked);
  else if (!there.count(asked))
    Network::instance->AskAgain(request);
}

void DataManager::OnItemUse(const std::string&, Reply json) {
  if (json["result"].Bool()) return ApplyUsedItem();
  usedItem = Make<RewardItemData>();  // refused: a later reply must not take it away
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

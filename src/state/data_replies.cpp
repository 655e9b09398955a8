// What the store keeps from each reply.
#include "engine/data/mapper.h"
#include "net/api_account.h"
#include "net/api_items.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "net/news.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/goods_state.h"
#include "state/shop_records.h"

namespace ostravel {

// One small function for each reply that changes the state. None hears of a refusal.
struct DataManager::Replies {
  using Data = DataManager&;

  // --- the city
  static void OnTaskAll(Data data, Reply json) {
    data.fieldTasks = ReadList<Ref<TaskData>>(json["fieldTasks"]);
    data.kingdomTasks = ReadList<Ref<TaskData>>(json["kingdomTasks"]);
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
    }
  }

  // --- items and treasures
  static void OnItemList(Data data, Reply json) {
    data.items = ReadList<Ref<ItemData>>(json["items"]);
    data.SortItems();
    // Loot may overtake an answer that doesn't know of it yet.
    auto asked = Network::Answered();
    if (asked && Mine<GoodsState>()->newsAt > asked->sendTime) APIService::ItemList();
  }
  static void OnItemFreechest(Data data, Reply json) {
    data.kingdom->freeChest = Read<FreeChestData>(json["freeChest"]);
  }
  static void OnTreasureList(Data data, Reply json) {
    if (!json.Has("page")) return;  // another kingdom's
    data.treasures = ReadList<Ref<ItemData>>(json["treasures"]);
    OnTreasurePage(data, json);
  }
  static void OnTreasurePage(Data data, Reply json) {
    if (json["equipped"].IsArray())
      data.equippedTreasures = ReadList<Ref<EquippedTreasureData>>(json["equipped"]);
    if (json.Has("page")) data.treasurePage = json["page"].Int();
    data.CheckEquipped();
  }

  static void OnKingdomBlock(Data data, Reply json) {
    const std::string id = json["targetKingdomId"].Str();
    if (json["isBlock"].Bool())
      data.blockUserIds.Add(id);
    else
      data.blockUserIds.Remove(id);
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
                                      {"/kingdom/treasure/equip", OnTreasurePage},
                                      {"/kingdom/block", OnKingdomBlock}};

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
  for (const OnReply& one : OnReply::All()) {
    auto listener = [action = one.action](const std::string&, Reply json) {
      if (json["result"].Bool()) action(json);
    };
    EventManager::StartListening(this, one.path, Listener(this, listener));
    if (one.lost == OnReply::kAskAgain) hear(one.path.c_str(), &DataManager::AskUntilThere);
  }
  // What the city is drawn from. These change nothing, and may be asked again.
  for (const char* path :
       {"/kingdom/task/all", "/kingdom/wall/info", "/item/list", "/kingdom/treasure/list"})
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

}  // namespace ostravel

#include "net/reply_success.h"

#include "engine/data/mapper.h"
#include "net/api_treasures.h"
#include "net/event_manager.h"
#include "services/native_manager.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

using Item = Consts::ItemCode;

bool IsVip(int code) { return code >= Item::vip_10 && code <= Item::vip_10k; }
bool IsChest(int code) {
  return code == Item::silver_chest || code == Item::gold_chest || code == Item::platinum_chest;
}

void CountUpgrade(const Json& request) {
  if (request["position"].Int() == 1) {
    int level = request["level"].Int();
    if (level == 9) Tracker::Event("level_10_achived");
    if (level == 4) Tracker::Event("level_5_achived");
    if (level == 1) Tracker::Event("end_tutorial");
  }
  Tracker::Event("construction");
}

void Count(const std::string& path, const Json& request, const Json& reply) {
  static const std::map<std::string, List<const char*>> plain{
      {"/auth/login", {"login"}},
      {"/auth/connect", {"login"}},
      {"/auth/join", {"login"}},
      {"/alliance/join", {"join_alliance"}},
      {"/alliance/create", {"make_alliance"}},
      {"/alliance/leave", {"leave_alliance"}},
      {"/alliance/destroy", {"leave_alliance"}},
      {"/alliance/shop/buy", {"buy_alliance_item"}},
      {"/alliance/research/donate", {"tech"}},
      {"/kingdom/barrack/train", {"troop_train"}},
      {"/kingdom/arcademy/research", {"research"}},
      {"/kingdom/treasure/upgrade", {"gear_upgrade", "gear_master", "gear_full"}},
      {"/kingdom/caravan/buy", {"buy_caravan_item"}},
      {"/kingdom/vipshop/buy", {"buy_vip_item"}},
      {"/kingdom/shop/items/buy", {"buy_shop_item"}},
      {"/item/buyuse", {"buy_shop_item"}},
      {"/item/freechest", {"chest_open"}},
      {"/land/resource/take/tx", {"mint_resource"}},
      {"/land/resource/use/tx", {"unmint_resource"}}};
  auto it = plain.find(path);
  if (it != plain.end())
    for (const char* event : it->second) Tracker::Event(event);

  int code = request["code"].Int();
  if (path.starts_with("/auth/")) {
    if (it != plain.end() && reply["joined"].Bool()) Tracker::Event("register");
  } else if (path == "/kingdom/shop/items/buy" || path == "/item/buyuse") {
    if (IsVip(code))
      Tracker::Event("buy_vippoint");
    else if (path == "/item/buyuse" && IsChest(code))
      Tracker::Event("chest_open");
  } else if (path == "/item/use") {
    if (IsChest(code)) Tracker::Event("chest_open");
  } else if (path == "/event/claim") {
    Tracker::Event("event_complete", {"event", request["code"]});
  } else if (path == "/quest/claim") {
    Tracker::Event("quest_main_complete", {"quest", request["code"]});
  } else if (path == "/quest/claim/daily") {
    Tracker::Event("quest_daily_complete", {"quest", request["code"]});
  } else if (path == "/pkg/purchase/confirm" || path == "/pkg/purchase/consume") {
    Json cost = request["costCode"];
    Tracker::Event("purchase", {"product_id", "osv_pkg_" + cost.Str(), "costCode", cost, "platform",
                                DataManager::instance->platform});
  } else if (path == "/kingdom/building/upgrade") {
    CountUpgrade(request);
  }
}

void Raise(const std::string& path, const JSONObject& json = {}) {
  EventManager::TriggerEvent("s" + path, path, json);
}

void ApplyBuilding(const Ref<Buildings>& building, bool isNew) {
  auto data = DataManager::instance;
  isNew ? data->BuildNew(building) : data->BuildUpdate(building);
  if (!isNew && building->code == Consts::BuildingCode::treasurehouse) APIService::TreasureList();
  Raise(isNew ? "/building/new" : "/building/update");
}

void ApplyResources(const Json& totals) {
  auto data = DataManager::instance;
  const auto& held = data->kingdom->resources;
  for (int i = 0; i < std::min(totals.Count(), held.Count()); i++) {
    if (totals[i].Long() == held[i]) continue;
    auto update = Make<ResourceUpdate>();
    update->resourceIdx = i;
    update->value = totals[i].Long();
    update->delta = int(uint64_t(update->value) - uint64_t(held[i]));
    data->ResourceUpdate(update);
  }
  Raise("/resource/update");
}

}  // namespace

void ReplySuccess::Handle(const ProcessToken& token) {
  const Json& json = token.json;
  auto data = DataManager::instance;
  // One member that fails keeps none of the others from being applied.
  auto apply = [&](const char* member, const std::function<void(const Json&)>& f) {
    if (json[member]) Guarded(token.cmd + " " + member, [&] { f(json[member]); });
  };
  // A refusal without a code may change things all the same, but it is no success to count.
  if (!json["result"].IsBool() || json["result"].Bool())
    Guarded("analytics", [&] { Count(token.cmd, token.req->param, json); });
  apply("newTask", [&](const Json& task) {
    data->TaskNew(Read<TaskData>(task));
    Raise("/task/new");
  });
  apply("task", [&](const Json& task) {
    data->TaskUpdate(Read<TaskData>(task));
    Raise("/task/update", task);
  });
  apply("reddots", [&](const Json& list) {
    for (const auto& update : ReadList<Ref<ReddotUpdate>>(list)) data->ReddotUpdate(update);
    Raise("/reddot/update");
  });
  apply("newBuilding", [](const Json& b) { ApplyBuilding(Read<Buildings>(b), true); });
  apply("updateBuilding", [](const Json& b) { ApplyBuilding(Read<Buildings>(b), false); });
  apply("resources", ApplyResources);
}

}  // namespace ostravel

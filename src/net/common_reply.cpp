#include "net/common_reply.h"

#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "net/api_treasures.h"
#include "net/event_manager.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/session_state.h"

namespace ostravel {
namespace {

void NotifyWindows(const std::string& path, const JSONObject& json = {}) {
  EventManager::TriggerEvent("s" + path, path, json);
}

void ApplyBuildingAndNotify(const Ref<Buildings>& building, bool isNew) {
  auto data = Data();
  isNew ? data->BuildNew(building) : data->BuildUpdate(building);
  if (!isNew && building->code == Consts::BuildingCode::treasurehouse) APIService::TreasureList();
  NotifyWindows(isNew ? "/building/new" : "/building/update");
}

struct Totals : Record {
  Time counted;  // server time of the newest amounts applied so far
};

void ApplyResourcesAndNotify(const Json& totals) {
  auto data = Data();
  const auto& held = data->kingdom->resources;
  for (int i = 0; i < std::min(totals.Count(), held.Count()); i++) {
    if (totals[i].Long() == held[i]) continue;
    auto update = Make<ResourceUpdate>();
    update->resourceIdx = i;
    update->value = totals[i].Long();
    update->delta = int(uint64_t(update->value) - uint64_t(held[i]));
    data->ResourceUpdate(update);
  }
  NotifyWindows("/resource/update");
}

}  // namespace

bool CommonReply::AcceptIfNewer(const Json& amounts) {
  const Time counted = ParseTime(amounts["dbTime"].Str()).value_or(Time());
  Time& newest = SessionState<Totals>()->counted;
  if (counted && counted.ms < newest.ms) return false;
  if (counted) newest = counted;
  return true;
}

void CommonReply::Apply(const std::string& path, const JSONObject& json) {
  auto data = Data();
  // If one member fails, the others are still applied.
  auto apply = [&](const char* member, const std::function<void(const Json&)>& f) {
    if (json[member]) Guarded(path + " " + member, [&] { f(json[member]); });
  };
  apply("newTask", [&](const Json& task) {
    data->TaskNew(Read<TaskData>(task));
    NotifyWindows("/task/new");
  });
  apply("task", [&](const Json& task) {
    data->TaskUpdate(Read<TaskData>(task));
    NotifyWindows("/task/update", task);
  });
  apply("reddots", [&](const Json& list) {
    for (const auto& update : ReadList<Ref<ReddotUpdate>>(list)) data->ReddotUpdate(update);
    NotifyWindows("/reddot/update");
  });
  apply("newBuilding", [](const Json& b) { ApplyBuildingAndNotify(Read<Buildings>(b), true); });
  apply("updateBuilding", [](const Json& b) { ApplyBuildingAndNotify(Read<Buildings>(b), false); });
  if (json["resources"] && AcceptIfNewer(json)) apply("resources", ApplyResourcesAndNotify);
}

}  // namespace ostravel

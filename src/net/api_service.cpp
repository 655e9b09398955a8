/*
 * Turns method arguments into a JSON object and hands it with a path to Network. Param builds that
 * object, Post passes it to Network::Send and Order to Network::Order. Given, Location and
 * ConvertMarchData prepare single values for it. No state is kept here, but Location reads the
 * world id from DataManager::instance, which has to be set before.
 */
#include "net/api_service.h"

#include "engine/data/mapper.h"
#include "net/network.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

Json APIService::Param(std::initializer_list<Member> members) {
  Json param = Json::Object();
  for (const Member& member : members)
    if (!member.value.IsNone()) param.Set(member.name, member.value);
  return param;
}

void APIService::Post(const std::string& path, std::initializer_list<Member> members) {
  Network::Send(path, Param(members));
}

void APIService::Order(const std::string& path, std::initializer_list<Member> members) {
  Network::Order(path, Param(members));
}

void APIService::Request(const std::string& path) { Post(path); }

Json APIService::Given(const std::optional<std::string>& text) {
  return text ? Json(*text) : Json();
}

Json APIService::Location(int x, int y) {
  return Json::Array().Add(DataManager::instance->GetWorldId()).Add(x).Add(y);
}

// Copies just code and select into new objects, so other fields of the troops don't reach Write. A
// troop with select 0 is kept, and an empty list stays a list.
Json APIService::ConvertMarchData(const List<Ref<TroopsData>>& datas) {
  List<Ref<TroopsData>> chosen;
  for (const auto& troop : datas) chosen.Add(Make<TroopsData>(troop->code, troop->select));
  return Write(chosen);
}

void APIService::LogCrash(const std::string&) {}

}  // namespace ostravel

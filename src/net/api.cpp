#include "net/api.h"

#include "engine/data/mapper.h"
#include "net/network.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel::APIService {
namespace {

Json Param(std::initializer_list<Member> members) {
  Json param = Json::Object();
  for (const Member& member : members)
    if (!member.value.IsNone()) param.Set(member.name, member.value);
  return param;
}

}  // namespace

Query SendQuery(const std::string& path, std::initializer_list<Member> members) {
  return Query(Network::Send(path, Param(members)));
}

Mutation SendMutation(const std::string& path, std::initializer_list<Member> members,
                      cRequest::RepeatRule repeatRule) {
  return Mutation(Network::SendMutationOrNull(path, Param(members), repeatRule));
}

Json OptionalText(const std::optional<std::string>& text) { return text ? Json(*text) : Json(); }

Json LocationInCurrentWorld(int x, int y) {
  return Json::Array().Add(Data()->kingdom->loc.Get(0)).Add(x).Add(y);
}

Json ConvertMarchData(const List<Ref<TroopsData>>& datas) {
  List<Ref<TroopsData>> chosen;
  for (const auto& troop : datas) chosen.Add(Make<TroopsData>(troop->code, troop->select));
  return Write(chosen);
}

}  // namespace ostravel::APIService

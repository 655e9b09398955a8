#include "net/api_march.h"

#include "engine/data/mapper.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Sent MarchInfo(const std::string& id, const List<int>& loc,
               const std::optional<std::string>& rallyMoId) {
  return Post("/field/march/info",
              {{"fromId", id}, {"toLoc", Write(loc)}, {"rallyMoId", Given(rallyMoId)}});
}

Sent MarchStart(const std::string& id, int type, const List<int>& loc,
                const List<Ref<TroopsData>>& datas, const std::optional<std::string>& dragoId) {
  return Order("/field/march/start", {{"fromId", id},
                                      {"marchType", type},
                                      {"toLoc", Write(loc)},
                                      {"marchTroops", ConvertMarchData(datas)},
                                      {"dragoId", Given(dragoId)}});
}

Sent MonsterInvadeStart(const std::string& id, const List<int>& loc, int difficulty) {
  return Post("/field/monsterinvade/start",
              {{"fromId", id}, {"toLoc", Write(loc)}, {"difficulty", difficulty}});
}

Sent MarchDetail(const std::string& id) { return Post("/field/march/detail", {{"moId", id}}); }

Sent MarchReturn(const std::string& moId) {
  return Order("/field/march/return",
               {{"kingdomId", DataManager::instance->kingdom->_id}, {"moId", moId}});
}

Sent MarchBoost(const std::string& moId) {
  return Order("/field/march/boost",
               {{"kingdomId", DataManager::instance->kingdom->_id}, {"moId", moId}});
}

Sent MarchSave(int page, const List<Ref<TroopsData>>& datas) {
  return Post("/field/march/save", {{"page", page}, {"marchTroops", ConvertMarchData(datas)}});
}

Sent RallyStart(const std::string& /*id*/, int type, const List<int>& loc,
                const List<Ref<TroopsData>>& datas, int rallyTime, const std::string& message,
                const std::optional<std::string>& dragoId) {
  return Order("/field/rally/start", {{"marchType", type},
                                      {"toLoc", Write(loc)},
                                      {"marchTroops", ConvertMarchData(datas)},
                                      {"rallyTime", rallyTime},
                                      {"message", message},
                                      {"dragoId", Given(dragoId)}});
}

Sent RallyJoin(const List<Ref<TroopsData>>& datas, const std::string& rallyMoId,
               const std::optional<std::string>& dragoId) {
  return Order("/field/rally/join", {{"marchTroops", ConvertMarchData(datas)},
                                     {"rallyMoId", rallyMoId},
                                     {"dragoId", Given(dragoId)}});
}

Sent RallyCancel(const std::string& rallyMoId) {
  return Order("/field/rally/cancel", {{"rallyMoId", rallyMoId}});
}

Sent RallyDismiss(const std::string& rallyMoId, const std::string& moId) {
  return Order("/field/rally/dismiss", {{"rallyMoId", rallyMoId}, {"moId", moId}});
}

}  // namespace ostravel::APIService

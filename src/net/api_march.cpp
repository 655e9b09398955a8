/*
 * Builds the requests that look up, start, recall and speed up marches, save troops under a page,
 * and run rallies. Troop lists go through ConvertMarchData, locations through Write and optional
 * ids through OptionalText, so these values have one form across the requests. MarchReturn and
 * MarchBoost also read the kingdom's id from the shared data, so that record must exist before
 * they are called. The other requests are built from their arguments alone.
 */
#include "net/api_march.h"

#include "engine/data/mapper.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel::APIService {

Query MarchInfo(const std::string& id, const List<int>& loc,
                const std::optional<std::string>& rallyMoId) {
  return SendQuery("/field/march/info",
                   {{"fromId", id}, {"toLoc", Write(loc)}, {"rallyMoId", OptionalText(rallyMoId)}});
}

// `id` goes out as `fromId` and `type` as `marchType`; the server sees these field names and not
// the parameters' own.
Mutation MarchStart(const std::string& id, int type, const List<int>& loc,
                    const List<Ref<TroopsData>>& datas, const std::optional<std::string>& dragoId) {
  return SendMutation("/field/march/start", {{"fromId", id},
                                             {"marchType", type},
                                             {"toLoc", Write(loc)},
                                             {"marchTroops", ConvertMarchData(datas)},
                                             {"dragoId", OptionalText(dragoId)}});
}

// Sends a difficulty where MarchStart sends a march type, troops and a drago; none of those go
// along here.
Mutation MonsterInvadeStart(const std::string& id, const List<int>& loc, int difficulty) {
  return SendMutation("/field/monsterinvade/start",
                      {{"fromId", id}, {"toLoc", Write(loc)}, {"difficulty", difficulty}});
}

Query MarchDetail(const std::string& id) {
  return SendQuery("/field/march/detail", {{"moId", id}});
}

// The kingdom's id is read at the moment of the call and not passed in, so the caller chooses the
// march by `moId` alone.
Mutation MarchReturn(const std::string& moId) {
  return SendMutation("/field/march/return", {{"kingdomId", Data()->kingdom->_id}, {"moId", moId}});
}

Mutation MarchBoost(const std::string& moId) {
  return SendMutation("/field/march/boost", {{"kingdomId", Data()->kingdom->_id}, {"moId", moId}});
}

// The troops are converted just as in MarchStart, so saved and started troops are sent in the same
// form.
Mutation MarchSave(int page, const List<Ref<TroopsData>>& datas) {
  return SendMutation("/field/march/save",
                      {{"page", page}, {"marchTroops", ConvertMarchData(datas)}});
}

// The first parameter is unnamed because its value is not sent: two calls that differ just in it
// give the same request. MarchStart, in contrast, does send its id, as `fromId`.
Mutation RallyStart(const std::string& /*id*/, int type, const List<int>& loc,
                    const List<Ref<TroopsData>>& datas, int rallyTime, const std::string& message,
                    const std::optional<std::string>& dragoId) {
  return SendMutation("/field/rally/start", {{"marchType", type},
                                             {"toLoc", Write(loc)},
                                             {"marchTroops", ConvertMarchData(datas)},
                                             {"rallyTime", rallyTime},
                                             {"message", message},
                                             {"dragoId", OptionalText(dragoId)}});
}

// No location, march type or time is sent, since `rallyMoId` points to a rally that has its own.
Mutation RallyJoin(const List<Ref<TroopsData>>& datas, const std::string& rallyMoId,
                   const std::optional<std::string>& dragoId) {
  return SendMutation("/field/rally/join", {{"marchTroops", ConvertMarchData(datas)},
                                            {"rallyMoId", rallyMoId},
                                            {"dragoId", OptionalText(dragoId)}});
}

Mutation RallyCancel(const std::string& rallyMoId) {
  return SendMutation("/field/rally/cancel", {{"rallyMoId", rallyMoId}});
}

// Both ids are strings. The rally comes first and the march second, and swapping them would still
// compile.
Mutation RallyDismiss(const std::string& rallyMoId, const std::string& moId) {
  return SendMutation("/field/rally/dismiss", {{"rallyMoId", rallyMoId}, {"moId", moId}});
}

}  // namespace ostravel::APIService

// Requests about marches and rallies. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

// Without `rallyMoId` the request still lists that field, with what OptionalText makes of an empty
// value.
Query MarchInfo(const std::string& id, const List<int>& loc,
                const std::optional<std::string>& rallyMoId = {});
Mutation MarchStart(const std::string& id, int type, const List<int>& loc,
                    const List<Ref<TroopsData>>& datas,
                    const std::optional<std::string>& dragoId = {});
// Takes no troops; the difficulty is passed in their place.
Mutation MonsterInvadeStart(const std::string& id, const List<int>& loc, int difficulty);
Query MarchDetail(const std::string& id);
// Needs the kingdom record to be present, as does MarchBoost, because its id is added to the
// request.
Mutation MarchReturn(const std::string& moId);
Mutation MarchBoost(const std::string& moId);
Mutation MarchSave(int page, const List<Ref<TroopsData>>& datas);
// `id` does not change the request, but it has to be passed because it comes before the other
// arguments. `rallyTime` is sent as given, with no conversion of units.
Mutation RallyStart(const std::string& id, int type, const List<int>& loc,
                    const List<Ref<TroopsData>>& datas, int rallyTime, const std::string& message,
                    const std::optional<std::string>& dragoId = {});
// The troops come first here, before the id of the rally.
Mutation RallyJoin(const List<Ref<TroopsData>>& datas, const std::string& rallyMoId,
                   const std::optional<std::string>& dragoId = {});
Mutation RallyCancel(const std::string& rallyMoId);
Mutation RallyDismiss(const std::string& rallyMoId, const std::string& moId);

}  // namespace ostravel::APIService

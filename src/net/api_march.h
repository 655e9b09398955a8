// Requests about marches and rallies. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent MarchInfo(const std::string& id, const List<int>& loc,
               const std::optional<std::string>& rallyMoId = {});
Sent MarchStart(const std::string& id, int type, const List<int>& loc,
                const List<Ref<TroopsData>>& datas, const std::optional<std::string>& dragoId = {});
Sent MonsterInvadeStart(const std::string& id, const List<int>& loc, int difficulty);
Sent MarchDetail(const std::string& id);
Sent MarchReturn(const std::string& moId);
Sent MarchBoost(const std::string& moId);
Sent MarchSave(int page, const List<Ref<TroopsData>>& datas);
Sent RallyStart(const std::string& id, int type, const List<int>& loc,
                const List<Ref<TroopsData>>& datas, int rallyTime, const std::string& message,
                const std::optional<std::string>& dragoId = {});
Sent RallyJoin(const List<Ref<TroopsData>>& datas, const std::string& rallyMoId,
               const std::optional<std::string>& dragoId = {});
Sent RallyCancel(const std::string& rallyMoId);
Sent RallyDismiss(const std::string& rallyMoId, const std::string& moId);

}  // namespace ostravel::APIService

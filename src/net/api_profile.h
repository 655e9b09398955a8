// Requests about lords: their profiles, rankings and troops. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query ProfileMy();
Query ProfileOther(const std::string& kingdomId);
Mutation ProfileChangeName(const std::string& name);
Mutation ProfileChangeFace(int faceCode, const std::string& image);
Query ProfileMyHistory();
Query ProfileOtherHistory(const std::string& kingdomId);
Query ProfileRankingDashboard();
Query ProfileRanking(int rankingType);
Query ProfileTroops();
Mutation TroopsDismiss(int code, int amount);

}  // namespace ostravel::APIService

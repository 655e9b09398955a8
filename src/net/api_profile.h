// Requests about lords: their profiles, rankings and troops. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent ProfileMy();
Sent ProfileOther(const std::string& kingdomId);
Sent ProfileChangeName(const std::string& name);
Sent ProfileChangeFace(int faceCode, const std::string& image);
Sent ProfileMyHistory();
Sent ProfileOtherHistory(const std::string& kingdomId);
Sent ProfileRankingDashboard();
Sent ProfileRanking(int rankingType);
Sent ProfileTroops();
Sent TroopsDismiss(int code, int amount);

}  // namespace ostravel::APIService

// Requests about battlefields and the war of the continents. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent BFEventList();
Sent BFOpen();
Sent GetBFDashboard();
Sent EnterBF(int worldId);
Sent LeaveBF();
Sent GetBFRanking(int bfWorldId);
Sent BFBuildingList();
Sent CvCEventList();
Sent CVCOpen();
Sent CVCDashboard();
Sent EnterCvC();
Sent LeaveCvC();
Sent GetCvCRanking(const std::string& eventId, int cvcPeriod);
Sent GetCvCRankingContinent(const std::string& eventId, int worldId);
Sent ClaimCvCPointReward(const std::string& cvcEventId, int type, int level);
Sent CVCKingKick(const std::string& targetKingdomFoId);

}  // namespace ostravel::APIService

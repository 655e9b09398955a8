// Requests about battlefields and the war of the continents. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query BFEventList();
Query BFOpen();
Query GetBFDashboard();
Mutation EnterBF(int worldId);
Mutation LeaveBF();
Query GetBFRanking(int bfWorldId);
Query BFBuildingList();
Query CvCEventList();
Query CVCOpen();
Query CVCDashboard();
Mutation EnterCvC();
Mutation LeaveCvC();
Query GetCvCRanking(const std::string& eventId, int cvcPeriod);
Query GetCvCRankingContinent(const std::string& eventId, int worldId);
Mutation ClaimCvCPointReward(const std::string& cvcEventId, int type, int level);
Mutation CVCKingKick(const std::string& targetKingdomFoId);

}  // namespace ostravel::APIService

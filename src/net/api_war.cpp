#include "net/api_war.h"

namespace ostravel::APIService {

Query BFEventList() { return PostQuery("/event/list/bf"); }

Query BFOpen() { return PostQuery("/event/bf/open"); }

Query GetBFDashboard() { return PostQuery("/event/bf/dashboard"); }

Mutation EnterBF(int worldId) { return PostMutation("/event/bf/enter", {{"worldId", worldId}}); }

Mutation LeaveBF() { return PostMutation("/event/bf/leave"); }

Query GetBFRanking(int bfWorldId) {
  return PostQuery("/event/bf/ranking",
                   {{"bfWorldId", bfWorldId == -1 ? Json() : Json(bfWorldId)}});
}

Query BFBuildingList() { return PostQuery("/event/bf/building/list"); }

Query CvCEventList() { return PostQuery("/event/list/cvc"); }

Query CVCOpen() { return PostQuery("/event/cvc/open"); }

Query CVCDashboard() { return PostQuery("/event/cvc/dashboard"); }

Mutation EnterCvC() { return PostMutation("/event/cvc/enter"); }

Mutation LeaveCvC() { return PostMutation("/event/cvc/leave"); }

Query GetCvCRanking(const std::string& eventId, int cvcPeriod) {
  return PostQuery("/event/cvc/ranking", {{"eventId", eventId}, {"cvcPeriod", cvcPeriod}});
}

Query GetCvCRankingContinent(const std::string& eventId, int worldId) {
  return PostQuery("/event/cvc/ranking/continent", {{"eventId", eventId}, {"worldId", worldId}});
}

Mutation ClaimCvCPointReward(const std::string& cvcEventId, int type, int level) {
  return PostMutation("/event/claim/cvc/point/reward",
                      {{"cvcEventId", cvcEventId}, {"type", type}, {"level", level}},
                      cRequest::kClaims);
}

Mutation CVCKingKick(const std::string& targetKingdomFoId) {
  return PostMutation("/field/cvc/king/kick", {{"foId", targetKingdomFoId}});
}

}  // namespace ostravel::APIService

#include "net/api_war.h"

namespace ostravel::APIService {

Query BFEventList() { return SendQuery("/event/list/bf"); }

Query BFOpen() { return SendQuery("/event/bf/open"); }

Query GetBFDashboard() { return SendQuery("/event/bf/dashboard"); }

Mutation EnterBF(int worldId) { return SendMutation("/event/bf/enter", {{"worldId", worldId}}); }

Mutation LeaveBF() { return SendMutation("/event/bf/leave"); }

Query GetBFRanking(int bfWorldId) {
  return SendQuery("/event/bf/ranking",
                   {{"bfWorldId", bfWorldId == -1 ? Json() : Json(bfWorldId)}});
}

Query BFBuildingList() { return SendQuery("/event/bf/building/list"); }

Query CvCEventList() { return SendQuery("/event/list/cvc"); }

Query CVCOpen() { return SendQuery("/event/cvc/open"); }

Query CVCDashboard() { return SendQuery("/event/cvc/dashboard"); }

Mutation EnterCvC() { return SendMutation("/event/cvc/enter"); }

Mutation LeaveCvC() { return SendMutation("/event/cvc/leave"); }

Query GetCvCRanking(const std::string& eventId, int cvcPeriod) {
  return SendQuery("/event/cvc/ranking", {{"eventId", eventId}, {"cvcPeriod", cvcPeriod}});
}

Query GetCvCRankingContinent(const std::string& eventId, int worldId) {
  return SendQuery("/event/cvc/ranking/continent", {{"eventId", eventId}, {"worldId", worldId}});
}

Mutation ClaimCvCPointReward(const std::string& cvcEventId, int type, int level) {
  return SendMutation("/event/claim/cvc/point/reward",
                      {{"cvcEventId", cvcEventId}, {"type", type}, {"level", level}},
                      cRequest::kClaims);
}

Mutation CVCKingKick(const std::string& targetKingdomFoId) {
  return SendMutation("/field/cvc/king/kick", {{"foId", targetKingdomFoId}});
}

}  // namespace ostravel::APIService

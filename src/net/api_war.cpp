#include "net/api_war.h"

#include "net/use.h"

namespace ostravel::APIService {

Sent BFEventList() { return Post("/event/list/bf"); }

Sent BFOpen() { return Post("/event/bf/open"); }

Sent GetBFDashboard() { return Post("/event/bf/dashboard"); }

Sent EnterBF(int worldId) { return Post("/event/bf/enter", {{"worldId", worldId}}); }

Sent LeaveBF() { return Post("/event/bf/leave"); }

Sent GetBFRanking(int bfWorldId) {
  return Post("/event/bf/ranking", {{"bfWorldId", bfWorldId == -1 ? Json() : Json(bfWorldId)}});
}

Sent BFBuildingList() { return Post("/event/bf/building/list"); }

Sent CvCEventList() { return Post("/event/list/cvc"); }

Sent CVCOpen() { return Post("/event/cvc/open"); }

Sent CVCDashboard() { return Post("/event/cvc/dashboard"); }

Sent EnterCvC() { return Post("/event/cvc/enter"); }

Sent LeaveCvC() { return Post("/event/cvc/leave"); }

Sent GetCvCRanking(const std::string& eventId, int cvcPeriod) {
  return Post("/event/cvc/ranking", {{"eventId", eventId}, {"cvcPeriod", cvcPeriod}});
}

Sent GetCvCRankingContinent(const std::string& eventId, int worldId) {
  return Post("/event/cvc/ranking/continent", {{"eventId", eventId}, {"worldId", worldId}});
}

Sent ClaimCvCPointReward(const std::string& cvcEventId, int type, int level) {
  return Claim(Post("/event/claim/cvc/point/reward",
                    {{"cvcEventId", cvcEventId}, {"type", type}, {"level", level}}));
}

Sent CVCKingKick(const std::string& targetKingdomFoId) {
  return Order("/field/cvc/king/kick", {{"foId", targetKingdomFoId}});
}

}  // namespace ostravel::APIService

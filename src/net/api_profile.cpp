/*
 * Builds the requests about a lord's profile, history, rankings and troops, and returns the Query
 * or Mutation for each. Reading is sent as a query; a new name, a new face and dismissing troops
 * are sent as mutations.
 */
#include "net/api_profile.h"

namespace ostravel::APIService {

Query ProfileMy() { return SendQuery("/kingdom/profile/my"); }

Query ProfileOther(const std::string& kingdomId) {
  return SendQuery("/kingdom/profile/other", {{"kingdomId", kingdomId}});
}

Mutation ProfileChangeName(const std::string& name) {
  return SendMutation("/kingdom/profile/change/name", {{"name", name}});
}

// Both the code and the image are sent each time; nothing here picks one over the other.
Mutation ProfileChangeFace(int faceCode, const std::string& image) {
  return SendMutation("/kingdom/profile/change/face", {{"faceCode", faceCode}, {"image", image}});
}

Query ProfileMyHistory() { return SendQuery("/kingdom/profile/my/history"); }

Query ProfileOtherHistory(const std::string& kingdomId) {
  return SendQuery("/kingdom/profile/other/history", {{"kingdomId", kingdomId}});
}

Query ProfileRankingDashboard() { return SendQuery("/kingdom/profile/ranking/dashboard"); }

// `rankingType` goes out under the field `type`.
Query ProfileRanking(int rankingType) {
  return SendQuery("/kingdom/profile/ranking", {{"type", rankingType}});
}

Query ProfileTroops() { return SendQuery("/kingdom/profile/troops"); }

// The amount is not compared with the troops at hand, so the caller has to keep it in range.
Mutation TroopsDismiss(int code, int amount) {
  return SendMutation("/kingdom/profile/troops/dismiss", {{"code", code}, {"amount", amount}});
}

}  // namespace ostravel::APIService

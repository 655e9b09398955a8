#include "net/api_profile.h"

namespace ostravel::APIService {

Query ProfileMy() { return PostQuery("/kingdom/profile/my"); }

Query ProfileOther(const std::string& kingdomId) {
  return PostQuery("/kingdom/profile/other", {{"kingdomId", kingdomId}});
}

Mutation ProfileChangeName(const std::string& name) {
  return PostMutation("/kingdom/profile/change/name", {{"name", name}});
}

Mutation ProfileChangeFace(int faceCode, const std::string& image) {
  return PostMutation("/kingdom/profile/change/face", {{"faceCode", faceCode}, {"image", image}});
}

Query ProfileMyHistory() { return PostQuery("/kingdom/profile/my/history"); }

Query ProfileOtherHistory(const std::string& kingdomId) {
  return PostQuery("/kingdom/profile/other/history", {{"kingdomId", kingdomId}});
}

Query ProfileRankingDashboard() { return PostQuery("/kingdom/profile/ranking/dashboard"); }

Query ProfileRanking(int rankingType) {
  return PostQuery("/kingdom/profile/ranking", {{"type", rankingType}});
}

Query ProfileTroops() { return PostQuery("/kingdom/profile/troops"); }

Mutation TroopsDismiss(int code, int amount) {
  return PostMutation("/kingdom/profile/troops/dismiss", {{"code", code}, {"amount", amount}});
}

}  // namespace ostravel::APIService

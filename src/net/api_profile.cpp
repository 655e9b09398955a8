#include "net/api_profile.h"

namespace ostravel::APIService {

Sent ProfileMy() { return Post("/kingdom/profile/my"); }

Sent ProfileOther(const std::string& kingdomId) {
  return Post("/kingdom/profile/other", {{"kingdomId", kingdomId}});
}

Sent ProfileChangeName(const std::string& name) {
  return Order("/kingdom/profile/change/name", {{"name", name}});
}

Sent ProfileChangeFace(int faceCode, const std::string& image) {
  return Order("/kingdom/profile/change/face", {{"faceCode", faceCode}, {"image", image}});
}

Sent ProfileMyHistory() { return Post("/kingdom/profile/my/history"); }

Sent ProfileOtherHistory(const std::string& kingdomId) {
  return Post("/kingdom/profile/other/history", {{"kingdomId", kingdomId}});
}

Sent ProfileRankingDashboard() { return Post("/kingdom/profile/ranking/dashboard"); }

Sent ProfileRanking(int rankingType) {
  return Post("/kingdom/profile/ranking", {{"type", rankingType}});
}

Sent ProfileTroops() { return Post("/kingdom/profile/troops"); }

Sent TroopsDismiss(int code, int amount) {
  return Post("/kingdom/profile/troops/dismiss", {{"code", code}, {"amount", amount}});
}

}  // namespace ostravel::APIService

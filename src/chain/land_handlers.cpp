// Applies replies to the player's plots. Each plot keeps its record, so that every window that
// shows it is updated.
#include <algorithm>

#include "chain/wallet_manager.h"
#include "field/lands.h"
#include "net/handlers.h"
#include "services/core.h"

namespace ostravel {
namespace {

Ref<LandInfoData> FindOwnLand(int id) {
  for (auto& land : SessionState<LandState>()->lands)
    if (land->landId == id) return land;
  return nullptr;
}

void Update(const Json& told) {
  auto fresh = Read<LandInfoData>(told);
  auto own = fresh ? FindOwnLand(fresh->landId) : nullptr;
  if (!own) return;
  fresh->isMainLand = own->isMainLand;
  *own = *fresh;
}

void SetMainLand(int id) {
  for (auto& land : SessionState<LandState>()->lands) land->isMainLand = land->landId == id;
}

void StoreLandsAndRefetchChangedWallet(const Json& reply) {
  List<Ref<LandInfoData>> lands;
  for (auto& land : ReadList<Ref<LandInfoData>>(reply["myLands"])) {
    if (!land || Lands::IndexOf(land->landId) < 0) continue;
    auto own = FindOwnLand(land->landId);
    if (own) *own = *land;
    lands.Add(own ? own : land);
  }
  std::stable_sort(lands.begin(), lands.end(), [](const auto& a, const auto& b) {
    const auto &x = a->attributes, &y = b->attributes;
    return std::pair(x->devRank, x->devPoint) > std::pair(y->devRank, y->devPoint);
  });
  SessionState<LandState>()->lands = lands;
  SetMainLand(reply["mainLandId"].Int());
  Core::wallet()->SetAddressAndFetchInfo(reply["publicKey"].Str());
}

void UpdateLandOfReply(const Json& reply) { Update(reply["land"]); }
void UpdateDevelopedLand(const Json& reply) { Update(reply["landInfo"]); }
void StoreMainLand(const Json& reply) { SetMainLand(reply["landId"].Int()); }

const OnReply replies[]{{"/land/mylands", StoreLandsAndRefetchChangedWallet, OnReply::kSnapshot},
                        {"/land/info", UpdateLandOfReply, OnReply::kSnapshot},
                        {"/land/update/profile", UpdateLandOfReply},
                        {"/land/claim/resources", UpdateLandOfReply},
                        {"/land/contribute", UpdateLandOfReply},
                        {"/item/use/devpoint", UpdateDevelopedLand},
                        {"/kingdom/setMainLand", StoreMainLand}};

}  // namespace
}  // namespace ostravel

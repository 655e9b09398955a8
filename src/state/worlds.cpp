#include "state/worlds.h"

#include "state/contest_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

int Worlds::IdInView() {
  auto data = Data();
  if (data->isVisitWorld) return data->visitWorldId;
  return data->kingdom ? data->GetWorldId() : 0;
}
bool Worlds::IsBattlefieldInView() { return IdInView() >= kFirstBattlefield && !IsWarInView(); }
bool Worlds::IsWarInView() { return IdInView() >= kFirstWar; }
bool Worlds::IsCastleOut() {
  auto kingdom = Data()->kingdom;
  return kingdom && kingdom->bf && kingdom->bf->status == Consts::BFStatus::online;
}

const char* Worlds::OwnOrForeignEmblem(int continent) {
  const bool own = continent == Data()->kingdom->worldId;
  return own ? "img_emblem_continent_01" : "img_emblem_continent_02";
}

}  // namespace ostravel

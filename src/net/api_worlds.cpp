#include "net/api_worlds.h"

#include "engine/data/mapper.h"
#include "state/data_manager.h"

namespace ostravel::APIService {
namespace {

// 0 means the kingdom's own world.
int WorldOr(int worldId) { return worldId ? worldId : DataManager::instance->GetWorldId(); }

}  // namespace

Sent BookmarkAdd(const std::string& name, const List<int>& loc, int mark) {
  return Post("/kingdom/bookmark/add", {{"name", name}, {"loc", Write(loc)}, {"mark", mark}});
}

Sent BookmarkRemove(const List<int>& loc) {
  return Post("/kingdom/bookmark/remove", {{"loc", Write(loc)}});
}

Sent WorldList() { return Post("/kingdom/world/list"); }

Sent WorldChange(int worldId) { return Post("/kingdom/world/change", {{"worldId", worldId}}); }

Sent CheckMigration(int worldId) {
  return Post("/kingdom/check/immigration", {{"worldId", worldId}});
}

Sent ImMigration(int worldId) { return Post("/kingdom/world/immigration", {{"worldId", worldId}}); }

Sent Teleport(int x, int y, int type) {
  return Post("/field/teleport", {{"loc", Location(x, y)}, {"type", type}});
}

Sent WorldmapObjects(int worldId) {
  return Post("/field/worldmap/objects", {{"worldId", WorldOr(worldId)}});
}

Sent WorldmapShrines(int worldId) {
  return Post("/field/worldmap/shrines", {{"worldId", WorldOr(worldId)}});
}

}  // namespace ostravel::APIService

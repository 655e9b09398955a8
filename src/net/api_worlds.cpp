#include "net/api_worlds.h"

#include "engine/data/mapper.h"
#include "state/data_manager.h"

namespace ostravel::APIService {
namespace {

// 0 means the kingdom's own world.
int WorldOr(int worldId) { return worldId ? worldId : Data()->GetWorldId(); }

}  // namespace

Mutation BookmarkAdd(const std::string& name, const List<int>& loc, int mark) {
  return PostMutation("/kingdom/bookmark/add",
                      {{"name", name}, {"loc", Write(loc)}, {"mark", mark}});
}

Mutation BookmarkRemove(const List<int>& loc) {
  return PostMutation("/kingdom/bookmark/remove", {{"loc", Write(loc)}});
}

Query WorldList() { return PostQuery("/kingdom/world/list"); }

Mutation WorldChange(int worldId) {
  return PostMutation("/kingdom/world/change", {{"worldId", worldId}});
}

Query CheckMigration(int worldId) {
  return PostQuery("/kingdom/check/immigration", {{"worldId", worldId}});
}

Mutation ImMigration(int worldId) {
  return PostMutation("/kingdom/world/immigration", {{"worldId", worldId}});
}

Mutation Teleport(int x, int y, int type) {
  return PostMutation("/field/teleport", {{"loc", Location(x, y)}, {"type", type}});
}

Query WorldmapObjects(int worldId) {
  return PostQuery("/field/worldmap/objects", {{"worldId", WorldOr(worldId)}});
}

Query WorldmapShrines(int worldId) {
  return PostQuery("/field/worldmap/shrines", {{"worldId", WorldOr(worldId)}});
}

}  // namespace ostravel::APIService

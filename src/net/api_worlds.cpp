#include "net/api_worlds.h"

#include "engine/data/mapper.h"
#include "state/data_manager.h"

namespace ostravel::APIService {
namespace {

// 0 means the kingdom's own world.
int WorldOr(int worldId) { return worldId ? worldId : Data()->GetWorldId(); }

}  // namespace

Mutation BookmarkAdd(const std::string& name, const List<int>& loc, int mark) {
  return SendMutation("/kingdom/bookmark/add",
                      {{"name", name}, {"loc", Write(loc)}, {"mark", mark}});
}

Mutation BookmarkRemove(const List<int>& loc) {
  return SendMutation("/kingdom/bookmark/remove", {{"loc", Write(loc)}});
}

Query WorldList() { return SendQuery("/kingdom/world/list"); }

Mutation WorldChange(int worldId) {
  return SendMutation("/kingdom/world/change", {{"worldId", worldId}});
}

Query CheckMigration(int worldId) {
  return SendQuery("/kingdom/check/immigration", {{"worldId", worldId}});
}

Mutation ImMigration(int worldId) {
  return SendMutation("/kingdom/world/immigration", {{"worldId", worldId}});
}

Mutation Teleport(int x, int y, int type) {
  return SendMutation("/field/teleport", {{"loc", LocationInCurrentWorld(x, y)}, {"type", type}});
}

Query WorldmapObjects(int worldId) {
  return SendQuery("/field/worldmap/objects", {{"worldId", WorldOr(worldId)}});
}

Query WorldmapShrines(int worldId) {
  return SendQuery("/field/worldmap/shrines", {{"worldId", WorldOr(worldId)}});
}

}  // namespace ostravel::APIService

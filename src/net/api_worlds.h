// Requests about other worlds, the world's map, marked places and moving there. `net/api.h` tells
// what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Mutation BookmarkAdd(const std::string& name, const List<int>& loc, int mark);
Mutation BookmarkRemove(const List<int>& loc);
Query WorldList();
Mutation WorldChange(int worldId);
Query CheckMigration(int worldId);
Mutation ImMigration(int worldId);
Mutation Teleport(int x, int y, int type);
Query WorldmapObjects(int worldId);
Query WorldmapShrines(int worldId);

}  // namespace ostravel::APIService

// Requests about other worlds, the world's map, marked places and moving there. `net/api.h` tells
// what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent BookmarkAdd(const std::string& name, const List<int>& loc, int mark);
Sent BookmarkRemove(const List<int>& loc);
Sent WorldList();
Sent WorldChange(int worldId);
Sent CheckMigration(int worldId);
Sent ImMigration(int worldId);
Sent Teleport(int x, int y, int type);
Sent WorldmapObjects(int worldId);
Sent WorldmapShrines(int worldId);

}  // namespace ostravel::APIService

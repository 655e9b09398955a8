// Requests about what stands on the map. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent FieldObjectInfo(const std::string& id);
Sent FieldBuildingInfo(const std::string& foId);
Sent FieldBuildingSupports(const std::string& foId);

}  // namespace ostravel::APIService

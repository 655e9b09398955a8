// Requests about objects on the map. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query FieldObjectInfo(const std::string& id);
Query FieldBuildingInfo(const std::string& foId);
Query FieldBuildingSupports(const std::string& foId);

}  // namespace ostravel::APIService

// Compares two states, member by member.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/data/json.h"

namespace harness {

// A line for each difference, such as "kingdom buildings 8 level: 3, now 4". Records of a list are
// matched by id, in any order. `besides` has the paths to ignore, without ids: "kingdom buildings
// level".
std::vector<std::string> Differences(const engine::Json& before, const engine::Json& now,
                                     const std::set<std::string>& besides);

}  // namespace harness

// Compares what the game knows, member by member.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/data/json.h"

namespace harness {

// A line for each value that differs, as "kingdom buildings 8 level: 3, now 4". Records of a list
// are told apart by their ids, whatever their order. `besides` names what may differ, without the
// ids: "kingdom buildings level".
std::vector<std::string> Differences(const engine::Json& before, const engine::Json& now,
                                     const std::set<std::string>& besides);

}  // namespace harness

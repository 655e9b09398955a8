// The server's word, in tests that have none.
#pragma once

#include <string>

#include "engine/data/json.h"

namespace harness {

// Everybody who listens on the path hears it, and whoever asked there last.
void Reply(const std::string& path, const engine::Json& json);

}  // namespace harness

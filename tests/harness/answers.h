// The server's word, in tests that have none.
#pragma once

#include <string>

#include "engine/data/json.h"

namespace harness {

// Answers a request. Everybody who listens on the path hears the answer, and so does whoever asked
// there last.
void Reply(const std::string& path, const engine::Json& json);

// Loses the answer to a request: the line broke before it came. When the game asks what is true,
// the server tells.
void Lose(const std::string& path);

}  // namespace harness

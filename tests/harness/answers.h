// The server's word, in tests that have none.
#pragma once

#include <string>

#include "engine/data/json.h"

namespace harness {

// Everybody who listens on the path hears it, and whoever asked there last.
void Reply(const std::string& path, const engine::Json& json);

// The line broke before the answer came; the server tells what is true when it is asked.
void Lose(const std::string& path);

}  // namespace harness

// Replies for tests without a server.
#pragma once

#include <string>

#include "engine/data/json.h"

namespace harness {

// Publishes a reply to all listeners on the path, and to the sender of the last request there.
void Reply(const std::string& path, const engine::Json& json);

// Simulates a lost reply. The core queries that follow get the current state.
void Lose(const std::string& path);

}  // namespace harness

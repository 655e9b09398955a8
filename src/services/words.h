// Names of the engine that every file of the game uses without a prefix.
#pragma once

#include "engine/core/node.h"
#include "engine/data/json.h"

namespace ostravel {

using namespace engine;
using JSONNode = Json;
using JSONObject = Json;

}  // namespace ostravel

// What its owner signs, buys or collects on pages outside shows in the game by itself.
#pragma once

#include "engine/core/node.h"

namespace ostravel {

// The page in view looks again when he is back, and for a while after he went there.
void FollowOutside(engine::Component* page, engine::Callback<> look);

}  // namespace ostravel

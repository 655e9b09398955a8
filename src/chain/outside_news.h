// What players sign, buy or collect on pages outside the game shows in the game by itself.
#pragma once

#include "engine/core/node.h"

namespace ostravel {

// Calls `look` when the player comes back from a page outside, and now and then for a while after
// the player went there.
void FollowOutside(engine::Component* page, engine::Callback<> look);

}  // namespace ostravel

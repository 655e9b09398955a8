// Keeps windows up to date with what players sign, buy or collect on pages outside the game.
#pragma once

#include "engine/core/node.h"

namespace ostravel {

// Calls `refetch` when the player returns from an outside page, and at intervals for a while after
// he has opened one.
void PollAfterOutsidePages(engine::Component* screen, engine::Callback<> refetch);

}  // namespace ostravel

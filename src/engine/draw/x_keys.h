// Keys that X11 passes to an input method.
#pragma once

#include <SDL_events.h>

#include <optional>

#include "engine/draw/screen.h"

namespace engine::x_keys {

void Listen();
// The meaning of a pressed key without an input method; no value if the event isn't such a key.
std::optional<InputEvent> ReadIfKeyPress(const SDL_Event& event);

}  // namespace engine::x_keys

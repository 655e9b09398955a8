// Keys on their way to an input method, as X11 tells of them.
#pragma once

#include <SDL_events.h>

#include <optional>

#include "engine/draw/screen.h"

namespace engine::x_keys {

void Listen();
// What a pressed key would do without an input method; none: the event is no such key.
std::optional<InputEvent> Asked(const SDL_Event& event);

}  // namespace engine::x_keys

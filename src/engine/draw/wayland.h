// On Wayland, a window isn't told that it is minimized: the compositor only stops requesting
// frames.
#pragma once

#include <SDL_video.h>

namespace engine::wayland {

void RequestFrameCallback(
    SDL_Window* window);  // call before each frame is shown, to get the next request
// there was no request for a while; after the next one, everything is drawn
bool IsHidden();
void CancelFrameCallback();  // call when the window closes or is hidden

}  // namespace engine::wayland

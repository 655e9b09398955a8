// Brings a few parts of a frame into the window, which keeps all others as they are. Where the
// processor draws, that spares it most of the way to the screen.
#pragma once

#include <SDL.h>

#include <span>

namespace engine::window_parts {

bool CanShow(SDL_Window* window);
void Show(SDL_Window* window, std::span<const SDL_Rect> parts);  // counted from the upper left

}  // namespace engine::window_parts

// Copies only the changed parts of a frame to the window. Without a graphics card, that saves most
// of the time.
#pragma once

#include <SDL.h>

#include <span>

namespace engine::window_parts {

bool TryEnable(SDL_Window* window);
// counted from the upper left corner
void Show(SDL_Window* window, std::span<const SDL_Rect> parts);
// Lets the next frame have the window's new size: the driver resizes its buffer only after it has
// presented a whole one.
void ResizeBuffer(SDL_Window* window);

}  // namespace engine::window_parts

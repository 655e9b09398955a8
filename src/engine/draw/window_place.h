// The position of the window on the desktop.
#pragma once

#include <SDL.h>

namespace engine::window_place {

struct Place {
  SDL_Rect at;  // including the frame
  bool isMaximized;
};
// The last position. On the first start, the window is maximized, since some desktops
// don't report their usable area.
Place RestorePlace();
// Moves the window there after everything is open: before that the frame isn't known, a renderer
// may move the window, and Wayland opens a maximized one in another size.
void ApplyPlace(SDL_Window* window, const Place& place);
void SavePlace(SDL_Window* window);

}  // namespace engine::window_place

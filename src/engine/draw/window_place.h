// Where the window stands on the desktop.
#pragma once

#include <SDL.h>

namespace engine::window_place {

struct Place {
  SDL_Rect at;  // of the frame
  bool isMaximized;
};
// As the player left the window; the first time maximized, for not every desktop tells what room it
// leaves.
Place Recall();
// Puts the window there when all is open: its frame isn't known before, a renderer moves it, and
// Wayland opens one that is maximized from the start in another size.
void Settle(SDL_Window* window, const Place& place);
void Remember(SDL_Window* window);

}  // namespace engine::window_place

// Wayland tells no window that it is minimized: it only stops asking for pictures.
#pragma once

#include <SDL_video.h>

namespace engine::wayland {

void Await(SDL_Window* window);  // before each picture is shown: the next one will be asked for
bool IsHidden();                 // nobody has asked for a while; once somebody does, all is drawn
void Forget();                   // the window closes

}  // namespace engine::wayland

#include "engine/draw/wayland.h"

#include <SDL_syswm.h>

#ifdef SDL_VIDEO_DRIVER_WAYLAND
#include <wayland-client.h>

#include "engine/core/loop.h"

namespace engine {
namespace {

wl_callback* awaited = nullptr;
double since = 0;

void OnFrameCallback(void*, wl_callback*, uint32_t) {
  if (wayland::IsHidden()) loop::Redraw();
  wayland::CancelFrameCallback();
}

}  // namespace

void wayland::RequestFrameCallback(SDL_Window* window) {
  if (awaited) return;
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND) return;
  static constexpr wl_callback_listener kListener{OnFrameCallback};
  awaited = wl_surface_frame(info.info.wl.surface);
  wl_callback_add_listener(awaited, &kListener, nullptr);
  since = clock::RealNow();
}

bool wayland::IsHidden() {
  constexpr double kLong = 0.5;  // seconds
  return awaited && clock::RealNow() > since + kLong;
}

void wayland::CancelFrameCallback() {
  if (awaited) wl_callback_destroy(awaited);
  awaited = nullptr;
}

}  // namespace engine

#else

namespace engine {
void wayland::RequestFrameCallback(SDL_Window*) {}
bool wayland::IsHidden() { return false; }
void wayland::CancelFrameCallback() {}
}  // namespace engine

#endif

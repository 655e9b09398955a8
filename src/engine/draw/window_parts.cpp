#include "engine/draw/window_parts.h"

#include <SDL_syswm.h>

#include <string>
#include <string_view>

#include "engine/core/log.h"

#ifdef SDL_VIDEO_DRIVER_X11

namespace engine {
namespace {

template <class F>
F* GlFunction(const char* name) {
  return reinterpret_cast<F*>(SDL_GL_GetProcAddress(name));
}

SDL_SysWMinfo InfoOf(SDL_Window* window) {
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info)) info.subsystem = SDL_SYSWM_UNKNOWN;
  return info;
}

// The function of the current driver.
void (*copy)(Display*, XID, int, int, int, int) = nullptr;

// With EGL, SDL also returns addresses for GLX functions, which crash. This asks the library which
// of the two is in use.
bool UsesGlx() {
  static void* library = SDL_LoadObject("libGL.so.1");
  static auto* current =
      library ? reinterpret_cast<void* (*)()>(SDL_LoadFunction(library, "glXGetCurrentContext"))
              : nullptr;
  return current && current();
}

// By default, Xlib ends the program. But while the window is being resized, the driver's buffer may
// already have a newer size than the frame, and the X server refuses parts outside the buffer.
int OnError(Display*, XErrorEvent* error) {
  log::Warning("X error " + std::to_string(error->error_code) + " of request " +
               std::to_string(error->request_code) + "." + std::to_string(error->minor_code));
  return 0;
}

}  // namespace

bool window_parts::TryEnable(SDL_Window* window) {
  const SDL_SysWMinfo info = InfoOf(window);
  if (info.subsystem != SDL_SYSWM_X11 || !UsesGlx()) return false;
  auto* extensions = GlFunction<const char*(Display*, int)>("glXQueryExtensionsString");
  if (!extensions) return false;
  const char* known = extensions(info.info.x11.display, DefaultScreen(info.info.x11.display));
  if (!known || std::string_view(known).find("GLX_MESA_copy_sub_buffer") == std::string_view::npos)
    return false;
  static const auto set_handler = reinterpret_cast<decltype(&XSetErrorHandler)>(
      SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), "XSetErrorHandler"));
  if (!set_handler) return false;
  set_handler(OnError);
  copy = GlFunction<void(Display*, XID, int, int, int, int)>("glXCopySubBufferMESA");
  return copy;
}

void window_parts::Show(SDL_Window* window, std::span<const SDL_Rect> parts) {
  const SDL_SysWMinfo info = InfoOf(window);
  SDL_Rect all{};
  SDL_GetWindowSizeInPixels(window, &all.w, &all.h);
  for (const SDL_Rect& changed : parts) {
    SDL_Rect part;  // the X server terminates the game for a pixel outside the window
    if (!SDL_IntersectRect(&changed, &all, &part)) continue;
    copy(info.info.x11.display, info.info.x11.window, part.x, all.h - part.y - part.h, part.w,
         part.h);
  }
}

void window_parts::ResizeBuffer(SDL_Window* window) { SDL_GL_SwapWindow(window); }

}  // namespace engine

#else

namespace engine {
bool window_parts::TryEnable(SDL_Window*) { return false; }
void window_parts::Show(SDL_Window*, std::span<const SDL_Rect>) {}
void window_parts::ResizeBuffer(SDL_Window*) {}
}  // namespace engine

#endif

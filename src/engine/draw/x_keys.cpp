#include "engine/draw/x_keys.h"

#include <SDL.h>
#include <SDL_syswm.h>

#ifdef SDL_VIDEO_DRIVER_X11
#include <X11/Xutil.h>
#include <X11/keysym.h>

namespace engine {
namespace {

const XKeyEvent* KeyEventIn(const SDL_Event& event) {
  if (event.type != SDL_SYSWMEVENT || event.syswm.msg->subsystem != SDL_SYSWM_X11) return nullptr;
  const XEvent& x = event.syswm.msg->msg.x11.event;
  return x.type == KeyPress || x.type == KeyRelease ? &x.xkey : nullptr;
}

// SDL passes its own modifiers to the input method. If they lack a Ctrl that the event has, the
// input method would take a plain letter, so Ctrl is added for this event.
int AddCtrlModifier(void*, SDL_Event* event) {
  static bool told = false;
  const XKeyEvent* key = KeyEventIn(*event);
  if (!key) return 0;
  if (std::exchange(told, false)) SDL_SetModState(SDL_Keymod(SDL_GetModState() & ~KMOD_LCTRL));
  const SDL_Keymod mods = SDL_GetModState();
  if (key->type == KeyRelease || !(key->state & ControlMask) || (mods & KMOD_LCTRL)) return 0;
  SDL_SetModState(SDL_Keymod(mods | KMOD_LCTRL));
  told = true;
  return 0;
}

InputEvent::Key KeyOf(KeySym key) {
  using Key = InputEvent::Key;
  switch (key) {
    case XK_Return:
    case XK_KP_Enter:
      return Key::kReturn;
    case XK_Tab:
      return Key::kTab;
    case XK_BackSpace:
      return Key::kBackspace;
    case XK_Delete:
      return Key::kDelete;
    case XK_Left:
      return Key::kLeft;
    case XK_Right:
      return Key::kRight;
    case XK_Up:
      return Key::kUp;
    case XK_Down:
      return Key::kDown;
    case XK_Home:
      return Key::kHome;
    case XK_End:
      return Key::kEnd;
    default:
      return Key::kNone;
  }
}

}  // namespace

void x_keys::Listen() {
  SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
  SDL_DelEventWatch(AddCtrlModifier, nullptr);
  SDL_AddEventWatch(AddCtrlModifier, nullptr);
}

std::optional<InputEvent> x_keys::ReadIfKeyPress(const SDL_Event& event) {
  static const auto look_up = reinterpret_cast<decltype(&XLookupString)>(
      SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), "XLookupString"));
  const XKeyEvent* pressed = KeyEventIn(event);
  if (!look_up || !pressed || pressed->type != KeyPress) return {};
  XKeyEvent key = *pressed;
  char text[8] = "";
  KeySym name = NoSymbol;
  const int length = look_up(&key, text, sizeof(text), &name, nullptr);
  if (KeyOf(name) != InputEvent::Key::kNone)
    return InputEvent{.kind = InputEvent::Kind::kKey,
                      .ctrl = bool(key.state & (ControlMask | Mod4Mask)),
                      .shift = bool(key.state & ShiftMask),
                      .key = KeyOf(name)};
  // With Shift, the space key switches between Korean and Latin letters.
  const bool types = length == 1 && text[0] >= ' ' && text[0] <= '~' &&
                     !(text[0] == ' ' && (key.state & ShiftMask)) &&
                     !(key.state & (ControlMask | Mod1Mask | Mod4Mask));
  return InputEvent{.kind = InputEvent::Kind::kText, .text = types ? std::string(1, text[0]) : ""};
}

}  // namespace engine

#else

namespace engine {
void x_keys::Listen() {}
std::optional<InputEvent> x_keys::ReadIfKeyPress(const SDL_Event&) { return {}; }
}  // namespace engine

#endif

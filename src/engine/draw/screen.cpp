#include "engine/draw/screen.h"

#include <png.h>

#include <array>

#include "engine/core/loop.h"
#include "engine/core/redraw_later.h"
#include "engine/draw/ahead.h"
#include "engine/draw/decoder.h"
#include "engine/draw/device.h"
#include "engine/draw/film.h"
#include "engine/draw/font.h"
#include "engine/draw/pace.h"
#include "engine/draw/patches.h"
#include "engine/draw/scene.h"
#include "engine/draw/sharpness.h"
#include "engine/draw/typing.h"
#include "engine/draw/wayland.h"
#include "engine/draw/window_parts.h"
#include "engine/draw/window_place.h"
#include "engine/draw/x_keys.h"

namespace engine {

Device device;

namespace {

void Send(InputEvent event);

struct Window {
  SDL_Window* window = nullptr;
  bool headless = false;
  bool remembers = false;  // whether its position is saved
  SDL_Texture* picture = nullptr;
  Vec2 size;
  bool away = false;  // in the background, where phones forbid drawing
  int drawn = 0;
  struct {
    int frame = 0;     // frame in which something new appeared
    double until = 0;  // when it is shown even without all pictures
  } gathered;
  Painter painter;
  Patches patches;
  bool copies_parts = false;  // the window keeps its picture, and changed parts are copied into it
  bool resized = false;       // since the last frame; the new size may be the old one again
  double changed = -1;        // time at which most of the screen changed last
  int changes = 0;            // number of consecutive frames with such a change
  double moved = -1;          // time at which the view moved last
  Sharpness sharpness;
  std::vector<uint8_t> shot;  // pixels of the last frame, if somebody has requested them
  std::function<void(const InputEvent&)> input;
  TypingOrder typing{Send};
};

Window& TheWindow() {
  static Window* window = new Window;  // never destroyed, since pictures may be destroyed very late
  return *window;
}

double Ticks() {  // in seconds
  return double(SDL_GetPerformanceCounter()) / double(SDL_GetPerformanceFrequency());
}

SDL_BlendMode Blend(SDL_BlendFactor source, SDL_BlendFactor below) {
  return SDL_ComposeCustomBlendMode(source, below, SDL_BLENDOPERATION_ADD, source, below,
                                    SDL_BLENDOPERATION_ADD);
}

// Releases everything that depends on the renderer.
void CloseRenderer() {
  Window& w = TheWindow();
  w.painter.Reset();
  w.patches.Invalidate();
  w.shot.clear();
  if (device.renderer) SDL_DestroyRenderer(device.renderer);
  device.renderer = nullptr;
  device.generation++;
  fonts::Renew();
  w.picture = nullptr;
}

// Software drivers are recognized by their names.
bool DrawsByProcessor() {
  constexpr unsigned kRenderer = 0x1F01;
  const auto read =
      reinterpret_cast<const char* (*)(unsigned)>(SDL_GL_GetProcAddress("glGetString"));
  const char* name = read && SDL_GL_GetCurrentContext() ? read(kRenderer) : nullptr;
  const std::string_view driver = name ? name : "";
  return driver.find("llvmpipe") != driver.npos || driver.find("softpipe") != driver.npos;
}

bool OpenRenderer() {
  Window& w = TheWindow();
  Uint32 flags = SDL_RENDERER_TARGETTEXTURE | (w.headless ? 0 : SDL_RENDERER_PRESENTVSYNC);
  device.renderer = SDL_CreateRenderer(w.window, -1, flags);
  if (!device.renderer) device.renderer = SDL_CreateRenderer(w.window, -1, SDL_RENDERER_SOFTWARE);
  if (!device.renderer) return false;
  device.generation++;
  device.over = Blend(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA);
  device.within = Blend(SDL_BLENDFACTOR_ZERO, SDL_BLENDFACTOR_SRC_ALPHA);
  SDL_RendererInfo info;
  SDL_GetRendererInfo(device.renderer, &info);
  device.multiplied = !(info.flags & SDL_RENDERER_SOFTWARE);
  device.by_processor = w.headless || !device.multiplied || DrawsByProcessor();
  const bool slow = device.by_processor && !w.headless;
  RedrawLater::SetDeferredInterval(slow ? 1.0 / 16 : 0);
  w.copies_parts = slow && window_parts::TryEnable(w.window);
  if (!device.multiplied) {
    device.over = device.within = SDL_BLENDMODE_BLEND;
    log::Warning("no graphics driver: drawing will be slow");
  }
  return true;
}

SDL_Texture* Target() {
  Window& w = TheWindow();
  if (!w.picture)
    w.picture = SDL_CreateTexture(device.renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET,
                                  int(w.size.x), int(w.size.y));
  return w.picture;
}

void OnSizeChanged(int width, int height) {
  Window& w = TheWindow();
  Vec2 size{float(std::max(width, 1)), float(std::max(height, 1))};
  if (size == w.size) return;
  w.size = size;
  w.patches.Invalidate();
  w.shot.clear();
  if (w.picture) SDL_DestroyTexture(w.picture);
  w.picture = nullptr;
  loop::Redraw();
  application::OnResize();
}

// Shortcuts use Latin letters. For keyboards with another script, takes the letter at the same
// position.
SDL_Keycode LatinKey(const SDL_Keysym& key) {
  constexpr SDL_Keycode kLast = 0x24f;
  const int place = key.scancode - SDL_SCANCODE_A;
  return key.sym > kLast && place >= 0 && place < 26 ? SDLK_a + place : key.sym;
}

InputEvent::Key KeyOf(const SDL_Keysym& key, bool ctrl) {
  using Key = InputEvent::Key;
  switch (LatinKey(key)) {
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      return Key::kReturn;
    case SDLK_TAB:
      return Key::kTab;
    case SDLK_BACKSPACE:
      return Key::kBackspace;
    case SDLK_DELETE:
      return Key::kDelete;
    case SDLK_LEFT:
      return Key::kLeft;
    case SDLK_RIGHT:
      return Key::kRight;
    case SDLK_UP:
      return Key::kUp;
    case SDLK_DOWN:
      return Key::kDown;
    case SDLK_HOME:
      return Key::kHome;
    case SDLK_END:
      return Key::kEnd;
    case SDLK_c:
      return ctrl ? Key::kCopy : Key::kNone;
    case SDLK_x:
      return ctrl ? Key::kCut : Key::kNone;
    case SDLK_v:
      return ctrl ? Key::kPaste : Key::kNone;
    case SDLK_a:
      return ctrl ? Key::kSelectAll : Key::kNone;
    default:
      return Key::kNone;
  }
}

void SetModifiers(InputEvent& event, int mods) {
  event.ctrl = mods & (KMOD_CTRL | KMOD_GUI), event.shift = mods & KMOD_SHIFT;
}

void Send(InputEvent event) {
  // A key event contains its own modifiers, which may have been released since.
  if (event.kind != InputEvent::Kind::kKey) SetModifiers(event, SDL_GetModState());
  if (TheWindow().input) Guarded("input", [&] { TheWindow().input(event); });
  if (event.kind == InputEvent::Kind::kKey) TypingOrder::OnKey(event.key);
}

// The window counts in points from the upper left corner, and a point may be several pixels.
Vec2 MousePixel(int window_x, int window_y) {
  int width = 1, height = 1;
  SDL_GetWindowSize(TheWindow().window, &width, &height);
  Vec2 size = TheWindow().size;
  return {float(window_x) * size.x / float(width),
          size.y - float(window_y) * size.y / float(height)};
}

void SendMouse(InputEvent::Kind kind, int window_x, int window_y, float steps = 0) {
  Send({.kind = kind, .at = MousePixel(window_x, window_y), .steps = steps});
}

void SendFinger(InputEvent::Kind kind, const SDL_TouchFingerEvent& finger) {
  Vec2 size = TheWindow().size;
  // The system's ids are large numbers; the game only compares them.
  Send({.kind = kind,
        .id = int(finger.fingerId & 0x3fffffff) + 1,
        .at = {finger.x * size.x, (1 - finger.y) * size.y}});
}

void OnWindowEvent(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: {
      int width, height;
      if (TheWindow().headless || SDL_GetRendererOutputSize(device.renderer, &width, &height))
        return;
      TheWindow().resized = true;
      TheWindow().patches.Invalidate();
      loop::Redraw();
      return OnSizeChanged(width, height);
    }
    case SDL_WINDOWEVENT_HIDDEN:  // minimized
    case SDL_WINDOWEVENT_SHOWN:
      return Screen::SetUnseen(event.event == SDL_WINDOWEVENT_HIDDEN);
    case SDL_WINDOWEVENT_EXPOSED:
      TheWindow().patches.Invalidate();
      return loop::Redraw();
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      return application::OnFocus(true);
    case SDL_WINDOWEVENT_FOCUS_LOST:
      Send({.kind = InputEvent::Kind::kCancel});
      return application::OnFocus(false);
  }
}

void HandleEvent(const SDL_Event& event) {
  using Kind = InputEvent::Kind;
  switch (event.type) {
    case SDL_QUIT:
      return application::Quit();
    case SDL_APP_WILLENTERBACKGROUND:
    case SDL_APP_DIDENTERFOREGROUND:
      TheWindow().away = event.type == SDL_APP_WILLENTERBACKGROUND;
      loop::Redraw();
      return application::OnPause(TheWindow().away);
    case SDL_RENDER_TARGETS_RESET:
      Film::ForgetAll();
      scene::ResumeDrawingBehindCover();
      TheWindow().patches.Invalidate();
      return loop::Redraw();
    case SDL_RENDER_DEVICE_RESET:
      CloseRenderer();
      if (!OpenRenderer()) log::Error("the screen is lost");
      return loop::Redraw();
    case SDL_WINDOWEVENT:
      return OnWindowEvent(event.window);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button != SDL_BUTTON_LEFT) return;
      return SendMouse(event.type == SDL_MOUSEBUTTONDOWN ? Kind::kDown : Kind::kUp, event.button.x,
                       event.button.y);
    case SDL_MOUSEMOTION:
      if (event.motion.which == SDL_TOUCH_MOUSEID) return;
      return SendMouse(Kind::kMove, event.motion.x, event.motion.y);
    case SDL_MOUSEWHEEL:
      return SendMouse(Kind::kWheel, event.wheel.mouseX, event.wheel.mouseY, event.wheel.preciseY);
    case SDL_FINGERDOWN:
      return SendFinger(Kind::kDown, event.tfinger);
    case SDL_FINGERMOTION:
      return SendFinger(Kind::kMove, event.tfinger);
    case SDL_FINGERUP:
      return SendFinger(Kind::kUp, event.tfinger);
    case SDL_TEXTINPUT:
      return TheWindow().typing.OnText(event.text.text);
    case SDL_TEXTEDITING:
      return TheWindow().typing.OnComposition(event.edit.text);
    case SDL_KEYDOWN: {
      SDL_Keycode key = event.key.keysym.sym;
      if (key == SDLK_ESCAPE || key == SDLK_AC_BACK)
        return event.key.repeat ? void() : application::Back();
      InputEvent pressed{.kind = Kind::kKey};
      SetModifiers(pressed, event.key.keysym.mod);
      pressed.key = KeyOf(event.key.keysym, pressed.ctrl);
      return TheWindow().typing.OnGameKey(pressed);
    }
    case SDL_SYSWMEVENT:
      if (const auto key = x_keys::ReadIfKeyPress(event))
        TheWindow().typing.QueueForInputMethod(*key);
      return;
    case SDL_KEYUP:
      return Screen::OnKeyUp(KeyOf(event.key.keysym, false));
  }
}

// Without a display, SDL uses a driver that draws nothing.
bool HasDisplay() {
  const std::string driver = SDL_GetCurrentVideoDriver();
  if (driver != "offscreen" && driver != "dummy" && driver != "evdev") return true;
  SDL_SetError("there is no display");
  return false;
}

// Collects all events first: when a text field loses the focus, SDL discards later input, which
// belongs to the next field.
void PollEvents() {
  if (!TheWindow().window) return;
  std::array<SDL_Event, 128> events;
  SDL_PumpEvents();
  while (const int count = std::max(0, SDL_PeepEvents(events.data(), int(events.size()),
                                                      SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT)))
    for (int i = 0; i < count; i++) HandleEvent(events[size_t(i)]);
  TheWindow().typing.SendOrDropWaitingKeys();
}

void Present() {
  if (TheWindow().headless) return void(SDL_RenderFlush(device.renderer));
  wayland::RequestFrameCallback(TheWindow().window);
  SDL_RenderPresent(device.renderer);
}

// Whether the view is being dragged or zoomed.
bool IsViewMoving() {
  constexpr double kRests = 0.3;  // seconds without such a change after which the view is at rest
  return clock::RealNow() < TheWindow().moved + kRests;
}

// Decorative animations alone can change most of the screen, also in the frame of a clock's tick,
// so only a row of such frames means that the view moves.
void TrackViewMovement(bool most_changed) {
  constexpr double kRest = 0.25;  // seconds that end a row
  constexpr int kMany = 3;
  Window& w = TheWindow();
  if (!most_changed || RedrawLater::IsDeferredFrame()) return;
  const double before = std::exchange(w.changed, clock::RealNow());
  w.changes = w.changed < before + kRest ? w.changes + 1 : 1;
  if (w.changes >= kMany) w.moved = w.changed;
}

// Draws these parts of the frame on the target; all of it if there are none.
using Draw = std::function<void(SDL_Texture* target, std::span<const SDL_Rect> parts)>;

// Shows these parts of the frame; all of it if there are none.
void Show(const Draw& draw, std::span<const SDL_Rect> parts) {
  Window& w = TheWindow();
  if (w.headless) {
    draw(Target(), parts);
    Present();
  } else if (w.copies_parts && !parts.empty()) {
    draw(nullptr, parts);
    SDL_RenderFlush(device.renderer);
    window_parts::Show(w.window, parts);
  } else {
    draw(nullptr, {});
    Present();
  }
}

// Draws only the parts that have changed.
void DrawAndShowChanges(const Draw& draw) {
  Window& w = TheWindow();
  std::vector<SDL_Rect> parts = w.patches.TakeChanges();
  constexpr float kMost = 0.6f;  // share of the screen that changes while the view moves
  TrackViewMovement(w.patches.Share(parts) > kMost);
  const bool moves = IsViewMoving();
  if (device.multiplied && !w.headless && moves)
    device.sharpness = w.sharpness.RelativeResolution();
  // Parts with different resolutions are never combined.
  const bool was_soft = std::exchange(device.soft, device.sharpness < 1);
  if (parts.empty() && device.soft == was_soft) {
    device.sharpness = 1;
    return;
  }
  const bool resized = std::exchange(w.resized, false);
  if (resized && w.copies_parts) window_parts::ResizeBuffer(w.window);
  if (device.soft || was_soft || resized) parts.clear();
  // SDL's software renderer would shift pictures that are cut at the edge of a part.
  if (!device.multiplied || (!w.headless && !w.copies_parts)) parts.clear();
  device.area += parts.empty() ? 1 : double(w.patches.Share(parts));
  const double start = Ticks();
  Show(draw, parts);
  device.sharpness = 1;
  if (moves) w.sharpness.AddFrameTime(Ticks() - start);
}

}  // namespace

Event<InputEvent::Key> Screen::OnKeyUp;

bool Screen::Open(const Options& options) {
  Window& w = TheWindow();
  if (w.window && w.headless == options.headless) {
    ResizeWindow(options.width, options.height);
    return true;
  }
  Close();
  w.headless = options.headless;
  SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2,opengl");
  SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
  if (w.headless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  Uint32 flags = w.headless ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  w.remembers = !w.headless && options.width == 0;
  window_place::Place place{
      {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width, options.height}, false};
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && (w.headless || HasDisplay())) {
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // not needed, since things are drawn in order
    if (w.remembers) place = window_place::RestorePlace();
    w.window = SDL_CreateWindow(options.title.c_str(), place.at.x, place.at.y, place.at.w,
                                place.at.h, flags);
  }
  if (!w.window || !OpenRenderer()) {
    log::Error(std::string("no window: ") + SDL_GetError());
    Close();
    return false;
  }
  if (w.remembers) window_place::ApplyPlace(w.window, place);
  int width = options.width, height = options.height;
  if (!w.headless) SDL_GetRendererOutputSize(device.renderer, &width, &height);
  SDL_StopTextInput();
  if (!w.headless) x_keys::Listen();
  OnSizeChanged(width, height);
  loop::On(Phase::kInput, "window", PollEvents);
  loop::On(Phase::kPaint, "screen", Paint);
  return true;
}

void Screen::Close() {
  Window& w = TheWindow();
  if (!w.window) return;
  if (w.remembers) window_place::SavePlace(w.window);
  wayland::CancelFrameCallback();
  CloseRenderer();
  SDL_DestroyWindow(w.window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
  w.window = nullptr;
  w.size = {};
}

bool Screen::IsOpen() { return TheWindow().window != nullptr; }

void Screen::SetIcon(const Sprite& picture) {
  const int row = picture.texture->width * 4;
  std::vector<uint8_t> pixels = picture.texture->Pixels();
  if (!IsOpen() || pixels.empty()) return;
  const Surface icon(
      SDL_CreateRGBSurfaceWithFormatFrom(pixels.data() + picture.y * row + picture.x * 4, picture.w,
                                         picture.h, 32, row, SDL_PIXELFORMAT_RGBA32));
  SDL_SetWindowIcon(TheWindow().window, icon.get());
}

void Screen::SetUnseen(bool unseen) {
  device.unseen = unseen;
  TheWindow().patches.Invalidate();
  wayland::CancelFrameCallback();  // may never come for a hidden window
  if (!unseen) loop::Redraw();
  if (unseen)
    scene::ResumeDrawingBehindCover();  // only drawing shows whether a window still covers the rest
}

void Screen::Paint() {
  Window& w = TheWindow();
  if (!device.renderer || w.away || device.unseen || wayland::IsHidden()) return;
  const int received = device.received;
  UploadDecodedAndReleaseUnseen(false);
  if (ArePicturesLoading()) loop::KeepAwake(0.1);
  // While a new window waits for its pictures, drawing is useless until the next one is loaded.
  constexpr int kFilled = 3;  // frames
  if (ahead::IsHoldingLastFrame() && clock::FrameCount() > w.gathered.frame + kFilled &&
      received == device.received)
    return loop::Redraw();
  w.shot.clear();
  w.painter.BeginFrame(w.size);
  scene::Paint(w.painter);
  w.drawn++;
  const Draw draw = [&w](SDL_Texture* target, std::span<const SDL_Rect> parts) {
    w.painter.Submit(target, parts);
  };
  // A graphics card draws a whole frame in less time than it takes to find the changed parts.
  if (device.by_processor) {
    w.painter.FetchTexturesAndReportPiecesTo(w.patches);
  } else {
    draw(w.headless ? Target() : nullptr, {});
    device.area++;
  }
  if (ahead::IsHoldingLastFrame()) {
    loop::Redraw();
    if (!w.headless) return void(SDL_RenderFlush(device.renderer));
  }
  device.by_processor ? DrawAndShowChanges(draw) : Present();
}

namespace {
double frames_a_second = pace::kSmooth;
}  // namespace
void pace::Set(double frames) { frames_a_second = frames; }
double pace::MaxFramesPerSecond() { return frames_a_second; }

void Screen::Run() {
  const auto now = Ticks;
  // When nothing moves any more, draws a frame with the full resolution.
  const auto sharpen = [&w = TheWindow()] {
    if (IsViewMoving() || !std::exchange(device.soft, false) || !device.renderer || w.away ||
        device.unseen)
      return;
    if (wayland::IsHidden()) return;
    w.painter.Submit(nullptr);
    Present();
  };
  double last = now();
  while (!application::Quitting()) {
    const double frame = 1 / frames_a_second, idle = std::min(loop::SecondsToNextFrame(), 0.5);
    auto left = [&](double length) {
      return std::max(0, int(std::ceil((last + length - now()) * 1000)));
    };
    // Events of the window end the sleep. During animations, the display's refresh rate sets the
    // pace.
    const bool sleeps = idle > frame;
    if (sleeps) sharpen();
    if (sleeps && !TheWindow().headless) SDL_WaitEventTimeout(nullptr, left(idle));
    const int rest = left(sleeps && TheWindow().headless ? idle : frame - 0.001);
    if (rest > 0) SDL_Delay(Uint32(rest));
    double time = device.began = now();
    loop::Frame(time - last);
    last = time;
  }
}

Vec2 Screen::Size() { return IsOpen() ? TheWindow().size : Vec2{1920, 1080}; }

void Screen::ResizeWindow(int width, int height) {
  if (!TheWindow().headless && IsOpen())
    return SDL_SetWindowSize(TheWindow().window, width, height);
  OnSizeChanged(width, height);
}

Vec2 Screen::Units() {
  Vec2 size = Size();
  if (size.x * 1080 < size.y * 1920) return {1920, size.y * 1920 / size.x};
  return {size.x * 1080 / size.y, 1080};
}
Vec2 Screen::ToUnits(Vec2 pixel_position) {
  return (pixel_position - Size() / 2) * (Units().x / Size().x);
}
Vec2 Screen::ToPixels(Vec2 unit_position) {
  return unit_position * (Size().x / Units().x) + Size() / 2;
}

void Screen::SetInput(std::function<void(const InputEvent&)> on_touch_or_key) {
  TheWindow().input = std::move(on_touch_or_key);
}

void Screen::StartTyping(const Rect& field) {
  if (!IsOpen()) return;
  int width = 1, height = 1;
  SDL_GetWindowSize(TheWindow().window, &width, &height);
  Vec2 k{float(width) / TheWindow().size.x, float(height) / TheWindow().size.y};
  SDL_Rect at{int(field.x * k.x), int((TheWindow().size.y - field.top()) * k.y), int(field.w * k.x),
              int(field.h * k.y)};
  SDL_SetTextInputRect(&at);
  SDL_StartTextInput();
}
void Screen::StopTyping() {
  if (!IsOpen()) return;
  TheWindow().typing.DiscardComposition();
  SDL_StopTextInput();
}
std::string Screen::Clipboard() {
  char* text = IsOpen() ? SDL_GetClipboardText() : nullptr;
  std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}
void Screen::SetClipboard(const std::string& text) {
  if (IsOpen()) SDL_SetClipboardText(text.c_str());
}

// The pixels of the last frame with all its pictures. Draws it again if it was passed to the
// window.
const std::vector<uint8_t>& Screen::Screenshot() {
  Window& w = TheWindow();
  if (!w.shot.empty() || !device.renderer) return w.shot;
  SDL_Texture* target = Target();
  if (!w.headless) w.painter.Submit(target);
  if (device.missing) {
    UploadDecodedAndReleaseUnseen(true);
    w.painter.Submit(target);
  }
  SDL_SetRenderTarget(device.renderer, target);
  w.shot.resize(size_t(w.size.x) * size_t(w.size.y) * 3);
  SDL_RenderReadPixels(device.renderer, nullptr, SDL_PIXELFORMAT_RGB24, w.shot.data(),
                       int(w.size.x) * 3);
  SDL_SetRenderTarget(device.renderer, nullptr);
  return w.shot;
}

bool Screen::SavePicture(const std::string& file) {
  const std::vector<uint8_t>& pixels = Screenshot();
  if (pixels.empty()) return false;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(Size().x), image.height = png_uint_32(Size().y);
  image.format = PNG_FORMAT_RGB;
  image.flags = PNG_IMAGE_FLAG_FAST;
  if (png_image_write_to_file(&image, file.c_str(), 0, pixels.data(), 0, nullptr)) return true;
  log::Warning("can't write " + file + ": " + image.message);
  return false;
}

Color Screen::PixelAt(int x, int y) {
  const std::vector<uint8_t>& pixels = Screenshot();
  size_t at = (size_t(y) * size_t(Size().x) + size_t(x)) * 3;
  if (x < 0 || y < 0 || x >= int(Size().x) || at + 2 >= pixels.size()) return {0, 0, 0, 0};
  return {float(pixels[at]) / 255, float(pixels[at + 1]) / 255, float(pixels[at + 2]) / 255, 1};
}

bool ahead::IsDecoded() {
  return !device.renderer || TheWindow().away || device.unseen ||
         (device.missing == 0 && !ArePicturesLoading());
}

void ahead::HoldLastFrameUntilDecoded() {
  constexpr double kMoment = 1;  // seconds; a slow phone needs half of it
  TheWindow().gathered = {clock::FrameCount(), clock::RealNow() + kMoment};
}

bool ahead::IsHoldingLastFrame() {
  const auto& gathered = TheWindow().gathered;
  if (clock::RealNow() >= gathered.until) return false;
  return device.missing > 0 || gathered.frame == clock::FrameCount();
}

int Screen::FramesDrawn() { return TheWindow().drawn; }
int Screen::Batches() { return TheWindow().painter.Batches(); }

}  // namespace engine

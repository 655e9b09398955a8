#include "harness/play_in_window.h"

#include <fstream>
#include <random>

#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/draw/ahead.h"
#include "engine/draw/device.h"
#include "harness/window_pixels.h"

// Of the sanitizers' runtime
extern "C" [[gnu::weak]] void __lsan_disable();
extern "C" [[gnu::weak]] void __lsan_enable();

// In a compared window, frames take no time: a slow machine would draw blurred ones.
Uint64 SDL_GetPerformanceCounter() {
  if (harness::PlaysInWindow()) return 0;
  return Uint64(std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1));
}

namespace harness {

using namespace engine;

namespace {

const std::string& Driver() {
  static const char* driver = std::getenv("OSTRAVEL_WINDOW");
  static const std::string name = driver ? driver : "";
  return name;
}

struct Comparison {
  XServer server{2560, 1440};
  std::unique_ptr<Subprocess> compositor;
  SDL_Window* window = nullptr;
  Vec2 size;  // of the compositor, which the game follows some frames later
  int frame = 0, compared = 0, next_event = 300, shown_again = -100, resized = 0;
  int drawn = 0;  // frames before the window was shown again
  std::mt19937 random;
};
Comparison* comparison = nullptr;

void SavePictures() {
  const char* folder = std::getenv("OSTRAVEL_PICTURES");
  if (!folder) return;
  std::filesystem::create_directories(folder);
  Screen::SavePicture(std::string(folder) + "/whole.png");
  const int width = int(Screen::Size().x), height = int(Screen::Size().y);
  std::ofstream file(std::string(folder) + "/window.ppm", std::ios::binary);
  file << "P6 " << width << " " << height << " 255\n";
  for (int y = 0; y < height; y++)
    for (uint32_t pixel : comparison->server.Row(y).first(size_t(width)))
      file << char(pixel >> 16) << char(pixel >> 8) << char(pixel);
}

// Whether the game has taken the size of its compositor.
bool HasSize() {
  constexpr int kLong = 500;  // frames
  Comparison& c = *comparison;
  if (!c.compositor || Screen::Size() == c.size) return true;
  if (clock::FrameCount() < c.resized + kLong) return false;
  c.resized = clock::FrameCount();
  log::Error("the game doesn't take the size of its display");
  return false;
}

void Compare() {
  // While pictures are missing the window keeps the old ones, and it is blurred while most of it
  // moves.
  if (Screen::FramesDrawn() == comparison->frame || !ahead::IsDecoded() ||
      ahead::IsHoldingLastFrame() || device.soft ||
      !(SDL_GetWindowFlags(comparison->window) & SDL_WINDOW_SHOWN) || !HasSize())
    return;
  comparison->frame = Screen::FramesDrawn();
  // A comparison draws a frame, too. Most partial frames follow one another, as in play.
  if (comparison->frame % 3) return;
  comparison->compared++;
  const std::string error = WindowError(comparison->server, 3);
  if (error.empty()) return;
  log::Error("the window differs from the frame: " + error);
  SavePictures();
}

void Push(Uint32 type) {
  SDL_Event event{};
  event.type = type;
  SDL_PushEvent(&event);
}

// Under Wayland the game fills the compositor, which is the only window of the X server.
void Resize(int width, int height) {
  comparison->server.ResizeWindows(width, height);
  comparison->size = {float(width), float(height)};
  comparison->resized = clock::FrameCount();
}

void Disturb() {
  Comparison& c = *comparison;
  constexpr int kSoon = 29;  // frames
  if (clock::FrameCount() == c.shown_again) {
    SDL_ShowWindow(c.window);
    c.drawn = Screen::FramesDrawn();
  } else if (clock::FrameCount() == c.shown_again + kSoon && c.drawn == Screen::FramesDrawn()) {
    log::Error("the game draws nothing since its window was shown again");
  }
  if (clock::FrameCount() < c.next_event) return;
  c.next_event = clock::FrameCount() + 50 + int(c.random() % 500);
  switch (c.random() % 5) {
    case 0:
      SDL_HideWindow(c.window);
      c.shown_again = clock::FrameCount() + 20;
      return;
    case 1:
      return Push(SDL_RENDER_DEVICE_RESET);
    case 2:
      return Push(SDL_RENDER_TARGETS_RESET);
    default:  // somebody drags its edge
      c.next_event = clock::FrameCount() + int(c.random() % 5);
      return Resize(1280 + int(c.random() % 1280), 720 + int(c.random() % 720));
  }
}

void PrintResult() {
  std::fprintf(stderr, "%d frames compared; %.2f of a frame was drawn on average\n",
               comparison->compared, device.area / Screen::FramesDrawn());
  delete comparison;
}

void StartCompositor(int width, int height) {
  const std::string folder = comparison->server.folder();
  comparison->size = {float(width), float(height)};
  setenv("XDG_RUNTIME_DIR", folder.c_str(), 1);
  setenv("WAYLAND_DISPLAY", "ostravel", 1);
  comparison->compositor = std::make_unique<Subprocess>(std::vector<std::string>{
      "weston", "--backend=x11-backend.so", "--shell=kiosk-shell.so", "--socket=ostravel",
      "--width=" + std::to_string(width), "--height=" + std::to_string(height), "--use-pixman",
      "--no-input", "--no-config", "--idle-time=0"});
  for (int i = 0; i < 500 && !std::filesystem::exists(folder + "/ostravel"); i++)
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

}  // namespace

bool PlaysInWindow() { return !Driver().empty(); }

bool OpenComparedWindow(int width, int height) {
  comparison = new Comparison;
  std::atexit(PrintResult);
  setenv("DISPLAY", comparison->server.display().c_str(), 1);
  setenv("SDL_VIDEODRIVER", Driver().c_str(), 1);
  if (Driver() == "wayland") StartCompositor(width, height);
  if (__lsan_disable) __lsan_disable();  // video drivers leak
  const bool open = Screen::Open({"test", width, height, false});
  if (__lsan_enable) __lsan_enable();
  if (!open) return false;
  comparison->window = SDL_RenderGetWindow(device.renderer);
  SDL_SetWindowPosition(comparison->window, 0, 0);
  loop::On(Phase::kInput, "disturb", Disturb, -1);
  loop::On(Phase::kEnd, "compare", Compare, 10);
  return true;
}

}  // namespace harness

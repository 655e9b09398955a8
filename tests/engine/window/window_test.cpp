// A real window on an X server. Only what has changed is drawn, and the window looks as if each
// frame was drawn whole, whatever happens to the window. These tests open several video drivers in
// turn, so they are a program of their own.
#include "engine/draw/device.h"
#include "engine/draw/random_stage.h"
#include "harness/window_pixels.h"

// Of the sanitizers' runtime
extern "C" [[gnu::weak]] void __lsan_disable();
extern "C" [[gnu::weak]] void __lsan_enable();

// Frames take no time: a slow machine would draw blurred ones.
Uint64 SDL_GetPerformanceCounter() { return 0; }

namespace engine {
namespace {

// The parameter is the library through which OpenGL draws.
class WindowTest : public RandomStage, public testing::WithParamInterface<std::string> {
 protected:
  void SetUp() override {
    if (__lsan_disable) __lsan_disable();  // graphics drivers leak when they are closed
    ASSERT_FALSE(Server().display().empty()) << "Xvfb doesn't start";
    setenv("DISPLAY", Server().display().c_str(), 1);
    setenv("SDL_VIDEODRIVER", "x11", 1);
    setenv("SDL_VIDEO_X11_FORCE_EGL", GetParam() == "EGL" ? "1" : "0", 1);
    options = {.title = "test", .width = 320, .height = 240};
    RandomStage::SetUp();
    window = SDL_RenderGetWindow(device.renderer);
    SDL_SetWindowPosition(window, 0, 0);
    loop::On(
        Phase::kLayout, "resize", [this] { Resize(); }, 1);
  }
  void TearDown() override {
    loop::On(
        Phase::kLayout, "resize", [] {}, 1);
    RandomStage::TearDown();
    Screen::Close();
    if (__lsan_enable) __lsan_enable();
  }

  static const harness::XServer& Server() {
    static const harness::XServer server(480, 360);
    return server;
  }

  // Tells the game about the new size only after its frame has begun.
  void Resize() {
    if (next_size == Vec2()) return;
    Server().ResizeWindows(int(next_size.x), int(next_size.y));
    next_size = {};
  }

  static void Push(Uint32 type) {
    SDL_Event event{};
    event.type = type;
    SDL_PushEvent(&event);
  }

  // Resets the renderer, or hides or resizes the window. Returns which.
  std::string Disturb(int event) {
    switch (event % 5) {
      case 0:
        Push(SDL_RENDER_DEVICE_RESET);
        return "lost renderer";
      case 1:
        Push(SDL_RENDER_TARGETS_RESET);
        return "lost targets";
      case 2:
        SDL_HideWindow(window);
        loop::Frame(kFrame);
        Change();
        loop::Frame(kFrame);
        SDL_ShowWindow(window);
        return "hidden and shown";
      default:
        next_size = {float(160 + Any(320)), float(120 + Any(240))};
        Change();
        return "resized";
    }
  }

  static constexpr double kFrame = 0.02;
  SDL_Window* window = nullptr;
  Vec2 next_size{};
};

TEST_P(WindowTest, DrawsOnlyChangesAndLooksLikeAWholeFrame) {
  constexpr int kFrames = 40;
  double drawn = 0;
  int changes = 0;
  for (int frame = 0; frame < kFrames; frame++) {
    std::string event = "changed";
    Change();
    if (frame % 5 == 4) {
      event = Disturb(frame / 5);
      for (int i = 0; i < 3; i++) loop::Frame(kFrame);
      Change();
    }
    const double before = device.area;
    loop::Frame(kFrame);
    if (event == "changed") drawn += device.area - before, changes++;
    ASSERT_EQ(harness::WindowError(Server()), "") << "frame " << frame << ", " << event;
  }
  // Only GLX copies parts of a frame into the window.
  EXPECT_LT(drawn / changes, GetParam() == "GLX" ? 0.2 : 1);
}

// Somebody drags the window's edge while things change.
TEST_P(WindowTest, KeepsUpWithAWindowThatIsBeingResized) {
  for (int frame = 0; frame < 100; frame++) {
    Change();
    loop::Frame(kFrame);
    if (Any(3)) continue;
    Change();
    next_size = {float(160 + Any(320)), float(120 + Any(240))};
    loop::Frame(kFrame);
    loop::Frame(kFrame);
    ASSERT_EQ(harness::WindowError(Server()), "") << "frame " << frame;
  }
}

// Tests GLX again after EGL, to find state that the other driver has left behind.
INSTANTIATE_TEST_SUITE_P(Drivers, WindowTest, testing::Values("GLX", "EGL", "GLX"));

}  // namespace
}  // namespace engine

#include <SDL.h>

#include "engine/draw/device.h"
#include "engine/draw/sharpness.h"
#include "engine/draw/stage.h"

// SDL leaks a few bytes with each renderer that is closed. For the rest see basic.cpp.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libSDL2\nleak:libfontconfig\nleak:libgallium";
}

namespace engine {
namespace {

class ScreenTest : public Stage {
 protected:
  void SetUp() override {
    Stage::SetUp();
    Screen::SetInput([this](const InputEvent& event) { heard.push_back(event); });
  }
  void TearDown() override {
    Screen::SetInput(nullptr);
    Stage::TearDown();
  }
  void Push(SDL_Event event) {
    SDL_PushEvent(&event);
    loop::Frame(0.02);
  }
  std::vector<InputEvent> heard;
};

TEST_F(ScreenTest, ConvertsTouchesToPixels) {
  SDL_Event event{};
  event.type = SDL_MOUSEBUTTONDOWN;
  event.button.button = SDL_BUTTON_LEFT;
  event.button.x = 120, event.button.y = 70;
  Push(event);
  event.button.which = SDL_TOUCH_MOUSEID;  // the system repeats a touch as a mouse event
  Push(event);
  event = {};
  event.type = SDL_FINGERMOTION;
  event.tfinger.fingerId = 7;
  event.tfinger.x = 0.5f, event.tfinger.y = 0.25f;
  Push(event);
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[0].kind, InputEvent::Kind::kDown);
  EXPECT_EQ(heard[0].at, (Vec2{120, 200}));
  EXPECT_EQ(heard[1].kind, InputEvent::Kind::kMove);
  EXPECT_EQ(heard[1].at, (Vec2{240, 202.5f}));
  EXPECT_NE(heard[1].id, heard[0].id);
}

TEST_F(ScreenTest, HandlesKeysAndSystemEvents) {
  int backs = 0;
  std::vector<bool> pauses;
  application::OnBack.Add(Handler::Detached([&] { backs++; }));
  application::OnPause.Add(Callback<bool>::Detached([&](bool on) { pauses.push_back(on); }));
  SDL_Event event{};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = SDLK_ESCAPE;
  Push(event);
  event.key.keysym.sym = SDLK_v;
  Push(event);
  event.key.keysym.mod = KMOD_CTRL;
  Push(event);
  event.key.keysym.sym = SDLK_LEFT;
  event.key.keysym.mod = KMOD_LSHIFT;  // the key was released by now
  Push(event);
  event = {};
  event.type = SDL_APP_WILLENTERBACKGROUND;
  int drawn = Screen::FramesDrawn();
  Push(event);
  EXPECT_EQ(Screen::FramesDrawn(), drawn) << "a phone forbids drawing in the background";
  event.type = SDL_APP_DIDENTERFOREGROUND;
  Push(event);
  EXPECT_EQ(Screen::FramesDrawn(), drawn + 1);
  EXPECT_EQ(backs, 1);
  EXPECT_EQ(pauses, (std::vector<bool>{true, false}));
  ASSERT_EQ(heard.size(), 2u) << "a plain letter comes as text";
  EXPECT_EQ(heard[0].key, InputEvent::Key::kPaste);
  EXPECT_TRUE(heard[1].shift);
  application::OnBack.Clear(), application::OnPause.Clear();
}

TEST_F(ScreenTest, DoesntDrawAMinimizedWindow) {
  SDL_Event event{};
  event.type = SDL_WINDOWEVENT;
  event.window.event = SDL_WINDOWEVENT_HIDDEN;
  const int drawn = Screen::FramesDrawn();
  Push(event);
  loop::Redraw();  // something changes
  loop::Frame(0.02);
  EXPECT_EQ(Screen::FramesDrawn(), drawn);
  event.window.event = SDL_WINDOWEVENT_SHOWN;
  Push(event);
  EXPECT_EQ(Screen::FramesDrawn(), drawn + 1);
}

// Shortcuts with Ctrl, and the text that the other keys type.
TEST_F(ScreenTest, HandlesShortcutsOnEveryKeyboardLayout) {
  using Key = InputEvent::Key;
  constexpr SDL_Keycode kHamza = 0x624, kCyrillicC = 0x441;
  struct {
    const char* keyboard;
    SDL_Scancode place;
    SDL_Keycode letter;
    int mod;
    const char *composed, *text;
    Key key;
    const char* typed;
  } cases[] = {
      {"Arabic", SDL_SCANCODE_C, kHamza, KMOD_LCTRL, "", "ؤ", Key::kCopy, ""},
      {"Arabic", SDL_SCANCODE_C, kHamza, 0, "", "ؤ", Key::kNone, "ؤ"},
      {"Arabic, a figure", SDL_SCANCODE_1, SDLK_1, KMOD_RCTRL, "", "1", Key::kNone, ""},
      {"Russian", SDL_SCANCODE_V, 0x43c, KMOD_LCTRL, "", "м", Key::kPaste, ""},
      {"Russian, its C", SDL_SCANCODE_C, kCyrillicC, KMOD_LCTRL, "", "с", Key::kCopy, ""},
      {"French", SDL_SCANCODE_Q, SDLK_a, KMOD_LCTRL, "", "", Key::kSelectAll, ""},
      {"French", SDL_SCANCODE_A, SDLK_q, KMOD_LCTRL, "", "", Key::kNone, ""},
      {"Korean, a syllable ends", SDL_SCANCODE_A, SDLK_a, KMOD_LCTRL, "안", "안", Key::kSelectAll,
       "안"},
  };
  for (auto& c : cases) {
    SDL_Event event{};
    event.type = SDL_TEXTEDITING;
    SDL_strlcpy(event.edit.text, c.composed, sizeof(event.edit.text));
    Push(event);
    heard.clear();
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {.scancode = c.place, .sym = c.letter, .mod = Uint16(c.mod), .unused = 0};
    Push(event);
    event = {};
    event.type = SDL_TEXTINPUT;
    SDL_strlcpy(event.text.text, c.text, sizeof(event.text.text));
    if (*c.text) Push(event);
    Key key = Key::kNone;
    std::string typed;
    for (auto& e : heard)
      e.kind == InputEvent::Kind::kKey ? void(key = e.key) : void(typed += e.text);
    EXPECT_EQ(key, c.key) << c.keyboard;
    EXPECT_EQ(typed, c.typed) << c.keyboard;
  }
}

TEST_F(ScreenTest, RestoresPicturesAfterALostRenderer) {
  Picture(canvas, Plain(0xff0000), {0, 0}, {400, 400});
  loop::Frame(0.02);
  SDL_Event event{};
  event.type = SDL_RENDER_DEVICE_RESET;
  Push(event);
  EXPECT_EQ(At(0, 0), "ff0000");
}

// SDL's dummy driver, which it also chooses without a display.
TEST_F(ScreenTest, OpensNoWindowWithoutADisplay) {
  SDL_InitSubSystem(SDL_INIT_VIDEO);  // the graphics driver leaks when it is closed
  SDL_GL_LoadLibrary(nullptr);
  harness::ExpectFailure("there is no display");
  EXPECT_FALSE(Screen::Open({.title = "test", .width = 480, .height = 270}));
}

TEST_F(ScreenTest, DrawsLargePicturesWithoutAGraphicsDriver) {
  Screen::ResizeWindow(1920, 1080);
  Picture(canvas, Plain(0x00ff00, 2048), {0, 0}, {1400, 900})->node()->SetRotation(177);
  Picture(canvas, Plain(0xff0000), {0, 0}, {200, 200})->node()->SetRotation(10);
  SDL_Event event{};
  event.type = SDL_RENDER_DEVICE_RESET;
  setenv("SDL_RENDER_DRIVER", "software", 1);
  Push(event);
  EXPECT_EQ(At(0, 0), "ff0000");
  for (Vec2 corner : {Vec2{-600, 380}, {600, 380}, {-600, -380}, {600, -380}})
    EXPECT_EQ(At(corner.x, corner.y), "00ff00") << corner.x << " " << corner.y;
  unsetenv("SDL_RENDER_DRIVER");
  Push(event);
}

TEST_F(ScreenTest, ReducesOnlyTheWorldsSharpnessOnAProcessor) {
  Node* eye = Node::Create("eye");
  eye->Add<Camera>();
  auto sprite = [](uint32_t rgb, Vec2 at, float wide, int order) {
    Node* node = Node::Create("sprite");
    node->SetPosition(at);
    auto* made = node->Add<WorldSprite>();
    made->SetSprite(Plain(rgb));
    made->draw_size = {wide, 400};
    made->sorting_order = order;
    return made;
  };
  sprite(0xff0000, {-400, 0}, 400, 0);
  sprite(0xffffff, {-398, 0}, 4, 1);  // one pixel wide
  sprite(0x0000ff, {400, 0}, 400, 1)->inside_mask = true;
  Node* hole = Node::Create("hole");
  hole->SetPosition(Vec2{500, 0});
  hole->SetScale(50);
  hole->Add<WorldMask>()->sprite = Plain(0xff0000);
  Picture(canvas, Plain(0x00ff00), {2, 0}, {4, 400});
  Node* words = Node::Create("words");
  words->Add<WorldCanvas>()->sorting_layer = 1;
  Picture(words, Plain(0x00ff00), {-298, 0}, {4, 400});
  loop::Frame(0.02);
  const std::string line = At(-398, 0);
  device.sharpness = 0.5f;
  loop::Redraw();
  loop::Frame(0.02);
  EXPECT_EQ(line, "ffffff");
  EXPECT_NE(At(-398, 0), line) << "half a pixel is left of it";
  EXPECT_EQ(At(-560, 180), "ff0000") << "all stands in its place";
  EXPECT_EQ(At(-620, 0), "000000");
  EXPECT_EQ(At(500, 0), "0000ff");
  EXPECT_EQ(At(300, 0), "000000") << "the mask cuts";
  EXPECT_EQ(At(2, 0), "00ff00") << "the interface has all its pixels";
  EXPECT_EQ(At(-298, 0), "00ff00") << "and so have names in the world";
  EXPECT_EQ(At(-6, 0), "000000");
}

TEST(Sharpness, AdaptsToTheProcessor) {
  Sharpness sharpness;
  auto play = [&](int frames, double whole) {  // time to draw all pixels
    for (int i = 0; i < frames; i++)
      sharpness.AddFrameTime(whole * sharpness.RelativeResolution() *
                             sharpness.RelativeResolution());
    return sharpness.RelativeResolution();
  };
  EXPECT_EQ(play(100, 0.03), 1);
  play(1, 0.09);
  EXPECT_EQ(play(10, 0.03), 1) << "one late frame, as when pictures come";
  EXPECT_EQ(play(20, 0.05), 0.75f);
  EXPECT_EQ(play(300, 0.05), 0.75f) << "it doesn't go to and fro";
  EXPECT_EQ(play(3, 0.18), 0.5f) << "clouds are over soon";
  EXPECT_EQ(play(100, 0.02), 1);
}

}  // namespace
}  // namespace engine

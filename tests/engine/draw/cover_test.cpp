#include "engine/draw/cover.h"

#include "engine/core/behind.h"
#include "engine/data/json.h"
#include "engine/draw/figure.h"
#include "engine/draw/stage.h"

namespace engine {
namespace {

// A city with one house, and a window that darkens it.
struct Covers : Stage {
  void SetUp() override {
    Stage::SetUp();
    house = Picture(canvas, Plain(0xff0000), {-400, 0}, {100, 100})->node();
    Node* front = Node::Create("front");
    front->Add<Canvas>()->order = 1;
    button = Picture(front, Plain(0x0000ff), {0, 400}, {100, 100})->node();
    shade = Picture(front, Plain(0x000000, 4, 128), {}, {1920, 1080});
    shade->node()->Add<Cover>();
    window = Picture(front, Plain(0x00ff00), {}, {200, 200})->node();
    loop::Frame(2);  // long enough for the pictures of an earlier test
    Show();
  }
  // Draws a frame. Returns whether anything was drawn.
  static bool Show() {
    const int before = Screen::FramesDrawn();
    loop::Frame(0.02);
    return Screen::FramesDrawn() > before;
  }
  static int FramesIn(double seconds) {
    const int before = Screen::FramesDrawn();
    for (int i = 0; i < int(seconds * 50); i++) loop::Frame(0.02);
    return Screen::FramesDrawn() - before;
  }
  Node *house, *button, *window;
  Image* shade;
};

TEST_F(Covers, FreezeTheBackground) {
  EXPECT_EQ(At(-400, 0), "7f0000");
  EXPECT_EQ(At(0, 400), "00007f");
  EXPECT_FALSE(Show());
  house->SetPosition(Vec2{400, 0});
  button->Get<Image>()->SetColor({0, 0, 0, 1});
  Picture(house, Plain(0xffffff), {}, {300, 300});
  EXPECT_FALSE(Show()) << "nobody sees it";

  window->SetPosition(Vec2{0, 100});
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(0, 150), "00ff00");
  EXPECT_EQ(At(0, -50), "000000");
  EXPECT_EQ(At(-400, 0), "7f0000") << "as it was";
  EXPECT_EQ(At(400, 0), "000000");
  EXPECT_EQ(scene::TouchableNodesUnder({240, 135}).Count(), 0);

  shade->node()->Destroy();
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(400, 0), "ffffff") << "as it is now";
  EXPECT_EQ(At(-400, 0), "000000");
  house->SetPosition(Vec2{-400, 0});
  EXPECT_TRUE(Show());
}

// While a window stays open, the animations behind it cost nothing.
TEST_F(Covers, PauseDecorativeAnimationsUntilATouch) {
  auto* flame = Node::Create("flame", window)->Add<Figure>();
  flame->player.SetData(FigureData::Load("flame", Json::Parse(R"({
      "regions": {"a": [0, 0, 4, 4, 2, 2]}, "parts": [{"name": "tongue", "region": "a"}],
      "animations": {"burns": {"length": 1, "tracks": {"tongue": {"x": [0, 90, 0]}}}}})"),
                                         {Plain(0xff0000)->texture}));
  behind::RecordInputTime();
  EXPECT_GT(FramesIn(5), 200);
  FramesIn(3);
  EXPECT_EQ(FramesIn(5), 0);
  behind::RecordInputTime();
  EXPECT_GT(FramesIn(2), 80);
  flame->unscaled = true;
  FramesIn(8);
  EXPECT_GT(FramesIn(2), 80) << "it tells of something";
}

// Changes behind the window are still visible through the dark layer.
TEST_F(Covers, RefreshTheBackgroundEachSecond) {
  behind::RecordInputTime();
  EXPECT_EQ(FramesIn(3), 0) << "nothing changes";
  house->SetPosition(Vec2{400, 0});
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(400, 0), "7f0000");
  EXPECT_EQ(At(-400, 0), "000000");
  auto walk = [&](int seconds) {  // a figure walks through the street
    int drawn = 0;
    for (int i = 0; i < 50 * seconds; i++) {
      house->SetPosition(Vec2{float(i % 100), 0});
      drawn += Show();
    }
    return drawn;
  };
  EXPECT_NEAR(walk(2), 2, 1);
  EXPECT_LE(FramesIn(2), 1);

  // After a tap, changes of the state are visible at once.
  behind::RecordInputTime();
  behind::ExemptFromThrottle(button);
  house->SetPosition(Vec2{-400, 0});
  EXPECT_TRUE(Show());
  house->SetPosition(Vec2{400, 0});
  EXPECT_FALSE(Show());
  button->Get<Image>()->SetSprite(Plain(0x00ff00));
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(0, 400), "007f00");
  EXPECT_EQ(FramesIn(6), 0);
  EXPECT_NEAR(walk(20), 4, 1) << "a window that nobody touches costs next to nothing";
  behind::RecordInputTime();

  shade->node()->Get<Cover>()->opaque = true;
  loop::Redraw();
  Show();
  Screen::ResizeWindow(960, 540);
  Show();
  house->SetPosition(Vec2{400, 0});
  EXPECT_EQ(FramesIn(3), 0) << "nobody sees it";
}

// Frames may be skipped, so the cover may be gone when the next one is drawn.
TEST_F(Covers, ShowTheBackgroundWhenTheyClose) {
  shade->node()->DestroyNow();
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(-400, 0), "ff0000");
}

TEST_F(Covers, TakeNoPictureForAHiddenPage) {
  Node* clock = Picture(window, Plain(0xffffff), {}, {100, 100})->node();
  window->SetActive(false);
  EXPECT_TRUE(Show());
  clock->SetPosition(Vec2{0, 200});
  EXPECT_FALSE(Show());
  window->SetActive(true);
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(0, 200), "ffffff");
}

// Drawing elsewhere in between must not change the clip.
TEST_F(Covers, WorkWithMasksBehindThem) {
  Node* mask = Picture(canvas, Plain(0xffffff), {400, 0}, {200, 200})->node();
  mask->Add<Mask>()->by_picture = true;
  Picture(mask, Plain(0xff0000), {}, {400, 400});
  Picture(canvas, Plain(0x00ff00), {400, -300}, {100, 100});
  shade->node()->SetActive(false);
  Show();
  shade->node()->SetActive(true);
  Show();
  EXPECT_EQ(At(400, 0), "7f0000");
  EXPECT_EQ(At(520, 0), "000000");
  EXPECT_EQ(At(400, -300), "007f00");
}

TEST_F(Covers, SkipNodesBehindOpaqueOnes) {
  Node* page = Picture(shade->node()->parent(), Plain(0x00ff00, 4, 128), {}, {1920, 1080})->node();
  page->Add<Cover>()->opaque = true;
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(-400, 0), "008000");
  window->SetPosition(Vec2{0, 100});
  EXPECT_FALSE(Show()) << "lies behind as well";
  page->Destroy();
  EXPECT_TRUE(Show());
  EXPECT_EQ(At(-400, 0), "7f0000");
  EXPECT_EQ(At(0, 150), "00ff00");
}

TEST_F(Covers, DrawTheBackgroundUnlessFullyCovered) {
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"fades", [&] { shade->node()->Add<Group>()->SetAlpha(0.5f); }},
      {"slides",
       [&] {
         shade->node()->SetPosition(Vec2{160, 0});
       }},
      {"is small", [&] {
         shade->node()->SetSize({1600, 1080});
       }}};
  for (const auto& [what, change] : cases) {
    change();
    Show();
    house->SetPosition(house->position().xy() + Vec2{0, 10});
    EXPECT_TRUE(Show()) << what;
    shade->node()->GetOrAdd<Group>()->SetAlpha(1);
    shade->node()->SetPosition(Vec2{});
    shade->node()->SetSize({1920, 1080});
    Show();
    house->SetPosition(house->position().xy() - Vec2{0, 10});
    EXPECT_FALSE(Show()) << what;
  }
  // A new screen size needs a new picture.
  Screen::ResizeWindow(960, 540);
  Show();
  EXPECT_EQ(At(-400, 0), "7f0000");
}

}  // namespace
}  // namespace engine

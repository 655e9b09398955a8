#include "engine/draw/patches.h"

#include <SDL.h>

#include "engine/draw/device.h"
#include "engine/draw/random_stage.h"

namespace engine {
namespace {

// All pixels of the screen as 0xRRGGBB.
std::vector<uint32_t> Pixels() {
  std::vector<uint32_t> pixels;
  for (int y = 0; y < int(Screen::Size().y); y++)
    for (int x = 0; x < int(Screen::Size().x); x++) {
      const Color c = Screen::PixelAt(x, y);
      auto byte = [](float share) { return uint32_t(share * 255 + 0.5f); };
      pixels.push_back(byte(c.r) << 16 | byte(c.g) << 8 | byte(c.b));
    }
  return pixels;
}

// Lets the next frame be drawn whole, as after the window's contents were lost.
void Expose() {
  SDL_Event event{};
  event.type = SDL_WINDOWEVENT;
  event.window.event = SDL_WINDOWEVENT_EXPOSED;
  SDL_PushEvent(&event);
}

TEST_F(RandomStage, PartialFramesEqualWholeFrames) {
  Screen::ResizeWindow(240, 135);
  int same = 0;
  double drawn = 0;
  std::vector<uint32_t> before;
  for (int frame = 0; frame < 400; frame++) {
    for (int changes = Any(3); changes >= 0; changes--) Change();
    const double start = device.area;
    loop::Frame(0.02);
    drawn += device.area - start;
    const std::vector<uint32_t> parts = Pixels();
    Expose();
    loop::Frame(0);
    ASSERT_EQ(parts, Pixels()) << "frame " << frame;
    same += parts == std::exchange(before, parts);
  }
  EXPECT_LT(same, 200) << "hardly anything moves";
  EXPECT_LT(drawn, 200) << "more than half of each frame";
}

TEST_F(RandomStage, AGraphicsCardDrawsWholeFrames) {
  Screen::ResizeWindow(240, 135);
  for (int frame = 0; frame < 50; frame++) {
    Change();
    device.by_processor = false;
    const double start = device.area;
    loop::Redraw();
    loop::Frame(0.02);
    EXPECT_EQ(device.area - start, 1);
    const std::vector<uint32_t> by_card = Pixels();
    device.by_processor = true;
    Expose();
    loop::Frame(0);
    EXPECT_EQ(by_card, Pixels()) << "frame " << frame;
  }
}

TEST_F(RandomStage, AChangedLabelRedrawsNoOther) {
  Screen::ResizeWindow(240, 135);
  for (Image* image : images) image->node()->SetActive(false);
  const std::vector<Vec2> corners{{-800, 400}, {800, 400}, {-800, -400}, {800, -400}};
  for (size_t i = 0; i < 4; i++) {
    texts[i]->node()->SetPosition(corners[i]);
    texts[i]->SetText("10");
  }
  loop::Frame(5);
  for (const char* text : {"11", "12", "11"}) {  // the last one reuses a free area of the atlas
    const std::vector<uint32_t> before = Pixels();
    const double start = device.area;
    texts[0]->SetText(text);
    loop::Frame(5);
    EXPECT_LT(device.area - start, 0.25);
    EXPECT_NE(Pixels(), before);
  }
}

TEST(Patches, AreFewAndContainAllChanges) {
  Patches patches;
  auto draw = [&](float x, float y, uint64_t look) {
    patches.BeginFrame({1000, 600});
    patches.Add({0, 0, 1000, 600}, 1, {0, 0, 1000, 600});
    patches.Add({x, y, 20, 20}, look, {});
    patches.Add({900, 500, 20, 20}, look, {});
    return patches.TakeChanges();
  };
  auto area = [](const std::vector<SDL_Rect>& parts) {
    int sum = 0;
    for (const SDL_Rect& part : parts) sum += part.w * part.h;
    return sum;
  };
  EXPECT_EQ(area(draw(100, 100, 1)), 600000) << "at first, everything";
  EXPECT_EQ(draw(100, 100, 1).size(), 0u);
  const auto parts = draw(110, 100, 2);
  EXPECT_EQ(parts.size(), 2u);
  EXPECT_LT(area(parts), 10000);
  patches.Invalidate();
  EXPECT_EQ(area(draw(110, 100, 2)), 600000);
}

TEST(Patches, DrawWhatLiesBelowMovingThingsOnce) {
  using Target = Patches::Target;
  enum { kGround, kHouse, kWalker, kTree };
  Patches patches;
  const Rect all{0, 0, 320, 320}, house{100, 100, 100, 100};
  Rect walker{120, 120, 10, 10};
  const auto draw = [&](uint64_t house_look) {
    patches.BeginFrame({320, 320});
    patches.Add(all, 1, all);
    patches.Add(house, house_look, {});
    patches.Add(walker, uint64_t(walker.x), {});
    patches.Add(house, 3, {});
    patches.TakeChanges();
    return patches.PlanBackgroundRedraw();
  };
  const auto is_drawn = [&](Target target, int thing) {
    Patches::Areas areas;
    patches.Find(target, thing, thing == kGround ? all : thing == kWalker ? walker : house, areas);
    return areas.all || !areas.parts.empty();
  };
  draw(2);
  walker.x++;
  EXPECT_TRUE(draw(2)) << "now the walker is known to move";
  EXPECT_TRUE(is_drawn(Target::kBackground, kHouse));
  EXPECT_FALSE(is_drawn(Target::kBackground, kWalker));
  walker.x++;
  EXPECT_FALSE(draw(2));
  EXPECT_FALSE(is_drawn(Target::kScreen, kHouse));
  EXPECT_TRUE(is_drawn(Target::kScreen, kWalker));
  EXPECT_TRUE(is_drawn(Target::kScreen, kTree)) << "it is in front of the walker";
  draw(4);
  EXPECT_TRUE(is_drawn(Target::kScreen, kHouse)) << "it has changed";
}

}  // namespace
}  // namespace engine

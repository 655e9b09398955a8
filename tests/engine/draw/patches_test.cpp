#include "engine/draw/patches.h"

#include <SDL.h>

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

TEST_F(RandomStage, PartialFramesEqualWholeFrames) {
  Screen::Resize(240, 135);
  int same = 0;
  std::vector<uint32_t> before;
  for (int frame = 0; frame < 400; frame++) {
    for (int changes = Any(3); changes >= 0; changes--) Change();
    loop::Frame(0.02);
    const std::vector<uint32_t> parts = Pixels();
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_EXPOSED;
    SDL_PushEvent(&event);  // the window's contents were lost, so all of it is drawn
    loop::Frame(0);
    ASSERT_EQ(parts, Pixels()) << "frame " << frame;
    same += parts == std::exchange(before, parts);
  }
  EXPECT_LT(same, 200) << "hardly anything moves";
}

TEST(Patches, AreFewAndContainAllChanges) {
  Patches patches;
  auto draw = [&](float x, float y, uint64_t look) {
    patches.Begin({1000, 600});
    patches.Add({0, 0, 1000, 600}, 1, {0, 0, 1000, 600});
    patches.Add({x, y, 20, 20}, look, {});
    patches.Add({900, 500, 20, 20}, look, {});
    return patches.Changed();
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
  patches.Forget();
  EXPECT_EQ(area(draw(110, 100, 2)), 600000);
}

}  // namespace
}  // namespace engine

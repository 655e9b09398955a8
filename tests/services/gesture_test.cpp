// Dragging with one finger and zooming with two.
#include "engine/core/loop.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "services/core.h"
#include "services/input_manager.h"

namespace ostravel {

TEST(Gestures, DragAndZoom) {
  harness::Play play;
  ASSERT_TRUE(play.ToTitle());
  play.For(0.5);
  auto input = Core::input();
  List<float> steps;
  int zooms = 0;
  input->OnDrag.Add(Handler::Detached([&] { steps.Add(input->direct.x); }));
  input->OnZoom.Add(Handler::Detached([&] { zooms++; }));
  Vec2 at{1100, 700};
  auto frame = [] { loop::Frame(1.0 / 60); };
  auto move = [&](float x) {
    at.x += x;
    pointer::QueueMove(0, at);
    frame();
  };
  auto total = [&] {
    float sum = 0;
    for (float step : steps) sum += step;
    return sum;
  };

  // A slight movement is still a tap.
  pointer::QueuePress(0, at);
  frame();
  move(6);
  EXPECT_FALSE(input->IsDisable());
  pointer::QueueRelease(0, at);
  frame();
  frame();
  EXPECT_TRUE(steps.empty());

  // The map follows slow drags exactly.
  pointer::QueuePress(0, at);
  frame();
  for (int i = 0; i < 10; i++) move(3);
  EXPECT_FLOAT_EQ(total(), 30);
  EXPECT_TRUE(input->IsDisable());

  // After a quick release, the map keeps sliding.
  steps.clear();
  at.x += 40;
  pointer::QueueRelease(0, at);
  frame();
  EXPECT_TRUE(steps.empty());
  for (int i = 0; i < 60; i++) frame();
  ASSERT_EQ(steps.Count(), 34);
  EXPECT_FLOAT_EQ(steps[0], 33.6f);
  EXPECT_FALSE(input->easing);

  // Zooming keeps the center between the fingers. The finger that stays afterwards doesn't drag.
  steps.clear();
  pointer::QueuePress(0, {900, 600});
  pointer::QueuePress(1, {1000, 600});
  frame();
  pointer::QueueMove(0, {860, 600});
  pointer::QueueMove(1, {1040, 600});
  frame();
  EXPECT_GT(zooms, 0);
  EXPECT_NEAR(input->GetZoom(), 1.1f, 0.001f);
  EXPECT_FLOAT_EQ(input->GetZoomPosition().x, 950 - 960);

  // Slow zooming reaches the same size.
  float grown = 1;
  for (int x = 1; x <= 40; x++) {
    pointer::QueueMove(0, {float(860 - x), 600});
    pointer::QueueMove(1, {float(1040 + x), 600});
    frame();
    grown *= input->GetZoom();
  }
  EXPECT_NEAR(grown, 1.1f, 0.001f);
  pointer::QueueRelease(1, {1040, 600});
  frame();
  zooms = 0;
  at = {860, 600};
  move(50);
  move(50);
  pointer::QueueRelease(0, at);
  frame();
  frame();
  EXPECT_TRUE(steps.empty());
  EXPECT_EQ(zooms, 0);

  // A tutorial step blocks the map.
  input->blocked = true;
  pointer::QueuePress(0, at);
  frame();
  move(50);
  EXPECT_TRUE(steps.empty());
  pointer::QueueRelease(0, at);
  frame();
}

}  // namespace ostravel

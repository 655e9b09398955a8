#include "engine/ui/tween.h"

#include "stage.h"

namespace engine {
namespace {

struct TweenTest : Stage {
  TweenTest() { box = Box("box", {0, 0}, {100, 100}); }
  float X() { return box->position().x; }
  Ptr<Node> box;
};

TEST_F(TweenTest, StartsInTheFrameThatCreatedIt) {
  int done = 0;
  tween::Move(box.get(), {100, 0}, 1).Ease(Easing::kLinear).Delay(0.5f).Then({root.get(), [&] {
                                                                                done++;
                                                                              }});
  Frames(1, 0.1);  // earlier time doesn't count
  Pass(0.49);
  EXPECT_NEAR(X(), 0, 0.01f);
  Pass(0.51);
  EXPECT_NEAR(X(), 50, 0.01f);
  EXPECT_TRUE(tween::IsRunning(box.get()));
  Pass(0.6);
  EXPECT_FLOAT_EQ(X(), 100);
  EXPECT_FALSE(tween::IsRunning(box.get()));
  EXPECT_EQ(done, 1);

  tween::Move(box.get(), {0, 0}, 1).Ease(Easing::kLinear).Reverse();
  EXPECT_FLOAT_EQ(X(), 0);
  Frames(1);
  Pass(1.01);
  EXPECT_FLOAT_EQ(X(), 100);
}

TEST_F(TweenTest, EndsWithItsTargetOrWhenStopped) {
  int done = 0;
  Handler count(root.get(), [&] { done++; });
  tween::Move(box.get(), {100, 0}, 1).Ease(Easing::kLinear).Then(count);
  Frames(1);
  Pass(0.25);
  tween::Kill(box.get());
  Pass(0.25);
  EXPECT_NEAR(X(), 25, 0.01f);
  EXPECT_EQ(done, 0);

  tween::Move(box.get(), {100, 0}, 1).Then(count);
  tween::Kill(box.get(), true);
  EXPECT_FLOAT_EQ(X(), 100);
  EXPECT_EQ(done, 1);

  int shown = 0;
  tween::Number(box.get(), 0, 1, 10, [&](float) { shown++; }).Then(count);
  Frames(2);
  EXPECT_EQ(shown, 2);
  box->Destroy();
  Frames(3);
  EXPECT_EQ(shown, 2);
  EXPECT_EQ(done, 1);
}

TEST_F(TweenTest, LoopsAndSwings) {
  tween::Fade(box.get(), 0, 1).Ease(Easing::kLinear).Loops(2, true);
  Frames(1);
  Pass(0.9);
  EXPECT_NEAR(box->Get<Group>()->alpha(), 0.1f, 0.01f);
  Pass(0.9);
  EXPECT_NEAR(box->Get<Group>()->alpha(), 0.8f, 0.01f);
  Pass(0.9);
  EXPECT_FLOAT_EQ(box->Get<Group>()->alpha(), 1);

  box->SetScale(0.8f);
  float largest = 0;
  for (int blow = 0; blow < 3; blow++) {  // repeated taps must not add up
    tween::PunchScale(box.get(), 0.2f, 0.3f);
    Frames(4);
    largest = std::max(largest, box->scale().x);
  }
  EXPECT_GT(largest, 0.85f);
  EXPECT_LT(largest, 0.96f);
  Frames(30);
  EXPECT_FLOAT_EQ(box->scale().x, 0.8f);
}

TEST_F(TweenTest, EveryEasingReachesTheEnd) {
  for (int e = 0; e <= int(Easing::kOutExpo); e++) {
    EXPECT_EQ(Eased(Easing(e), 0), 0) << e;
    EXPECT_EQ(Eased(Easing(e), 1), 1) << e;
    float before = 0;
    for (int i = 1; i <= 1000; i++) {
      float now = Eased(Easing(e), float(i) / 1000);
      EXPECT_LT(std::abs(now - before), 0.05f) << e << " jumps at " << i;
      before = now;
    }
  }
}

}  // namespace
}  // namespace engine

// The clock, the phases of a frame, and coroutines.
#include "engine/core/loop.h"

#include "engine/core/node.h"
#include "engine/core/redraw_later.h"
#include "engine/core/sequence.h"
#include "harness/basic.h"

namespace engine {

struct Worker : Component {
  std::string done;
  bool open = false;
  int every = 0, fixed = 0;

  Sequence Inner(int count) {
    for (int i = 0; i < count; i++) {
      done += "i";
      co_await NextFrame();
    }
    if (count > 2) throw std::runtime_error("too many");
  }
  Sequence Outer() {
    done += "a";
    co_await Seconds(0.3f);
    done += "b";
    co_await Inner(2);
    done += "c";
    co_await Until(&open);
    done += "d";
    co_await EndOfFrame();
    done += "e";
  }
  Sequence Careful() {
    try {
      co_await Inner(3);
    } catch (const std::exception& e) {
      done += e.what();
    }
  }
  Sequence Careless() {
    co_await Inner(3);
    done += "never";
  }
  Sequence StopsItself() {
    done += "a";
    co_await NextFrame();
    StopSequences();
    done += "b";
    co_await NextFrame();
    done += "never";
  }
  void Count() { every++; }
  void CountFixed() { fixed++; }
};
FIELDS(Worker, Root)

class Loop : public testing::Test {
 protected:
  void SetUp() override {
    loop::Reset();
    worker = Node::Create("worker")->Add<Worker>();
  }
  void TearDown() override { loop::Reset(); }
  void Frames(int count) {
    for (int i = 0; i < count; i++) loop::Frame(0.1);
  }
  Worker* worker = nullptr;
};

TEST_F(Loop, KeepsTimeAndFixedSteps) {
  worker->EveryFrame(Callback<>(worker, &Worker::Count));
  worker->EveryFixedFrame(Callback<>(worker, &Worker::CountFixed));
  worker->node()->SetActive(false);  // subscriptions continue
  for (int i = 0; i < 100; i++) loop::Frame(0.02);
  EXPECT_EQ(worker->every, 100);
  EXPECT_EQ(worker->fixed, 20);
  EXPECT_NEAR(clock::Now(), 2, 1e-9);

  loop::Frame(5);  // a long pause gives one long frame
  EXPECT_NEAR(clock::Now(), 2.1, 1e-9);
  EXPECT_NEAR(clock::RealNow(), 7, 1e-9);
  clock::SetScale(0);
  loop::Frame(0.1);
  EXPECT_EQ(clock::Delta(), 0);
  EXPECT_EQ(worker->fixed, 21);
  worker->node()->Destroy();
  Frames(2);
}

TEST_F(Loop, RunsPhasesInOrder) {
  static std::string order;
  loop::On(Phase::kPaint, "test", [] { order += "p"; });
  loop::On(
      Phase::kInput, "test late", [] { order += "2"; }, 5);
  loop::On(Phase::kInput, "test", [] { order += "x"; });
  loop::On(Phase::kInput, "test", [] { order += "1"; });  // replaces the earlier one
  loop::Post([] { order += "0"; });
  loop::Frame(0.01);
  EXPECT_EQ(order, "012p");
  EXPECT_EQ(loop::SecondsToNextFrame(), 0) << "a picture just changed";
  Frames(4);
  EXPECT_EQ(order, "012p12121212") << "painted only after a change";
  EXPECT_GT(loop::SecondsToNextFrame(), 0.04);
  loop::Redraw();
  EXPECT_EQ(loop::SecondsToNextFrame(), 0);
  for (auto phase : {Phase::kPaint, Phase::kInput}) loop::On(phase, "test", [] {});
  loop::On(Phase::kInput, "test late", [] {});
}

TEST_F(Loop, DecorativeAnimationsShareFrames) {
  int painted = 0;
  loop::On(Phase::kPaint, "test", [&] { painted++; });
  RedrawLater::SetDeferredInterval(0.05);
  bool at_leisure = true;
  loop::On(Phase::kFrame, "test", [&] {
    const RedrawLater pace(at_leisure);
    loop::Redraw();
  });
  auto play = [&](int frames) {
    for (int frame = 0; frame < frames; frame++) loop::Frame(0.02);
    return std::exchange(painted, 0);
  };
  play(1);
  EXPECT_EQ(play(15), 5);
  EXPECT_NEAR(loop::SecondsToNextFrame(), 0.05, 1e-6)
      << "nobody needs a frame before the next deferred one";
  play(1);
  EXPECT_NEAR(loop::SecondsToNextFrame(), 0.03, 1e-6);
  loop::Redraw();
  EXPECT_EQ(loop::SecondsToNextFrame(), 0);
  EXPECT_EQ(play(1), 1) << "it holds nobody up";
  play(1);
  EXPECT_NEAR(loop::SecondsToNextFrame(), 0.03, 1e-6) << "a clock's tick keeps no one awake";
  at_leisure = false;
  EXPECT_EQ(play(12), 12);
  EXPECT_EQ(loop::SecondsToNextFrame(), 0);
  RedrawLater::SetDeferredInterval(0);
  for (auto phase : {Phase::kPaint, Phase::kFrame}) loop::On(phase, "test", [] {});
}

TEST_F(Loop, SequencesWait) {
  EXPECT_TRUE(worker->Run(worker->Outer()));
  EXPECT_EQ(worker->done, "a");
  Frames(2);
  EXPECT_EQ(worker->done, "a");
  Frames(1);
  EXPECT_EQ(worker->done, "abi");
  Frames(2);
  EXPECT_EQ(worker->done, "abiic");
  worker->open = true;
  Frames(1);
  EXPECT_EQ(worker->done, "abiicde");
}

TEST_F(Loop, SequencesRethrowFailures) {
  harness::ExpectFailure("Worker sequence: too many");
  worker->Run(worker->Careful());
  Frames(4);
  EXPECT_EQ(worker->done, "iiitoo many");
  worker->Run(worker->Careless());
  Frames(4);
  EXPECT_EQ(worker->done, "iiitoo manyiii");
}

TEST_F(Loop, SequencesEndWithTheirObject) {
  worker->Run(worker->Inner(9));
  worker->Run(worker->StopsItself());
  Frames(3);
  EXPECT_EQ(worker->done, "iaib") << "all of them stopped";
  worker->Run(worker->Inner(2));
  worker->node()->SetActive(false);
  EXPECT_FALSE(worker->Run(worker->Inner(2)));
  worker->node()->SetActive(true);
  Frames(3);
  EXPECT_EQ(worker->done, "iaibi");
}

}  // namespace engine

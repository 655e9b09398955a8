#include "engine/ui/pointer.h"

#include "engine/ui/double_tap.h"
#include "engine/ui/widgets.h"
#include "stage.h"

namespace engine {
namespace {

using Is = Touch::Phase;

// Takes touches only on its right half.
struct HalfField : Touchable {
  std::string seen;
  bool held = false;
  bool Wants(const Touch& touch) const override { return Screen::ToUnits(touch.begun).x > 0; }
  int TouchPriority(Vec2) const override { return held; }
  void OnDown(const Touch&) override { seen += "down ", held = true; }
  void OnUp(const Touch&, bool) override { seen += "up ", held = false; }
  void OnLost() override { seen += "lost ", held = false; }
};
FIELDS(HalfField, Touchable)

struct PointerTest : Stage {
  Button* MakeButton(const char* name, Vec2 at, Vec2 size, Node* parent = nullptr) {
    Button* button = Box(name, at, size, parent)->Add<Button>();
    button->OnClick.Add({root.get(), [this, name] { clicks += name; }});
    return button;
  }
  std::string clicks;
};

TEST_F(PointerTest, ReportsEveryPhaseOfAShortTouch) {
  pointer::QueuePress(3, {100, 50});
  pointer::QueueMove(3, {120, 50});
  pointer::QueueMove(3, {140, 60});
  pointer::QueueRelease(3, {140, 60});
  std::string seen;
  for (int i = 0; i < 4; i++) {
    Frames(1);
    for (const Touch& t : pointer::Touches())
      seen += std::to_string(int(t.phase)) + ":" + std::to_string(int(t.delta.x)) + " ";
  }
  EXPECT_EQ(seen, "0:0 3:40 ");
  EXPECT_EQ(pointer::Position(), (Vec2{140, 60}));

  pointer::QueuePress(0, {10, 10});
  Frames(1);
  pointer::QueueCancel();
  Frames(1);
  EXPECT_EQ(pointer::Touches()[0].phase, Is::kCancelled);
  Frames(1);
  EXPECT_TRUE(pointer::Touches().empty());
}

TEST_F(PointerTest, GivesATapToTheNearestParentThatTakesIt) {
  MakeButton("row ", {0, 0}, {400, 100});
  Node* icon = Box("icon", {100, 0}, {50, 50}, root->Child("row "));
  MakeButton("plus ", {-100, 0}, {50, 50}, root->Child("row "));
  Tap({100, 0});   // the icon doesn't take taps itself
  Tap({-100, 0});  // the button takes the tap, not its row
  Tap({0, 200});   // nothing takes it
  EXPECT_EQ(clicks, "row plus ");

  pointer::QueueMove(0, Screen::ToPixels({100, 0}));
  Frames(1);
  icon->tag = "Guard";
  EXPECT_TRUE(pointer::Over(icon));
  EXPECT_TRUE(pointer::IsOverTag("Guard"));
  EXPECT_FALSE(pointer::Over(root.get()));

  Node* veil = Box("veil", {0, 0}, {1920, 1080});
  Tap({0, 0});
  EXPECT_EQ(clicks, "row plus ");
  veil->Add<Group>()->SetTouchable(false);
  Tap({0, 0});
  EXPECT_EQ(clicks, "row plus row ");
}

TEST_F(PointerTest, ClicksOnlyWhenPressAndReleaseHitTheSameButton) {
  Button* a = MakeButton("a", {-200, 0}, {100, 100});
  MakeButton("b", {200, 0}, {100, 100});
  Down({-200, 0});
  EXPECT_TRUE(a->IsPressed());
  Move({200, 0});
  Up({200, 0});
  EXPECT_FALSE(a->IsPressed());
  EXPECT_EQ(clicks, "");

  Down({-200, 0});  // hidden while it is pressed
  a->node()->SetActive(false);
  Frames(1);
  EXPECT_FALSE(a->IsPressed());
  Up({-200, 0});
  a->node()->SetActive(true);

  Down({-200, 0});  // destroyed while it is pressed
  a->node()->Destroy();
  Up({-200, 0});
  EXPECT_EQ(clicks, "");
}

TEST_F(PointerTest, DoesntClickDuringAPinch) {
  MakeButton("tower", {100, 0}, {100, 100});
  for (Vec2 first : {Vec2{80, 0}, Vec2{-300, 0}}) {  // on the tower, and on the ground
    Down(first, 1);
    Down({100, 0}, 2);
    Move(first - Vec2{20, 0}, 1);
    Up(first, 1);
    Up({100, 0}, 2);
  }
  EXPECT_EQ(clicks, "");
}

// The thumb that holds a phone may touch the screen's edge.
TEST_F(PointerTest, IgnoresARestingThumb) {
  HalfField* field = Box("field", {0, 0}, {1920, 1080})->Add<HalfField>();
  Down({-900, -300}, 1);
  Down({100, 0}, 2);
  Move({-880, -300}, 1);  // moves slightly
  Move({170, 0}, 2);
  Up({170, 0}, 2);
  Up({-880, -300}, 1);
  EXPECT_EQ(field->seen, "down up ");
}

TEST_F(PointerTest, SimulatesASecondFingerWithTheMouse) {
  auto apart = [] {
    const auto& t = pointer::Touches();
    return t.Count() < 2 ? 0 : (Screen::ToUnits(t[0].at) - Screen::ToUnits(t[1].at)).Length();
  };
  MakeButton("tower", {0, 0}, {800, 800});
  for (float steps : {1.f, -2.f}) {
    pointer::ScrollOrZoom(Screen::ToPixels({50, 20}), steps);
    Frames(1);
    float first = apart(), last = first;
    EXPECT_GT(first, 0);
    for (int i = 0; i < 30; i++) {
      Frames(1);
      if (apart() > 0) last = apart();
    }
    EXPECT_NEAR(last - first, 80 * steps, 0.1f);
    EXPECT_TRUE(pointer::Touches().empty());
  }
  pointer::QueuePress(0, Screen::ToPixels({30, 40}), true);
  Frames(1);
  EXPECT_NEAR(apart(), 100, 0.1f);
  Move({60, 80});
  EXPECT_NEAR(apart(), 200, 0.1f);
  Up({60, 80});
  Frames(1);
  EXPECT_TRUE(pointer::Touches().empty());
  EXPECT_EQ(clicks, "");
}

// The second tap of a double tap that closes a window must not hit what is behind it.
TEST_F(PointerTest, IgnoresTheSecondTapOnANewTarget) {
  MakeButton("behind ", {0, 0}, {1000, 1000});
  Button* front = MakeButton("front ", {0, 0}, {100, 100});
  auto close = [&](double hitch) {
    clicks.clear();
    front->node()->SetActive(true);
    Down({0, 0});
    pointer::QueueRelease(0, Screen::ToPixels({0, 0}));
    Frames(1, hitch);
  };
  front->OnClick.Add({root.get(), [&] {
                        front->node()->SetActive(false);
                        pointer::MarkViewChanged();
                      }});
  close(0.01);
  Tap({5, 5});
  EXPECT_EQ(clicks, "front ");
  Tap({200, 0});
  EXPECT_EQ(clicks, "front behind ") << "another place is another wish";
  close(0.01);
  Frames(1, 0.31);
  Tap({0, 0});
  EXPECT_EQ(clicks, "front behind ") << "and so is a later tap";
  close(0.01);
  pointer::QueuePress(0, Screen::ToPixels({0, 0}));  // before the new frame was visible
  Frames(1, 0.5);
  Up({0, 0});
  EXPECT_EQ(clicks, "front ");
}

// The reply to the first tap closes the window right before the second one.
TEST_F(PointerTest, IgnoresTapsWhereAWindowHasJustClosed) {
  MakeButton("behind ", {0, 0}, {1000, 1000});
  Button* front = MakeButton("front ", {0, 0}, {100, 100});
  Tap({0, 0});
  Frames(1, 0.4);
  front->node()->SetActive(false);
  pointer::MarkViewChanged();
  Frames(1, 0.2);
  Tap({5, 5});
  EXPECT_EQ(clicks, "front ");
  Frames(1, 0.2);
  Tap({0, 0});
  EXPECT_EQ(clicks, "front behind ");
}

// On a busy machine, a window may take long to open. Taps from before it was visible don't close
// it, and don't pay again.
TEST_F(PointerTest, IgnoresAllTapsFromBeforeASlowFrameWasVisible) {
  const Vec2 at = Screen::ToPixels({0, 0});
  auto tap_three_times = [&] {
    Down({0, 0});
    pointer::QueueRelease(0, at);
    Frames(1);
    for (int i = 0; i < 2; i++) pointer::QueuePress(0, at), pointer::QueueRelease(0, at);
    Frames(1, 0.6);
    Frames(5);
  };
  Button* open = MakeButton("open ", {0, 0}, {400, 100});
  Button* back = MakeButton("back ", {0, 0}, {1000, 1000});
  back->node()->SetActive(false);
  open->OnClick.Add({root.get(), [&] {
                       back->node()->SetActive(true);
                       pointer::MarkViewChanged();
                       pointer::MarkOpened(back->node());
                     }});
  tap_three_times();
  EXPECT_EQ(clicks, "open ");
  Tap({0, 0});
  EXPECT_EQ(clicks, "open back ");

  Frames(1, 1);
  clicks.clear();
  Button* buy = MakeButton("buy ", {0, 0}, {400, 100});
  buy->OnClick.Add({root.get(), [&] { pointer::MarkResultShown(pointer::CurrentTapId()); }});
  tap_three_times();
  EXPECT_EQ(clicks, "buy ");
  Tap({0, 0});
  EXPECT_EQ(clicks, "buy buy ");
}

// "Yes, delete" appears in the place of "Delete".
TEST_F(PointerTest, IgnoresADoubleTapOnANewButton) {
  Button* yes = MakeButton("yes ", {0, 0}, {100, 100});
  Button* ask = MakeButton("ask ", {0, 0}, {100, 100});
  MakeButton("beside ", {0, 100}, {100, 100});
  yes->node()->SetActive(false);
  ask->OnClick.Add({root.get(), [&] {
                      ask->node()->SetActive(false);
                      yes->node()->SetActive(true);
                    }});
  Tap({0, 40});
  Tap({0, 40});
  EXPECT_EQ(clicks, "ask ");
  Tap({0, 60});
  EXPECT_EQ(clicks, "ask beside ") << "that was there before";
  Frames(1, 0.4);
  Tap({0, 40});
  EXPECT_EQ(clicks, "ask beside yes ");
}

// A quick second tap must not pay again.
TEST_F(PointerTest, IgnoresTapsUntilTheResultIsVisible) {
  Button* buy = MakeButton("buy ", {0, 0}, {400, 100});
  MakeButton("other ", {0, 300}, {400, 100});
  int tap = 0;
  buy->OnClick.Add({root.get(), [&] { tap = pointer::CurrentTapId(); }});
  Tap({0, 0});
  Tap({0, 0});  // the reply hasn't come yet
  pointer::MarkResultShown(tap);
  Tap({0, 0});
  Tap({100, 0});
  EXPECT_EQ(clicks, "buy buy ");
  Frames(1, 0.5);
  Tap({0, 0});
  EXPECT_EQ(clicks, "buy buy buy ");
  Tap({0, 300});
  pointer::MarkResultShown(tap);
  Tap({0, 300});
  Tap({0, 0});
  EXPECT_EQ(clicks, "buy buy buy other other buy ") << "who taps elsewhere has seen it";
}

}  // namespace
}  // namespace engine

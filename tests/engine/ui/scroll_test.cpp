#include "engine/ui/widgets.h"
#include "stage.h"

namespace engine {
namespace {

struct ScrollTest : Stage {
  // A view of 400 by 400 with content of this size, scrolled to the top.
  Scroll* Make(Vec2 content, Node* parent = nullptr) {
    Node* window = Box("window", {0, 0}, {400, 400}, parent);
    Node* inner = Box("content", {0, 0}, content, window);
    Scroll* scroll = window->Add<Scroll>();
    scroll->content = inner;
    scroll->vertical = content.y > 400;
    scroll->horizontal = content.x > 400;
    scroll->SetPosition({0, 1});
    Frames(1);
    return scroll;
  }
  static float Y(Scroll* s) { return s->content->position().y; }
};

TEST_F(ScrollTest, TakesATouchFromAButtonWhenItMoves) {
  Scroll* scroll = Make({400, 1000});
  Button* button = Box("button", {0, 400}, {300, 200}, scroll->content.get())->Add<Button>();
  int clicks = 0;
  button->OnClick.Add({root.get(), [&] { clicks++; }});

  Down({0, 0});
  Move({0, 8});  // fingers tremble during a tap
  EXPECT_TRUE(button->IsPressed());
  Up({0, 8});
  EXPECT_EQ(clicks, 1);
  EXPECT_FLOAT_EQ(scroll->Position().y, 1);

  Down({0, 0});
  Move({40, 5});  // sideways, which this list ignores
  EXPECT_TRUE(button->IsPressed());
  Move({40, 60});
  EXPECT_FALSE(button->IsPressed());
  Move({40, 160});
  EXPECT_NEAR(scroll->Position().y, 1 - 100.f / 600, 0.01f);
  Up({0, 0});
  EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, SlidesEquallyAtAnyFrameRate) {
  float reached[2];
  for (int i : {0, 1}) {
    Scroll* scroll = Make({400, 20000});
    const int fast = i + 1;
    float start = Y(scroll);
    Drag({0, -150}, {0, 150}, 6 * fast, 0.02 / fast);
    pointer::QueueRelease(0, Screen::ToPixels({0, 150}));
    Frames(1, 0.02 / fast);
    EXPECT_GT(scroll->velocity().y, 1000);
    for (int f = 0; f < 250 * fast; f++) loop::Frame(0.02 / fast);
    EXPECT_EQ(scroll->velocity(), Vec2{});
    reached[i] = Y(scroll) - start;
    scroll->node()->DestroyNow();
  }
  EXPECT_GT(reached[0], 700);
  EXPECT_NEAR(reached[0], reached[1], reached[0] * 0.12f);
}

TEST_F(ScrollTest, BouncesBackAtItsEnd) {
  Scroll* scroll = Make({400, 1000});
  float top = Y(scroll);
  Drag({0, 150}, {0, -150}, 10);
  float pulled = top - Y(scroll);
  EXPECT_GT(pulled, 60);
  EXPECT_LT(pulled, 200);
  Frames(20);  // held still
  EXPECT_FLOAT_EQ(top - Y(scroll), pulled);
  Move({0, 150});  // a drag back to the start isn't a drag in the end
  EXPECT_NEAR(Y(scroll), top, 35);
  Move({0, -150});
  Up({0, -150});
  Frames(90);
  EXPECT_NEAR(Y(scroll), top, 0.01f);

  scroll->SetVertical(0);
  EXPECT_NEAR(Y(scroll), top + 600, 0.01f);
  scroll->content->SetSize({400, 800});  // fewer rows
  Frames(90);
  EXPECT_NEAR(scroll->Position().y, 0, 0.001f);

  scroll->movement = Scroll::Movement::kClamped;
  Drag({0, -150}, {0, 150}, 5);
  EXPECT_NEAR(scroll->Position().y, 0, 0.001f);
  scroll->movement = Scroll::Movement::kUnrestricted;
  Move({0, 160});
  Move({0, 190});
  Up({0, 190});
  Frames(90);
  EXPECT_LT(scroll->Position().y, 0);
}

TEST_F(ScrollTest, DoesntMoveSmallContent) {
  Scroll* scroll = Make({400, 100});
  scroll->vertical = true;
  scroll->content->SetPlacement({{0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {}, {400, 100}});
  Frames(10);
  EXPECT_FLOAT_EQ(scroll->content->WorldRect().top(), 200);
  scroll->content->SetPosition(Vec2{0, 120});  // moved by code before any touch
  Frames(90);
  EXPECT_FLOAT_EQ(scroll->content->WorldRect().top(), 200);
}

TEST_F(ScrollTest, WorksInsideAnotherScrollArea) {
  Scroll* pages = Make({1600, 400});
  Scroll* list = Make({400, 1000}, pages->content.get());
  list->node()->SetWorldPosition({0, 0, 0});
  float place = pages->content->position().x;

  Drag({100, 0}, {-100, 0}, 5);
  EXPECT_LT(pages->content->position().x, place - 100);
  EXPECT_FLOAT_EQ(list->Position().y, 1);
  Up({-100, 0});
  pages->SetPosition({0, 1});
  place = pages->content->position().x;

  Drag({0, -100}, {0, 100}, 5);
  EXPECT_FLOAT_EQ(pages->content->position().x, place);
  EXPECT_LT(list->Position().y, 0.9f);
  Up({0, 100});

  list->locked = true;
  list->Stop();
  float still = list->Position().y;
  Drag({0, -100}, {0, 100}, 5);
  EXPECT_FLOAT_EQ(list->Position().y, still);
}

TEST_F(ScrollTest, ScrollsWithTheWheelAndUpdatesItsBar) {
  Scroll* scroll = Make({400, 1000});
  Node* track = Node::Create("track", scroll->node());
  track->SetSize({14, 400});
  Node* thumb = Node::Create("thumb", track);
  scroll->bar = thumb;
  pointer::ScrollOrZoom(Screen::ToPixels({0, 0}), -2);
  Frames(120);
  EXPECT_NEAR(scroll->Position().y, 1 - 240.f / 600, 0.05f);
  EXPECT_TRUE(pointer::Touches().empty());
  EXPECT_NEAR(thumb->placement().anchor_min.y, scroll->Position().y * 0.6f, 0.01f);
  EXPECT_NEAR(thumb->placement().anchor_max.y, scroll->Position().y * 0.6f + 0.4f, 0.01f);
  scroll->content->SetSize({400, 300});
  Frames(2);
  EXPECT_FALSE(track->active());
}

}  // namespace
}  // namespace engine

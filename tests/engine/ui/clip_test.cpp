#include "engine/ui/clip.h"

#include "engine/core/loop.h"
#include "engine/draw/canvas.h"
#include "harness/basic.h"

namespace engine {

TEST(Clips, PlayWithoutMovingTheWindow) {
  Node* window = Node::Create("window");
  window->SetPosition(Vec2{30, 40});
  auto* animation = window->Add<Animation>();
  for (auto& clip : Clip::Parse(harness::ReadSource("assets/clips.xml"), "clips.xml"))
    animation->Add(clip);

  EXPECT_FALSE(animation->Play("Unknown"));
  EXPECT_TRUE(animation->Play("PopupOpen"));
  EXPECT_FLOAT_EQ(window->scale().x, 0.9f) << "from the first picture on";
  for (int i = 0; i < 10; i++) loop::Frame(0.02);
  EXPECT_FLOAT_EQ(window->scale().x, 1);
  EXPECT_FALSE(animation->playing());

  animation->Play("PageSlideIn");
  EXPECT_GT(window->position().x, 100);
  EXPECT_EQ(window->Get<Group>()->alpha(), 0);
  loop::Frame(0.02);
  // code moves the window during the animation
  window->SetPosition(window->position() + Vec3(5, 0));
  for (int i = 0; i < 10; i++) loop::Frame(0.02);
  EXPECT_NEAR(window->position().x, 35, 0.01);
  EXPECT_EQ(window->Get<Group>()->alpha(), 1);

  for (int i = 0; i < 2; i++) {  // a text that was faded out must be visible the next time
    animation->Play("floating_word");
    EXPECT_EQ(window->Get<Group>()->alpha(), 1);
    for (int step = 0; step < 60; step++) loop::Frame(0.02);
    EXPECT_EQ(window->Get<Group>()->alpha(), 0);
  }
  loop::Reset();
}

}  // namespace engine

// Animations: nodes that appear, move, shake and disappear.
#include <chrono>
#include <future>
#include <thread>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/draw/ahead.h"
#include "engine/draw/screen.h"
#include "harness/stage.h"
#include "state/resource_manager.h"
#include "ui/animated_button.h"
#include "ui/appearance_effect.h"
#include "ui/cloud_cover.h"
#include "ui/controls.h"
#include "ui/shaking.h"
#include "ui/spine_object.h"
#include "ui/tween_manager.h"
#include "ui/tweens.h"
#include "ui/waypoint_mover.h"

namespace ostravel {

class TestWalker : public SpineWaypointMover {
 public:
  using SpineWaypointMover::StopRunning;
};
FIELDS(TestWalker, SpineWaypointMover)

struct Effects : Stage {
  Node* Thing(Vec2 at = {100, 50}) {
    Node* node = Node::Create("thing", FindNode("View"));
    node->SetPosition(at);
    return node;
  }
};

TEST_F(Effects, EndInPlace) {
  struct {
    const char* kind;
    float value;
    Vec2 from;
    float scale;  // shortly after the start
  } cases[] = {{"slide_up", 40, {100, 10}, 1},   {"slide_down", 40, {100, 90}, 1},
               {"slide_left", 40, {140, 50}, 1}, {"slide_right", 40, {60, 50}, 1},
               {"scale", 0.5f, {100, 50}, 0.5f}, {"none", 0, {100, 50}, 1}};
  clock::SetScale(0);  // windows also open while game time stands still
  for (auto& c : cases) {
    Node* node = Thing();
    node->SetActive(false);
    auto* effect = node->Add<AppearanceEffect>();
    effect->kind = c.kind;
    effect->value = c.value;
    effect->delayTime = 0.2f;
    node->SetActive(true);
    Pass(0.1);
    EXPECT_EQ(node->Get<Group>()->alpha(), 0) << c.kind;
    Pass(0.1);
    Frames(2, 0.001);
    EXPECT_NEAR(node->position().x, c.from.x, 3) << c.kind;
    EXPECT_NEAR(node->position().y, c.from.y, 3) << c.kind;
    EXPECT_NEAR(node->scale().x, c.scale, 0.05) << c.kind;
    // Restarted in the middle, the node returns to its place.
    Pass(0.05);
    effect->Play(0);
    Pass(0.4);
    EXPECT_EQ(node->position(), Vec3(100, 50)) << c.kind;
    EXPECT_EQ(node->scale().x, 1) << c.kind;
    EXPECT_EQ(node->Get<Group>()->alpha(), 1) << c.kind;
  }
  clock::SetScale(1);
}

// A button is pressed while it is still appearing.
TEST_F(Effects, FinishQuicklyWhenPressed) {
  Node* node = Thing();
  auto* effect = node->Add<AppearanceEffect>();
  effect->kind = "scale";
  effect->value = 0.5f;
  effect->Play();
  Pass(0.05);
  auto* button = node->Add<AnimatedButton>();
  Pass(0.08);
  button->OnPointerDown();
  Pass(0.03);
  button->OnPointerUp();
  Pass(0.4);
  EXPECT_EQ(node->Get<Group>()->alpha(), 1);
  EXPECT_EQ(node->scale().x, 1);
}

TEST_F(Effects, AnimateAllPartsOfAPage) {
  auto* page = Thing()->Add<UIPage>();
  auto* part = Node::Create("part", page->node())->Add<AppearanceEffect>();
  part->onEnablePlay = false;
  part->InitPlay();
  page->SetVisible(false);
  page->SetVisible(true, 0.2f);
  Pass(0.1);
  EXPECT_EQ(part->node()->Get<Group>()->alpha(), 0);
  // If it is hidden during the animation, it is in place the next time.
  page->SetVisible(false);
  page->node()->SetActive(true);
  EXPECT_EQ(part->node()->Get<Group>()->alpha(), 1);
}

// A slow phone would show black behind the clouds otherwise.
TEST_F(Effects, LoadTheCloudsBeforeTheSceneCloses) {
  Screen::SetUnseen(false);
  const std::vector<uint8_t> pixels(16, 255);
  const std::string file = Texture::FromPixels(2, 2, pixels.data())->Png();
  std::promise<void> readable;
  const auto sky = Texture::LoadLazily(file, [file, gate = readable.get_future().share()] {
    gate.wait();
    return file;
  });
  ahead::Prefetch(Sprite::Whole(sky));
  bool gone = false;
  CloudCover::Close(Handler::Detached([&] { gone = true; }));
  Pass(2);
  EXPECT_FALSE(gone);
  readable.set_value();
  for (int i = 0; i < 20000 && !gone; i++) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    Frames(1, 0.001);
  }
  EXPECT_TRUE(gone);
  CloudCover::Remove();
}

TEST_F(Effects, MoveStraightAndEndOnce) {
  auto tween = Core::tween();
  Node *seen = Thing(), *hidden = Thing(), *stopped = Thing();
  seen->SetPosition(Vec3{0, 0, 5});
  int ends = 0;
  Handler end = Handler::Detached([&] { ends++; });
  tween->MoveLocal(seen, {100, 200, 0}, 0.5f, end);
  tween->MoveLocal(hidden, {100, 200, 0}, 0.5f, end);
  tween->Remove(tween->MoveLocal(stopped, {0, 0, 0}, 0.5f, end));
  Pass(0.25);
  EXPECT_NEAR(seen->position().y, 100, 21);
  hidden->SetActive(false);
  Pass(0.4);
  EXPECT_EQ(seen->position(), Vec3(100, 200, 5));
  EXPECT_EQ(stopped->position(), Vec3(100, 50));
  EXPECT_EQ(ends, 1);

  tween->MoveLocalY(seen, 20, 0);
  tween->ScaleY(seen, 3, 0);
  Pass(0.1);
  EXPECT_EQ(seen->position(), Vec3(100, 20, 5));
  EXPECT_EQ(seen->scale(), Vec3(1, 3, 1));

  seen->SetRotation(10);
  tween->Rotate(seen, {0, 0, 350}, 0);
  Pass(0.1);
  EXPECT_NEAR(seen->rotation().z, -10, 0.01);  // the shorter direction

  // MoveTween is a component of the object that it moves.
  clock::SetScale(0);
  seen->Add<MoveTween>()->Set({0, 0, 5}, 0.3f, end, true);
  Pass(0.4);
  clock::SetScale(1);
  EXPECT_EQ(seen->position(), Vec3(0, 0, 5));
  EXPECT_EQ(ends, 2);
  EXPECT_EQ(seen->Get<MoveTween>(), nullptr);
  auto* sprite = seen->Add<WorldSprite>();
  seen->Add<AlphaTween>()->Set(0, 0.3f, end);
  seen->Add<ScaleTween>()->Set({2, 2, 2}, 0.3f, end);
  Pass(0.4);
  EXPECT_EQ(sprite->color(), Color(1, 1, 1, 0));
  EXPECT_EQ(seen->scale().x, 2);
  EXPECT_EQ(ends, 4);
}

TEST_F(Effects, RemoveFiguresAfterTheirLastLoop) {
  Node* node = Thing();
  auto* figure = node->Add<WorldFigure>();
  auto* object = node->Add<SpineObject>();
  EXPECT_EQ(object->PlayOnce("animation"), 0);  // the figure isn't loaded yet
  object->Load("gui", "loading");
  const std::string first = object->GetFirstAnim();
  ASSERT_NE(first, "");
  object->Play(first);
  Pass(0.2);
  const float at = figure->player.time();
  EXPECT_GT(at, 0);
  object->Load("gui", "loading");
  object->Play(first);
  EXPECT_EQ(figure->player.time(), at);
  object->currentAnim.clear();
  bool over = false;
  const float length = object->PlayOnce(first, Handler::Detached([&] { over = true; }));
  ASSERT_GT(length, 0);
  Ptr<Node> kept = node;
  Pass(length - 0.1);
  EXPECT_TRUE(kept);
  Pass(0.2);
  EXPECT_FALSE(kept);
  EXPECT_TRUE(over);
}

// Each call has its own timer, and all of them call the last handler.
TEST_F(Effects, CallTheLastHandlerOfAFigure) {
  Node* node = Thing();
  auto* figure = node->Add<Figure>();
  auto* ani = node->Add<objSpineAni>();
  ani->SetSpine("gui", "loading");
  ASSERT_TRUE(figure->player.data());
  const std::string name = figure->player.data()->Animations()[0];
  int first = 0, second = 0;
  const float length = ani->PlayAnimation(name, Handler::Detached([&] { first++; }));
  ani->PlayAnimation(name, Handler::Detached([&] { second++; }));
  Pass(length + 0.1);
  EXPECT_EQ(first, 0);
  EXPECT_EQ(second, 2);
  ani->PlayAnimation(name, Handler::Detached([&] { second++; }));
  node->Destroy();
  Pass(length + 0.1);
  EXPECT_EQ(second, 2);
}

TEST_F(Effects, TurnWalkersInTheirDirection) {
  struct {
    float angle;
    int direction;
  } cases[] = {{90, 0}, {0, 90}, {-90, 180}, {180, 270}, {-179, 270}, {45, 45}, {100, 0}};
  for (auto& c : cases) EXPECT_EQ(WaypointMover::Direction(c.angle), c.direction) << c.angle;

  Node* node = Thing({0, 0});
  auto* figure = node->Add<objSpineAni>();
  figure->animationName = "farmer_idle_000";
  auto* walker = node->Add<TestWalker>();
  walker->speed = 100;
  bool there = false;
  walker->OnArrive = Handler::Detached([&] { there = true; });
  walker->Walk({{100, 0}, {100, 100}, {100, 100}});
  Pass(0.5);
  EXPECT_EQ(figure->animationName, "farmer_walk_090");
  EXPECT_NEAR(node->position().x, 50, 6);
  Pass(1);
  EXPECT_EQ(figure->animationName, "farmer_walk_000");
  Pass(1);
  EXPECT_EQ(figure->animationName, "farmer_idle_000");
  EXPECT_EQ(node->position(), Vec3(100, 100));
  EXPECT_TRUE(there);
  walker->StopRunning(7);  // stops where it is
  EXPECT_EQ(figure->animationName, "farmer_idle_007");
  walker->endless = true;
  walker->Walk({{100, 100}});
  Pass(0.2);  // a route without length ends at once
  EXPECT_TRUE(walker->IsRunning());
}

TEST_F(Effects, EndAShakeInPlace) {
  Node* node = Thing();
  auto* camera = node->Add<ShakeCamera>();
  Frames(2);
  camera->ShakeS();
  camera->ShakeL();
  int moved = 0;
  for (int i = 0; i < 20; i++) {
    Frames(1);
    const Vec3 off = node->position() - Vec3{100, 50};
    EXPECT_LE(std::max(std::abs(off.x), std::abs(off.y)), 12.01f);
    moved += off != Vec3{};
  }
  EXPECT_EQ(moved, 15);
  camera->Destroy();

  auto* shaker = node->Add<Shaker>();
  shaker->Shake(4, 0.5f, false);
  Pass(0.3);
  shaker->Shake(4, 0.5f, true);  // from the resting position, not the shaken one
  Pass(0.6);
  EXPECT_EQ(node->position(), Vec3(100, 50));
  EXPECT_FALSE(node->active());
}

TEST_F(Effects, ScaleButtonsAroundTheirCenter) {
  Node* node = Thing();
  node->SetSize({200, 100});
  node->SetPivot({0, 1});
  auto pressed = [&](bool down) {
    auto* button = node->Get<AnimatedButton>();
    down ? button->OnPointerDown() : button->OnPointerUp();
    Pass(0.2);
    return node->WorldRect();
  };
  node->Add<AnimatedButton>();
  node->SetScale(0.8f);  // a screen may scale it later
  const Rect rest = node->WorldRect();
  for (int i = 0; i < 2; i++) {
    const Rect large = pressed(true);
    EXPECT_NEAR(large.w, rest.w * 1.1f, 0.1);
    EXPECT_NEAR(large.center().x, rest.center().x, 0.1);
    EXPECT_NEAR(large.center().y, rest.center().y, 0.1);
    if (i == 0) {
      pressed(false);
    } else {  // hidden while pressed, it appears in its normal size
      node->SetActive(false);
      node->SetActive(true);
    }
    EXPECT_NEAR(node->WorldRect().x, rest.x, 0.1);
    EXPECT_NEAR(node->WorldRect().w, rest.w, 0.1);
    EXPECT_EQ(node->placement().pivot, (Vec2{0, 1}));
  }
}

TEST_F(Effects, StopTheArrowWhileNobodyTouches) {
  behind::Set({Thing()}, true);
  Node* arrow = Thing();
  arrow->Add<TweenMoveLoop>()->m_MoveValue = {0, 8, 0};
  auto moves = [&] {
    float most = 0;
    for (int i = 0; i < 30; i++) {
      Pass(0.1);
      most = std::max(most, std::abs(arrow->position().y - 50));
    }
    return most;
  };
  behind::RecordInputTime();
  EXPECT_GT(moves(), 7);
  Pass(5);
  EXPECT_EQ(moves(), 0);
  behind::RecordInputTime();
  EXPECT_GT(moves(), 7);
  behind::Set({}, false);
}

TEST_F(Effects, LimitAnAmount) {
  Add("test_amount",
      "<UISliderControl w=\"600\" h=\"80\"><Row at=\"fill\"><Button name=\"btnMinus\" "
      "look=\"minus\"/><Slider name=\"slider\" grow=\"1\"/><Button name=\"btnPlus\" "
      "look=\"plus\"/></Row></UISliderControl>");
  Begin("en");
  auto control = Core::res()->Instant("TestAmount", FindNode("View"))->Get<UISliderControl>();
  List<float> heard;
  control->SetHandler(Callback<float>::Detached([&](float value) { heard.Add(value); }));
  Frames(2);
  Tap(control->btnPlus);
  EXPECT_TRUE(heard.empty());
  control->Set(3, 5);
  Tap(control->btnMinus);
  for (int i = 0; i < 4; i++) Tap(control->btnPlus);
  EXPECT_EQ(heard, (List<float>{3, 2, 3, 4, 5}));
}

}  // namespace ostravel

// The order of creation, callbacks and destruction.
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/sequence.h"
#include "harness/basic.h"

namespace engine {

std::string told;
void Tell(const Component* c, const char* what) { told += c->node()->name + "." + what + " "; }
std::string Told() { return std::exchange(told, ""); }

struct Actor : Component {
  Ptr<Node> hand;
  List<Ptr<Actor>> friends;
  int gold = 0;
  Event<> on_tap;
  std::function<void()> at_start, at_frame, at_end;

  void Wake() override { Tell(this, "wake"); }
  void Enabled() override { Tell(this, "on"); }
  void Start() override {
    Tell(this, "start");
    if (at_start) at_start();
  }
  void Frame() override {
    if (at_frame) at_frame();
  }
  void FixedFrame() override { steps++; }
  void Disabled() override { Tell(this, "off"); }
  void OnDestroy() override {
    Tell(this, "end");
    if (at_end) at_end();
  }
  int steps = 0;
};
FIELDS(Actor, Root, hand, friends, gold, on_tap)

class Life : public testing::Test {
 protected:
  void SetUp() override { loop::Reset(), Told(); }
  void TearDown() override { loop::Reset(); }
};

TEST_F(Life, RunsCallbacksInOrder) {
  Node* a = Node::Create("a");
  auto* actor = a->Add<Actor>();
  EXPECT_EQ(Told(), "a.wake a.on ");
  Node::Create("b", a)->Add<Actor>();
  loop::Post([] { told += "answer "; });
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "b.wake b.on a.start b.start answer ");
  a->SetActive(false);
  a->SetActive(true);
  EXPECT_EQ(Told(), "a.off b.off a.on b.on ");
  Ptr<Actor> pointer = actor;
  actor->at_frame = [a] { a->Destroy(); };
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "a.off b.off a.end b.end ");
  EXPECT_FALSE(pointer);
  EXPECT_TRUE(Scenes::Roots().empty());
}

TEST_F(Life, WaitsForAnInactiveNode) {
  Node* closed = Node::Create("closed");
  closed->SetActive(false);
  Node* child = Node::Create("child", closed);
  child->Add<Actor>();
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "");
  closed->SetActive(true);
  EXPECT_EQ(Told(), "child.wake child.on ");
  closed->SetActive(false);
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "child.off ") << "Start comes only while active";
  closed->SetActive(true);
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "child.on child.start ");
}

TEST_F(Life, DestroyedObjectsAreFoundUntilTheFrameEnds) {
  Node* a = Node::Create("a");
  a->Add<Actor>();
  a->Destroy();
  EXPECT_EQ(FindNode("a"), a);
  EXPECT_TRUE(Find<Actor>());
  loop::Frame(0.02);
  EXPECT_FALSE(FindNode("a"));
  EXPECT_FALSE(Find<Actor>());
  EXPECT_EQ(Told(), "a.wake a.on a.off a.end ") << "no start any more";
}

TEST_F(Life, AMethodMayDestroyItsOwnNode) {
  Node* a = Node::Create("a");
  auto* actor = a->Add<Actor>();
  Ptr<Node> pointer = a;
  actor->at_start = [=] {
    actor->node()->DestroyNow();
    actor->gold = 5;  // the object stays in memory until the frame ends
    actor->node()->DestroyNow();
    EXPECT_FALSE(pointer);
  };
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "a.wake a.on a.start a.off a.end ");
}

TEST_F(Life, ChildrenOfADestroyedNodeAreDestroyed) {
  Node* parent = Node::Create("parent");
  Node* child = Node::Create("child", parent);
  auto* actor = child->Add<Actor>();
  parent->Destroy();
  child->Destroy();
  Ptr<Node> late;
  Ptr<Node> moved = Node::Create("moved");
  Ptr<Actor> added;
  actor->at_end = [&] {
    Node* made = Node::Create("late", parent);
    late = made;
    made->Add<Actor>();
    added = parent->Add<Actor>();
    moved->SetParent(child);
  };
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "child.wake child.on child.off child.end ");
  EXPECT_FALSE(late || moved || added);
  EXPECT_TRUE(Scenes::Roots().empty());
}

TEST_F(Life, AFailureEndsOnlyOneCallback) {
  harness::ExpectFailure("Actor.Start: no object at ");
  auto* first = Node::Create("a")->Add<Actor>();
  Node::Create("b")->Add<Actor>();
  first->at_start = [=] { first->hand->name = "x"; };
  loop::Frame(0.02);
  EXPECT_EQ(Told(), "a.wake a.on b.wake b.on a.start b.start ");
}

}  // namespace engine

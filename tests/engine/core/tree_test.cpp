// Positions of nodes, finding them, and copies.
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "harness/basic.h"

namespace engine {

struct Panel : Component {
  Ptr<Node> title;
  List<Ptr<Panel>> rows;
  Ptr<Node> elsewhere;
  std::string text;
  Event<> on_tap;
  int hidden = 0;
  int moved = 0, resized = 0, regrouped = 0;
  void CopyFrom(const Component& original) override {
    hidden = static_cast<const Panel&>(original).hidden;
  }
  void Moved() override { moved++; }
  void Resized() override { resized++; }
  void ChildrenChanged() override { regrouped++; }
};
FIELDS(Panel, Root, title, rows, elsewhere, text, on_tap)

class Tree : public testing::Test {
 protected:
  void SetUp() override { loop::Reset(); }
  void TearDown() override { loop::Reset(); }
};

void ExpectNear(Vec2 a, Vec2 b) {
  EXPECT_NEAR(a.x, b.x, 1e-3);
  EXPECT_NEAR(a.y, b.y, 1e-3);
}

TEST_F(Tree, PlacesByAnchors) {
  Node* window = Node::Create("window");
  window->SetSize({400, 200});
  Node* bar = Node::Create("bar", window);
  // As wide as the window minus 10 on each side, below its upper edge.
  bar->SetPlacement({.anchor_min = {0, 1},
                     .anchor_max = {1, 1},
                     .pivot = {0.5f, 1},
                     .place = {0, -5},
                     .size = {-20, 40}});
  ExpectNear(bar->size(), {380, 40});
  ExpectNear(bar->position().xy(), {0, 95});
  auto* panel = bar->Add<Panel>();
  window->SetSize({600, 300});
  ExpectNear(bar->size(), {580, 40});
  ExpectNear(bar->WorldPosition().xy(), {0, 145});
  EXPECT_EQ(panel->resized, 1);

  window->SetPivot({0, 0});
  EXPECT_EQ(window->WorldRect(), (Rect{-300, -150, 600, 300})) << "it stays where it is";
  ExpectNear(bar->WorldPosition().xy(), {0, 145});
  bar->SetSize({100, 20});
  ExpectNear(bar->size(), {100, 20});
}

TEST_F(Tree, RotatesAndScalesChildren) {
  Node* arm = Node::Create("arm");
  arm->SetPosition(Vec2{100, 0});
  arm->SetRotation(90);
  arm->SetScale(2);
  Node* hand = Node::Create("hand", arm);
  hand->SetPosition(Vec2{10, 0});
  ExpectNear(hand->WorldPosition().xy(), {100, 20});
  arm->SetPosition(Vec2{0, 0});
  ExpectNear(hand->WorldPosition().xy(), {0, 20});

  Node* other = Node::Create("other");
  other->SetPosition(Vec2{7, 7});
  hand->SetParent(other, true);
  ExpectNear(hand->WorldPosition().xy(), {0, 20});
  EXPECT_EQ(hand->rotation().z, 90);
  EXPECT_EQ(hand->scale().x, 2);
  hand->SetWorldPosition(Vec2{1, 2});
  ExpectNear(hand->position().xy(), {-6, -5});
  EXPECT_THROW(other->SetParent(hand), std::logic_error);
}

TEST_F(Tree, FindsByNamePathAndClass) {
  Node* a = Node::Create("a");
  Node* hidden = Node::Create("b", a);
  hidden->SetActive(false);
  Node* c = Node::Create("c", hidden);
  c->Add<Panel>();
  Node* second = Node::Create("b", Node::Create("", a));  // parents without a name are skipped
  Node* d = Node::Create("c", second);
  auto* panel = d->Add<Panel>();
  EXPECT_EQ(a->Child("b/c"), c) << "inactive ones too";
  EXPECT_EQ(a->Child("b/x"), nullptr);
  c->name = "other";
  EXPECT_EQ(a->Child("b/c"), d);
  c->name = "c";
  EXPECT_EQ(a->Child(5), nullptr);
  EXPECT_EQ(FindNode("c"), d) << "active ones only";
  EXPECT_EQ(FindNode("a/b/c"), d);
  EXPECT_EQ(FindNode("/a/b"), second);
  EXPECT_EQ(Find<Panel>(), panel);
  EXPECT_EQ(InstancesOf(ClassOf<Panel>()).size(), 2u);
  EXPECT_EQ(a->HereOrBelow<Panel>(), panel);
  EXPECT_EQ(a->AllHereOrBelow<Panel>(true).Count(), 2);
  EXPECT_EQ(d->HereOrAbove<Panel>(), panel);
}

TEST_F(Tree, NotifiesParentsOfChildren) {
  auto* panel = Node::Create("list")->Add<Panel>();
  Node* a = Node::Create("a", panel->node());
  Node* b = Node::Create("b", panel->node());
  EXPECT_EQ(panel->regrouped, 2);
  b->SetFirst();
  EXPECT_EQ(b->SiblingIndex(), 0);
  b->SetFirst();
  a->SetActive(false);
  b->Destroy();
  EXPECT_EQ(panel->regrouped, 5);
  EXPECT_EQ(panel->node()->ChildCount(), 2);
  loop::Frame(0.01);
  EXPECT_EQ(panel->node()->ChildCount(), 1);
}

TEST_F(Tree, CopiesActiveNodes) {
  Node* outside = Node::Create("outside");
  Node* row = Node::Create("row");
  row->SetSize({50, 20});
  auto* panel = row->Add<Panel>();
  Node* title = Node::Create("title", row);
  auto* inner = Node::Create("inner", row)->Add<Panel>();
  inner->node()->SetActive(false);
  panel->title = title;
  panel->rows = {inner, nullptr};
  panel->elsewhere = outside;
  panel->text = "wood";
  panel->hidden = 3;
  panel->on_tap.Add(Handler(panel, [] {}));

  Node* copy = row->Clone(outside);
  auto* twin = copy->Get<Panel>();
  EXPECT_EQ(twin->title.get(), copy->Child("title")) << "links inside lead to the copies";
  EXPECT_EQ(twin->rows[0]->node(), copy->Child("inner"));
  EXPECT_FALSE(copy->Child("inner")->active());
  EXPECT_EQ(twin->elsewhere.get(), outside);
  EXPECT_EQ(twin->text, "wood");
  EXPECT_EQ(twin->hidden, 3);
  EXPECT_EQ(twin->on_tap.Count(), 0) << "a copy has no listeners yet";
  ExpectNear(copy->size(), {50, 20});
}

TEST_F(Tree, ScenesReplaceEachOtherExceptPersistentNodes) {
  struct Maker {
    static void City() {
      auto* first = Node::Create("first")->Add<Panel>();
      Node::Create("second");
      EXPECT_FALSE(first->node()->ActiveInTree()) << "nothing wakes before all of it stands";
    }
  };
  Scenes::Register("City", &Maker::City);
  Node* core = Node::Create("core");
  Node::Create("child", core)->KeepRootAcrossScenes();
  Scenes::Load("City");
  EXPECT_TRUE(FindNode("first")->ActiveInTree());
  EXPECT_EQ(Scenes::Active(), "City");

  auto load = Scenes::SwitchWhenAllowed("City");
  load->allow_activation = false;
  Ptr<Node> before = FindNode("first");
  for (int i = 0; i < 5; i++) loop::Frame(0.01);
  EXPECT_EQ(load->progress, 0.9f);
  EXPECT_TRUE(before);
  load->allow_activation = true;
  loop::Frame(0.01);
  EXPECT_TRUE(load->done);
  EXPECT_FALSE(before);
  EXPECT_EQ(Scenes::Roots().size(), 3u);

  harness::ExpectFailure("no scene Nowhere");
  Scenes::Load("Nowhere");
  EXPECT_EQ(Scenes::Roots().size(), 1u);
}

}  // namespace engine

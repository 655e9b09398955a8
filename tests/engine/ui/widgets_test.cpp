#include "engine/ui/widgets.h"

#include "engine/draw/font.h"
#include "stage.h"

namespace engine {
namespace {

using WidgetsTest = Stage;

TEST_F(WidgetsTest, RepeatsAHeldButtonWithoutAClick) {
  Button* button = Box("plus", {0, 0}, {100, 100})->Add<Button>();
  button->hold = 0.5f;
  int clicks = 0, steps = 0;
  button->OnClick.Add({root.get(), [&] { clicks++; }});
  button->OnHold.Add({root.get(), [&] { steps++; }});
  Tap({0, 0});
  EXPECT_EQ(clicks, 1);
  Down({0, 0});
  Frames(10, 0.1);
  Up({0, 0});
  EXPECT_NEAR(steps, 6, 1);
  EXPECT_EQ(clicks, 1);

  button->SetInteractable(false);
  Tap({0, 0});
  button->Click();
  EXPECT_EQ(clicks, 1);
  button->SetInteractable(true);
  button->Click();
  EXPECT_EQ(clicks, 2);
  button->OnClick.Clear();
  Tap({0, 0});
  EXPECT_EQ(clicks, 2);
}

TEST_F(WidgetsTest, ShowsTheStateOfAButton) {
  Node* node = Box("button", {0, 0}, {100, 100});
  auto sprite = [] { return Ref<Sprite>(new Sprite); };
  Image* image = node->Add<Image>();
  image->touch = true;
  Button* button = node->Add<Button>();
  button->normal = sprite();
  button->pressed = sprite();
  button->disabled = sprite();
  button->face = Box("face", {0, 0}, {80, 80}, node);
  Frames(1);
  EXPECT_EQ(image->sprite(), button->normal);
  Ref<Sprite> chosen = sprite();
  image->SetSprite(chosen);
  Down({0, 0});
  EXPECT_EQ(image->sprite(), button->pressed);
  EXPECT_EQ(button->face->position().y, -5) << "sinks with the button";
  Up({0, 0});
  EXPECT_EQ(image->sprite(), chosen);
  button->SetInteractable(false);
  EXPECT_EQ(image->sprite(), button->disabled);
  button->SetInteractable(true);
  EXPECT_EQ(image->sprite(), chosen);
}

struct SliderTest : Stage {
  SliderTest() {
    Node* track = Box("slider", {0, 0}, {400, 40});
    slider = track->Add<Slider>();
    slider->handle = Box("handle", {0, 0}, {60, 60}, track);
    slider->OnChange.Add({root.get(), [this](float v) { changes.push_back(v); }});
    Frames(1);
  }
  Slider* slider;
  std::vector<float> changes;
};

TEST_F(SliderTest, ReportsChangesOfItsValueOnly) {
  slider->SetRange(0, 5);
  slider->whole = true;
  slider->SetValue(3);
  slider->SetValue(3);
  slider->SetRange(0, 2);
  EXPECT_FLOAT_EQ(slider->value(), 2);
  slider->SetValue(9);
  slider->SetValue(std::nanf(""));  // not a number
  EXPECT_EQ(changes, (std::vector<float>{3, 0}));
  slider->SetRange(4, 1);
  EXPECT_FLOAT_EQ(slider->Share(), 0);
}

TEST_F(SliderTest, IsMirroredInArabic) {
  Font::SetLanguage("ar");
  Tap({-100, 0});
  EXPECT_FLOAT_EQ(slider->value(), 0.75f);
  EXPECT_FLOAT_EQ(slider->handle->placement().anchor_min.x, 0.25f);
  Font::SetLanguage("en");
}

TEST_F(SliderTest, MovesWithTheFinger) {
  Tap({100, 0});
  EXPECT_FLOAT_EQ(slider->value(), 0.75f);
  EXPECT_FLOAT_EQ(slider->handle->WorldPosition().x, 100);
  Down({110, 0});  // held beside the handle's center
  Move({111, 0});
  EXPECT_FLOAT_EQ(slider->value(), 0.75f);
  Move({10, 0});
  EXPECT_NEAR(slider->value(), 0.5f, 0.001f);
  Move({900, 0});
  Up({900, 0});
  EXPECT_FLOAT_EQ(slider->value(), 1);
  slider->interactable = false;
  Tap({0, 0});
  EXPECT_FLOAT_EQ(slider->value(), 1);
}

// The row moves while its slider is dragged.
TEST_F(SliderTest, ContinuesWhenItsRowMoves) {
  Down({0, 0});
  Move({-50, 0});
  EXPECT_NEAR(slider->value(), 0.375f, 0.001f);
  slider->node()->SetPosition(Vec2{-500, -80});
  Frames(1);
  EXPECT_NEAR(slider->value(), 0.375f, 0.001f);
  Move({-10, 0});
  EXPECT_NEAR(slider->value(), 0.475f, 0.001f);
  slider->node()->SetPosition(Vec2{500, 0});
  Move({30, 0});
  EXPECT_NEAR(slider->value(), 0.575f, 0.001f);
  Up({30, 0});
}

TEST_F(WidgetsTest, OpensADropdownBelow) {
  Node* node = Box("network", {0, 100}, {300, 60});
  Dropdown* choice = node->Add<Dropdown>();
  choice->label = Node::Create("label", node)->Add<Text>();
  Box("arrow", {130, 0}, {30, 30}, node);
  std::vector<int> changes;
  choice->OnChange.Add({root.get(), [&](int i) { changes.push_back(i); }});
  choice->SetOptions({"Ash", "Birch", "Cedar"});
  choice->Select(0);
  choice->Select(7);
  EXPECT_EQ(choice->label->text(), "Ash");

  Tap({0, 100});
  EXPECT_TRUE(choice->IsOpen());
  Node* list = root->Child("DropdownList");
  ASSERT_EQ(list->ChildCount(), 3);
  EXPECT_EQ(list->Child(2)->AllHereOrBelow<Text>()[0]->text(), "Cedar");
  EXPECT_EQ(list->Child(2)->ChildCount(), 1);
  Tap({0, -20});  // the second option
  EXPECT_FALSE(choice->IsOpen());
  EXPECT_EQ(choice->label->text(), "Birch");
  Tap({0, 100});
  Tap({700, 0});  // beside the options
  EXPECT_FALSE(choice->IsOpen());
  EXPECT_EQ(changes, std::vector<int>{1});
}

}  // namespace
}  // namespace engine

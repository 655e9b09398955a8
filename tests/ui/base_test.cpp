// Texts, pictures and gauges of all screens.
#include "harness/stage.h"

namespace ostravel {

struct Bases : Stage {
  Ptr<Text> Label(float width) {
    Node* node = Node::Create("label", FindNode("View"));
    node->SetSize({width, 60});
    auto* text = node->Add<Text>();
    text->SetFont(UI::font);
    return text;
  }
};

TEST_F(Bases, FormatValues) {
  auto label = Label(400);
  struct {
    Json value;
    const char* shown;
  } cases[] = {{Json(1234567), "1,234,567"},
               {Json(int64_t(-9007199254740993)), "-9,007,199,254,740,993"},
               {Json("1234567"), "1234567"},
               {Json(1.5), "1.5"},
               {Json("two\\nlines"), "two\nlines"},
               {Json(), ""}};
  for (auto& c : cases) {
    UI::SetText(label, c.value);
    EXPECT_EQ(UI::GetText(label), c.shown);
  }
  UI::SetText(Ptr<Text>(), "nobody");  // a missing text is ignored

  UI::SetText(label, "short", true);
  EXPECT_EQ(UI::GetText(label), "short");
  const std::string address = "https://ostravel.example/a/very/long/address";
  UI::SetText(label, address, true);
  const std::string shown = UI::GetText(label);
  EXPECT_TRUE(shown.ends_with("..."));
  EXPECT_TRUE(address.starts_with(shown.substr(0, shown.size() - 3)));
  EXPECT_LT(UI::GetTextWidth(label), 430);
  EXPECT_GT(UI::GetTextWidth(label), 370);
}

TEST_F(Bases, FillGauges) {
  Node* bar = Node::Create("bar", FindNode("View"));
  auto* image = bar->Add<Image>();
  for (auto [have, all, share] : std::vector<std::array<float, 3>>{
           {1, 4, 0.25f}, {9, 4, 1}, {-1, 4, 0}, {0, 0, 0}, {3, 0, 0}}) {
    UI::SetGauge(image, have / all);
    EXPECT_EQ(bar->placement().anchor_max.x, share) << have << " of " << all;
  }
}

TEST_F(Bases, FindTheNearestComponent) {
  Node* top = Node::Create("top", FindNode("View"));
  Node* at = top;
  for (int depth = 1; depth <= 10; depth++) {
    at = Node::Create("part", at);
    EXPECT_EQ(UI::GetDepth(top, at), depth);
  }
  EXPECT_EQ(UI::GetDepth(top, top), 10);
  auto* deep = at->Add<Image>();
  EXPECT_EQ(UI::GetFirstComponent<Image>(top).get(), deep);
  auto* near = top->Child(0)->Add<Image>();
  EXPECT_EQ(UI::GetFirstComponent<Image>(top).get(), near);
}

}  // namespace ostravel

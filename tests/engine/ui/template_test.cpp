#include "engine/ui/template.h"

#include "engine/core/loop.h"
#include "engine/draw/text.h"
#include "engine/ui/layout.h"
#include "engine/ui/widgets.h"
#include "harness/basic.h"

// Classes of an imaginary game; the check skips those of the engine.
namespace shop {

using namespace engine;

struct Price : Component {
  Ptr<Text> txtAmount;
};
struct Shelf : Component {
  Ptr<Node> top, full, empty;
};
struct Shop : Component {
  Ptr<Text> txtTitle;
  List<Ptr<Button>> btnTab;
  Ptr<Node> goEmpty;
  Ptr<Price> price;
  std::string area;
  int size = 0;
  std::string seen;
  void Wake() override { seen = txtTitle ? txtTitle->text() : "nothing"; }
};
FIELDS(Price, Root, txtAmount)
FIELDS(Shelf, Root, top, full, empty)
OPTIONAL(Shelf, top, empty)
FIELDS(Shop, Root, txtTitle, btnTab, goEmpty, price, area, size)

struct Templates : testing::Test {
  std::map<std::string, std::string, std::less<>> words{{"buy", "Buy"}, {"shop", "Shop"}};
  std::map<std::string, Ref<Template>, std::less<>> others;
  Ptr<Node> room;  // 1000 by 500

  void SetUp() override {
    SetLibrary({.sprite = [](std::string_view name) -> Ref<Sprite> {
                  if (name.starts_with("no_")) return nullptr;
                  auto sprite = engine::Make<Sprite>();
                  sprite->name = name;
                  sprite->size = {60, 30};
                  return sprite;
                },
                .figure = nullptr,
                .clip = nullptr,
                .named =
                    [this](std::string_view name) {
                      auto it = others.find(name);
                      return it == others.end() ? nullptr : it->second;
                    },
                .text =
                    [this](std::string_view key) {
                      auto it = words.find(key);
                      return it == words.end() ? "" : it->second;
                    }});
    room = Node::Create("room");
    room->SetSize({1000, 500});
  }
  void TearDown() override {
    SetLibrary({});
    loop::Reset();
  }
  Node* Make(std::string_view xml) { return Parsed(xml)->Make(room.get()); }
  static Ref<Template> Parsed(std::string_view xml) { return Template::Parse("t", xml, "t.xml"); }
};

TEST_F(Templates, BindChildrenToTheNearestMemberOfTheirName) {
  Node* node = Make(R"(
    <Shop area="harbour" size="20200207">
      <Column>
        <Text name="txtTitle" text="@shop"/>
        <Button name="btnTab[1]"/>
        <Button name="btnTab[0]"/>
        <Price name="price"><Text name="txtAmount" text="12"/></Price>
        <Node name="goEmpty" active="false"/>
      </Column>
    </Shop>)");
  auto* shop = node->Get<Shop>();
  EXPECT_EQ(shop->seen, "Shop") << "bound before it wakes";
  EXPECT_EQ(shop->area, "harbour");
  EXPECT_EQ(shop->size, 20200207);
  ASSERT_EQ(shop->btnTab.Count(), 2);
  EXPECT_EQ(shop->btnTab[1]->node()->name, "btnTab[1]");
  EXPECT_EQ(shop->price->txtAmount->text(), "12");
  EXPECT_FALSE(shop->goEmpty->active());
  EXPECT_TRUE(node->Child("price/txtAmount")) << "the column has no name and doesn't count";
}

TEST_F(Templates, PlaceNodesByKeywords) {
  struct Case {
    const char* attributes;
    Rect at;  // from the lower left corner of `room`
  } cases[] = {
      {R"(Node at="top left" x="10" y="20" w="100" h="50")", {10, 430, 100, 50}},
      {R"(Node at="bottom right" x="10" y="20" w="100" h="50")", {890, 20, 100, 50}},
      {R"(Node x="10" y="20" w="100" h="50")", {460, 245, 100, 50}},
      {R"(Node at="fill" margin="1 2 3 4")", {4, 3, 994, 496}},
      {R"(Node at="top" h="50" margin="0 30")", {30, 450, 940, 50}},
      {R"(Node at="top left" pivot="0.5 0.5" w="100" h="50")", {0, 450, 100, 50}},
      {R"(Node anchors="0.5 0 1 0.5")", {500, 0, 500, 250}},
      {R"(Node anchors="0.5 0 1 0.5" margin="10 20 30 40")", {540, 30, 440, 210}},
      {R"(Image sprite="a" at="right")", {940, 235, 60, 30}},
      {R"(Image sprite="a" w="120")", {440, 220, 120, 60}},
      {R"(Image sprite="a" at="fill")", {0, 0, 1000, 500}},
      {R"(Text at="left" x="20")", {20, 0, 980, 500}},
  };
  for (const Case& c : cases) {
    Node* node = Make("<" + std::string(c.attributes) + "/>");
    Rect at = node->WorldRect(), all = room->WorldRect();
    EXPECT_EQ(Rect({at.x - all.x, at.y - all.y, at.w, at.h}), c.at) << c.attributes;
  }
}

// The bar is where lines end, and doesn't cover the rows.
TEST_F(Templates, LeaveRoomForScrollBars) {
  const std::pair<const char*, float> cases[] = {{"en", 0}, {"ar", 28}};
  for (auto [language, left] : cases) {
    Font::SetLanguage(language);
    Node* list = Make(R"(
      <Scroll w="400" h="200">
        <Column at="wide top" padding="0 28 0 0"><Node name="row" h="50"/></Column>
      </Scroll>)");
    LayOutAllNow();
    const Rect row = list->Child("row")->WorldRect(), all = list->WorldRect();
    EXPECT_EQ(row.x - all.x, left) << language;
    EXPECT_EQ(row.w, 372) << language;
  }
  Font::SetLanguage("en");
}

TEST_F(Templates, TakeLooksFromTheTheme) {
  theme::Load(R"(
    <theme>
      <ground name="dark" text="#ffffff"/>
      <ground name="paper" text="#000000" good="#00ff00"/>
      <Button look="test_any" w="200" h="80" sprite="face_{tone}">
        <Text if="text" name="{label}" text="{text}"/>
        <Image if="icon" sprite="{icon}"/>
      </Button>
      <Button look="test_red" base="test_any" tone="red"/>
      <Node look="test_sheet" ground="paper">
        <Node name="inner"><Content/></Node>
        <Text name="txtTitle" text="{title}"/>
      </Node>
    </theme>)",
              "test");
  Node* node = Make(R"(
    <Shop look="test_sheet" title="{0} left" absent="price">
      <Text name="good" color="good"/>
      <Button name="btnTab" look="test_red" w="150" text="@buy" label="goEmpty"/>
    </Shop>)");
  auto* shop = node->Get<Shop>();
  EXPECT_EQ(shop->txtTitle->text(), "{0} left");
  EXPECT_EQ(shop->txtTitle->color(), Color::Rgb(0));
  EXPECT_EQ(node->Child("inner/good")->Get<Text>()->color(), Color::Rgb(0x00ff00));
  Node* button = shop->btnTab[0]->node();
  EXPECT_EQ(button->size(), Vec2(150, 80));
  EXPECT_EQ(button->Get<Image>()->sprite()->name, "face_red");
  ASSERT_EQ(button->ChildCount(), 1);
  EXPECT_EQ(shop->goEmpty->Get<Text>()->text(), "Buy");
}

TEST_F(Templates, TranslateTheirTexts) {
  Node* node = Make(R"(<Node><Text text="@buy"/><Text text="@buy"/><Text text="buy"/></Node>)");
  auto labels = node->AllHereOrBelow<Text>();
  labels[1]->SetText("Sold out");
  words["buy"] = "Kaufen";
  RetranslateUnreplacedTexts();
  EXPECT_EQ(labels[0]->text(), "Kaufen");
  EXPECT_EQ(labels[1]->text(), "Sold out") << "the game's own text stays";
  EXPECT_EQ(labels[2]->text(), "buy");
}

TEST_F(Templates, ContainOthers) {
  others["Price"] = Parsed(R"(<Price w="90" h="40"><Text name="txtAmount"/></Price>)");
  Node* node = Make(R"(
    <Shop absent="txtTitle btnTab goEmpty">
      <Template of="Price" name="price" at="top left"/>
      <Node name="list"><Template of="Price" repeat="3"/></Node>
    </Shop>)");
  EXPECT_TRUE(node->Get<Shop>()->price->txtAmount);
  EXPECT_EQ(node->Child("price")->size(), Vec2(90, 40));
  EXPECT_EQ(node->Child("list")->ChildCount(), 3);
  EXPECT_EQ(node->Child("list")->Child(0)->name, "Price");

  others["Endless"] = Parsed(R"(<Node><Template of="Endless"/></Node>)");
  int before = room->ChildCount();
  EXPECT_THROW(others["Endless"]->Make(room.get()), std::runtime_error);
  EXPECT_EQ(room->ChildCount(), before) << "nothing half-made stays behind";
}

TEST_F(Templates, AreCheckedForMistakes) {
  const char* fine = R"(<Price><Text name="txtAmount" text="@buy"/></Price>)";
  EXPECT_EQ(Parsed(fine)->Check(), List<std::string>());
  EXPECT_EQ(Find<Price>(), nullptr) << "the check leaves nothing behind";
  struct Case {
    const char *xml, *problem;
  } cases[] = {
      {"<Price/>", "no child for txtAmount"},
      {"<Shelf/>", "no child for full"},
      {R"(<Price absent="txtAmount"><Txt/></Price>)", "<Txt>: unknown tag"},
      {R"(<Price><Image name="txtAmount"/></Price>)", "txtAmount is not what its field wants"},
      {R"(<Price><Text name="txtAmount"/><Text name="txtAmount"/></Price>)", "a second child"},
      {R"(<Node><Text text="@missing"/></Node>)", "no text @missing"},
      {R"(<Image sprite="no_such"/>)", "no sprite no_such"},
      {R"(<Node look="odd"/>)", "no look \"odd\""},
      {R"(<Node wide="3"/>)", "unknown attribute wide"},
      {R"(<Node w="3px"/>)", "w=\"3px\" is no number"},
      {R"(<Text color="blueish"/>)", "is no colour"},
      {"<Node>words</Node>", "words belong into text"},
      {"<Node>\n<Text>\n</Node>", "t.xml: line 3"},
  };
  for (const Case& c : cases) {
    auto problems = Parsed(c.xml)->Check();
    ASSERT_EQ(problems.Count(), 1) << c.xml;
    EXPECT_NE(problems[0].find(c.problem), std::string::npos) << problems[0];
  }
}

}  // namespace shop

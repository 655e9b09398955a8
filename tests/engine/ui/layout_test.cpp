#include "engine/ui/layout.h"

#include "engine/core/loop.h"
#include "engine/draw/text.h"
#include "engine/ui/template.h"
#include "harness/basic.h"

namespace engine {

struct Layouts : testing::Test {
  Ptr<Node> room;

  Node* Make(const std::string& xml) {
    room = Node::Create("room");
    room->SetSize({400, 300});
    Node* node = Template::Parse("t", xml, "t.xml")->Make(room.get());
    loop::Frame(0.02);
    return node;
  }
  // Left, top, width and height of each child, from the parent's upper left corner.
  static std::string Places(Node* node) {
    std::string places;
    for (Node* n : node->children()) {
      if (!n->active()) continue;
      Rect at = n->WorldRect(), all = node->WorldRect();
      char text[80];
      snprintf(text, sizeof(text), "%g,%g %gx%g; ", at.x - all.x, all.top() - at.top(), at.w, at.h);
      places += text;
    }
    return places;
  }
  void TearDown() override { loop::Reset(); }
};

TEST_F(Layouts, PlaceTheirChildren) {
  const std::string a = R"(<Node w="100" h="50"/>)", b = R"(<Node w="60" h="80"/>)";
  const std::string grows = R"(<Node grow="1" h="20"/>)", more = R"(<Node grow="3" h="20"/>)";
  struct Case {
    std::string xml, places;
  } cases[] = {
      {"<Row>" + a + b + "</Row>", "0,125 100x50; 100,110 60x80; "},
      {R"(<Row gap="10" padding="20" align="right top">)" + a + b + "</Row>",
       "210,20 100x50; 320,20 60x80; "},
      {R"(<Row gap="10" stretch="true">)" + a + grows + more + "</Row>",
       "0,0 100x300; 110,0 70x300; 190,0 210x300; "},
      {R"(<Column gap="10">)" + a + b + "</Column>", "0,0 400x50; 0,60 400x80; "},
      {R"(<Column align="middle">)" + a + b + "</Column>", "150,0 100x50; 170,50 60x80; "},
      {"<Column>" + a + grows + b + "</Column>", "0,0 400x50; 0,50 400x170; 0,220 400x80; "},
      {R"(<Grid cell="150 40" gap="10">)" + a + a + a + "</Grid>",
       "0,0 150x40; 160,0 150x40; 0,50 150x40; "},
      {R"(<Grid cell="0 40" columns="4">)" + a + a + a + a + a + "</Grid>",
       "0,0 100x40; 100,0 100x40; 200,0 100x40; 300,0 100x40; 0,40 100x40; "},
      {"<Row>" + a + R"(<Node outside="true" at="top right" w="10" h="10"/>)" + b + "</Row>",
       "0,125 100x50; 390,0 10x10; 100,110 60x80; "},
      {"<OverlappingRow>" + a + a + a + a + a + "</OverlappingRow>",
       "0,125 100x50; 75,125 100x50; 150,125 100x50; 225,125 100x50; 300,125 100x50; "},
      {R"(<OverlappingRow align="center">)" + a + b + "</OverlappingRow>",
       "120,125 100x50; 220,110 60x80; "},
  };
  for (const Case& c : cases) EXPECT_EQ(Places(Make(c.xml)), c.places) << c.xml;
}

// In Arabic, rows are mirrored.
TEST_F(Layouts, MirrorRowsInArabic) {
  const std::string things = R"( padding="0 30 0 10" gap="5"><Node w="100" h="300"/>)"
                             R"(<Node w="60" h="300"/></Row>)";
  Font::SetLanguage("ar");
  EXPECT_EQ(Places(Make("<Row" + things)), "290,0 100x300; 225,0 60x300; ");
  EXPECT_EQ(Places(Make(R"(<Row mirror="false")" + things)), "10,0 100x300; 115,0 60x300; ");
  Font::SetLanguage("en");
}

TEST_F(Layouts, FitTheirContents) {
  Node* list = Make(R"(
    <Column at="top" gap="5">
      <Row padding="10"><Node name="icon" w="40" h="40"/></Row>
      <Row name="second"><Node w="40" h="100"/></Row>
    </Column>)");
  EXPECT_EQ(list->size(), Vec2(400, 165));
  EXPECT_EQ(Places(list), "0,0 400x60; 0,65 400x100; ");

  list->Child("second")->SetActive(false);
  loop::Frame(0.02);
  EXPECT_EQ(list->size().y, 60);

  Node* more = Node::Create("more", list);
  more->SetSize({10, 30});
  LayOutAllNow();
  EXPECT_EQ(list->size().y, 95) << "at once";
  EXPECT_EQ(Places(list), "0,0 400x60; 0,65 400x30; ");
}

TEST_F(Layouts, MakeRoomForTheirLabels) {
  Node* box = Make(R"(
    <Column at="top left" padding="10" w="200">
      <Text name="words" wrap="true" text="one"/>
      <Row><Text name="fit" text="12"/><Node w="5" h="5"/></Row>
    </Column>)");
  float before = box->size().y;
  box->Child("words")->Get<Text>()->SetText("one two three four five six seven eight nine ten");
  Node* number = box->Child("fit");
  float narrow = number->size().x;
  number->Get<Text>()->SetText("1,200,000");
  loop::Frame(0.02);
  EXPECT_GT(box->size().y, before + 50);
  EXPECT_GT(number->size().x, narrow + 50);

  Node* full = Make(R"(
    <Row w="200" gap="10">
      <Node w="50" h="50"/>
      <Text shorten="shrink" text="Far more than there is room for"/>
    </Row>)");
  EXPECT_EQ(full->Child(1)->size().x, 140);

  Node* alone = Make(R"(<Text fit="width" h="40" text="12"/>)");
  EXPECT_EQ(alone->size(), Vec2(alone->Get<Text>()->PreferredWidth(), 40));
}

}  // namespace engine

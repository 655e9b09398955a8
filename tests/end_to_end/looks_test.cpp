// Draws every look of the theme in several scripts.
#include "engine/draw/text.h"
#include "engine/ui/template.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "state/forward.h"

namespace ostravel {

TEST(Looks, DrawTextInEveryScript) {
  std::string file = "assets/templates/engine/looks.xml";
  auto looks = Template::Parse("Looks", harness::ReadSource(file), file);
  for (const char* language : {"en", "ko", "ar"}) {
    harness::Play play({.language = language, .folder = ""});
    ASSERT_TRUE(play.ToTitle());
    play.For(1);
    play.Picture(std::string("title_") + language);
    play.Find("UITitle")->Destroy();
    Ptr<Node> sheet = looks->Make(FindNode("Over"));
    sheet->SetScale(0.8f);  // slightly higher than the screen
    play.For(0.5);
    play.Picture(std::string("looks_") + language);
    for (auto& text : sheet->AllHereOrBelow<Text>())
      EXPECT_TRUE(text->text().empty() || text->ContentSize().x > 0)
          << language << ": " << text->text();
  }
}

}  // namespace ostravel

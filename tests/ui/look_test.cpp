// Dialogs and messages in several languages and sizes: no text leaves its place.
#include "harness/stage.h"
#include "state/resource_manager.h"
#include "ui/popup_message.h"
#include "ui/popup_text_input.h"

namespace ostravel {

struct Looks : Stage {
  Looks() {
    Add("test_city",
        "<Node at=\"fill\"><Image sprite=\"bg_title_scene\" at=\"fill\"/>"
        "<Image name=\"thing\" sprite=\"icon100_vip\" at=\"center\" x=\"-500\"/></Node>");
  }
};

TEST_F(Looks, FitTheirTexts) {
  struct Case {
    const char* language;
    int width, height;
    std::string title, text, name;
  } cases[] = {
      {"en", 1920, 1080, "Finish Now", "Your builders need another 2 hours. Finish at once?",
       "Eastwatch"},
      {"ar", 2400, 1080, "تسريع", "هل تريد إنهاء البناء الآن؟", "مملكة الشرق"},
      {"de", 1440, 1080, "Bauarbeiten vorzeitig abschließen",
       "Die Bauarbeiter der Königin sind müde und brauchen noch zwei Stunden und vierzehn Minuten, "
       "bis die Kaserne steht. Sollen sie das Werk sofort vollenden und sich danach ausruhen? Die "
       "Kristalle dafür liegen schon bereit, doch man kann auch warten.",
       "Friedrichshafen"},
  };
  const std::string warning = "Image/Icon/icon100_warning";
  for (auto& c : cases) {
    const std::function<Ptr<Popup>(UIManager&)> windows[] = {
        [&](UIManager& ui) {
          auto popup = ui.Popup<PopupMessage>();
          popup->Confirm(c.title, c.text, {}, 2480);
          return popup;
        },
        [&](UIManager& ui) {
          auto popup = ui.Popup<PopupMessage>();
          popup->Alert(c.title, c.text);
          return popup;
        },
        [&](UIManager& ui) {
          auto popup = ui.Popup<PopupMessage_Icon>();
          popup->Confirm(c.title, c.text, warning, {}, true);
          return popup;
        },
        [&](UIManager& ui) {
          auto popup = ui.Popup<PopupMessage_Img>();
          popup->Confirm(c.title, c.text, warning);
          return popup;
        },
        [&](UIManager& ui) {
          auto popup = ui.Popup<PopupTextInput>();
          popup->Show(c.title, c.text.substr(0, 80), {}, {}, 500);
          popup->Set(c.name);
          return popup;
        },
        [&](UIManager& ui) {
          auto popup = ui.Popup<PopupTextArea>();
          popup->Show(c.title, c.text.substr(0, 80), {});
          popup->Set(c.text);
          return popup;
        },
        [&](UIManager& ui) {
          for (auto& text : {c.title, c.name, c.text}) {
            ui.AddToast(text, text == c.name ? warning : "");
            Frames(2);
          }
          auto thing = FindNode("thing");
          ui.Tooltip(thing, c.title, warning, {c.name + " +5%", c.title + " +12%"});
          return Ptr<Popup>();
        },
    };
    Begin(c.language, c.width, c.height);
    Core::res()->Instant("TestCity", FindNode("View"));
    for (size_t i = 0; i < std::size(windows); i++) {
      auto popup = windows[i](*Core::ui().get());
      Pass(0.4);
      Picture("look_" + std::string(c.language) + "_" + std::to_string(i));
      for (auto& label : FindNode(popup ? "Popup" : "Over")->AllHereOrBelow<Text>()) {
        if (label->style().shorten != Text::Shorten::kNone) continue;  // fits its text itself
        const Vec2 room = label->node()->size();
        const Vec2 words = label->Measure(label->style().wrap ? room.x : 0);
        EXPECT_LE(words.x, room.x + 2) << c.language << i << " " << label->text();
        EXPECT_LE(words.y, room.y + 2) << c.language << i << " " << label->text();
      }
      if (popup) popup->Hide();
      Frames(2);
    }
  }
}

// The handle of a slider at either end is outside the bar, and takes touches there, too.
TEST_F(Looks, LetTheWholeHandleBeDragged) {
  auto slider = Show("<Node at=\"fill\"><Slider w=\"400\"/></Node>")->HereOrBelow<Slider>();
  Frames(2);
  const Vec2 middle = slider->node()->WorldRect().center();
  for (float end : {1.f, 0.f}) {
    slider->SetValue(end);
    Frames(1);
    const Rect knob = slider->handle->WorldRect();
    const Vec2 rim{end == 1 ? knob.right() - 4 : knob.x + 4, knob.center().y};
    const Vec2 way = middle - knob.center();
    pointer::QueuePress(0, Screen::ToPixels(rim));
    Frames(1);
    pointer::QueueMove(0, Screen::ToPixels(rim + way));
    Frames(1);
    pointer::QueueRelease(0, Screen::ToPixels(rim + way));
    Frames(2);
    EXPECT_NEAR(slider->value(), 0.5f, 0.01f) << end;
  }
}

// All looks of the theme must work in any template.
TEST_F(Looks, AreAllValid) {
  std::string xml = harness::ReadSource("assets/theme.xml");
  int looks = 0;
  for (size_t at = 0; (at = xml.find("\n  <", at)) != std::string::npos; looks++) {
    at += 4;
    std::string tag = xml.substr(at, xml.find_first_of(" >", at) - at);
    std::string line = xml.substr(at, xml.find('>', at) - at);
    if (!std::isupper(tag[0])) continue;
    size_t look = line.find(" look=");
    std::string name =
        look == std::string::npos ? "" : line.substr(look + 7, line.find('"', look + 7) - look - 7);
    std::string use =
        "<Node><" + tag + (name.empty() ? "" : " look=\"" + name + "\"") + "/></Node>";
    auto problems = Template::Parse("Look", use, "look.xml")->Check();
    for (const std::string& problem : problems)  // what a tag must set itself: a color or place
      if (problem.find("no sprite") == std::string::npos && !problem.ends_with("_"))
        ADD_FAILURE() << use << ": " << problem;
  }
  EXPECT_GT(looks, 50);
}

}  // namespace ostravel

#include <SDL.h>

#include <filesystem>

#include "engine/data/text.h"
#include "engine/draw/typing.h"
#include "engine/ui/double_tap.h"
#include "engine/ui/widgets.h"
#include "harness/source.h"
#include "stage.h"

namespace engine {
namespace {

using Key = InputEvent::Key;

struct InputTest : Stage {
  InputTest() {
    std::string built = harness::Source("out/builtin/fonts");
    Font::AddFolder(std::filesystem::exists(built) ? built : "/usr/share/fonts/truetype");
    Node* field = Box("field", {0, 0}, {300, 72});
    label = Child<Text>(field, "label");
    hint = Child<Text>(field, "hint");
    input = field->Add<Input>();
    input->label = label;
    input->placeholder = hint;
    input->OnChange.Add({root.get(), [this](std::string text) { changes.Add(text); }});
    input->OnEnd.Add({root.get(), [this](std::string text) { ends.Add(text); }});
    Frames(2);
  }
  template <class T>
  T* Child(Node* parent, const char* name) {
    Node* node = Node::Create(name, parent);
    node->SetAnchors({0, 0}, {1, 1});
    return node->Add<T>();
  }
  void Press(Key key, bool shift = false) { input->Press({.shift = shift, .key = key}); }
  // Distance of the caret from the field's left edge.
  float CaretAt(size_t byte) { return label->Caret(byte).x + label->node()->position().x + 150; }

  Input* input;
  Text *label, *hint;
  List<std::string> changes, ends;
};

TEST_F(InputTest, EndsWithATapElsewhere) {
  EXPECT_TRUE(hint->node()->active());
  Tap({0, 0});
  EXPECT_TRUE(input->focused());
  input->Type("Anna");
  input->Type("\n");
  EXPECT_EQ(label->text(), "Anna");
  EXPECT_FALSE(hint->node()->active());
  input->SetText("Ann");
  EXPECT_EQ(changes, (List<std::string>{"Anna"})) << "text set by code is no change";
  Tap({500, 300});
  EXPECT_FALSE(input->focused());
  EXPECT_EQ(ends, (List<std::string>{"Ann"}));
}

// After a double tap that opened a window, typing goes into its field.
TEST_F(InputTest, StaysFocusedWhenADoubleTapOpenedItsWindow) {
  Box("Reply", {500, 300}, {100, 100})->Add<Button>();
  Tap({500, 300});
  pointer::MarkViewChanged();
  input->Focus();
  Tap({500, 300});
  EXPECT_TRUE(input->focused());
  Frames(1, 0.4);
  Tap({500, 300});
  EXPECT_FALSE(input->focused());
}

TEST_F(InputTest, SelectsANumberAtTheFirstTap) {
  input->content = Input::Content::kWholeNumber;
  input->SetText("X1");
  Tap({0, 0});
  input->Type("2");
  input->Type("5");
  EXPECT_EQ(input->text(), "25");
}

TEST_F(InputTest, AcceptsOnlyAllowedCharacters) {
  using Content = Input::Content;
  struct {
    Content content;
    int limit;
    bool lines;
    const char *typed, *text, *shown;
  } cases[] = {
      {Content::kText, 3, false, "한국어요", "한국어", "한국어"},
      {Content::kText, 0, false, "a\tb\nc", "abc", "abc"},
      {Content::kText, 0, true, "a\nb", "a\nb", "a\nb"},
      {Content::kWholeNumber, 0, false, "-1,2.5-x", "-1,2.5", "-1,2.5"},
      {Content::kWholeNumber, 0, false, "٢۵２", "252", "252"},
      {Content::kWholeNumber, 0, false, "－१٫５，5", "-1.5,5", "-1.5,5"},
      {Content::kText, 0, false, "٢２", "٢２", "٢２"},
      {Content::kPassword, 0, false, "pä1", "pä1", "•••"},
  };
  for (auto& c : cases) {
    input->SetText("");
    input->content = c.content;
    input->limit = c.limit;
    input->many_lines = c.lines;
    for (char32_t letter : Characters(c.typed)) input->Type(Utf8({letter}));
    EXPECT_EQ(input->text(), c.text);
    EXPECT_EQ(label->text(), c.shown);
    input->SetText("");
    input->Type(c.typed);  // pasted
    EXPECT_EQ(input->text(), c.text);
  }
}

TEST_F(InputTest, UpdatesThousandsSeparators) {
  input->content = Input::Content::kWholeNumber;
  const std::pair<const char*, const char*> cases[] = {
      {"<", "X123"}, {"5", "X12345"}, {",567", "X1,234,567"}, {"<<,5", "X12,5"}};
  for (const auto& [keys, text] : cases) {
    input->SetText("X1,234");
    for (const char key : std::string_view(keys))
      key == '<' ? input->Backspace() : input->Type({&key, 1});
    EXPECT_EQ(input->text(), text) << keys;
  }
}

TEST_F(InputTest, ComposesKorean) {
  input->Focus();
  input->Type("가나");
  Press(Key::kLeft);
  for (const char* step : {"ㅎ", "하", "한"}) input->Compose(step);
  EXPECT_EQ(label->text(), "가한나");
  EXPECT_EQ(input->text(), "가나") << "not yet typed";
  Press(Key::kBackspace);
  EXPECT_EQ(input->text(), "가나") << "the input method's own key";
  input->Type("한");
  EXPECT_EQ(input->text(), "가한나");
  input->Compose("ㄱ");
  input->Compose("");
  EXPECT_EQ(label->text(), "가한나");
  input->Compose("글");
  input->FinishEditing();
  EXPECT_EQ(ends, (List<std::string>{"가한글나"}));
}

// A tap into the text completes its last syllable, and moves the caret.
TEST_F(InputTest, CompletesASyllableWhenTapped) {
  input->Focus();
  input->Type("가나다라");
  input->Compose("마");
  Tap({CaretAt(3) - 150, 0});
  EXPECT_EQ(input->text(), "가나다라마");
  input->Compose("한");
  EXPECT_EQ(label->text(), "가한나다라마");
  EXPECT_TRUE(ends.empty()) << "nobody has left the field";
  input->FinishEditing();
}

TEST_F(InputTest, MovesTheCaretByLettersAndSelects) {
  input->Focus();
  input->Type("ne\u0301e two");
  Press(Key::kHome);
  Press(Key::kRight);
  Press(Key::kRight);
  Press(Key::kBackspace);
  EXPECT_EQ(input->text(), "ne two") << "a letter goes with its accent";
  Press(Key::kEnd);
  Press(Key::kDelete);
  EXPECT_EQ(input->text(), "ne two") << "nothing follows";
  for (const Key end : {Key::kRight, Key::kLeft}) {  // end of the selection
    Press(Key::kEnd);
    for (int i = 0; i < 3; i++) Press(Key::kLeft, true);
    EXPECT_EQ(input->Selected(), "two");
    Press(end);
    input->Type("1");
    Press(Key::kBackspace);
  }
  EXPECT_EQ(input->text(), "ne two");
  Press(Key::kDelete);
  EXPECT_EQ(input->text(), "ne wo") << "before the mark";
  Press(Key::kEnd);
  for (int i = 0; i < 2; i++) Press(Key::kLeft, true);
  input->Type("1");
  EXPECT_EQ(input->text(), "ne 1");
  Press(Key::kSelectAll);
  Press(Key::kDelete);
  EXPECT_EQ(input->text(), "");

  input->Type("سلام");
  Press(Key::kRight);  // towards the start
  input->Type("1");
  EXPECT_EQ(input->text(), "سلا1م");
}

// An arrow key keeps its direction, even if the line contains a number or name that runs the other
// way.
TEST_F(InputTest, KeepsTheDirectionOfAnArrowKey) {
  input->many_lines = true;
  input->Start();
  struct {
    const char* text;
    Key forwards, backwards;
  } cases[] = {
      {"هجوم 25 على Hedwig في 14:30 غدا", Key::kLeft, Key::kRight},
      {"25 جنديا", Key::kLeft, Key::kRight},
      {"Meet سلام 25 there", Key::kRight, Key::kLeft},
      {"-12 345", Key::kRight, Key::kLeft},
  };
  input->Focus();
  for (auto& c : cases) {
    input->SetText("");
    input->Type(c.text);
    const int letters = CharacterCount(c.text);
    for (int i = 0; i < letters; i++) Press(c.backwards);
    input->Type("|");
    EXPECT_EQ(input->text(), std::string("|") + c.text);
    for (int i = 0; i < letters; i++) Press(c.forwards);
    input->Type("|");
    EXPECT_EQ(input->text(), std::string("|") + c.text + "|");
  }
}

TEST_F(InputTest, ScrollsToTheCaret) {
  input->Focus();
  std::string text = "a name that is much longer than its field";
  input->Type(text);
  EXPECT_GT(label->Measure().x, 400);
  EXPECT_NEAR(CaretAt(text.size()), 297, 1);
  Press(Key::kHome);
  EXPECT_NEAR(CaretAt(0), 0, 1);
  Press(Key::kEnd);
  input->FinishEditing();
  EXPECT_NEAR(CaretAt(0), 0, 1) << "shows its beginning";
  Tap({-100, 0});
  input->Type("|");
  EXPECT_GT(input->text().find('|'), 1u);
  EXPECT_LT(input->text().find('|'), 6u) << "where the finger was";
}

TEST_F(InputTest, ShowsTheCaretOfAnEmptyArabicField) {
  Screen::Open({.title = "", .width = 1920, .height = 1080, .headless = true});
  Font::SetLanguage("ar");
  input->Focus();
  Frames(2);
  int seen = 0;
  for (int x = 0; x < 1920; x++) seen += Screen::PixelAt(x, 540).r > 0.5f;
  EXPECT_EQ(seen, 3);
  Font::SetLanguage("en");
}

TEST_F(InputTest, StopsBlinkingAfterAWhile) {
  Screen::Open({.title = "", .width = 1920, .height = 1080, .headless = true});
  input->Focus();
  auto drawn = [](double seconds) {
    const int before = Screen::FramesDrawn();
    for (int i = 0; i < int(seconds * 10); i++) loop::Frame(0.1);
    return Screen::FramesDrawn() - before;
  };
  EXPECT_GT(drawn(8), 10);
  drawn(3);
  EXPECT_EQ(drawn(5), 0);
  int seen = 0;
  for (int x = 0; x < 1920; x++) seen += Screen::PixelAt(x, 540).r > 0.5f;
  EXPECT_EQ(seen, 3);
  input->Type("a");
  EXPECT_GT(drawn(3), 4) << "it blinks again";
}

TEST_F(InputTest, CanBeClonedWhileFocused) {
  input->Focus();
  input->Type("one");
  Node* copy = input->node()->Clone(root.get());
  auto* other = copy->Get<Input>();
  Frames(2);
  EXPECT_EQ(other->text(), "one");
  EXPECT_EQ(copy->ChildCount(), input->node()->ChildCount());
  other->Type("two");
  EXPECT_EQ(label->text(), "one");
  EXPECT_EQ(other->label->text(), "onetwo");
}

// Invisible direction marks keep the signs of numbers in place.
TEST_F(InputTest, PlacesTheCaretInAnArabicLine) {
  input->Focus();
  input->Type("خصم -50% غدا");
  const size_t end = input->text().size();
  for (const size_t byte : {size_t(7), end - 4, end}) {
    const Rect at = label->Caret(byte);
    EXPECT_EQ(label->ByteAt({at.x, at.center().y}), byte);
  }
  EXPECT_EQ(label->LineRects(end - 2, end).size(), 1u);
}

// Keys may follow Tab before the next frame.
TEST_F(InputTest, PassesKeysAfterTabToTheNextField) {
  Screen::Open({.title = "", .width = 1920, .height = 1080, .headless = true});
  auto* next = input->node()->Clone(root.get())->Get<Input>();
  TypingOrder::OnKey.Add({root.get(), [&](Key key) {
                            if (key == Key::kTab) next->Focus();
                          }});
  Frames(1);
  input->Focus();
  for (const char key : {'a', '\t', 'b', 'c'}) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = key;
    SDL_PushEvent(&event);
    if (key == '\t') continue;
    event = {};
    event.type = SDL_TEXTINPUT;
    event.text.text[0] = key;
    SDL_PushEvent(&event);
  }
  Frames(1);
  EXPECT_EQ(input->text(), "a");
  EXPECT_EQ(next->text(), "bc");
}

TEST_F(InputTest, PassesReturnToTheGameWhenNotFocused) {
  Screen::Open({.title = "", .width = 1920, .height = 1080, .headless = true});
  int heard = 0;
  application::OnReturn.Add({root.get(), [&] { heard++; }});
  input->Focus();
  for (int i = 0; i < 2; i++) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_RETURN;
    SDL_PushEvent(&event);
    Frames(1);
    EXPECT_EQ(heard, i);
  }
}

TEST_F(InputTest, SubmitsOrWrapsOnReturn) {
  int sent = 0;
  input->OnReturn.Add({root.get(), [&](std::string) { sent++; }});
  input->Focus();
  Press(Key::kReturn);
  EXPECT_EQ(sent, 1);
  EXPECT_EQ(ends.Count(), 1);
  EXPECT_FALSE(input->focused());
  input->many_lines = true;
  input->Focus();
  input->Type("a");
  Press(Key::kReturn);
  EXPECT_EQ(input->text(), "a\n");
  EXPECT_TRUE(input->focused());
  input->node()->SetActive(false);
  EXPECT_FALSE(input->focused());
}

}  // namespace
}  // namespace engine

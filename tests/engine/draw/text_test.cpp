#include "engine/draw/text.h"

#include <cstring>
#include <filesystem>
#include <functional>

#include "engine/draw/stage.h"
#include "engine/draw/text_atlas.h"
#include "engine/draw/typeset.h"
#include "harness/source.h"

// Pango calls this function. Compiled here, it is checked by the sanitizer.
extern "C" glong g_utf8_pointer_to_offset(const gchar* text, const gchar* place) {
  if (place < text) return -g_utf8_pointer_to_offset(place, text);
  glong letters = 0;
  for (; text < place; text = g_utf8_next_char(text)) letters++;
  return letters;
}

namespace engine {
namespace {

using Align = Text::Align;
using Shorten = Text::Shorten;

struct Texts : testing::Test {
  static void SetUpTestSuite() {
    std::string built = harness::Source("out/builtin/fonts"), system = "/usr/share/fonts/";
    if (std::filesystem::exists(built)) return Font::AddFolder(built);
    for (const char* folder : {"truetype/lato", "truetype/vollkorn", "truetype/noto", "opentype"})
      Font::AddFolder(system + folder);
  }
  void TearDown() override { Font::SetLanguage("en"); }

  static Typeset Set(const std::string& text, const Text::Style& style = {}, Vec2 box = {},
                     float scale = 1) {
    return Typeset(text, *Font::Get("Lato"), 30, style, box, scale);
  }
  // Horizontal center of the letters in their block, from 0 (left) to 1.
  static float Middle(const Typeset& set) {
    auto picture = set.Draw({});
    return (float(picture.left) + float(picture.width) / 2) / set.block();
  }
};

TEST_F(Texts, AreDrawnInEveryLanguage) {
  struct {
    const char *language, *text;
  } cases[] = {{"en", "Castle"},  {"ko", "성채"},  {"zh-CN", "城堡"}, {"zh-TW", "城堡"},
               {"ja", "お城"},    {"ru", "Замок"}, {"ar", "قلعة"},    {"fa", "قلعه"},
               {"vi", "Lâu đài"}, {"th", "ปราสาท"}};
  for (auto& [language, text] : cases) {
    Font::SetLanguage(language);
    Typeset set = Set(text);
    EXPECT_EQ(set.MissingLetters(), 0) << text;
    // Lines have the same height in all languages.
    EXPECT_FLOAT_EQ(set.size().y, 36) << text;
    EXPECT_GT(set.Draw({}).width, 30) << text;
  }
}

TEST_F(Texts, AlignEllipsesWithTheirScript) {
  auto height = [](const char* text) { return Set(text).Draw({}).height; };
  for (const char* language : {"zh-CN", "zh-TW", "ja"}) {
    Font::SetLanguage(language);
    EXPECT_LE(height("一……一"), height("一") + 2) << language;  // "一" is a line in the middle
  }
}

TEST_F(Texts, WrapEquallyOnEveryScreen) {
  Text::Style wrap{.wrap = true};
  const std::string text = "The scouts found an empty valley behind the mountains of the north";
  Vec2 natural = Set(text).size();
  for (float scale : {0.6f, 1.f, 1.37f, 2.f}) {
    Typeset set = Set(text, wrap, {400, 0}, scale);
    EXPECT_NEAR(set.size().y, 36 * 3, 0.1) << scale;
    EXPECT_NEAR(Set(text, {}, {}, scale).size().x, natural.x, 0.5) << scale;
    // A label as wide as its text needs only one line.
    EXPECT_NEAR(Set(text, wrap, {natural.x, 0}, scale).size().y, 36, 0.1) << scale;
  }
}

TEST_F(Texts, ShrinkThenWrapThenAreCutOff) {
  const std::string text = "Burg ausbauen und Mauern verstärken";
  float full = Set(text).size().x;
  Text::Style style{.shorten = Shorten::kShrink};
  struct {
    Vec2 box;
    float height;  // height of all lines
    bool cut;
  } cases[] = {
      {{full, 40}, 36, false},             // fits
      {{full * 0.87f, 40}, 30.6f, false},  // with a smaller font
      {{full * 0.6f, 80}, 57.6f, false},   // two lines with the smallest font
      {{full * 0.6f, 40}, 28.8f, true},
  };
  for (auto& [box, height, cut] : cases) {
    Typeset set = Set(text, style, box);
    EXPECT_NEAR(set.size().y, height, 0.1) << box.x;
    EXPECT_LE(set.size().x, box.x + 0.5f);
    EXPECT_EQ(set.shown().ends_with("…"), cut) << set.shown();
  }
}

TEST_F(Texts, DontBreakWords) {
  Text::Style wrap{.wrap = true};
  struct {
    const char* text;
    float width, lines;
  } cases[] = {{"부대가 출발합니다", 200, 2}, {"성 Lv.5", 70, 2}, {"출발합니다출발합니다", 100, 4}};
  for (auto& [text, width, lines] : cases) {
    Typeset set = Set(text, wrap, {width, 0});
    EXPECT_NEAR(set.size().y, 36 * lines, 0.1) << text;
    EXPECT_LE(set.size().x, width) << text;
  }
  EXPECT_LT(Set("부대가 출발합니다", wrap, {200, 0}).size().x, 150) << "breaks at the blank";
}

TEST_F(Texts, HyphenateByLanguage) {
  const std::string word = "Wasser\u00adschlauch";
  auto width = [](const char* text) { return Set(text).size().x; };
  const float whole = width("Wasserschlauch");
  const Text::Style wrap{.wrap = true}, shrink{.wrap = true, .shorten = Shorten::kShrink};
  struct {
    std::string text;
    Text::Style style;
    float room, widest;
  } cases[] = {
      {word, wrap, whole + 1, whole},
      {word, wrap, whole * 0.9f, width("schlauch")},
      {"Der kleine " + word, wrap, whole * 1.4f, whole},  // the word fits on the next line
      {"Wasserschlauch", shrink, whole * 0.85f, whole * 0.85f},
  };
  for (auto& [text, style, room, widest] : cases)
    EXPECT_NEAR(Set(text, style, {room, 100}).size().x, widest, 2) << text << " in " << room;
  const float large = whole * 40 / 30;
  const Typeset smaller(word, *Font::Get("Lato"), 40, shrink, {large * 0.75f, 100}, 1);
  EXPECT_NEAR(smaller.size().x, large * 0.7f, 2) << "large letters shrink further before they part";
}

TEST_F(Texts, BalanceCenteredLines) {
  for (const char* text :
       {"A second builder and all that a kingdom needs",
        "Ein zweiter Bau\u00admeister und alles, was man braucht",
        "祠のメダルのうち、評議会の取り分はどれだけ？", "بنّاء ثانٍ وكل ما تحتاج إليه مملكة"}) {
    // nearly all of the text fits in the first line
    const float one_line = Set(text).size().x, room = one_line * 0.9f;
    const Typeset start = Set(text, {.wrap = true}, {room, 100});
    const Typeset middle = Set(text, {.align = Align::kCenter, .wrap = true}, {room, 100});
    EXPECT_GT(start.size().x, one_line * 0.7f) << text;
    EXPECT_LT(middle.size().x, one_line * 0.65f) << text;
    EXPECT_EQ(middle.size().y, start.size().y) << text;
    EXPECT_EQ(middle.block(), start.block()) << text;
  }
}

TEST_F(Texts, AreCutOffBetweenLetters) {
  Text::Style style{.wrap = true, .shorten = Shorten::kEllipsis};
  for (const char* text :
       {"One\ntwo words\nthree of them\nand four in the end",
        "가나다라마바사아자차카타파하 가나다라마바사아자차카타파하 가나다라마바사아자차카타파하",
        "رسالة طويلة تحتاج إلى عدة أسطر حتى يراها اللاعب كاملة على الشاشة"}) {
    Typeset set = Set(text, style, {200, 80});
    EXPECT_NEAR(set.size().y, 72, 0.1) << text;
    EXPECT_TRUE(set.shown().ends_with("…"));
    std::string kept = set.shown().substr(0, set.shown().size() - 3);
    EXPECT_TRUE(std::string(text).starts_with(kept)) << kept;
    EXPECT_GT(kept.size(), 10u);
  }
}

// Players can send such texts to each other.
TEST_F(Texts, OfExtremeLengthAreDrawnQuickly) {
  auto worked = [] {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  };
  // Other programs may slow down one attempt, but not all.
  auto isWithin = [&](double seconds, const std::function<void()>& work) {
    for (int i = 0; i < 3; i++) {
      const double start = worked();
      work();
      if (worked() - start < seconds) return true;
    }
    return false;
  };
  const Vec2 line{600, 40}, column{600, 0};
  for (const char* part :
       {"a", "ab ", "가", "ق", "e\u0301", "\u0301", "👩‍👧", "a\n", "Lv.5", "가나 ", "<b>"}) {
    std::string text;
    while (text.size() < 100'000) text += part;
    EXPECT_TRUE(isWithin(1, [&] {
      for (auto shorten : {Shorten::kEllipsis, Shorten::kShrink}) {
        EXPECT_LT(Set(text, {.shorten = shorten}, line).size().y, 40) << part;
        EXPECT_LT(Set(text, {.wrap = true, .shorten = shorten}, line).size().y, 40) << part;
      }
    })) << part;
    EXPECT_TRUE(isWithin(6, [&] { Set(text, {.wrap = true}, column); })) << part;
  }
}

TEST_F(Texts, StartAtTheRightInArabic) {
  Text::Style wrap{.wrap = true}, end{.align = Align::kEnd, .wrap = true};
  Vec2 box{600, 0};
  // In Arabic texts, an alliance's tag stays before the name.
  auto hasTagFirst = [] {
    Typeset sentence = Set("هاجمك [OAK]Hedwig");
    const size_t tag = sentence.shown().find("OAK"), name = sentence.shown().find("Hedwig");
    return sentence.LineRects(tag, tag + 3)[0].x < sentence.LineRects(name, name + 6)[0].x;
  };
  EXPECT_TRUE(hasTagFirst());
  // A number's sign stays before the number, and the parts of a date stay in order.
  for (const char* written : {"+22.5%", "-8", "2026-12-01 10:30 ~ 2026-12-31"}) {
    Typeset sentence = Set(std::string("الطعام ") + written + " الآن");
    const size_t at = sentence.shown().find(written), end = at + std::strlen(written);
    EXPECT_LT(sentence.LineRects(at, at + 1)[0].x, sentence.LineRects(end - 1, end)[0].x)
        << written;
  }
  EXPECT_LT(Middle(Set("Castle", wrap, box)), 0.3);
  EXPECT_GT(Middle(Set("Castle", end, box)), 0.7);
  EXPECT_GT(Middle(Set("قلعة", wrap, box)), 0.7);
  EXPECT_LT(Middle(Set("12:30", wrap, box)), 0.3);
  Font::SetLanguage("ar");
  EXPECT_GT(Middle(Set("12:30", wrap, box)), 0.7);
  // The sign stays before its number.
  auto first = [](const std::string& text) { return Set(text).LineRects(0, 1)[0].x; };
  EXPECT_LT(first("+8"), 1);
  EXPECT_LT(first("2 / 10"), 1);
  EXPECT_TRUE(hasTagFirst());
  // The attacker's name comes first, in any script.
  Typeset alarm = Set("Hedwig يهاجمك!");
  EXPECT_GT(alarm.LineRects(0, 6)[0].x, alarm.LineRects(7, 9)[0].x);
  EXPECT_LT(first("Hedwig!"), 1);
}

TEST_F(Texts, IgnoreMarkupOfPlayers) {
  Text::Style marks{.marks = true};
  EXPECT_EQ(Set("<color=red>a</color>").shown(), "<color=red>a</color>");
  struct {
    std::string text, shown;
    bool marked;
  } cases[] = {
      {"<color=#9fff00>7</color> / 10", "7 / 10", true},
      {"<b>now</b> 3 < 4 </b> <i>", "now 3 < 4 </b> <i>", false},
      {"<color=nothing>7", "<color=nothing>7", false},
      {"<color=red>open", "open", true},
      {EscapeMarks("<color=red>Anna</color>"), EscapeMarks("<color=red>Anna</color>"), false}};
  for (auto& [text, shown, marked] : cases) {
    Typeset set = Set(text, marks);
    EXPECT_EQ(set.shown(), shown);
    EXPECT_EQ(set.has_own_colors(), marked) << text;
  }
  EXPECT_NEAR(Set(EscapeMarks("<b>"), marks).size().x, Set("<b>").size().x, 0.5);
}

TEST_F(Texts, DrawOutlinesBelowAllLetters) {
  Color white, dark{0, 0, 0, 1};
  auto count = [](const Typeset::Pixels& picture, int shade) {
    int n = 0;
    for (size_t i = 0; i < picture.rgba.size(); i += 4)
      n += picture.rgba[i + 3] == 255 && picture.rgba[i] == shade;
    return n;
  };
  auto plain = Set("Mill").Draw(white);
  auto outlined = Set("Mill", {.outline = 3, .outline_color = dark}).Draw(white);
  EXPECT_EQ(count(plain, 255), count(outlined, 255));
  EXPECT_GT(count(outlined, 0), count(plain, 255) / 2);
  EXPECT_NEAR(outlined.width, plain.width + 6, 1);
}

TEST_F(Texts, ReplaceInvalidBytes) { EXPECT_EQ(Set("a\xff\xc3").shown(), "a\uFFFD\uFFFD"); }

TEST_F(Texts, ShareTexturesAndFreeTheirPlace) {
  std::vector<uint8_t> pixels(200 * 40 * 4, 9);
  std::vector<std::shared_ptr<const AtlasPiece>> labels;
  for (int i = 0; i < 150; i++) labels.push_back(AddToAtlas(50 + i % 150, 20 + i % 20, &pixels[0]));
  std::vector<Texture*> pages;
  for (size_t i = 0; i < labels.size(); i++) {
    Texture* page = labels[i]->texture.get();
    if (std::find(pages.begin(), pages.end(), page) == pages.end()) pages.push_back(page);
    for (size_t j = 0; j < i; j++)
      ASSERT_FALSE(page == labels[j]->texture.get() && labels[i]->uv.Overlaps(labels[j]->uv));
  }
  EXPECT_EQ(pages.size(), 1u);
  // The changing texts of a countdown reuse freed places.
  for (int i = 0; i < 5000; i++) labels[size_t(i) % 150] = AddToAtlas(60 + i % 90, 30, &pixels[0]);
  for (auto& label : labels) EXPECT_EQ(label->texture.get(), pages[0]);
}

struct Labels : Stage {
  static void SetUpTestSuite() { Texts::SetUpTestSuite(); }
  Text* Label(const std::string& text, Vec2 at, float size = 60) {
    Node* node = Node::Create("label", canvas);
    node->SetSize({400, 100});
    node->SetPosition(at);
    auto* label = node->Add<Text>();
    label->SetFontSize(size);
    label->SetText(text);
    return label;
  }
  // Number of pixels with at least this brightness.
  static int Bright(float least) {
    int n = 0;
    for (int y = 0; y < int(Screen::Size().y); y++)
      for (int x = 0; x < int(Screen::Size().x); x++) n += Screen::PixelAt(x, y).g >= least;
    return n;
  }
};

TEST_F(Labels, AreDrawnInFewBatches) {
  for (int i = 0; i < 40; i++)
    Label("Label " + std::to_string(i), {float(i % 4) * 400 - 600, float(i / 4) * 100 - 450});
  loop::Frame(0.02);
  EXPECT_EQ(Screen::Batches(), 1);
  EXPECT_GT(Bright(0.9f), 1000);
  for (auto& label : FindAllActive<Text>()) label->SetText("");
  loop::Frame(0.02);
  EXPECT_EQ(Bright(0.1f), 0);
}

TEST_F(Labels, AreRedrawnForANewScreenSize) {
  Text* label = Label("IIII", {3.7f, 2.3f}, 96);
  loop::Frame(0.02);
  int small = Bright(0.9f);
  EXPECT_GT(small, 100);
  Screen::ResizeWindow(1920, 1080);
  loop::Frame(0.02);
  // Four times as large and equally sharp: nearly all of their pixels are fully covered.
  EXPECT_GT(Bright(0.9f), small * 16);
  EXPECT_LT(Bright(0.1f), Bright(0.9f) * 1.25f);
  label->SetColor({1, 0, 0, 1});
  loop::Frame(0.02);
  EXPECT_EQ(Bright(0.1f), 0) << "a colour needs no new text";
}

TEST_F(Labels, KeepTheirFontSizeDuringACountdown) {
  Text* label = Label("0:12:45", {});
  Vec2 size = label->ContentSize();
  EXPECT_NEAR(size.y, 72, 0.1);
  label->SetText("0:12:44");
  EXPECT_EQ(label->ContentSize(), size);
  label->SetText("12 days");
  EXPECT_NE(label->ContentSize(), size);
}

}  // namespace
}  // namespace engine

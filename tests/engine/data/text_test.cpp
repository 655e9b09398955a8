#include "engine/data/text.h"

#include "engine/data/grammar.h"
#include "harness/basic.h"

namespace engine {

TEST(Format, FormatsNumbers) {
  struct Case {
    Argument value;
    const char *pattern, *text;
  };
  const Case cases[] = {
      {1234567, "#,#", "1,234,567"},
      {999, "#,#", "999"},
      {0, "#,#", "0"},
      {-1234, "#,#", "-1,234"},
      {UINT64_MAX, "N0", "18,446,744,073,709,551,615"},
      {INT64_MIN, "N0", "-9,223,372,036,854,775,808"},
      {1234.56, "#,0.#", "1,234.6"},
      {1234.0, "#,0.#", "1,234"},
      {0.0, "#,0.#", "0"},
      {2.5, "#,#", "3"},
      {-2.5, "N0", "-3"},
      {-0.4, "N0", "0"},
      {9.995, "0.00", "10.00"},
      {1.005, "0.00", "1.01"},
      {0.285 * 100, "F0", "29"},
      {1.15f, "F1", "1.2"},
      {16777217.0f, "#,#", "16,777,216"},
      {7, "D2", "07"},
      {-7, "D2", "-07"},
      {7, "00", "07"},
      {1234.56, "#,##0.0# KLAY", "1,234.56 KLAY"},
      {1.5, "#,##0.0# KLAY", "1.5 KLAY"},
      {1.0, "#.0", "1.0"},
      {0.5, "#.0", ".5"},
      {0.125, "0.#%", "12.5%"},
      {1e21, "#,#", "1,000,000,000,000,000,000,000"},
      {1e-9, "0.0000", "0.0000"},
      {0.1 + 0.2, "", "0.3"},
      {0.1f, "", "0.1"},
      {"text", "D2", "text"},
      {Time{1646370367089}, "yyyy. MM. dd HH:mm:ss", "2022. 03. 04 05:06:07"},
      {Time{1646427967000}, "yyyy-MM-dd hh:mm:ss", "2022-03-04 09:06:07"},
  };
  for (const Case& c : cases) EXPECT_EQ(FormatValue(c.value, c.pattern), c.text) << c.pattern;
}

TEST(Format, ToleratesInvalidPatterns) {
  EXPECT_EQ(Format("{1} of {0:N0}, {0}", 1200, "x"), "x of 1,200, 1200");
  EXPECT_EQ(Format("{0:F1}% %s {2} {x} {{0}} {0", 1.25), "1.3% %s {2} {x} {0} {0");
  EXPECT_EQ(Format("{} {:} {99999999999999999999} }{", 1), "{} {:} {99999999999999999999} }{");
}

// Names are chosen by players: Korean ones, numbers, English words, and abbreviations that are
// spelled out.
TEST(Format, ChoosesKoreanParticlesByTheSoundBefore) {
  struct Case {
    const char *name, *object, *way;
  };
  for (const Case& c : {Case{"성소", "성소를", "성소로"},
                        {"의회관", "의회관을", "의회관으로"},
                        {"마을", "마을을", "마을로"},
                        {"Lv.3", "Lv.3을", "Lv.3으로"},
                        {"42", "42를", "42로"},
                        {"1,000", "1,000을", "1,000으로"},
                        {"HillBells", "HillBells를", "HillBells로"},
                        {"Rowena", "Rowena를", "Rowena로"},
                        {"OldKing", "OldKing을", "OldKing으로"},
                        {"Rockwell", "Rockwell을", "Rockwell로"},
                        {"Stone", "Stone을", "Stone으로"},
                        {"Jack", "Jack을", "Jack으로"},
                        {"Robert", "Robert를", "Robert로"},
                        {"VIP", "VIP를", "VIP로"},
                        {"<b>(왕)</b>", "<b>(왕)</b>을", "<b>(왕)</b>으로"},
                        {"을(를)가", "을(를)가를", "을(를)가로"},
                        {"王", "王을(를)", "王(으)로"}}) {
    EXPECT_EQ(Format("{0}을(를)", c.name), c.object);
    EXPECT_EQ(Format("{0}(으)로", c.name), c.way);
  }
  EXPECT_EQ(Format("{2}이(가) {0}와(과) {1}은(는)", "곰", "새", "용"), "용이 곰과 새는");
}

TEST(Format, ChoosesPluralForms) {
  struct Case {
    const char *language, *text;
    std::vector<std::pair<Argument, const char*>> said;
  };
  for (const Case& c : {
           Case{"de",
                "{0|# Tag|# Tage}",
                {{0, "0 Tage"},
                 {1, "1 Tag"},
                 {1200, "1,200 Tage"},
                 {"1", "1 Tag"},
                 {"1,001", "1,001 Tage"},
                 {1.5, "1.5 Tage"},
                 {"???", "??? Tage"}}},
           Case{"fr", "{0|# jour|# jours}", {{0, "0 jour"}, {1, "1 jour"}, {2, "2 jours"}}},
           Case{"uk",
                "{0|# день|# дні|# днів}",
                {{0, "0 днів"},
                 {1, "1 день"},
                 {3, "3 дні"},
                 {11, "11 днів"},
                 {14, "14 днів"},
                 {21, "21 день"},
                 {1024, "1,024 дні"},
                 {1112, "1,112 днів"},
                 {1.5, "1.5 дні"},
                 {"1.9k", "1.9k днів"}}},
           Case{"ar",
                "{0|يوم|يومان|# أيام|# يومًا|# يوم}",
                {{0, "0 يوم"},
                 {1, "يوم"},
                 {2, "يومان"},
                 {3, "3 أيام"},
                 {10, "10 أيام"},
                 {11, "11 يومًا"},
                 {99, "99 يومًا"},
                 {100, "100 يوم"},
                 {102, "102 يوم"},
                 {105, "105 أيام"}}},
       })
    for (const auto& [number, said] : c.said)
      EXPECT_EQ(Format(grammar::MarkPluralForms(c.text, c.language), number), said);
}

TEST(Times, AreUtcInstants) {
  struct Case {
    const char* text;
    int64_t ms;
  };
  for (auto [text, ms] : {Case{"2022-03-04T05:06:07.089Z", 1646370367089},
                          {"2022-03-04 05:06:07", 1646370367000},
                          {"2022-03-04T05:06:07.0891234", 1646370367089},
                          {"2022-03-04T14:06:07+09:00", 1646370367000},
                          {"2022-03-04T00:36:07-0430", 1646370367000},
                          {"1969-12-31T23:59:59.5Z", -500},
                          {"2022-03-04", 1646352000000}}) {
    ASSERT_TRUE(ParseTime(text)) << text;
    EXPECT_EQ(ParseTime(text)->ms, ms) << text;
  }
  EXPECT_EQ(IsoTime({-500}), "1969-12-31T23:59:59.500Z");
  for (const char* text : {"", "soon", "2022-02-30", "2022-03-04T05", "2022-03-04T05:06:07X",
                           "2022-03-04T25:00:00Z", "2022-03-04T05:06:07.Z"})
    EXPECT_FALSE(ParseTime(text)) << text;
}

TEST(Utf8, ReplacesInvalidBytes) {
  std::string text = "aé한😀";
  EXPECT_EQ(Utf8(Characters(text)), text);
  EXPECT_EQ(CharacterCount(text), 4);
  for (const char* broken : {"\xff", "\xc0\x80", "\xe2\x82", "\xed\xa0\x80", "\xf5\x80\x80\x80"})
    EXPECT_EQ(Characters(broken)[0], char32_t(0xFFFD));
  EXPECT_EQ(Characters("\xe2\x82z"), (std::vector<char32_t>{0xFFFD, 'z'}));
}

TEST(Packing, IsReversible) {
  std::string bytes;
  for (int i = 0; i < 5000; i++) bytes += char(i * i >> 3);
  for (size_t size : {0, 1, 2, 3, 4, 5000}) {
    std::string part = bytes.substr(0, size);
    EXPECT_EQ(FromBase64(ToBase64(part)), part);
    EXPECT_EQ(Gunzip(Gzip(part)), part);
  }
  EXPECT_EQ(ToBase64("hello?>"), "aGVsbG8/Pg==");
  for (const char* wrong : {"a", "ab=c", "a===", "a*bc", "====="}) EXPECT_FALSE(FromBase64(wrong));

  std::string packed = Gzip(std::string(1 << 20, 'x'));
  EXPECT_EQ(Gunzip(packed)->size(), size_t(1 << 20));
  EXPECT_FALSE(Gunzip(packed, (1 << 20) - 1));
  EXPECT_FALSE(Gunzip(packed.substr(0, packed.size() / 2)));
  EXPECT_FALSE(Gunzip("not gzip"));
  EXPECT_EQ(Crc32("123456789"), 0xCBF43926u);
}

}  // namespace engine

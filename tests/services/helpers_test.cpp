// Timers, and formats of numbers, times and places.
#include "engine/assets/bundle.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/data/number_signs.h"
#include "engine/host/host.h"
#include "harness/basic.h"
#include "harness/source.h"
#include "services/capitals.h"
#include "services/common.h"
#include "services/punctuation.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "state/contest_codes.h"

namespace ostravel {

struct Timers : testing::Test {
  Timers() {
    loop::Reset();
    time = Node::Create("time")->Add<TimeManager>();
    loop::Frame(0);
  }
  ~Timers() override { loop::Reset(); }
  Handler Say(const char* what) {
    return Handler(time.get(), [this, what] { said += what; });
  }
  std::string After(double seconds, double frame = 0.1) {
    for (double left = seconds; left > 1e-6; left -= frame) loop::Frame(std::min(left, frame));
    return std::exchange(said, "");
  }
  Ptr<TimeManager> time;
  std::string said;
};

TEST_F(Timers, FireTheLatestFirst) {
  time->Interval(Say("i"), 1);
  time->Invoke(Say("a"), 1);
  time->Invoke(Say("b"), 1);
  time->Invoke(Say("c"), 0);
  EXPECT_EQ(After(0.1), "c");
  EXPECT_EQ(After(0.8), "");
  EXPECT_EQ(After(0.2), "bai");
  EXPECT_EQ(After(2.0), "ii");
}

TEST_F(Timers, KeepTheirInterval) {
  clock::SetMaxFrame(10);
  time->Interval(Say("i"), 1);
  EXPECT_EQ(After(2.5, 2.5), "i") << "once a frame";
  EXPECT_EQ(After(0.1), "i") << "then the one it missed";
  EXPECT_EQ(After(0.3), "");
  EXPECT_EQ(After(0.2), "i") << "3 s after the start";
}

TEST_F(Timers, WaitWhilePaused) {
  auto data = time->Interval(Say("i"), 1);
  time->Invoke(Say("a"), 1);
  After(0.5);
  time->Pause();
  EXPECT_EQ(After(3), "");
  time->Resume();
  time->Resume();
  EXPECT_EQ(After(0.4), "");
  data->Pause();
  EXPECT_EQ(After(0.2), "a");
  data->Resume();
  EXPECT_EQ(After(0.2), "i");
}

// Each row of a list may have a timer, and lists are opened often.
TEST_F(Timers, EndWithTheirScreen) {
  auto held = std::make_shared<int>();
  Node* screen = Node::Create("screen");
  time->Interval(Handler(screen, [held] { ++*held; }), 1);
  After(1.1);
  EXPECT_EQ(*held, 1);
  screen->Destroy();
  After(0.3);
  EXPECT_EQ(held.use_count(), 1);
}

TEST_F(Timers, AllowChangesInTheirActions) {
  Handler twice = Say("t");
  time->Invoke(twice, 0.2);
  time->Invoke(twice, 0.5);
  time->ClearInvoke(twice);
  EXPECT_EQ(After(0.3), "") << "the oldest one is gone";
  EXPECT_EQ(After(0.3), "t");

  Handler cleared = Say("a");
  time->Invoke(cleared, 0.05);
  time->Invoke(Handler(time.get(),
                       [this, cleared] {
                         time->ClearInvoke(cleared);
                         time->Invoke(Say("n"), 0);
                       }),
               0.05);
  EXPECT_EQ(After(0.1), "");
  EXPECT_EQ(After(0.1), "n") << "what a timer adds waits for the next frame";

  harness::ExpectFailure("timer");
  time->Invoke(Say("a"), 0.05);
  time->Invoke(Handler(time.get(), [] { throw Missing("anything"); }), 0.05);
  EXPECT_EQ(After(0.5), "a") << "a failing one is done, and hinders no other";
}

struct Texts : testing::Test {
  Texts() {
    settings::Open("");
    settings::SetText("ck_lang", "en");
    texts::Add(Files::Folder(harness::Source("assets")));
    texts::SetLanguageAndRefreshTexts("en");
  }
};

TEST_F(Texts, FormatNumbers) {
  using C = Common;
  const std::pair<std::string, const char*> cases[] = {
      {C::ConvertCommaNumber(0), "0"},
      {C::ConvertCommaNumber(-1234567), "-1,234,567"},
      {C::ConvertCommaNumber(UINT64_MAX), "18,446,744,073,709,551,615"},
      {C::ConvertCommaNumber(1234.56), "1,234.6"},
      {C::ConvertCommaNumber(1234.0), "1,234"},
      {C::ConvertCommaNumber(std::string("5000000000")), "5,000,000,000"},
      {C::ConvertResourceToString(999), "999"},
      {C::ConvertResourceToString(1000), "1.0k"},
      {C::ConvertResourceToString(1100), "1.1k"},
      {C::ConvertResourceToString(1999), "1.9k"},
      {C::ConvertResourceToString(999999), "999.9k"},
      {C::ConvertResourceToString(1050000000), "1.0B"},
      {C::ConvertResourceToString2(1000), "1k"},
      {C::ConvertResourceToString2(1999), "1.9k"},
      {C::ConvertResourceToString2(1050000000), "1B"},
      {C::GetKlayText(150), "1.5 KLAY"},
      {C::GetKlayText(200), "2 KLAY"},
      {C::GetKlayText(123456), "1,234.56 KLAY"},
      {C::GetRank(0), "0"},
      {C::GetRank(1), "1st"},
      {C::GetRank(3), "3rd"},
      {C::GetRank(11), "11th"},
      {C::GetRank(21), "21th"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST_F(Texts, FormatNumbersByLanguage) {
  const struct {
    const char *language, *large, *decimal, *short_form, *days;
  } cases[] = {{"de", "1.234.567", "1.234,6", "1,9k", "1,5 Tage"},
               {"fr", "1\u00a0234\u00a0567", "1\u00a0234,6", "1,9k", "1,5 jour"},
               {"ru", "1\u00a0234\u00a0567", "1\u00a0234,6", "1,9k", "1,5 дня"},
               {"ar", "1,234,567", "1,234.6", "1.9k", "1.5 يوم"},
               {"ko", "1,234,567", "1,234.6", "1.9k", "1.5일"}};
  for (const auto& c : cases) {
    texts::SetLanguageAndRefreshTexts(c.language);
    EXPECT_EQ(Common::ConvertCommaNumber(1234567), c.large);
    EXPECT_EQ(Common::ConvertCommaNumber(1234.56), c.decimal) << c.language;
    EXPECT_EQ(Common::ConvertResourceToString(1999), c.short_form) << c.language;
    EXPECT_EQ(Common::GetI2Text("days", 1.5), c.days);
    EXPECT_EQ(StringUtil::Get(0.25f), FormatValue(0.25, "0.00")) << "what a window shows as it is";
    EXPECT_EQ(NormalizeSeparators(c.large), "1234567") << c.language;
    EXPECT_EQ(NormalizeSeparators(c.decimal), "1234.6") << c.language;
  }
}

TEST_F(Texts, FormatTimes) {
  using C = Common;
  const std::pair<std::string, const char*> cases[] = {
      {C::ConvertSecToTimeString(90061), "01d 01:01:01"},
      {C::ConvertSecToTimeString(864000), "10d 00:00:00"},
      {C::ConvertSecToTimeString(-5), "00:00:00"},
      {C::ConvertSecToTimeString2(3725), "62:05"},
      {C::ConvertSecToTimeString3(90061), "25:01:01"},
      {C::ConvertSecToTimeString6(90061), "01d 01:01"},
      {C::ConvertSecToTimeString6(3661), "01:01:01"},
      {C::ConvertSecToTimeString4(0), "0 seconds"},
      {C::ConvertSecToTimeString4(7300), "2 hours"},
      {C::ConvertSecToTimeString5(3601), "1 hour 1 second"},
      {C::ConvertSecToTimeString5(0), ""},
      {C::ConvertSecToShortUnits(5400), "1 h 30 min"},
      {C::ConvertSecToAgoString(0), "just now"},
      {C::ConvertSecToAgoString(59), "59 seconds ago"},
      {C::ConvertSecToAgoString(60), "1 minute ago"},
      {C::ConvertSecToAgoString(120), "2 minutes ago"},
      {C::ConverTimeString(1773144060), "2026-03-10 12:01"},
      {C::ConverDateString(1773144060), "2026-03-10"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST_F(Texts, ConvertToCapitals) {
  const struct {
    const char *language, *text, *capitals;
  } cases[] = {{"en", "Lord of the Isles, 3rd", "LORD OF THE ISLES, 3RD"},
               {"de", "Große Mühle", "GROSSE MÜHLE"},
               {"tr", "Kışla, şifalı çeşme", "KIŞLA, ŞİFALI ÇEŞME"},
               {"ru", "Ещё один рудник", "ЕЩЁ ОДИН РУДНИК"},
               {"uk", "Їхній ґанок", "ЇХНІЙ ҐАНОК"},
               {"fr", "Forêt où naît l’œuvre", "FORÊT OÙ NAÎT L’ŒUVRE"},
               {"vi", "Đường tới thành lũy", "ĐƯỜNG TỚI THÀNH LŨY"},
               {"ja", "お城", "お城"}};
  for (const auto& [language, text, capitals] : cases) {
    texts::SetLanguageAndRefreshTexts(language);
    EXPECT_EQ(ToUpperCase(text), capitals) << language;
  }
}

TEST_F(Texts, JoinByLanguage) {
  using namespace punctuation;
  const struct {
    const char *language, *labeled, *noted, *listed, *percent, *less;
  } cases[] = {{"en", "a: b", "a (b)", "a, b", "12.5%", "-15%"},
               {"fr", "a\u00a0: b", "a (b)", "a, b", "12,5\u00a0%", "-15\u00a0%"},
               {"tr", "a: b", "a (b)", "a, b", "%12,5", "-%15"},
               {"fa", "a: b", "a (b)", "a، b", "12.5%", "-15%"},
               {"ja", "a：b", "a（b）", "a、b", "12.5%", "-15%"}};
  for (const auto& c : cases) {
    texts::SetLanguageAndRefreshTexts(c.language);
    EXPECT_EQ(Labeled("a", "b"), c.labeled) << c.language;
    EXPECT_EQ(Noted("a", "b"), c.noted) << c.language;
    EXPECT_EQ(Listed("a", "b"), c.listed) << c.language;
    EXPECT_EQ(Percent(12.5, "F1"), c.percent) << c.language;
    EXPECT_EQ(Percent(-15), c.less) << c.language;
  }
}

TEST_F(Texts, AreFoundByKey) {
  EXPECT_EQ(Common::GetI2Text("error_unheard_of"), "error_unheard_of");
  EXPECT_EQ(Common::GetI2Text("Error_unheard_of"), "");
  EXPECT_EQ(Common::GetI2Text("unheard_of", 5), "");
  using League = Consts::CVCLeague;
  EXPECT_EQ(League::GetTextCVCLeague(0), "");
  EXPECT_EQ(League::GetTextCVCLeague(2), "League 2");
  EXPECT_EQ(League::GetTextCVCLeague(5), League::GetTextCVCLeague(4));
  EXPECT_EQ(League::GetTextCVCLeague(7), "Minor league 2");
  EXPECT_EQ(Consts::MonsterInvadeDifficulty::GetDifficultyI2Text(9), "Easy");
}

TEST_F(Texts, UseTheDevicesLanguage) {
  auto& device = const_cast<Device&>(Device::This());
  const Device before = device;
  for (auto [locale, code] : {std::pair{"de_AT.UTF-8", "de"},
                              {"zh_TW.UTF-8", "zh-TW"},
                              {"zh_CN.UTF-8", "zh-CN"},
                              {"it_IT.UTF-8", "en"},
                              {"fa_IR.UTF-8", "en"},
                              {"C", "en"}}) {
    settings::Delete("ck_lang");
    device.SetLanguageAndCountry(locale);
    EXPECT_EQ(Common::GetLangCode(), code) << locale;
    EXPECT_EQ(settings::GetText("ck_lang"), code);
  }
  settings::SetText("ck_lang", "ko");
  EXPECT_EQ(Common::GetLangCode(), "ko") << "the player's own choice holds";
  device = before;
}

}  // namespace ostravel

// Dialogs that the server or the system opens.
#include "app/console.h"
#include "app/popup_prompt.h"
#include "app/popup_review.h"
#include "engine/host/host.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "profile/popup_captcha.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

using harness::Play;

namespace {

DesktopHost& Desktop() { return dynamic_cast<DesktopHost&>(TheHost()); }

bool Called(const std::string& command) {
  auto& calls = Desktop().calls;
  return std::any_of(calls.begin(), calls.end(),
                     [&](const auto& call) { return call.command == command; });
}

}  // namespace

TEST(Popups, ShowCaptchasAndPrompts) {
  Play play;
  Desktop().open_links = false;
  ASSERT_TRUE(play.ToTitle());

  // The fourth digit submits the code. A wrong code loads a new picture.
  auto data = Data();
  data->captcha = Make<CaptchaData>();
  data->captcha->next = data->GetServerTime() + 60;
  Json wrong = Json::Object(), answer = Json::Object();
  wrong.Set("result", true).Set("valid", false);
  answer.Set("path", "/auth/captcha/confirm").Set("members", wrong);
  play.Tell("answer", answer);
  auto captcha = Core::ui()->Popup<PopupRecaptcha>();
  play.For(0.5);
  play.Picture("captcha");
  for (int key : {11, 7, 7, 11, 0, 4, 2}) captcha->OnClickKey(key);
  EXPECT_EQ(captcha->value, "7042");
  EXPECT_TRUE(play.Until([&] { return captcha->value.empty(); }));
  data->captcha = nullptr;
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupRecaptcha"); }));

  // A player who hasn't visited the page is told to do so.
  answer.Set("path", "/auth/verisoul/confirm");
  play.Tell("answer", answer);
  Core::ui()->Popup<PopupVerisoul>();
  ASSERT_TRUE(play.Tap("PopupVerisoul/btnConfirm"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupError"); }));
  EXPECT_TRUE(play.Sees("PopupVerisoul"));
  Core::ui()->ClosePopup();

  // The store's dialog only stays closed if the player chose to write a suggestion.
  Core::ui()->Popup<PopupReview>();
  ASSERT_TRUE(play.Tap("btnSuggest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupSuggest"); }));
  EXPECT_FALSE(Called("google.review"));
  play.For(0.5);
  play.Picture("suggest");
  EXPECT_EQ(play.TextOf("txtNum"), "0/3,000");
  UI::SetText(Core::ui()->Get<PopupSuggest>()->txtContent, "More dragons!");
  Core::ui()->ClosePopup();
  play.For(0.5);
  Core::ui()->Popup<PopupSuggest>();
  play.For(0.5);
  EXPECT_EQ(Core::ui()->Get<PopupSuggest>()->txtContent->text(), "More dragons!");
  answer.Set("path", "/kingdom/suggest").Set("members", Json::Object().Set("result", true));
  play.Tell("answer", answer);
  ASSERT_TRUE(play.Tap("PopupSuggest/btnSend"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupSuggest"); }));
  Core::ui()->Popup<PopupSuggest>();
  play.For(0.5);
  EXPECT_EQ(Core::ui()->Get<PopupSuggest>()->txtContent->text(), "") << "it was sent";
  Core::ui()->ClosePopup();
  Core::ui()->Popup<PopupReview>();
  ASSERT_TRUE(play.Tap("PopupReview/btnBack"));
  EXPECT_TRUE(Called("google.review"));

  // The host's prompt stays open until it is answered.
  PopupPrompt::UseForHost();
  bool answered = false;
  Core::native()->Call("system.prompt", "Download^12 MB?^Continue^Close",
                       ResponseHandler::Detached([&](std::string) { answered = true; }));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupPrompt"); }));
  Core::ui()->ClosePopup();
  play.For(0.5);
  play.Picture("prompt");
  EXPECT_FALSE(answered);
  ASSERT_TRUE(play.Tap("PopupPrompt/btnYes"));
  EXPECT_TRUE(play.Until([&] { return answered; }));
  Desktop().prompt = nullptr;
}

TEST(Console, RunsCommandsAndKeepsTheLastTwenty) {
  Play play;
  auto console = CheatKeyUtil::GetInstance();
  int64_t given = 0;
  CheatKeyView::methods = {{"Give", {{"int", "amount"}}, [&](const List<Json>& arguments) {
                              given += arguments[0].Long();
                            }}};
  console->SetVisible(true);
  console->UpdateTextList("gi");
  EXPECT_EQ(UI::GetText(console->m_list), "Give(int amount)\n");
  for (const char* wrong : {"", "give", "give much", "give 1 2", "take 1"})
    EXPECT_FALSE(console->CallMethod(wrong)) << wrong;
  for (int i = 101; i <= 121; i++) console->m_inputField->OnReturn("give " + std::to_string(i));
  console->m_inputField->OnReturn("give 105");
  EXPECT_EQ(given, 21 * 111 + 105);
  console->LoadLog();
  EXPECT_EQ(console->m_logList.Count(), CheatKeyUtil::LOG_MAX);
  EXPECT_EQ(console->GetLog(0), "give 102");
  EXPECT_EQ(console->GetLog(19), "give 105");
  CheatKeyView::methods.clear();
}

TEST(Console, ConvertsArgumentsOfEveryType) {
  Play play;
  auto console = CheatKeyUtil::GetInstance();
  for (const auto& [type, typed, taken] : std::vector<std::array<std::string, 3>>{
           {"byte", "255", "255"},
           {"byte", "256", ""},
           {"uint", "-1", ""},
           {"int?", "-3", "-3"},
           {"int", "3000000000", ""},
           {"long", "1.5", ""},
           {"ulong", "18446744073709551615", "18446744073709551615"},
           {"decimal", "1.5", "1.5"},
           {"float?", "2.5", "2.5"},
           {"bool?", "True", "true"},
           {"bool", "1", ""},
           {"char", "é", "\"é\""},
           {"char", "ab", ""},
           {"object", "all", "\"all\""}}) {
    std::string got;
    CheatKeyView::methods = {{"Set", {{type, "value"}}, [&](const List<Json>& arguments) {
                                got = arguments[0].Serialize();
                              }}};
    EXPECT_EQ(console->CallMethod("set " + typed), !taken.empty()) << type << " " << typed;
    EXPECT_EQ(got, taken) << type << " " << typed;
  }
  CheatKeyView::methods.clear();
}

}  // namespace ostravel

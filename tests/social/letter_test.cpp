// Letters: titles, parts, and invalid content.
#include "social/letter.h"

#include "net/event_manager.h"
#include "social/popup_mail_reply.h"
#include "social/popup_mail_write.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/mail_codes.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

std::string TitleOf(const std::string& json, bool translated = false) {
  auto mail = MailData::From(Json::Parse(json));
  return mail->GetTitle(translated) + " | " + mail->GetSubtitle(translated);
}

}  // namespace

TEST_F(Letter, HasATitleForEveryKind) {
  const char* kBob = R"("alliance": {"tag": "IRN"}, "name": "Bob")";
  const std::string bob = std::string("{") + kBob + "}";
  const std::pair<std::string, std::string> cases[] = {
      {R"({"type": 0, "subject": {"subject": "Apples", "from": {"name": "Hedwig"}}})",
       "Apples | Hedwig"},
      {R"({"type": 2, "subject": {"from": "Hedwig", "tag": "OAK", "name": "Oaks"}})",
       "Invitation | Hedwig invites you to [OAK]Oaks"},
      {R"({"type": 15, "subject": {"title": "Warning", "subTitle": "Mind the step"}})",
       "Warning | Mind the step"},
      {R"({"type": 21, "subject": {"battleResult": 2, "my": 0, "enemy": )" + bob + "}}",
       "Victory! | You attacked [IRN]Bob"},
      {R"({"type": 21, "subject": {"battleResult": 3, "my": 1, "enemy": )" + bob + "}}",
       "Defeat | [IRN]Bob attacked you"},
      {R"({"type": 29, "subject": {"battleResult": 1, "my": 0, "goesOn": true, "enemy": {"code": 402}}})",
       "Victory! | You have beaten the guards: Brook Shrine"},
      {R"({"type": 24, "subject": {"spyResult": 2, "shrine": {"code": 1}, "enemy": )" + bob + "}}",
       "Scouting | [IRN]Bob caught your scout"},
      {R"({"type": 30, "subject": {"spyResult": 2, "enemy": )" + bob + "}}",
       "Somebody is watching | [IRN]Bob has scouted you"},
      {R"({"type": 30, "subject": {"spyResult": 0, "shrine": {"code": 402}, "enemy": )" + bob +
           "}}",
       "Somebody is watching | [IRN]Bob scouted Brook Shrine"},
      {R"({"type": 25, "subject": {"kingdoms": [{"name": "Ada"}, )" + bob + "]}}",
       "Curse | Ada has cursed [IRN]Bob"},
      {R"({"type": 17, "subject": {"title": "Hello", "x": 1}})", "Hello | "},
      {R"({"type": 23, "subject": {}})", "The monster was stronger | "},
  };
  for (const auto& [json, name] : cases) EXPECT_EQ(TitleOf(json), name) << json;
  const char* kOnlyTitle = R"({"type": 0, "subject": {"subject": "Äpfel",
      "translatedSubject": "Apples"}})";
  EXPECT_EQ(TitleOf(kOnlyTitle, true), "Apples | ");
  for (int type = 0; type <= 45; type++) {
    auto mail = MailData::From(Json::Parse(R"({"subject": {"subject": "x", "enemy": {}}})"));
    mail->type = type;
    EXPECT_EQ((mail->GetTitle(false) + mail->GetSubtitle(false)).find('{'), std::string::npos)
        << type;
    EXPECT_FALSE(mail->GetTitle(false).empty()) << type;
  }
}

// Others read a shared report, so it must not say "you".
TEST_F(Letter, NamesBothSidesInASharedReport) {
  const char* kBob = R"("enemy": {"alliance": {"tag": "IRN"}, "name": "Bob")";
  const std::pair<std::string, std::string> cases[] = {
      {R"({"type": 21, "subject": {"my": 0, )", "[OAK]Ada attacked [IRN]Bob"},
      {R"({"type": 21, "subject": {"my": 1, )", "[IRN]Bob attacked [OAK]Ada"},
      {R"({"type": 24, "subject": {)", "[OAK]Ada scouted [IRN]Bob"},
      {R"({"type": 28, "subject": {"spyResult": 1, )", "[IRN]Bob scouted [OAK]Ada"}};
  for (const auto& [begin, tale] : cases)
    EXPECT_EQ(MailData::From(Json::Parse(begin + kBob + "}}}"))->GetSharedSummary("[OAK]Ada"),
              tale);
  for (int type = 21; type <= 40; type++) {
    auto mail = MailData::From(Json::Parse(R"({"subject": {"enemy": {}}})"));
    mail->type = type;
    mail->teller = "Ada";
    const std::string all = mail->GetTitle(false) + mail->GetSharedSummary("Ada");
    if (type == Consts::MailType::system_cvc_king_kick) continue;  // this kind can't be shared
    EXPECT_EQ((" " + all).find(" you"), std::string::npos) << all;
  }
}

// In the chat, only its line is shown.
TEST_F(Letter, ShowsTheTitleOfASharedReportOnce) {
  for (int type : {22, 23, 29, 34, 35}) {
    Open(R"({"type": )" + std::to_string(type) +
         R"(, "subject": {"battleResult": 1, "enemy": {"code": 401}}})");
    const auto mail = letter->currentMailData;
    const std::string line = mail->GetSharedSummary("Ada");
    mail->teller = "Ada";
    letter->SetMail(mail, false, true);
    Frames(2);
    auto title = Part<PanelMailTitle>();
    EXPECT_EQ(Says(title->txtTitle) + " · " + Says(title->txtSubtitle), line) << type;
  }
}

// A newer server may send parts that this version can't read.
TEST_F(Letter, SkipsOnlyUnreadableParts) {
  harness::AllowFailure("left out of the mail");
  auto mails = MailData::ListFrom(Json::Parse(R"([
      {"_id": "a", "type": "???"}, null, 7,
      {"_id": "b", "type": 0, "param": [{"type": 45}, {"type": 45, "my": "left"}, null,
                                        {"type": 37}]}])"));
  ASSERT_EQ(mails.Count(), 1);
  EXPECT_EQ(mails[0]->param.Count(), 2);
}

TEST_F(Letter, ShowsPartsInOrder) {
  Open(
      R"({"_id": "m", "type": 0, "content": "Short.", "subject": {"subject": "Hi", "loc": [1, 2, 3]},
           "param": [{"type": 45}, {"type": 0}, {"type": 49}, {"type": 99},
                     {"type": -1}, {"type": 37}]})");
  const auto& parts = letter->contents->children();
  ASSERT_EQ(parts.size(), 4u) << "types without a panel leave no gap";
  EXPECT_EQ(Part<PanelMailConfirm>()->mailId, "m");
  for (size_t i = 1; i < parts.size(); i++)
    EXPECT_LT(parts[i]->WorldRect().top(), parts[i - 1]->WorldRect().y + 1);
  EXPECT_EQ(Says(Part<PanelMailTitle>()->txtLocation), "");
  const float height = Part<PanelMailContent>()->node()->size().y;
  EXPECT_EQ(height, 560);
  Picture("letter");
  std::string verse;
  for (int i = 0; i < 60; i++) verse += "The bridge is built again.\\n";
  Open(R"({"type": 15, "content": ")" + verse + R"(", "subject": {}})");
  EXPECT_GT(Part<PanelMailContent>()->node()->size().y, 60 * 32);
  Open(R"({"type": 36, "subject": {"hours": 5}})");
  EXPECT_NE(Says(Part<PanelMailContent>()->txtContent).find("5 hours"), std::string::npos);
}

TEST_F(Letter, KeepsAStarUnlessRefused) {
  Open(R"({"_id": "m", "type": 21, "subject": {}})");
  auto title = Part<PanelMailTitle>();
  Tap(title->btnFavorite);
  EXPECT_TRUE(title->goStar->active());
  EXPECT_NE(Asked().find("/mail/like"), std::string::npos);
  Reply("/mail/like", R"({"result": true})");
  Pass(0.5);
  Tap(title->btnFavorite);
  EXPECT_FALSE(title->goStar->active());
  EXPECT_NE(Asked().find("/mail/unlike"), std::string::npos);
  Reply("/mail/unlike", R"({"result": false})");
  EXPECT_TRUE(title->goStar->active());
}

// A tap beside the window or a lost connection closes it, and the letter may be sent all the same.
// After a successful reply it closes by itself.
TEST_F(Letter, RestoresOnlyUnsentDrafts) {
  auto write = [this] {
    auto window = Core::ui()->Popup<PopupMailReply>();
    window->SetInfo("Bob", "Apples", "How many?");
    Pass(0.5);
    return window;
  };
  enum { kWritten, kOnItsWay, kSent };
  for (const int state : {kWritten, kOnItsWay, kSent}) {
    auto window = write();
    UI::SetText(window->txtContent, "Three baskets, please");
    if (state != kWritten) Tap(window->btnSend);
    if (state != kSent) window->Hide();
    if (state != kWritten) Reply("/mail/send", R"({"result": true})");
    Frames(2);
    ASSERT_FALSE(Core::ui()->Get<PopupMailReply>());
    window = write();
    EXPECT_EQ(UI::GetText(window->txtContent), state == kWritten ? "Three baskets, please" : "");
    window->Hide();
  }
}

TEST_F(Letter, CantWriteToTheAllianceAfterARemoval) {
  auto alliance = Make<AllianceInfoData>();
  alliance->_id = "oak";
  auto window = Core::ui()->Popup<PopupMailWrite>();
  window->SetAlliance(alliance);
  Pass(0.5);
  EventManager::TriggerEvent("s/alliance/own", "/alliance/own");
  Frames(2);
  EXPECT_FALSE(Core::ui()->Get<PopupMailWrite>());
}

TEST_F(Letter, FitsLongTitles) {
  const std::string news(300, 'a');
  Open(R"({"type": 11, "subject": {"subject": "Repairs"}, "content": "Short."})");
  const float least = Part<PanelMailTitle>()->node()->size().y;
  Open(R"({"type": 11, "subject": {"subject": "Repairs"}, "content": ")" + news + R"("})");
  auto title = Part<PanelMailTitle>();
  EXPECT_GT(title->node()->size().y, least + 60);
  EXPECT_LE(title->txtSubtitle->Measure(title->txtSubtitle->node()->size().x).y,
            title->txtSubtitle->node()->size().y + 1);
}

}  // namespace ostravel

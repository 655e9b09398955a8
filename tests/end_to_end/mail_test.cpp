// Mail and reports, from their arrival until they are deleted.
#include "alliance/panel_ally_info.h"
#include "end_to_end/in_city.h"
#include "engine/core/loop.h"
#include "harness/screen.h"
#include "net/api_mail.h"
#include "social/panel_mail_main.h"
#include "social/popup_mail.h"
#include "social/popup_mail_contact.h"
#include "social/popup_mail_content.h"
#include "social/popup_mail_reply.h"
#include "social/popup_mail_write.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/mail_codes.h"
#include "state/social_state.h"
#include "ui/list_view.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Category = Consts::MailCategory;

struct Mail : InCity {
  void SetUp() override {
    InCity::SetUp();
    play.Tell("quiet");
  }
  void TearDown() override { play.Tell("calm"); }

  void Write(const std::string& kinds) {
    play.Tell("mails", Json::Parse(R"({"kinds": [)" + kinds + "]}"));
  }
  static Ptr<PopupMail> Box() { return Core::ui()->Get<PopupMail>(); }
  void Open() {
    ASSERT_TRUE(play.Tap("PanelBottom/btnMessage"));
    ASSERT_TRUE(Reads(""));
  }
  // Waits until a letter with this title is open.
  bool Reads(const std::string& title) {
    return play.Until([&] {
      return Box() && !Box()->IsLoading() && play.Sees("PopupMail/PanelMailTitle") &&
             play.TextOf("PanelMailTitle/txtTitle").find(title) != std::string::npos;
    });
  }
  // Taps one of several rows with the same name.
  void Tap(const Ptr<Item>& row) {
    play.For(0.5);
    harness::Tap(*row->node());
    play.For(0.5);
  }
  void Tab(int category) { Tap(Box()->lstTab->items[category]); }
  std::string Titles() {
    std::string all;
    for (const auto& mail : Box()->mailList) all += mail->GetTitle(false) + "; ";
    return all;
  }
  int Asked(const char* path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
};

}  // namespace

TEST_F(Mail, IsReadSavedAnsweredAndDeleted) {
  Write(R"("letter")");
  Open();
  ASSERT_TRUE(Reads("Your wheat"));
  play.Picture("mail_letter");
  EXPECT_NE(play.TextOf("PanelMailContent/txtContent").find("goblins"), std::string::npos);
  const std::string before = Titles();

  ASSERT_TRUE(play.Tap("PanelMailTitle/btnFavorite"));
  Tab(Category::like);
  EXPECT_EQ(Titles(), "Your wheat; ");
  Tab(Category::personal);
  ASSERT_TRUE(Reads("Your wheat"));

  ASSERT_TRUE(play.Tap("PopupMail/btnReply"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMailReply"); }));
  UI::SetText(Core::ui()->Get<PopupMailReply>()->txtContent, "Take two.");
  play.For(0.5);
  play.Picture("mail_reply");
  ASSERT_TRUE(play.Tap("PopupMailReply/btnSend"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupMailReply"); }));
  Tab(Category::sent);
  ASSERT_TRUE(Reads("RE: Your wheat"));
  EXPECT_NE(play.TextOf("PanelMailContent/txtContent").find("Take two.\n\n-----"),
            std::string::npos);
  EXPECT_FALSE(play.Sees("PopupMail/btnReply"));
  ASSERT_TRUE(play.Tap("PopupMail/btnDelete"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMail/goNoMail"); }));
  play.Picture("mail_none");
  APIService::MailSends("neighbour000000000001001", "Another one", "Take three.");
  ASSERT_TRUE(Reads("Another one"));  // while the tab of sent mail is open

  Tab(Category::personal);
  ASSERT_TRUE(Reads("Your wheat"));
  ASSERT_TRUE(play.Tap("PopupMail/btnDelete"));
  ASSERT_TRUE(Reads("Welcome"));
  EXPECT_EQ("Your wheat; " + Titles(), before);
  EXPECT_EQ(SessionState<SocialState>()->mails.Count(), Box()->mailList.Count());

  ASSERT_TRUE(play.Tap("PopupMail/btnDelete"));  // deleting it claims its items first
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupItemsGain"); }));
}

// New mail joins the list, and the open letter stays open.
TEST_F(Mail, KeepsTheOpenLetterWhenMailArrives) {
  Write(R"("attack", "gather")");
  Open();
  Tab(Category::report);
  ASSERT_TRUE(Reads("Gathering"));
  Tap(Box()->lstMail->GetItem(1));
  ASSERT_TRUE(Reads("Victory"));
  const int read = Asked("/mail/read");
  Write(R"("curse")");
  for (int i = 0; i < 3; i++)
    play.Tell("push", Json::Parse(R"({"event": "/mail/new/v2",
                                      "data": {"mailInbox": {"type": 21}}})"));
  const int lists = Asked("/mail/list");
  play.For(2);
  EXPECT_EQ(Titles(), "Curse; Gathering; Victory!; ");
  EXPECT_EQ(Box()->lstMail->selectedIndex, 2);
  EXPECT_TRUE(Reads("Victory"));
  EXPECT_EQ(Asked("/mail/read"), read);
  EXPECT_LE(Asked("/mail/list"), lists + 1);
  play.Picture("mail_report");

  // Hides personal mail from blocked players.
  Tab(Category::personal);
  const std::string letters = Titles();
  Data()->blockUserIds.Add("neighbour000000000001001");
  play.Tell("push", Json::Parse(R"({"event": "/mail/new", "data": {"mailInbox": {
      "_id": "mail00000000000000009999", "type": 0, "subject": {"subject": "Hey"},
      "from": {"_id": "neighbour000000000001001"}}}})"));
  play.For(0.5);
  EXPECT_EQ(Titles(), letters);
}

// New mail must not move the row under a finger.
TEST_F(Mail, KeepsRowsInPlaceWhenMailArrives) {
  for (int i = 0; i < 12; i++) Write(R"("letter")");
  Open();
  auto list = Box()->lstMail;
  list->GetScrollRect()->SetVertical(0.5f);
  play.For(0.3);
  const int before = Box()->mailList.Count();
  list->Select(7);
  play.For(0.5);
  const float y = list->selectedItem->node()->WorldRect().y;
  const std::string id = list->selectedItem->GetData<MailData>()->_id;
  Write(R"("letter")");
  ASSERT_TRUE(play.Until([&] { return Box()->mailList.Count() > before; }));
  play.For(0.3);
  EXPECT_EQ(list->selectedItem->GetData<MailData>()->_id, id);
  EXPECT_NEAR(list->selectedItem->node()->WorldRect().y, y, 0.01);
}

// An invitation isn't answered twice when a reply is lost.
TEST_F(Mail, ShowsTheResultOfAnInvitation) {
  for (const bool arrives : {true, false}) {
    Write(R"("invitation")");
    if (arrives) Open();
    Tab(Category::alliance);
    ASSERT_TRUE(Reads("Invitation"));
    play.Answer("/alliance/invite/deny", arrives ? "unheard" : "lost", true);
    ASSERT_TRUE(play.Tap("PanelMailAllianceInvite/btnDecline"));
    play.For(2);
    EXPECT_EQ(play.Sees("PanelMailAllianceInvite/nodeDeclined"), arrives);
    EXPECT_EQ(play.Sees("PanelMailAllianceInvite/btnDecline"), !arrives);
  }
}

// Some notices contain only items or a picture.
TEST_F(Mail, TranslatesTextsOnly) {
  for (const bool words : {false, true}) {
    Write(words ? R"("warning")" : R"("picture")");
    if (!words) Open();
    Tab(Category::system);
    ASSERT_TRUE(Reads(words ? "Warning" : "Notice"));
    EXPECT_EQ(play.Sees("PopupMail/btnTranslate"), words);
  }
}

// Members can open a shared report in the chat.
TEST_F(Mail, IsSharedWithTheAlliance) {
  State(R"({"alliance": true})");
  Write(R"("attack")");
  Open();
  ASSERT_TRUE(play.Tap("PopupMail/btnShare"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMailShare/NodeMailShare"); }));
  play.Picture("mail_share");
  ASSERT_TRUE(play.Tap("PopupMailShare/btnShare"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); })) << "no channel was chosen";
  Core::ui()->ClosePopup();
  ASSERT_TRUE(play.Tap("PopupMailShare/NodeMailShare"));
  ASSERT_TRUE(play.Tap("PopupMailShare/btnShare"));
  const std::string id = Box()->currentMailData->_id;
  auto data = Data();
  ASSERT_TRUE(play.Until([&] {
    auto line = SessionState<SocialState>()->GetChatNew("a" + data->kingdom->allianceId);
    return line && line->param && line->param->mailId == id;
  }));
  auto shown = Core::ui()->Popup<PopupMailContent>();
  shown->SetMailId(id);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMailContent/PanelMailTitle"); }));
  EXPECT_FALSE(play.Sees("PopupMailContent/btnFavorite")) << "it is somebody else's to keep";
}

// After a refusal, the text stays in the window.
TEST_F(Mail, IsSentToSelectedPlayers) {
  State(R"({"alliance": true})");
  Open();
  ASSERT_TRUE(play.Tap("PopupMail/btnWrite"));
  ASSERT_TRUE(play.Tap("PopupMailWrite/btnSelect"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMailContact/NodeMailContact"); }));
  auto contacts = Core::ui()->Get<PopupMailContact>();
  for (int i : {0, 1}) Tap(contacts->lstContact->items[i]);
  play.Picture("mail_contact");
  ASSERT_TRUE(play.Tap("PopupMailContact/btnSelect"));
  play.For(0.5);
  auto letter = Core::ui()->Get<PopupMailWrite>();
  ASSERT_EQ(letter->receivers.Count(), 2);
  EXPECT_FALSE(play.Sees("PopupMailWrite/bgReceiver"));
  UI::SetText(letter->txtSubject, "Tonight ");
  UI::SetText(letter->txtContent, "Bring ladders.");
  play.For(0.3);
  play.Picture("mail_write");

  // A tap beside the window doesn't discard the text.
  application::Back();
  play.For(0.5);
  ASSERT_FALSE(play.Sees("PopupMailWrite"));
  ASSERT_TRUE(play.Tap("PopupMail/btnWrite"));
  play.For(0.5);
  letter = Core::ui()->Get<PopupMailWrite>();
  EXPECT_EQ(letter->receivers.Count(), 2);
  EXPECT_EQ(UI::GetText(letter->txtSubject), "Tonight ");
  EXPECT_FALSE(play.Sees("PopupMailWrite/bgReceiver"));

  play.Answer("/mail/send", "refuse", Json::Parse(R"({"code": "unknown"})"));
  ASSERT_TRUE(play.Tap("PopupMailWrite/btnSend"));
  play.For(0.5);
  EXPECT_EQ(UI::GetText(letter->txtContent), "Bring ladders.");
  // A letter whose request was lost stays in the window. One whose reply was lost is among the sent
  // mail.
  play.Answer("/mail/send", "lost", true);
  ASSERT_TRUE(play.Tap("PopupMailWrite/btnSend"));
  play.For(2);
  EXPECT_EQ(UI::GetText(letter->txtContent), "Bring ladders.");
  play.Answer("/mail/send", "unheard", true);
  const int sent = Asked("/mail/send");
  ASSERT_TRUE(play.Tap("PopupMailWrite/btnSend"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupMailWrite"); }));
  EXPECT_EQ(Asked("/mail/send"), sent + 1);
  Tab(Category::sent);
  ASSERT_TRUE(Reads("Tonight"));
  EXPECT_NE(play.TextOf("PanelMailTitle/txtSubtitle").find(", "), std::string::npos);
}

// A window that was closed before the reply starts empty.
TEST_F(Mail, StartsEmptyAfterALetterWasSent) {
  Open();
  auto letter = [] { return Core::ui()->Get<PopupMailWrite>(); };
  for (const bool first : {true, false}) {
    ASSERT_TRUE(play.Tap("PopupMail/btnWrite"));
    play.For(1.5);
    ASSERT_TRUE(letter());
    EXPECT_EQ(UI::GetText(letter()->txtContent), "");
    if (!first) break;
    UI::SetText(letter()->ifReceiver, Data()->kingdom->name);
    UI::SetText(letter()->txtSubject, "Apples");
    UI::SetText(letter()->txtContent, "They are ripe.");
    play.Answer("/mail/send", "unheard", true);
    ASSERT_TRUE(play.Tap("PopupMailWrite/btnSend"));
    letter()->Hide();
    play.For(2);
  }
}

// All windows close after a reconnect.
TEST_F(Mail, KeepsDraftsAfterALostConnection) {
  Open();
  auto letter = [] { return Core::ui()->Get<PopupMailWrite>(); };
  ASSERT_TRUE(play.Tap("PopupMail/btnWrite"));
  ASSERT_TRUE(play.Until([&] { return bool(letter()); }));
  play.For(0.3);
  UI::SetText(letter()->ifReceiver, "Jutta");
  UI::SetText(letter()->txtContent, "For an hour I have been writing");
  play.Tell("stop", Json::Parse(R"({"channel": "kingdom"})"));
  ASSERT_TRUE(play.Until([] { return Core::ui()->isServerReconnecting; }));
  play.Tell("start", Json::Parse(R"({"channel": "kingdom"})"));
  ASSERT_TRUE(play.Until([&] { return !letter(); }));
  Open();
  ASSERT_TRUE(play.Tap("PopupMail/btnWrite"));
  ASSERT_TRUE(play.Until([&] { return bool(letter()); }));
  play.For(0.3);
  EXPECT_EQ(UI::GetText(letter()->ifReceiver), "Jutta");
  EXPECT_EQ(UI::GetText(letter()->txtContent), "For an hour I have been writing");
}

}  // namespace ostravel

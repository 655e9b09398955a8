// Rows and windows of the mail box, and the order of channels.
#include "social/letter.h"
#include "social/mail_parts_reward.h"
#include "social/mail_rows.h"
#include "social/popup_mail.h"
#include "social/popup_mail_troops_detail.h"
#include "state/core_records.h"
#include "state/field_object.h"
#include "state/mail_codes.h"
#include "state/resource_manager.h"
#include "state/shop_records.h"
#include "state/social_state.h"
#include "ui/list_view.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

// Each kingdom is above its troops, with their sum. Troops are listed as before the battle.
TEST_F(Letter, ListsTroopsByKingdom) {
  Rules(R"({"troop": [{"code": 50100101}]})");
  auto battle = A<MailBattleResult>(R"({
      "deltaTroops": [[{"troops": [{"code": 50100101, "amount": 50, "dead": 5, "wounded": 10},
                                   {"code": 50100102, "amount": 7}]},
                       {"troops": []}, {"troops": [{"code": 50100101, "amount": 3}]}]],
      "before": [[{"kingdom": {"_id": "me", "name": "Aldric"}}, {"kingdom": {"_id": "b"}}]]})");
  auto window = Core::ui()->Popup<PopupMailTroopsDetail>();
  window->SetData(battle, 0);
  Frames(2);
  std::string rows;
  for (const auto& one : window->ComputeTroops())
    rows += (one->kingdom ? one->kingdom->name + ":" : "") + std::to_string(one->amount) + " ";
  EXPECT_EQ(rows, "Aldric:57 50 7 3 ");
  EXPECT_EQ(Says(window->txtTotalSurvived), "45");
  Picture("troops_detail");
  window->SetData(battle, 1);
  EXPECT_EQ(window->ComputeTroops().Count(), 0) << "nothing is known of the other side";
}

// The buttons act on the visible letter, even on a slow server.
TEST_F(Letter, ActsOnTheVisibleLetter) {
  auto mail = [](const std::string& id) {
    return R"({"_id": ")" + id + R"(", "type": 21, "subject": {}})";
  };
  auto read = [&](const std::string& id) {
    Reply("/mail/read", R"({"result": true, "mail": )" + mail(id) + "}");
  };
  auto box = Core::ui()->Popup<PopupMail>();
  Frames(2);
  Reply("/mail/list/check", R"({"result": true, "category": 1})");
  Reply("/mail/list",
        R"({"result": true, "category": 1, "mails": [)" + mail("a") + "," + mail("b") + "]}");
  read("a");
  ASSERT_TRUE(box->currentMailData);

  box->lstMail->Select(1);
  SessionState<SocialState>()->MailNew(MailData::From(Json::Parse(mail("new"))));
  Reply("s/mail/new", "{}");
  read("b");
  EXPECT_EQ(box->lstMail->selectedIndex, 2);
  EXPECT_EQ(box->currentMailData->_id, "b");

  box->lstMail->Select(1);
  box->lstMail->Select(2);  // selected again before the reply
  read("a");
  EXPECT_EQ(box->currentMailData->_id, "b");

  // Another tab's list may come late or never, and no other reply may take its place.
  box->lstMail->Select(0);
  box->lstTab->Select(Consts::MailCategory::sent);
  Reply("/mail/list", R"({"result": false, "err": {"code": "x"}})");
  read("new");
  EXPECT_EQ(box->lstMail->datas.Count(), 0);
  EXPECT_FALSE(box->currentMailData);
  EXPECT_FALSE(box->btnDelete->active());
}

TEST_F(Letter, HidesLettersOfBlockedPlayersAtOnce) {
  auto box = Core::ui()->Popup<PopupMail>();
  Frames(2);
  EXPECT_FALSE(box->btnReply->active()) << "there is no letter yet";
  Reply("/mail/list/check", R"({"result": true, "category": 0})");
  Reply("/mail/list", R"({"result": true, "category": 0, "mails": [
      {"_id": "a", "type": 0, "subject": {}, "from": {"_id": "bo"}},
      {"_id": "b", "type": 0, "subject": {}, "from": {"_id": "eve"}}]})");
  Reply("/kingdom/block", R"({"result": true, "isBlock": true, "targetKingdomId": "bo"})");
  ASSERT_EQ(box->mailList.Count(), 1);
  EXPECT_EQ(box->mailList[0]->_id, "b");
  Reply("/kingdom/block", R"({"result": true, "isBlock": false, "targetKingdomId": "bo"})");
  EXPECT_EQ(box->mailList.Count(), 2);
}

TEST_F(Letter, HidesAReportedLetter) {
  auto box = Core::ui()->Popup<PopupMail>();
  Frames(2);
  Reply("/mail/list/check", R"({"result": true, "category": 0})");
  const std::string mail = R"({"_id": "a", "type": 0, "subject": {}})";
  Reply("/mail/list", R"({"result": true, "category": 0, "mails": [)" + mail + "]}");
  Reply("/mail/read", R"({"result": true, "mail": )" + mail + "}");
  Pass(0.5);
  Tap(box->btnReport);
  Pass(0.5);
  Tap(Core::ui()->Get<PopupMessage>()->btnYes);
  Asked();
  Reply("/mail/report", R"({"result": true})");
  EXPECT_TRUE(FindNode("PopupToast"));
  EXPECT_EQ(Asked(), " /mail/list");
}

TEST_F(Letter, IsDeletedTogetherUnlessItHasItems) {
  const struct {
    const char* mail;
    bool goes;
  } cases[] = {{R"("isEmpty": true)", true},
               {R"("isEmpty": false)", false},
               {R"("isEmpty": true, "like": true)", false},
               {R"("isEmpty": true, "leadsOn": true)", false}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.mail);
    const std::string mail = R"({"_id": "a", "type": 11, "status": 1, "subject": {}, )";
    auto box = Core::ui()->Popup<PopupMail>();
    Frames(2);
    Reply("/mail/list/check", R"({"result": true, "category": 3})");
    Reply("/mail/list", R"({"result": true, "category": 3, "mails": [)" + mail + one.mail + "}]}");
    Reply("/mail/read", R"({"result": true, "mail": )" + mail + one.mail + "}}");
    EXPECT_EQ(box->btnDeleteAll->Get<Group>()->touchable(), one.goes);
    box->Hide();
    Frames(2);
  }
}

// The mail's items were claimed on another device.
TEST_F(Letter, DoesntOfferClaimedItems) {
  auto mail = [](const char* claimed) {
    return std::string(R"({"_id": "a", "type": 11, "subject": {}, "param": [
        {"type": 16, "items": [], "claimed": )") +
           claimed + "}]}";
  };
  auto box = Core::ui()->Popup<PopupMail>();
  Frames(2);
  Reply("/mail/list/check", R"({"result": true, "category": 3})");
  Reply("/mail/list", R"({"result": true, "category": 3, "mails": [)" + mail("false") + "]}");
  Reply("/mail/read", R"({"result": true, "mail": )" + mail("false") + "}");
  Pass(0.5);
  Tap(box->node()->HereOrBelow<PanelMailClaimItems>()->btnClaim);
  Asked();
  Reply("/mail/claim/items", R"({"result": false, "err": {"code": "cant_find"}})");
  EXPECT_EQ(Asked(), " /mail/read");
  Reply("/mail/read", R"({"result": true, "mail": )" + mail("true") + "}");
  Frames(2);
  EXPECT_TRUE(box->node()->HereOrBelow<PanelMailClaimItems>()->goClaimed->active());
}

TEST_F(Letter, ListsUnreadChannelsFirst) {
  auto channel = [](const char* id, int minute) {
    return A<ChannelData>(R"({"chatChannel": 3, "channel": ")" + std::string(id) +
                          R"(", "time": "2026-03-10T11:)" + std::to_string(minute) + R"(:00Z"})");
  };
  const std::string me = "pme0000000000000000000000-", other = "neighbour000000000001001";
  auto data = SessionState<SocialState>();
  data->privateMsgList["b"] = 1;
  auto said = A<ChatLogData>(R"({"_id": "x", "channel": "c", "from": "Bob",
      "alliance": {"tag": "ABC"}, "registered": "2026-03-10T11:59:59Z"})");
  data->AddChatLog(said);
  std::string order;
  for (const auto& one : ChannelData::Sorted(
           {channel("a", 50), channel("b", 10), channel("c", 20), channel("d", 50)}))
    order += one->channel;
  EXPECT_EQ(order, "bcad");
  EXPECT_EQ(channel((me + other).c_str(), 10)->GetToId(), other);
  EXPECT_EQ(channel("w1", 10)->GetToId(), "");
  EXPECT_EQ(said->GetName(), "[ABC]Bob");
  for (auto [type, name] : {std::pair{1, "NodeChatLogL"},
                            {3, "NodeChatInfo"},
                            {9, "NodeChatLogL"},
                            {7, "NodeChatEmojiL"}}) {
    said->type = type;
    EXPECT_EQ(said->GetClass(), name);
  }
}

TEST_F(Letter, ShowsRankingsAndPlaces) {
  Rules(R"({"item": [{"code": 10103003, "asset": "icon_10101001"}]})");
  auto view = Ptr<Node>(FindNode("View"));
  auto line = Core::res()->Instant<NodeMailAllyMemberRanking>(view);
  line->SetData(A<EventRankingItem>(R"({"alliance": {"_id": "x", "name": "Ravens"}, "rank": 24})"));
  EXPECT_EQ(Says(line->txtRank) + Says(line->txtName), "24thRavens");
  line->SetData(nullptr);
  EXPECT_EQ(Says(line->txtRank) + Says(line->txtName), "-Aldric");
  auto place = Core::res()->Instant<NodeMailSearchResult>(view);
  place->SetData(A<FieldObject>(R"({"code": 20100101, "level": 3, "loc": [7, 793, 1026]})"));
  EXPECT_EQ(Says(place->txtDistance) + " " + Says(place->txtLocation), "5 km X:793 Y:1026");
}

}  // namespace ostravel

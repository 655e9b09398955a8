// The chat: the order of lines, scrolling, and where texts are sent.
#include <set>

#include "engine/data/text.h"
#include "engine/ui/widgets.h"
#include "harness/answers.h"
#include "net/api_chat.h"
#include "net/network.h"
#include "social/chat_lines.h"
#include "social/chat_rows.h"
#include "social/letter.h"
#include "social/popup_chat.h"
#include "social/popup_location_share.h"
#include "social/popup_messenger_scroll.h"
#include "social/popup_text_tooltip.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "state/social_state.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const std::string kMe(24, 'a'), kBo(24, 'b'), kEve(24, 'e'), kPrivate = "p" + kMe + "-" + kBo;

struct Chat : Letter {
  Ptr<PopupChat> chat;
  DataManager& data = *Data();
  int said = 0;

  static SocialState& talk() { return *SessionState<SocialState>(); }
  Chat() { data.kingdom->_id = kMe; }

  // A line that was written this number of minutes ago.
  Json Line(double ago, const std::string& from = kBo, const std::string& channel = "w1") {
    const std::string id = std::to_string(100000000000 + ++said);
    return Json::Object()
        .Set("_id", id + id)
        .Set("type", 1)
        .Set("from", "Bo")
        .Set("fromId", from)
        .Set("channel", channel)
        .Set("text", "Line " + std::to_string(said))
        .Set("registered", IsoTime(data.GetServerTime() + -60 * ago));
  }
  void Push(const Json& line) {
    talk().AddChatLogData(Read<ChatLogData>(line));
    Reply("s/chat/new", "{}");
    Frames(2);
  }
  void Logs(const Json& lines, const std::string& channel = "w1") {
    harness::Reply(
        "/chat/logs",
        Json::Object().Set("result", true).Set("channel", channel).Set("chatLogs", lines));
    Frames(2);
  }
  void Channels(bool withBo = true) {
    const std::string bo = R"(, {"chatChannel": 3, "title": "Bo", "channel": ")" + kPrivate +
                           R"(", "kingdomId": ")" + kBo + "\"}";
    Reply("/chat/channels",
          R"({"result": true, "chatChannels": [{"channel": "w1", "chatChannel": 1})" +
              (withBo ? bo : "") + "]}");
    Frames(2);
  }
  void Open(const std::string& channel = "w1") {
    chat = Core::ui()->Open<PopupChat>();
    chat->defaultChannel = channel;
    Frames(2);
    Channels();
    Asked();
  }
  // The visible rows from the top.
  std::vector<std::string> Rows() {
    std::map<float, std::string> rows;
    for (const auto& item : chat->lstChatLogs->items) {
      auto line = item->GetData<ChatLogData>();
      rows[-item->node()->WorldPosition().y] = line->text.empty() ? line->_id : line->text;
    }
    std::vector<std::string> texts;
    for (const auto& [y, text] : rows) texts.push_back(text);
    return texts;
  }
  float PlaceOf(const std::string& text) {
    for (const auto& item : chat->lstChatLogs->items)
      if (item->GetData<ChatLogData>()->text == text) return item->node()->WorldRect().y;
    return -9999;
  }
  void Pull() {
    auto content = chat->lstChatLogs->content;
    content->SetPosition(content->position() - Vec3{0, chat->lstChatLogs->PulledBy() + 200, 0} +
                         Vec3{0, 2 * chat->lstChatLogs->PulledBy(), 0});
    Pass(1.5);
  }
};

}  // namespace

TEST_F(Chat, SortsLinesWithDatesAndTimes) {
  Open();
  auto one = Line(0), two = Line(0), before = Line(60 * 24 * 400);
  Push(one);
  Push(two);
  Push(two);
  Push(before);
  EXPECT_EQ(Rows(),
            (std::vector<std::string>{"2025-02-03", "2025-02-03 12:00", "Line 3", "2026-03-10",
                                      "2026-03-10 12:00", "Line 1", "Line 2"}));
  data.blockUserIds = {kBo};
  Reply("/kingdom/block", R"({"result": true})");
  Frames(2);
  EXPECT_TRUE(Rows().empty());
  data.blockUserIds.clear();
  Reply("/kingdom/block", R"({"result": true})");
  Frames(2);
  EXPECT_EQ(Rows().size(), 7u);
}

// Lines written under an old name belong to the same player, and the player's own lines are marked.
TEST_F(Chat, ShowsCurrentNames) {
  Open();
  Json line = Line(1);
  Push(line);
  Push(Line(0, kMe));
  Reply("/kingdom/profile/change/name", R"({"result": true, "profile": {"name": "Anna"}})");
  Logs(Json::Array().Add(line.Set("from", "Roland")));
  std::set<std::string> names;
  for (const auto& row : chat->lstChatLogs->items)
    if (auto* spoken = dynamic_cast<SpokenRow*>(row.get())) names.insert(spoken->txtName->text());
  EXPECT_EQ(names, (std::set<std::string>{"Anna", "Roland"}));
}

// A removed member can't write to the alliance's channel any more.
TEST_F(Chat, LeavesTheAlliancesChannelAfterARemoval) {
  Open();
  Reply("s/alliance/own", "{}");
  Reply("/chat/channels", R"({"result": true, "chatChannels": [
      {"channel": "w1", "chatChannel": 1}, {"channel": "aoak", "chatChannel": 2}]})");
  chat->lstGroup->Select(1);
  ASSERT_EQ(chat->GetChannel(), "aoak");
  Reply("s/alliance/own", "{}");
  Channels();
  EXPECT_EQ(chat->GetChannel(), "w1");
}

// New lines don't scroll the list, unless it is at its end.
TEST_F(Chat, KeepsTheScrollPosition) {
  Json lines = Json::Array();
  for (int ago = 200; ago > 0; ago--) lines.Add(Line(ago));
  Open();
  Logs(lines);
  EXPECT_EQ(Rows().back(), "Line 200");
  auto scroll = chat->lstChatLogs->GetScrollRect();
  scroll->SetVertical(0.5f);
  Frames(2);
  const std::string read = Rows()[4];
  const float place = PlaceOf(read);
  ASSERT_NE(place, -9999);
  Push(Line(0));
  Push(Line(300));
  EXPECT_NEAR(PlaceOf(read), place, 1);
  Push(Line(0, kMe));
  EXPECT_EQ(Rows().back(), "Line 203") << "his own words he sees";
}

TEST_F(Chat, LoadsOlderLines) {
  for (int ago = 70; ago > 0; ago--) talk().AddChatLog(Read<ChatLogData>(Line(ago)));
  for (int ago = 170; ago > 70; ago--) talk().AddChatLog(Read<ChatLogData>(Line(ago, kEve)));
  data.blockUserIds = {kEve};
  Open();
  auto count = [&] { return chat->lstChatLogs->GetCount(); };
  chat->More();
  chat->More();
  EXPECT_EQ(Asked(), "");
  EXPECT_EQ(count(), 70 * 2 + 1) << "each with its minute, and one day";
  chat->More();
  EXPECT_EQ(Asked(), " /chat/logs") << "beyond a hundred that nobody wants to read";
  EXPECT_TRUE(chat->IsLoading());
  Reply("/chat/logs", R"({"result": false, "err": {"code": "x"}})");
  Pass(1);
  EXPECT_FALSE(chat->IsLoading()) << "a refusal ends the waiting, too";
  chat->More();
  EXPECT_EQ(Asked(), " /chat/logs");
  Json older = Json::Array();
  older.Add(Line(500));
  Logs(older);
  EXPECT_EQ(count(), 71 * 2 + 1);
  Json elsewhere = Json::Array();
  elsewhere.Add(Line(1, kBo, "a1"));
  Logs(elsewhere, "a1");
  EXPECT_EQ(count(), 71 * 2 + 1) << "said in another channel";
}

// Above the visible lines, and below the date.
TEST_F(Chat, KeepsTheScrollPositionWhenOlderLinesCome) {
  for (int ago = 200; ago > 0; ago--) talk().AddChatLog(Read<ChatLogData>(Line(ago)));
  Open();
  auto turn = [&] {
    auto list = chat->lstChatLogs;
    pointer::ScrollOrZoom(Screen::ToPixels(list->node()->WorldRect().center()), 1);
    Pass(0.5);
    return list->GetCount();
  };
  chat->lstChatLogs->GetScrollRect()->SetVertical(0.5f);
  Frames(2);
  const int before = chat->lstChatLogs->GetCount();
  EXPECT_EQ(turn(), before) << "it only scrolls";
  for (const bool wheel : {false, true}) {
    chat->lstChatLogs->GetScrollRect()->SetVertical(1);
    Frames(2);
    const std::string read = Rows()[2];
    const float place = PlaceOf(read);
    const int count = chat->lstChatLogs->GetCount();
    wheel ? void(turn()) : Pull();
    EXPECT_GT(chat->lstChatLogs->GetCount(), count) << wheel;
    EXPECT_NEAR(PlaceOf(read), place, 20) << wheel;
  }
}

// A second tap removes the selection.
TEST_F(Chat, SharesAPlaceWithSelectedPlayers) {
  auto share = Core::ui()->Popup<PopupLocationShare>();
  Frames(2);
  Channels();
  Pass(0.5);
  auto list = share->lstChannels;
  const struct { int tapped, chosen; } taps[] = {{1, 1}, {1, -1}, {1, 1}, {0, 0}};
  for (const auto& [tapped, chosen] : taps) {
    Tap(list->items[tapped]->node());
    Pass(0.5);
    EXPECT_EQ(share->selectedIdx, chosen);
    for (int i = 0; i < 2; i++)
      EXPECT_EQ(list->Get<NodeMailShare>(i)->imgCheck->active(), i == chosen);
  }
}

TEST_F(Chat, SendsTextsToTheirChannel) {
  Open(kPrivate);
  EXPECT_EQ(chat->GetChannel(), kPrivate);
  EXPECT_TRUE(chat->btnDeleteChat->active());
  chat->ifChat->SetText("Hello Bo");
  chat->Submit();
  EXPECT_EQ(chat->ifChat->text(), "");
  Frames(1);
  auto request = Network::instance->lstRequest.back();
  EXPECT_EQ(request->param["toId"].Str(), kBo);
  EXPECT_EQ(request->param["text"].Str(), "Hello Bo");
  chat->ifChat->SetText("and more");
  Reply("/chat/new", R"({"result": false, "err": {"code": "x"}})");
  EXPECT_EQ(chat->ifChat->text(), "Hello Bo and more") << "nobody took them";
}

// A refused private text must not appear in the field of the world's channel.
TEST_F(Chat, KeepsRefusedTextsInTheirChannel) {
  Open(kPrivate);
  chat->ifChat->SetText("Our secret");
  chat->Submit();
  Frames(1);
  Tap(chat->lstGroup->items[0]->node());
  Reply("/chat/new", R"({"result": false, "err": {"code": "x"}})");
  ASSERT_EQ(chat->GetChannel(), "w1");
  EXPECT_EQ(chat->ifChat->text(), "");
  chat->ifChat->SetText("Hear, hear");
  Tap(chat->lstPerson->items[0]->node());
  EXPECT_EQ(chat->ifChat->text(), "Our secret");
  Tap(chat->lstGroup->items[0]->node());
  EXPECT_EQ(chat->ifChat->text(), "Hear, hear");
}

// The reply may be lost, and the window may be closed by then.
TEST_F(Chat, SendsTextsExactlyOnce) {
  const char* kLost = R"({"result": false, "noAnswer": true})";
  auto say = [&](const char* text) {
    chat->ifChat->SetText(text);
    chat->Submit();
    Frames(1);
  };
  auto heard = [&](const char* text) { return Line(-1 - said, kMe).Set("text", text); };
  Open();
  say("One");
  Push(heard("One"));
  Reply("/chat/new", kLost);
  EXPECT_EQ(chat->ifChat->text(), "") << "he reads it in the chat";
  say("Two");
  Reply("/chat/new", kLost);
  EXPECT_EQ(chat->ifChat->text(), "Two");
  Logs(Json::Array().Add(heard("Two")));
  EXPECT_EQ(chat->ifChat->text(), "") << "it had arrived";

  say("Three");
  chat->ifChat->SetText("and four");
  PopupChat* window = chat.get();
  window->Hide();
  window->Hide();  // all windows close while this one slides out
  Pass(1);
  Reply("/chat/new", R"({"result": false, "err": {"code": "x"}})");
  Open();
  EXPECT_EQ(chat->ifChat->text(), "Three and four");
}

// While disconnected, more lines were written than a page has, and pushes come before that page.
TEST_F(Chat, LoadsAllLinesAfterAReconnect) {
  Open();
  for (int ago = 90; ago > 80; ago--) Push(Line(ago));
  chat->More();
  Logs(Json::Array());
  chat->More();
  Asked();
  Push(Line(1));
  Json page = Json::Array();
  for (int ago = 40; ago > 10; ago--) page.Add(Line(ago));
  APIService::ChatLogs("w1", false);
  Logs(page);
  Asked();
  chat->More();
  EXPECT_EQ(chat->lstChatLogs->Line(2)->text, page[0]["text"].Str());
  chat->More();
  EXPECT_EQ(Asked(), " /chat/logs") << "what was said between can be had";
}

// The list of channels may come late. A channel selected by then stays selected.
TEST_F(Chat, KeepsTheSelectedChannelWhenTheListComesLate) {
  Open();
  chat->Close();
  Pass(1);
  chat = Core::ui()->Open<PopupChat>();
  chat->defaultChannel = "w1";
  Frames(2);
  Tap(chat->lstPerson->items[0]->node());
  ASSERT_EQ(chat->GetChannel(), kPrivate);
  Channels();
  EXPECT_EQ(chat->GetChannel(), kPrivate);
}

TEST_F(Chat, CountsUnreadLinesOfOthers) {
  Open();
  auto unread = [&](const Json& line) {
    Push(line);
    return talk().privateMsgList.Has(kPrivate);
  };
  EXPECT_FALSE(unread(Line(0, kMe, kPrivate)));
  data.blockUserIds = {kBo};
  EXPECT_FALSE(unread(Line(0, kBo, kPrivate)));
  data.blockUserIds.clear();
  EXPECT_TRUE(unread(Line(0, kBo, kPrivate)));
  Asked();
  Push(Line(0, kEve, "p" + kMe + "-" + kEve));
  EXPECT_EQ(Asked(), " /chat/channels") << "a talk that begins joins the list";
  Channels();
  Push(Line(0, kBo, kPrivate).Set("from", "Bodo"));
  EXPECT_EQ(Asked(), " /chat/channels") << "he has another name by now";
  Tap(chat->lstPerson->items[0]->node());
  EXPECT_FALSE(talk().privateMsgList.Has(kPrivate));
  EXPECT_EQ(talk().channel, "w1") << "without an alliance the preview stays with the world";

  chat->lstGroup->Select(0);
  APIService::ChatLogs(kPrivate, false);  // as after a reconnect
  Logs(Json::Array().Add(Line(-1, kBo, kPrivate)), kPrivate);
  EXPECT_EQ(talk().privateMsgList.Get(kPrivate), 1);
  Reply("/kingdom/block",
        R"({"result": true, "isBlock": true, "targetKingdomId": ")" + kBo + "\"}");
  EXPECT_FALSE(talk().privateMsgList.Has(kPrivate));
}

TEST_F(Chat, RetriesARefusedListOfChannels) {
  chat = Core::ui()->Open<PopupChat>();
  Frames(2);
  EXPECT_EQ(Asked(), " /chat/channels");
  Reply("/chat/channels", R"({"result": false, "err": {"code": "x"}})");
  Pass(4);
  EXPECT_EQ(Asked(), " /chat/channels");
  Channels();
  EXPECT_EQ(chat->GetChannel(), "w1");
}

TEST_F(Chat, RemovesAChannelThatWasLeft) {
  Open(kPrivate);
  Tap(chat->btnDeleteChat);
  Pass(0.5);
  Tap(Core::ui()->Get<PopupMessage>()->btnYes);
  EXPECT_EQ(Asked(), " /chat/leave");
  Reply("/chat/leave", R"({"result": true})");
  Channels(false);
  EXPECT_EQ(chat->GetChannel(), "w1");
  EXPECT_FALSE(chat->btnDeleteChat->active());
}

TEST_F(Chat, HidesBlockedPlayers) {
  const auto block = [&](bool on) {
    data.blockUserIds.clear();
    if (on) data.blockUserIds.Add(kBo);
    Reply("/kingdom/block", Format(R"({"result": true, "isBlock": {0}, "targetKingdomId": "{1}"})",
                                   on ? "true" : "false", kBo));
    Frames(2);
  };
  Open(kPrivate);
  block(true);
  EXPECT_EQ(chat->GetChannel(), "w1");
  EXPECT_EQ(chat->lstPerson->datas.Count(), 0);
  auto share = Core::ui()->Popup<PopupLocationShare>();
  Frames(2);
  Channels();
  EXPECT_EQ(share->data.Count(), 1) << "nobody shows him a place by mistake";
  share->Close();
  block(false);
  EXPECT_EQ(chat->lstPerson->datas.Count(), 1);
  block(true);
  chat->Close();
  Open(kPrivate);
  EXPECT_EQ(chat->GetChannel(), kPrivate) << "from his profile";
}

TEST_F(Chat, SharesInTheSelectedChannel) {
  auto share = Core::ui()->Popup<PopupLocationShare>();
  auto offer = [&](const std::string& alliance) {
    EXPECT_EQ(Asked(), " /chat/channels");
    Reply("/chat/channels", R"({"result": true, "chatChannels": [)" + alliance +
                                R"({"_id": "p", "channel": ")" + kPrivate +
                                R"(", "chatChannel": 3}]})");
    Frames(2);
  };
  Frames(2);
  offer(R"({"_id": "a", "channel": "a1", "chatChannel": 2}, )");
  share->lstChannels->Select(1);
  Reply("s/alliance/own", "{}");  // the player was removed meanwhile
  offer("");
  ASSERT_EQ(share->data.Count(), 1);
  EXPECT_EQ(share->selectedIdx, 0) << "still his friend";
}

TEST_F(Chat, ScrollsToTheOpenedChannel) {
  chat = Core::ui()->Open<PopupChat>();
  chat->defaultChannel = "p29";
  std::string talks;
  for (int i = 0; i < 30; i++)
    talks += Format(R"(, {"chatChannel": 3, "title": "Lord {0}", "channel": "p{0}"})", i);
  Frames(2);
  Reply("/chat/channels",
        R"({"result": true, "chatChannels": [{"channel": "w1", "chatChannel": 1})" + talks + "]}");
  Frames(2);
  ASSERT_EQ(chat->GetChannel(), "p29");
  auto& list = *chat->lstPerson;
  const Rect view = list.GetScrollRect()->node()->WorldRect();
  EXPECT_NEAR(view.Common(list.selectedItem->node()->WorldRect()).h,
              list.selectedItem->node()->size().y, 1);
}

TEST_F(Chat, KeepsATranslationWithItsLine) {
  Open();
  Push(Line(0));
  auto row = [&] { return dynamic_cast<NodeChatLog*>(chat->lstChatLogs->items.back().get()); };
  Tap(row()->btnTranslate);
  EXPECT_EQ(Asked(), " /translate/chat");
  Push(Line(0));  // the row may show another line by now
  auto answer = Line(0);
  answer.Set("_id", chat->lstChatLogs->Line(2)->_id).Set("translatedText", "Zeile");
  harness::Reply("/translate/chat", Json::Object().Set("result", true).Set("chatLog", answer));
  Frames(2);
  EXPECT_EQ(Says(dynamic_cast<NodeChatLog*>(chat->lstChatLogs->GetItem(2).get())->txtChat),
            "Zeile");
  EXPECT_EQ(Says(dynamic_cast<NodeChatLog*>(chat->lstChatLogs->GetItem(3).get())->txtChat),
            "Line 2");
  Tap(dynamic_cast<NodeChatLog*>(chat->lstChatLogs->GetItem(2).get())->btnTranslate);
  Frames(2);
  EXPECT_EQ(Asked(), "");
  EXPECT_EQ(Says(dynamic_cast<NodeChatLog*>(chat->lstChatLogs->GetItem(2).get())->txtChat),
            "Line 3")
      << "as it was written";
}

// A translation that comes late isn't shown below the next text.
TEST_F(Chat, TranslatesTheOpenText) {
  const char* kAnswer = R"({"result": true, "text": "<b>Hallo</b>"})";
  auto read = [this](const char* words) {
    auto window = Core::ui()->Popup<PopupTextTooltip>();
    window->SetInfo(words, kBo, "chat");
    Pass(0.4);  // a tap right after a change is ignored
    return window;
  };
  auto first = read("<b>Hello</b>");
  Tap(first->btnTranslate);
  first->Close();
  Pass(1);
  auto window = read("Good night");
  Reply("/translate/text", kAnswer);
  EXPECT_EQ(window->txt->text(), "Good night");
  Tap(window->btnTranslate);
  Reply("/translate/text", kAnswer);
  EXPECT_EQ(window->txt->text(), "<b>Hallo</b>");
  Tap(window->btnTranslate);
  EXPECT_EQ(window->txt->text(), "Good night");
}

TEST_F(Chat, ConfirmsAReport) {
  auto window = Core::ui()->Popup<PopupTextTooltip>();
  window->SetInfo("Buy bread!", Data()->kingdom->_id, "chat");
  EXPECT_FALSE(window->btnReport->active()) << "these are his own words";
  window->SetInfo("Buy gold!", kBo, "chat");
  Pass(0.5);
  Tap(window->btnReport);
  Pass(0.5);
  Tap(Core::ui()->Get<PopupMessage>()->btnYes);
  EXPECT_EQ(Asked(), " /kingdom/report");
  EXPECT_FALSE(FindNode("PopupToast"));
  Reply("/kingdom/report", R"({"result": true})");
  EXPECT_TRUE(FindNode("PopupToast"));
}

// Players can't set colors or imitate another speaker.
TEST_F(Chat, ShowsPlacesAndPlainTextsInThePreview) {
  const struct {
    int type;
    const char *channel, *text, *line;
  } cases[] = {
      {1, "w1", "Which kingdom? Ours.", "Bo: Which kingdom? Ours."},
      {1, "w1", "Hi\nEve: <b>no</b>", "Bo: Hi Eve: <b>no</b>"},
      {2, "w1", "kingdom?Who?", "Bo: Who?"},
      {2, "w1", "Lv.5?fo_20100101", "Bo: Lv.5 Wheat Field"},
      {7, "w1", "[soldier_hi]", "Bo: [Hello!]"},
  };
  for (const auto& c : cases) {
    auto row = Core::res()->Instant<NodeChatLogMain>(Ptr<Node>(FindNode("View")));
    auto line = Read<ChatLogData>(Line(0));
    line->type = c.type;
    line->channel = c.channel;
    line->text = c.text;
    row->SetData(line);
    EXPECT_EQ(Says(row->txtContent), EscapeMarks(c.line));
  }
}

// A scroll costs an item, so a lost reply must not use another one.
TEST_F(Letter, SendsAScrollOnce) {
  Data()->items = {A<ItemData>(R"({"code": 10104150, "amount": 2})")};
  auto window = Core::ui()->Popup<PopupMessengerScroll>();
  Frames(2);
  window->txtContent->SetText(std::string(61, 'x'));
  Tap(window->btnSend);
  EXPECT_EQ(Asked(), "") << "too long";
  window->txtContent->SetText("Free <b>wheat</b>\nfor all");
  Frames(2);
  window->Hide();  // closed by mistake
  window = Core::ui()->Popup<PopupMessengerScroll>();
  Pass(0.5);
  Tap(window->btnSend);
  Frames(2);
  EXPECT_EQ(Network::instance->lstRequest.back()->param["param"].Str(), "Free bwheat/bfor all");
  Reply("/item/use", R"({"result": false, "noAnswer": true})");
  Frames(2);
  ASSERT_TRUE(window) << "nobody knows yet";
  for (const char* truth : {"/kingdom/enter", "/kingdom/task/all"})
    Reply(truth, R"({"result": false})");
  Reply("/item/list", R"({"result": true, "items": [{"code": 10104150, "amount": 1}]})");
  Frames(2);
  EXPECT_FALSE(window);
  window = Core::ui()->Popup<PopupMessengerScroll>();
  Frames(2);
  EXPECT_EQ(window->txtContent->text(), "");
}

}  // namespace ostravel

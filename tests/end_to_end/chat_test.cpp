// Two players on one server chat with each other.
#include <set>

#include "end_to_end/on_map.h"
#include "engine/core/loop.h"
#include "engine/ui/widgets.h"
#include "field/emoji_control.h"
#include "social/chat_rows.h"
#include "social/node_channel.h"
#include "social/panel_emoji_tooltip.h"
#include "social/popup_chat.h"
#include "social/popup_location_share.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Chat : InCity {
  std::string me;

  void SetUp() override {
    InCity::SetUp();
    me = Data()->kingdom->_id;
  }
  // Sends a request as another player.
  Json Other(const char* who, const std::string& path, const Json& ask) {
    return play.Tell("other", Json::Object().Set("who", who).Set("path", path).Set("ask", ask));
  }
  Json Says(const char* text, int type = 1, const char* who = "Bob") {
    return Other(who, "/chat/new",
                 Json::Object()
                     .Set("chatChannel", 3)
                     .Set("chatType", type)
                     .Set("text", text)
                     .Set("toId", me));
  }
  bool Reads(const std::string& words) {
    return play.Until([&] {
      auto rows = FindAllActive<NodeChatLog>();
      return std::any_of(rows.begin(), rows.end(),
                         [&](auto& row) { return UI::GetText(row->txtChat) == words; });
    });
  }
};

}  // namespace

TEST_F(Chat, ShowsLinesOfBothPlayers) {
  play.Tell("quiet");
  const Json bob = Says("join", 3)["kingdom"];
  Says("Good evening!");
  ASSERT_TRUE(play.Until([&] { return play.Sees("goChatReddot"); }));
  ASSERT_TRUE(play.Tap("panelChat"));
  ASSERT_TRUE(play.Tap("lstPerson/NodeChannel"));
  ASSERT_TRUE(Reads("Good evening!"));
  EXPECT_FALSE(play.Sees("goChatReddot"));
  const std::string answer = "Welcome, <b>neighbour</b>!";
  Core::ui()->Get<PopupChat>()->ifChat->SetText(answer);
  ASSERT_TRUE(play.Tap("PopupChat/btnSend"));
  ASSERT_TRUE(Reads(answer));
  const Json heard = Other("Bob", "/chat/logs",
                           Json::Object().Set("chatChannel", "p" + bob["_id"].Str() + "-" + me));
  EXPECT_EQ(heard["chatLogs"][2]["text"].Str(), answer);
  play.Picture("chat_private");

  const Json line = Json::Object().Set("channel", "chat");
  play.Tell("stop", line);
  play.For(1);
  Says("Are you still there?");
  Says("We haven't met yet", 1, "Cara");
  play.Tell("start", line);
  EXPECT_TRUE(Reads("Are you still there?")) << "said while the line was down";
  EXPECT_TRUE(play.Until([&] { return play.Sees("goChatReddot"); })) << "somebody new wrote, too";
}

// A player who writes while the list of recipients is open joins the list.
TEST_F(Chat, AddsNewChatsToAnOpenList) {
  play.Tell("quiet");
  const auto share = Core::ui()->Open<PopupLocationShare>();
  ASSERT_TRUE(play.Until([&] { return !share->data.empty(); }));
  Says("Where is it?", 1, "Dora");
  EXPECT_TRUE(play.Until([&] { return share->data.back()->title == "Dora"; }));
}

// Unread chats stay marked after each login until they are read, even if replies are late.
TEST_F(Chat, KeepsTheOrderOfLines) {
  play.Tell("quiet");
  auto chat = Core::ui()->Open<PopupChat>();
  ASSERT_TRUE(play.Until([&] { return bool(chat->currentChannel); }));
  play.Answer("/chat/new", "late", 1000);
  const std::string said[]{"Who comes along?", "Bring bows"};
  for (auto& text : said) {
    chat->ifChat->SetText(text);
    chat->Submit();
    play.For(0.2);
  }
  for (auto& text : said) EXPECT_TRUE(Reads(text));
  const Json heard =
      Other("Bob", "/chat/logs", Json::Object().Set("chatChannel", "w1"))["chatLogs"];
  const int last = heard.Count() - 1;
  EXPECT_EQ(heard[last - 1]["text"].Str(), said[0]);
  EXPECT_EQ(heard[last]["text"].Str(), said[1]);
}

TEST_F(Chat, MarksUnreadChatsAfterLogin) {
  play.Tell("quiet");
  const auto away = [&](const std::function<void()>& meanwhile) {
    GameSceneManager::GoTitle();
    ASSERT_TRUE(play.ToTitle());
    meanwhile();
    ASSERT_TRUE(play.Tap("goGuest"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
    play.For(3);  // the clouds open
  };
  const auto waiting = [&] {
    play.Tap("panelChat");
    play.Until([&] { return play.Sees("lstPerson/NodeChannel"); });
    std::set<std::string> names;
    for (const auto& row : FindAllActive<NodeChannel>())
      if (row->goReddot->active()) names.insert(row->data->title);
    return names;
  };
  away([&] {
    for (const char* who : {"Bob", "Cara"}) Says("Where are you?", 1, who);
  });
  ASSERT_TRUE(play.Until([&] { return play.Sees("goChatReddot"); }));
  play.Picture("chat_waits");
  EXPECT_EQ(waiting(), (std::set<std::string>{"Bob", "Cara"}));
  play.Picture("chat_unread");

  // Opening Bob's chat marks it as read, and later lines, too.
  for (const auto& row : FindAllActive<NodeChannel>())
    if (row->data->title == "Bob") row->Select();
  ASSERT_TRUE(Reads("Where are you?"));
  Says("There you are!");
  ASSERT_TRUE(Reads("There you are!"));
  play.For(1);
  away([] {});
  ASSERT_TRUE(play.Until([&] { return play.Sees("goChatReddot"); }));
  EXPECT_EQ(waiting(), std::set<std::string>{"Cara"});
  play.Picture("chat_one_unread");
}

struct EmojiOnMap : OnMap {};

TEST_F(EmojiOnMap, IsShownAboveTheCastle) {
  TapObject(Castle());
  ASSERT_TRUE(play.Tap("buttons[20]"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelEmojiTooltip/NodeEmoji"); }));
  play.For(0.5);
  play.Picture("emoji_panel");
  ASSERT_TRUE(play.Tap("panelEmojiTooltip/btnSend"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelEmojiView"); }));
  EXPECT_FALSE(play.Sees("panelEmojiTooltip"));
  play.For(0.5);
  play.Picture("emoji_castle");

  // Shares the location in the chat.
  TapObject(Castle());
  ASSERT_TRUE(play.Tap("btnShare"));
  ASSERT_TRUE(play.Tap("lstChannels/txtName"));
  play.For(0.5);
  play.Picture("share");
  ASSERT_TRUE(play.Tap("PopupLocationShare/btnShare"));
  ASSERT_TRUE(play.Tap("panelChat"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeChatLocationR"); }));
  play.For(1);
  play.Picture("shared");
  ASSERT_TRUE(play.Tap("NodeChatLocationR/txtTitle"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupChat"); })) << "it leads to the map";

  // The back key closes one window at a time.
  ASSERT_TRUE(play.Tap("panelChat"));
  ASSERT_TRUE(play.Tap("PopupChat/btnEmoji"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelEmojiTooltip"); }));
  application::Back();
  play.For(0.5);
  EXPECT_TRUE(play.Sees("PopupChat") && !play.Sees("panelEmojiTooltip"));

  // A locked set opens the skin that unlocks it.
  ASSERT_TRUE(play.Tap("PopupChat/btnEmoji"));
  Core::ui()->Get<PopupChat>()->panelEmojiTooltip->lstEmojiTitle->Select(2);
  ASSERT_TRUE(play.Tap("panelEmojiTooltip/btnGo"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupSkin"); }));
}

}  // namespace ostravel

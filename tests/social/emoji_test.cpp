// Emojis: which ones a player may send, and how long the map shows them.
#include "engine/data/text.h"
#include "field/emoji_control.h"
#include "social/letter.h"
#include "social/panel_emoji_tooltip.h"
#include "state/core_records.h"
#include "state/social_state.h"

namespace ostravel {

struct Emoji : Letter {};

TEST_F(Emoji, AllowsOnlyUnlockedSets) {
  auto shown = Show(R"(<Template of="PanelEmojiTooltip" name="panel"/>)");
  auto panel = shown->HereOrBelow<PanelEmojiTooltip>(true);
  Frames(3);
  EXPECT_EQ(panel->GetData(), "soldier_hi") << "everybody has these, before the answer comes, too";
  Reply("/kingdom/emoji/list", R"({"result": true, "emoji": ["soldier", "viking"]})");
  const struct {
    int set;
    const char* emoji;
    bool skin, dragon;
  } cases[] = {{0, "soldier_hi", false, false},
               {1, "", false, true},
               {2, "", true, false},
               {3, "viking_mouthful", false, false},
               {4, "", true, false}};
  for (const auto& c : cases) {
    panel->lstEmojiTitle->Select(c.set);
    EXPECT_EQ(panel->GetData(), c.emoji) << c.set;
    EXPECT_EQ(panel->btnGo->ActiveInTree(), c.skin) << c.set;
    EXPECT_EQ(panel->imgGenesis->ActiveInTree(), c.dragon) << c.set;
  }
  panel->lstEmojiTitle->Select(3);
  panel->lstEmoji->Select(4);
  panel->StoreSelection();
  panel->Toggle();
  panel->Toggle();
  EXPECT_EQ(panel->GetData(), "viking_muscle") << "the last one is chosen again";
  panel->lstEmoji->Select(2);
  Reply("/kingdom/emoji/list", R"({"result": true, "emoji": ["soldier", "viking", "monk"]})");
  EXPECT_EQ(panel->GetData(), "viking_resurrect") << "chosen before the answer came";
  panel->lstEmojiTitle->Select(4);
  EXPECT_EQ(panel->GetData(), "monk_surprise") << "its skin was won since the last time";
  panel->lstEmoji->Unselect();
  panel->StoreSelection();
  EXPECT_EQ(SessionState<SocialState>()->emojiIdx, 0);
}

TEST_F(Emoji, IsShownOnceOnTheMap) {
  auto castle = Show(R"(<Node w="100" h="100"/>)");
  EmojiControl control;
  auto feels = [&](const char* code, int seconds) {
    const Time end = Data()->GetServerTime() + seconds;
    return Json::Object().Set("emoji",
                              Json::Object().Set("code", code).Set("expired", IsoTime(end)));
  };
  auto sees = [&] {
    Frames(12, 0.05);
    auto bubble = castle->HereOrBelow<PanelEmojiView>();
    return bubble ? bubble->data : "";
  };
  control.ShowEmoji(feels("soldier_hi", 0), castle);
  EXPECT_EQ(sees(), "") << "it is over";
  const Json hello = feels("soldier_hi", 3);
  control.ShowEmoji(hello, castle);
  EXPECT_EQ(sees(), "soldier_hi");
  Pass(3.5);
  control.ShowEmoji(hello, castle);
  EXPECT_EQ(sees(), "") << "once";
  control.ShowEmoji(feels("soldier_cry", 60), castle);
  EXPECT_EQ(sees(), "soldier_cry");
  control.ShowEmoji(Json::Object(), castle);
  EXPECT_EQ(sees(), "") << "somebody else stands there now";
}

}  // namespace ostravel

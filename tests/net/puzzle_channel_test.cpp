// Visits to the puzzle when its server refuses, is slow or can't be reached.
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "engine/ui/widgets.h"
#include "harness/screen.h"
#include "puzzle/gui_utils.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_menu.h"
#include "puzzle/socket_io_mini_game.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/payload_util.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/rows.h"
#include "wire.h"

namespace ostravel {
namespace {

// A player with a connected puzzle channel, checked through what passes over the line. The seeds
// go by direction: Answer() encrypts with the user seed, Said() decrypts with the global one.
// Play() expects no unread events, so a test that loops has to go home and Connect() again before
// its next round.
struct PuzzleChannel : Wire {
  PuzzleChannel() {
    Screen::SetUnseen(true);
    harness::LoadBundles({"ui", "puzzle", "ani"});
    Data()->cryptoXORInfo->SetGlobalXorSeed("global");
    Data()->cryptoXORInfo->SetUserXorSeed("user");
    Connect();
  }
  void Connect() {
    Consts::Connect::URL->minigames = {"http://127.0.0.1:9"};
    channel->Connect();
    line().Open();
    Step();
  }
  ~PuzzleChannel() override { Screen::SetUnseen(false); }
  // sockets must not be empty here; after sockets.clear() the client has to connect again first.
  Socket& line() const { return *sockets.back(); }

  // Events sent since the last call; a victory with its stage.
  std::string Said() {
    std::string all;
    for (const auto& [event, data] : std::exchange(line().said, {})) {
      // Cuts the eight characters of "/puzzle/", so "/puzzle/end" becomes "end". A payload in text
      // form adds isClear: a victory at stage 7 reads "end 7 ", a defeat "end 0 ".
      all += event.substr(8) + " ";
      if (data.IsText())
        all += Json::Parse(PayloadUtil::decrypt(data.Str(), "global"))["isClear"].Serialize() + " ";
    }
    return all;
  }
  void Answer(const char* event, const std::string& text) {
    line().Push(event, PayloadUtil::encrypt(Json::Parse(text), "user"));
    Step();
  }
  void AnswerStage(const char* event, int stage) {
    const std::string number = std::to_string(stage);
    Answer(event, R"({"status": {"life": 4, "lifeMax": 5, "regenInterval": 1000, "stageNum": )" +
                      number +
                      R"(}, "stageInfo": {"hp": 100, "turn": 20, "damage_limit": 9, "stage": )" +
                      number + "}}");
  }
  void Play(int stage) {
    AnswerStage("/puzzle/enter", stage);
    Scenes::Load("gameStatic");
    Step();
    EXPECT_EQ(Said(), "enter start ");
    AnswerStage("/puzzle/start", stage);
    Pass(3);
    EXPECT_EQ(LevelManager::GetGameStatus(), GameState::Playing);
  }
  // Returns to the city, which restarts the game.
  void GoesHome() {
    for (int i = 0; i < 100 && Scenes::Active() == "gameStatic"; i++) Step();
    EXPECT_EQ(Scenes::Active(), "App");
  }
  template <typename Menu>
  void ShowsNothingOnTheWay() {
    for (int i = 0; i < 100 && Scenes::Active() == "gameStatic"; i++) {
      // Checked before each frame, so a menu that shows up briefly while the scene is open is
      // caught too. A failed ASSERT leaves just this helper, and the test goes on after it.
      ASSERT_FALSE(Find<Menu>());
      Step();
    }
    EXPECT_EQ(Scenes::Active(), "App");
  }
  static std::string Word() {
    const auto message = Find<SystemMsg>();
    return message ? UI::GetText(message->txtContent) : "";
  }
  static void Press(const Ptr<Node>& button) { button->Get<Button>()->Click(); }

  Ptr<SocketIOMiniGame> channel = SocketIOMiniGame::instance();
};

TEST_F(PuzzleChannel, StaysClosedAfterARefusal) {
  AnswerStage("/puzzle/enter", 7);
  EXPECT_TRUE(channel->statusInfo);
  Hear("s/puzzle/enter");
  channel->Connect();
  Answer("/puzzle/enter", R"({"code": "no_life"})");
  EXPECT_FALSE(channel->statusInfo) << "what was true before counts no more";
  EXPECT_EQ(Heard(), "s/puzzle/enter ");
}

TEST_F(PuzzleChannel, ReportsALostConnectionAtOnce) {
  Hear("s/puzzle/enter");
  line().Drop();
  Step();
  EXPECT_EQ(Heard(), "s/puzzle/enter ");
  EXPECT_FALSE(channel->statusInfo);
  EXPECT_FALSE(line().wanted) << "a late answer would lead players away from what they do by then";
}

TEST_F(PuzzleChannel, ReturnsToTheCityWithoutAStage) {
  // A refusal has its own message; with nullptr the server stays silent, and after 11 seconds the
  // client must have given up with the other one.
  const struct {
    const char *answer, *word;
  } cases[] = {{R"({"code": "no_life"})", "error_no_life"}, {nullptr, "error_no_match3"}};
  for (const auto& [answer, word] : cases) {
    AnswerStage("/puzzle/enter", 7);
    Scenes::Load("gameStatic");
    Step();
    if (answer)
      Answer("/puzzle/start", answer);
    else
      Pass(11);
    EXPECT_EQ(LevelManager::GetGameStatus(), GameState::Map);
    EXPECT_EQ(Word(), Common::GetI2Text(word));
    Step();
    Press(Find<SystemMsg>()->btnClose);
    GoesHome();
    EXPECT_FALSE(line().wanted);
    Connect();
  }
}

// The stage has cost a life. A player who has left by then can play it the next time, so no defeat
// is sent.
TEST_F(PuzzleChannel, StartsAStageAfterALateReply) {
  // Both rounds let the wait for the start reply run out. If the reply then comes, the message has
  // to go and leaving counts as a defeat; without it the game is still at Map and leaving sends
  // nothing.
  for (const bool stays : {true, false}) {
    AnswerStage("/puzzle/enter", 7);
    Scenes::Load("gameStatic");
    Pass(11);
    EXPECT_NE(Word(), "");
    Said();
    if (stays) AnswerStage("/puzzle/start", 7);
    Pass(3);
    EXPECT_EQ(LevelManager::GetGameStatus(), stays ? GameState::Playing : GameState::Map);
    EXPECT_EQ(Word().empty(), stays);
    GUIUtils::THIS->EndPuzzleGame();
    EXPECT_EQ(Said(), stays ? "end 0 " : "");
    GoesHome();
    Connect();
  }
}

// The victory is sent once after the reconnect, since only the reply may have been lost.
TEST_F(PuzzleChannel, SendsAVictoryAfterAReconnect) {
  // counted tells whether the server recorded the victory before the line broke. If so, it answers
  // with stage 8 and nothing is repeated; stage 7 means that the victory is missing there, so "end
  // 7" is due.
  for (const bool counted : {false, true}) {
    Play(7);
    // Dropped before the win, so Emit() refuses the victory and Said() stays empty until the line
    // opens again.
    line().Drop();
    LevelManager::THIS->SetGameStatusIfAllowed(GameState::Win);
    Step();
    Press(Find<MenuComplete>()->btnClose);
    Pass(11);
    EXPECT_EQ(Word(), Common::GetI2Text("puzzle_told_later"));
    EXPECT_EQ(Said(), "");
    line().Open();
    AnswerStage("/puzzle/enter", counted ? 8 : 7);
    EXPECT_EQ(Said(), counted ? "enter " : "enter end 7 ");
    if (!counted) AnswerStage("/puzzle/end", 8);
    EXPECT_FALSE(channel->HasUnconfirmedVictory());
    Press(Find<SystemMsg>()->btnClose);
    GoesHome();
    EXPECT_EQ(Said(), "") << "going home after a victory is no defeat";
    Connect();
  }
}

// The player has tapped "Next", and leaves before the reply.
TEST_F(PuzzleChannel, ShowsNothingAfterLeaving) {
  Play(7);
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::Win);
  Step();
  const auto menu = Find<MenuComplete>();
  Press(menu->btnClose);
  Step();
  EXPECT_TRUE(menu->waiting->active());
  Press(menu->btnLeave);
  ShowsNothingOnTheWay<SystemMsg>();
}

TEST_F(PuzzleChannel, ShowsNoDefeatAfterLeaving) {
  Play(7);
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::GameOver);
  // Leaves between the defeat and its menu: the helper's first check follows at once, so
  // MenuFailed must not be there yet after these 15 frames.
  Pass(1.5);
  GUIUtils::THIS->EndPuzzleGame();
  ShowsNothingOnTheWay<MenuFailed>();
}

// The victory is sent even if the game ended during its animation. The player is in the city by
// then, where the puzzle must not open.
TEST_F(PuzzleChannel, SendsAVictoryAfterARestart) {
  Play(7);
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::PreWinAnimations);
  channel->node()->Destroy();
  Scenes::Load("App");
  Step();
  channel = SocketIOMiniGame::instance();
  // Enters a kingdom and tells whether that made the client open a connection. The list is cleared
  // first, so a socket found in it comes from this event.
  const auto enter = [&](const char* kingdom) {
    Data()->kingdom->_id = kingdom;
    sockets.clear();
    On<KingdomEntered>::Publish({});
    return !sockets.empty();
  };
  EXPECT_FALSE(enter("k2")) << "somebody else has won nothing";
  ASSERT_TRUE(enter("k1"));
  line().Open();
  // Neither this refusal nor the lost connections that follow may use up the stored victory: it
  // goes out once an enter is answered with a stage.
  Answer("/puzzle/enter", R"({"code": "server_error"})");
  EXPECT_EQ(Said(), "enter ");
  line().Drop();
  channel->Connect();
  line().Drop();
  Step();
  channel->DisconnectAndReportStoredVictory();  // entering has failed
  Step();
  line().Open();
  AnswerStage("/puzzle/enter", 7);
  EXPECT_EQ(Said(), "enter end 7 ");
  EXPECT_TRUE(channel->IsReportingStoredVictory());
  AnswerStage("/puzzle/end", 8);
  EXPECT_FALSE(line().wanted);
  EXPECT_FALSE(enter("k1")) << "it is told once";
}

// The game may also end while pieces are still falling.
TEST_F(PuzzleChannel, SavesAVictoryWhenTheMonsterIsDefeated) {
  for (const bool falls : {false, true}) {
    Play(7);
    channel->puzzleDamage = 9;
    // The stage has 100 hp. Score 99 and damage 9 make 108, and a victory is expected; 0 and 9
    // leave the monster far from beaten. AddScore(0) lets the game notice this without adding
    // points.
    LevelManager::Score = falls ? 99 : 0;
    LevelManager::THIS->AddScore(0);
    channel->node()->Destroy();
    Scenes::Load("App");
    Step();
    channel = SocketIOMiniGame::instance();
    sockets.clear();
    On<KingdomEntered>::Publish({});
    EXPECT_EQ(!sockets.empty(), falls);
    if (!falls) Connect();
  }
}

// The next stage starts as soon as the victory is confirmed, however often the connection is lost
// until then.
TEST_F(PuzzleChannel, StartsTheNextStageAfterTheVictoryIsConfirmed) {
  Play(7);
  line().Drop();
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::Win);
  GUIUtils::THIS->EndPuzzleGame();
  GoesHome();
  Connect();
  AnswerStage("/puzzle/enter", 7);
  Scenes::Load("gameStatic");
  Step();
  // The start is sent right behind the victory here, before a reply to either.
  EXPECT_EQ(Said(), "enter end 7 start ");
  // Stage 7 in the answer shows that the victory has not been counted, so it is sent again each
  // time. The start is now held back until the reply to "end".
  for (int i = 0; i < 2; i++) {
    line().Drop();
    line().Open();
    AnswerStage("/puzzle/enter", 7);
    EXPECT_EQ(Said(), "enter end 7 ");
  }
  AnswerStage("/puzzle/end", 8);
  EXPECT_EQ(Said(), "start ");
}

// A stage costs a life. The number of lives tells whether the server received the start.
TEST_F(PuzzleChannel, StartsAStageOnceAfterALostReply) {
  // The first answer gives 4 lives. After the reconnect, 3 mean that the start was received, so it
  // is not repeated and the stage runs on the stageInfo of this answer; 4 mean that it was lost
  // and is sent again.
  for (const bool heard : {true, false}) {
    AnswerStage("/puzzle/enter", 7);
    Scenes::Load("gameStatic");
    Step();
    EXPECT_EQ(Said(), "enter start ");
    line().Drop();
    line().Open();
    Answer("/puzzle/enter", R"({"status": {"stageNum": 7, "life": )" +
                                std::string(heard ? "3" : "4") +
                                R"(}, "stageInfo": {"hp": 100, "turn": 20, "stage": 7}})");
    EXPECT_EQ(Said(), heard ? "enter " : "enter start ");
    if (!heard) AnswerStage("/puzzle/start", 7);
    Pass(3);
    EXPECT_EQ(LevelManager::GetGameStatus(), GameState::Playing);
    GUIUtils::THIS->EndPuzzleGame();
    GoesHome();
    Connect();
  }
}

TEST_F(PuzzleChannel, KeepsTheRunningStageAfterAReconnect) {
  // Three answers without a stage: a status alone, an empty object and a refusal. None may replace
  // the stageInfo of the running stage or end it.
  for (const char* answer : {R"({"status": {"stageNum": 7}})", "{}", R"({"code": "no_life"})"}) {
    Play(7);
    line().Drop();
    line().Open();
    Answer("/puzzle/enter", answer);
    ASSERT_TRUE(channel->stageInfo) << "the next blow needs it";
    EXPECT_EQ(channel->stageInfo->stage, 7);
    EXPECT_EQ(Word(), "") << "that would end it";
    Said();
    LevelManager::THIS->SetGameStatusIfAllowed(GameState::Win);
    // There is no Step() in between: the victory goes out within the status change itself.
    EXPECT_EQ(Said(), "end 7 ");
    AnswerStage("/puzzle/end", 8);
    GUIUtils::THIS->EndPuzzleGame();
    GoesHome();
    Connect();
  }
}

TEST_F(PuzzleChannel, ReportsHowAStageEnded) {
  const struct {
    GameState state;
    // The number after "end" is the stage won, or 0 for a defeat. Stages count up from 1 with the
    // cases, so a number left over from an earlier round would show.
    const char* told;
    // 100 equals the hp that AnswerStage() gives, enough to beat the monster while the status is
    // still Playing.
    int64_t score = 0;
  } cases[] = {{GameState::Playing, "end 0 "},
               {GameState::PreWinAnimations, "end 2 "},  // the animation is skipped
               {GameState::Win, "end 3 "},
               // the monster is defeated while pieces still fall
               {GameState::Playing, "end 4 ", 100}};
  int stage = 1;
  for (const auto& [state, told, score] : cases) {
    Play(stage++);
    LevelManager::Score = score;
    LevelManager::THIS->SetGameStatusIfAllowed(state);
    GUIUtils::THIS->EndPuzzleGame();
    EXPECT_EQ(Said(), told);
    GoesHome();
    Connect();
  }
}

}  // namespace
}  // namespace ostravel

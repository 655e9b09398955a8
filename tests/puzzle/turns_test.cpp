// The costs and the end of a move.
#include "engine/core/random.h"
#include "puzzle/board.h"
#include "puzzle/boost_icon.h"

namespace ostravel {
namespace {

const char* kOneMove =  // the red piece above the gap moves down
    "g b r b\n"
    "r r g v\n"
    "y v b g";
const char* kNoMove =
    "r y g b\n"
    "g b r y\n"
    "r y g b";

struct Turns : Board {
  int ends = 0;
  Turns() {
    LevelManager::OnTurnEnd.Add(Handler(levels.get(), [this] { ends++; }));
  }
  void Move() { Swap({2, 0}, {2, 1}); }
  GameState State() const { return levels->gameStatus(); }
  // Waits for another state, and records the messages until then.
  void Leave(GameState state) {
    for (double most = 30; State() == state && most > 0; most -= 0.1) Pass(0.1);
  }
  static Ref<LevelData> Level(std::initializer_list<const char*> boards) {
    const auto level = Make<LevelData>();
    level->limit = 20;
    level->star3 = 1'000'000;
    level->target = Make<TargetContainer>();
    level->target->name = "Stars";
    for (const char* board : boards) level->fields.Add(Field(board));
    return level;
  }
};

TEST_F(Turns, AMoveCostsOneMove) {
  Draw(
      "g b r b\n"
      "r r g v\n"
      "y y b y\n"  // when the reds are destroyed, the yellow ones match, too
      "v g y b");
  Swap({0, 0}, {0, 1});
  EXPECT_EQ(ends, 0) << "it went back";
  EXPECT_EQ(levels->levelData->limit, 1000);
  Move();
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(levels->levelData->limit, 999);
}

TEST_F(Turns, AFreeMoveIsSpentOnlyWhenSomethingChanges) {
  Draw(
      "g g b r\n"
      "r r g v\n"
      "y v b g");
  Node* hidden = Node::Create("icon", levels->node());
  hidden->SetActive(false);
  auto icon = hidden->Add<BoostIcon>();
  icon->type = BoostType::FreeMove;
  levels->ActivateBoost(icon);
  Swap({0, 0}, {1, 0});
  EXPECT_EQ(levels->ActivatedBoost(), BoostType::FreeMove);
  Swap({2, 0}, {3, 0});
  EXPECT_EQ(levels->ActivatedBoost(), BoostType::None);
  EXPECT_EQ(Drawn().substr(0, 7), "g g r b");
  EXPECT_EQ(levels->levelData->limit, 1000);
}

TEST_F(Turns, AcceptAMoveSlightlyTooEarly) {
  const struct {
    double after;  // seconds from the first move to the next touch
    int moves;
  } cases[] = {{0.4, 2}, {0.02, 1}};
  for (const auto& c : cases) {
    Draw(
        "g b r b\n"
        "r r g v\n"
        "y v b g\n"
        "v g y b\n"
        "y y g v");
    At(2, 0)->SwitchDirection({0, 1});
    Pass(c.after);
    levels->MouseDown(Cell(2, 3)->place());
    levels->RequestSwap({0, -0.5f});
    levels->MouseUp({});
    Settle();
    EXPECT_EQ(levels->moveID, c.moves) << c.after;
  }
}

TEST_F(Turns, EndTheStageAfterTheLastMove) {
  const struct {
    const char* name;
    int64_t life;
    int moves;
    GameState then, end;
  } cases[] = {
      {"it lives on", 31, 2, GameState::Playing, GameState::Playing},
      {"it is dead", 30, 2, GameState::PreWinAnimations, GameState::Win},
      {"the last blow kills it", 30, 1, GameState::PreWinAnimations, GameState::Win},
      {"it survives the last one", 31, 1, GameState::GameOver, GameState::GameOver},
  };
  for (const auto& c : cases) {
    const auto level = Level({kOneMove});
    level->star3 = c.life;
    level->limit = c.moves;
    Play(level);
    Move();
    EXPECT_EQ(State(), c.then) << c.name;
    if (c.then == GameState::PreWinAnimations) Leave(c.then);
    levels->SetGameStatusIfAllowed(GameState::Playing);  // a menu that closes late
    EXPECT_EQ(State(), c.end) << c.name;
  }
}

TEST_F(Turns, EndTheStageAfterAPause) {
  const auto level = Level({kOneMove});
  level->star3 = 30;
  Play(level);
  At(2, 0)->SwitchDirection({0, 1});
  Pass(0.1);
  levels->SetGameStatusIfAllowed(GameState::Pause);
  Settle();
  EXPECT_EQ(ends, 0);
  levels->SetGameStatusIfAllowed(GameState::WaitAfterClose);
  Pass(0.2);
  EXPECT_EQ(State(), GameState::PreWinAnimations);
  EXPECT_EQ(ends, 1);
}

// Random stages with pauses during moves. OSTRAVEL_GAMES=1000 plays more.
TEST_F(Turns, EndEachStageOnce) {
  int won = 0, lost = 0;
  LevelManager::OnWin.Add(Handler(levels.get(), [&] { won++; }));
  LevelManager::OnLose.Add(Handler(levels.get(), [&] { lost++; }));
  const char* more = std::getenv("OSTRAVEL_GAMES");
  const int stages = more ? std::atoi(more) : 20;
  for (int stage = 0; stage < stages; stage++) {
    random::Seed(uint64_t(stage));
    const auto level = Level({"? ? ? ? ?\n? ? ? ? ?\n? ? ? ? ?\n? ? ? ? ?\n? ? ? ? ?"});
    level->colorLimit = 5;
    level->limit = random::Range(3, 12);
    level->star3 = 60 * random::Range(3, 15);
    Play(level, true);
    for (double most = 600; won + lost == stage && most > 0; most -= 0.5) {
      const List<ostravel::Move> moves = FindMoves(levels->field());
      if (State() == GameState::Playing && !levels->DragBlocked() && !moves.empty()) {
        const auto& move = moves[random::Range(0, moves.Count())];
        move.piece->SwitchDirection(-move.direction);
      }
      Pass(0.5 * random::Unit());
      if (State() == GameState::Playing && random::Range(0, 5) == 0) {
        levels->SetGameStatusIfAllowed(GameState::Pause);
        Pass(2 * random::Unit());
        levels->SetGameStatusIfAllowed(GameState::WaitAfterClose);
      }
    }
    Pass(2);
    ASSERT_EQ(won + lost, stage + 1) << "stage " << stage << "\n" << Drawn();
  }
  EXPECT_GT(won, 0);
  EXPECT_GT(lost, 0);
}

TEST_F(Turns, ShuffleOrEndWithoutAMove) {
  const auto shuffled = Level({kNoMove});
  shuffled->colorLimit = 4;
  Play(shuffled, true);
  Leave(GameState::Playing);
  EXPECT_EQ(State(), GameState::RegenLevel);
  Leave(GameState::RegenLevel);
  EXPECT_EQ(State(), GameState::Playing);
  EXPECT_FALSE(FindMoves(levels->field()).empty()) << Drawn();
  EXPECT_TRUE(GetCombines(levels->field()).empty()) << Drawn();
  EXPECT_FALSE(levels->DragBlocked());

  const auto left = Level({kNoMove, kNoMove});
  for (const auto& field : left->fields) field->noRegenLevel = field->switchSublevelNoMatch = true;
  Play(left);
  Leave(GameState::Playing);
  Leave(GameState::ChangeSubLevel);
  EXPECT_EQ(levels->currentSubLevel, 2);
  EXPECT_EQ(State(), GameState::Playing);
  Leave(GameState::Playing);
  EXPECT_EQ(State(), GameState::GameOver) << "there is no third one";
}

TEST_F(Turns, EndDespiteAStuckPiece) {
  Draw(kOneMove);
  At(3, 2)->destroying = At(3, 2)->destroySequenceStarted = true;
  Move();
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(At(3, 2)->destroying);
}

TEST_F(Turns, UnblockTheBoardAfterATimeout) {
  Draw(kOneMove);
  levels->SetDragBlocked(true);
  Pass(2.9);
  EXPECT_TRUE(levels->DragBlocked());
  levels->SetDragBlocked(true);  // blocked again, so the first timeout doesn't count
  Pass(2.9);
  EXPECT_TRUE(levels->DragBlocked());
  Pass(0.2);
  EXPECT_FALSE(levels->DragBlocked());
  levels->SetDragBlocked(true);
  levels->moveID++;
  Pass(9.9);
  EXPECT_TRUE(levels->DragBlocked());
  Pass(0.2);
  EXPECT_FALSE(levels->DragBlocked());
}

TEST_F(Turns, DontCountPausesAsTime) {
  const auto level = Level({kOneMove});
  level->limitType = LIMIT::TIME;
  level->limit = 5;
  Play(level);
  Pass(3.1);
  levels->SetGameStatusIfAllowed(GameState::Pause);
  Pass(10);
  levels->SetGameStatusIfAllowed(GameState::Playing);
  EXPECT_EQ(levels->levelData->limit, 2);
  Pass(2.1);
  EXPECT_EQ(State(), GameState::GameOver);
}

}  // namespace
}  // namespace ostravel

// Controls a stage of the puzzle: its states from the first board to victory or defeat, turns,
// boosts, and the damage to the monster.
#pragma once

#include "net/event_manager.h"
#include "puzzle/combine_manager.h"

namespace ostravel {

class BoostIcon;
class ComboWord;
class objSpineAni;
class PVPanelUI;

// While an instance exists, pieces don't fall.
class GameBlocker : public Record {
 public:
  GameBlocker();
  ~GameBlocker() override;
};

class LevelManager : public Component {
 public:
  static Ptr<LevelManager> THIS;
  static int64_t Score;  // damage in this stage

  // --- events
  static Event<> OnEnterGame, OnTurnEnd, OnWin, OnLose;

  Ptr<Node> Level;  // parent of the boards
  Ptr<PVPanelUI> panelUI;
  Ptr<ComboWord> comboWord;
  Ptr<Node> CompleteWord, FailedWord, NoMoreMatches;  // short texts
  Ptr<Node> MenuComplete, MenuFailed, PreFailed;      // each fills itself when it is shown
  List<Ptr<BoostIcon>> InGameBoosts;
  Ptr<objSpineAni> clouds;

  // --- stage
  int currentLevel = 1;
  int currentSubLevel = 1;  // the current board; change it with SetCurrentSubLevel
  bool levelLoaded = false;
  List<Ptr<FieldBoard>> fieldBoards;
  Ref<LevelData> levelData;
  int stars = 0;
  Ref<ColorGenerator> colorGenerator;

  void Wake() override;
  void Start() override;
  void OnDestroy() override;
  GameState gameStatus() const { return GameStatus; }
  void SetGameStatusIfAllowed(GameState state);
  static GameState GetGameStatus();
  bool IsStageInProgress() const;  // true during the game, and just before the board is ready
  Ptr<FieldBoard> field() const;   // the current board
  void SetCurrentSubLevel(int number);
  int GetLastSubLevel() const { return fieldBoards.Count(); }
  void PrepareGame();
  // Only loads the level's data.
  void LoadLevel();
  void GenerateLevel(const Ref<ColorGenerator>& colorGenerator);  // creates and fills the boards
  void AnimateField();  // animates the board's arrival, and then starts the game
  void ChangeSubLevel();
  void CheckWinLose();
  bool IsWonButStillRunning() const;  // the monster is defeated, though pieces may still be falling
  std::string DefeatTextByCloseness() const;  // the text for a defeat

  // --- turns
  Ptr<SweetItem> lastTouchedItem;
  int moveID = 0;  // number of successful moves
  bool findMatchesStarted = false, checkMatchesAgain = false;
  bool noTip = false;  // no move is possible, and the board must not be shuffled
  int destLoopIterations = 0;
  bool IsTouchForBoard(Vec2 position) const;
  void MouseDown(Vec2 position);
  void MouseUp(Vec2 position);
  void RequestSwap(Vec2 push);    // the finger moves the piece that it holds
  void RunQueuedBoostsAndSwap();  // called when the board is at rest
  bool DragBlocked();
  bool IsSettled() { return !DragBlocked() && !findMatchesStarted; }
  void SetDragBlocked(bool blocked);
  bool StopFall() const;
  void FindMatches();  // if a search is running, repeats it
  void NoMatches();

  // --- boosts, and the finale after a victory
  // The number of pieces of the next board that each boost changes. Survives the scene.
  static int BoostColorfullBomb, BoostPackage, BoostStriped, BoostMarmalade;
  bool skipWin = false;
  int lateBonuses = 0;                             // bonus pieces created during the finale
  BoostType ActivatedBoost() const;                // None while no boost is armed
  void ActivateBoost(const Ptr<BoostIcon>& icon);  // at once, or for the next tap or swap
  void SpendAndDeselectBoost();
  // Disarms the boost.
  void DeselectBoost();
  void QueueBoostUntilSettled(const Ptr<BoostIcon>& icon);
  void SetPreBoosts();
  static void RefundAndReselectPreBoosts();  // when the player leaves
  static void MakePreBoostsNonRefundable();  // at the first move
  void CheckStars();

  // --- damage
  int comboCount = 0;  // number of waves in this move
  int matchTotal = 0;  // pieces in the last wave
  static constexpr float HitTime = 0.4f;
  void InitTurn() { comboCount = 0; }
  void CountDestoryItemColor(const List<Ptr<SweetItem>>& pieces);
  void AddScore(int color);
  static float GetStrongWeakBonus(int color);

  // --- current board
  Ptr<Square> GetSquare(int col, int row, bool safe = false) const;
  // The cells that a blow from this cell reaches in its row or column, this cell first. Old walls
  // stop it.
  List<Ptr<Square>> GetRowSquare(const Ptr<Square>& square) const;
  List<Ptr<Square>> GetColumnSquare(const Ptr<Square>& square) const;
  // The three by three cells around this one.
  List<Ptr<Square>> GetSquaresAroundSquare(const Ptr<Square>& square) const;
  void delayedCall(float seconds, Handler action);

 private:
  friend class GameBlocker;
  GameState GameStatus = GameState::Map;
  bool dragBlocked = false;
  double blockTime = 0;
  int blocks = 0;  // number of blocks: the late end of an old one must not end the current one
  Ptr<BoostIcon> activatedBoost;
  bool animStarted = false;
  bool struck = false;  // the monster was hit in this stage
  Ptr<Node> boards;     // parent of all boards, side by side

  Vec2 wish;  // a move that was made while pieces were still moving
  double wished = 0;

  bool turnOpen = false;  // the board is moving, or the turn's result isn't known
  bool hinting = false, hinted = false, counting = false;

  void OnPuzzleStart(const std::string& path, const JSONObject& reply,
                     const Ref<cRequest>& request);
  double arrived = 0;  // time at which the clouds began to open
  Sequence OpenClouds();
  Sequence StartFieldAnimationAfterClouds();
  bool CanChangeTo(GameState state) const;
  Sequence Lose();
  Sequence ShowWordBriefly(Ptr<Node> word);
  Sequence CallLater(float seconds, Handler action);
  Sequence CountDownTimeLimit();
  Sequence SlideInAndPlay();

  Sequence ResetBlock(int moveID, int block);
  Sequence FallingDown();
  Sequence Cascade();
  void MarkToDestroyAndPickBonus(const List<Ref<Combine>>& found);
  void EndTurn();
  bool HasManyDirections() const;
  List<List<Ptr<SweetItem>>> PiecesByFallPathIfSettled() const;
  Sequence IdleItemsDirection();
  Sequence NoMatchesCor();
  Sequence RegenMatches();

  void ActivateBoostsTappedDuringFall();
  bool UseBoostAt(const Ptr<Square>& square);
  Sequence Explode(Ptr<Square> square, bool aroundToo);
  static ItemsTypes RandomStripedKind();
  Sequence PreWinAnimationsCor();
  Sequence PreWinLoop(int limit);
  void ConvertMoveToStriped(const Ptr<SweetItem>& piece);
  void TriggerBonus(const Ptr<SweetItem>& bonus);
};

}  // namespace ostravel

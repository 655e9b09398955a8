// Leads a stage of the puzzle: its states from the first board to victory or defeat, the player's
// turns, boosts, and the damage that every piece deals to the monster.
#pragma once

#include "net/event_manager.h"
#include "puzzle/combine_manager.h"

namespace ostravel {

class BoostIcon;
class ComboWord;
class objSpineAni;
class PVPanelUI;

// While a GameBlocker exists, no piece falls.
class GameBlocker : public Record {
 public:
  GameBlocker();
  ~GameBlocker() override;
};

class LevelManager : public Component {
 public:
  static Ptr<LevelManager> THIS;
  static int64_t Score;  // damage dealt in this stage

  // --- events
  static Event<> OnEnterGame, OnTurnEnd, OnWin, OnLose;

  Ptr<Node> Level;  // the object that holds the boards
  Ptr<PVPanelUI> panelUI;
  Ptr<ComboWord> comboWord;
  Ptr<Node> CompleteWord, FailedWord, NoMoreMatches;  // words that pass
  Ptr<Node> MenuComplete, MenuFailed, PreFailed;      // each draws itself when it is shown
  List<Ptr<BoostIcon>> InGameBoosts;
  Ptr<objSpineAni> clouds;

  // --- the stage
  int currentLevel = 1;
  int currentSubLevel = 1;  // the board in play; change it by SetCurrentSubLevel
  bool levelLoaded = false;
  List<Ptr<FieldBoard>> fieldBoards;
  Ref<LevelData> levelData;
  int stars = 0;
  Ref<ColorGenerator> colorGenerator;

  void Wake() override;
  void Start() override;
  void OnDestroy() override;
  GameState gameStatus() const { return GameStatus; }
  void SetGameStatus(GameState state);
  static GameState GetGameStatus();
  bool PlaysOn() const;           // true in play, and just before the board is ready
  Ptr<FieldBoard> field() const;  // in play
  void SetCurrentSubLevel(int number);
  int GetLastSubLevel() const { return fieldBoards.Count(); }
  void PrepareGame();
  // Loads the level's data, and builds nothing.
  void LoadLevel();
  void GenerateLevel(const Ref<ColorGenerator>& colorGenerator);  // makes and fills the boards
  void AnimateField();  // the board slides in, then play opens
  void ChangeSubLevel();
  void CheckWinLose();
  bool IsWon() const;          // the monster has fallen, though pieces may still fall
  std::string Defeat() const;  // in words

  // --- turns
  Ptr<SweetItem> lastTouchedItem;
  int moveID = 0;  // moves that counted
  bool findMatchesStarted = false, checkMatchesAgain = false;
  bool noTip = false;  // nothing can be moved, and the board may not be shuffled
  int destLoopIterations = 0;
  bool Takes(Vec2 position) const;  // a finger that comes down there, in the board's own units
  void MouseDown(Vec2 position);
  void MouseUp(Vec2 position);
  void Push(Vec2 push);  // the finger moves with the piece that it holds
  void FollowFinger();   // the board is still
  bool DragBlocked();
  bool Rests() { return !DragBlocked() && !findMatchesStarted; }
  void SetDragBlocked(bool blocked);
  bool StopFall() const;
  void FindMatches();  // while a search runs, the call only makes it go round once more
  void NoMatches();

  // --- boosts, and the show after a victory
  // How many pieces of the next board each boost changes. The choice outlives this scene.
  static int BoostColorfullBomb, BoostPackage, BoostStriped, BoostMarmalade;
  bool skipWin = false;
  int lateBonuses = 0;                                 // made during the show
  BoostType ActivatedBoost() const;                    // None while no boost is armed
  void SetActivatedBoost(const Ptr<BoostIcon>& icon);  // none: the armed boost is used up
  // Called when the player doesn't want the armed boost after all.
  void DropBoost();
  void Await(const Ptr<BoostIcon>& icon);  // uses the boost when the board rests
  void SetPreBoosts();
  static void KeepPreBoosts();  // the player leaves
  static void UsePreBoosts();   // he strikes
  void CheckStars();

  // --- damage
  int comboCount = 0;  // waves of this move
  int matchTotal = 0;  // pieces of the last wave
  static constexpr float HitTime = 0.4f;
  void InitTurn() { comboCount = 0; }
  void CountDestoryItemColor(const List<Ptr<SweetItem>>& pieces);
  void AddScore(int color);
  static float GetStrongWeakBonus(int color);

  // --- the board in play
  Ptr<Square> GetSquare(int col, int row, bool safe = false) const;
  // The cells that a blow from this cell reaches along its row or column, this cell first. Old
  // walls stop the blow.
  List<Ptr<Square>> GetRowSquare(const Ptr<Square>& square) const;
  List<Ptr<Square>> GetColumnSquare(const Ptr<Square>& square) const;
  // Three by three cells, with this cell in the middle.
  List<Ptr<Square>> GetSquaresAroundSquare(const Ptr<Square>& square) const;
  void delayedCall(float seconds, Handler action);

 private:
  friend class GameBlocker;
  GameState GameStatus = GameState::Map;
  bool dragBlocked = false;
  double blockTime = 0;
  int blocks = 0;  // counts blocks: an old block that ends late doesn't end the present one
  Ptr<BoostIcon> activatedBoost;
  bool animStarted = false;
  bool struck = false;  // the monster, in this stage
  Ptr<Node> boards;     // holds all boards, side by side, in the scene's units

  Vec2 wish;  // a push that came before the board was still
  double wished = 0;

  bool turnOpen = false;  // the board still moves, or the turn's result isn't decided
  bool hinting = false, hinted = false, counting = false;

  void OnPuzzleStart(const std::string& path, const JSONObject& reply);
  double arrived = 0;  // when the clouds began to part
  Sequence Arrive();
  Sequence AwaitClouds();
  bool MayBecome(GameState state) const;
  Sequence Lose();
  Sequence ShowWord(Ptr<Node> word);
  Sequence CallLater(float seconds, Handler action);
  Sequence Countdown();
  Sequence SlideIn();

  Sequence ResetBlock(int moveID, int block);
  Sequence FallingDown();
  Sequence Cascade();
  void Mark(const List<Ref<Combine>>& found);
  void EndTurn();
  bool HasManyDirections() const;
  List<List<Ptr<SweetItem>>> Chains() const;
  Sequence IdleItemsDirection();
  Sequence NoMatchesCor();
  Sequence RegenMatches();

  void TakeBoosts();
  bool FireBoost(const Ptr<Square>& square);
  Sequence Explode(Ptr<Square> square, bool area);
  static ItemsTypes AnyStripe();
  Sequence PreWinAnimationsCor();
  Sequence PreWinLoop(int limit);
  void LaunchTrail(const Ptr<SweetItem>& piece);
  void SetOff(const Ptr<SweetItem>& bonus);
};

}  // namespace ostravel

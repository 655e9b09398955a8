// What the stage's leader still lacks: each body moves to its own file when it is written.
#include "puzzle/boost_icon.h"
#include "puzzle/level_manager.h"
#include "puzzle/pv_panel_ui.h"

namespace ostravel {

// Leads a stage from loading to play through SetGameStatus, which stores the new state and then
// does the work that belongs to it. Preparing resets the score, loads the level's data, generates
// the field and tells the listeners of OnLevelLoaded. The instance is shared through THIS, which
// Wake sets, so GetGameStatus must not be called before that.
FIELDS(LevelManager, Root, Level, panelUI, comboWord, CompleteWord, FailedWord, NoMoreMatches,
       InGameBoosts)

Event<> LevelManager::OnEnterGame, LevelManager::OnLevelLoaded, LevelManager::OnWaitForTutorial,
    LevelManager::OnSublevelChanged, LevelManager::OnMenuComplete, LevelManager::OnStartPlay,
    LevelManager::OnWin, LevelManager::OnLose, LevelManager::OnTurnEnd;
Ptr<LevelManager> LevelManager::THIS;
int64_t LevelManager::Score = 0;

GameBlocker::GameBlocker() {}
GameBlocker::~GameBlocker() {}
void LevelManager::Wake() { THIS = this; }
void LevelManager::Start() {}
void LevelManager::OnDestroy() {}
void LevelManager::SetGameStatus(GameState state) {
  GameStatus = state;
  // The steps depend on each other: GenerateLevel needs the generator made just before it, and
  // levelLoaded is set before the event, so that listeners already find the level loaded.
  if (state == GameState::PrepareGame) {
    PrepareGame();
    colorGenerator = Make<ColorGenerator>();
    GenerateLevel(colorGenerator);
    levelLoaded = true;
    OnLevelLoaded();
  }
  if (state == GameState::WaitForPopup) AnimateField();
  // AI::THIS is tested because a stage can be played without it.
  if (state == GameState::Playing && AI::THIS) AI::THIS->CheckPossibleCombines();
}
GameState LevelManager::GetGameStatus() { return THIS->GameStatus; }
void LevelManager::SetCurrentSubLevel(int number) { currentSubLevel = number; }
void LevelManager::PrepareGame() {
  Score = moveID = 0;
  LoadLevel();
  currentSubLevel = 1;
}
void LevelManager::LoadLevel() {
  // Cleared before the data changes, and set again only when the field has been generated.
  levelLoaded = false;
  levelData = LoadingManager::LoadForPlay(currentLevel);
}
void LevelManager::ChangeSubLevel() {}
void LevelManager::CheckWinLose() {}
void LevelManager::MouseDown(Vec2) {}
void LevelManager::MouseUp(Vec2) {}
bool LevelManager::DragBlocked() { return dragBlocked; }
void LevelManager::SetDragBlocked(bool blocked) { dragBlocked = blocked; }
// Pieces ask this at each step of a fall, so false keeps them moving.
bool LevelManager::StopFall() const { return false; }
void LevelManager::FindMatches() {}
void LevelManager::FindMatchDelay() {}
void LevelManager::NoMatches() {}
void LevelManager::ReGenLevel() {}
BoostType LevelManager::ActivatedBoost() const { return BoostType::None; }
void LevelManager::SetActivatedBoost(const Ptr<BoostIcon>&) {}
void LevelManager::SetPreBoosts() {}
void LevelManager::CheckStars() {}
void LevelManager::CountDestoryItemColor(const List<Ptr<SweetItem>>&) {}
void LevelManager::AddScore(int) {}
// A factor of 1 leaves damage as it is.
float LevelManager::GetStrongWeakBonus(int) { return 1; }
void LevelManager::delayedCall(float, Handler) {}

}  // namespace ostravel

#include "puzzle/level_manager.h"

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/ui/tween.h"
#include "puzzle/boost_icon.h"
#include "puzzle/hit_light.h"
#include "puzzle/input_handler.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/pv_panel_ui.h"
#include "puzzle/socket_io_mini_game.h"
#include "puzzle/waits.h"
#include "services/common.h"
#include "services/core.h"
#include "services/scene_pictures.h"
#include "state/rows.h"
#include "ui/cloud_cover.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(LevelManager, Root, Level, panelUI, comboWord, CompleteWord, FailedWord, NoMoreMatches,
       MenuComplete, MenuFailed, PreFailed, InGameBoosts, clouds)

Ptr<LevelManager> LevelManager::THIS;
int64_t LevelManager::Score = 0;
Event<> LevelManager::OnEnterGame, LevelManager::OnTurnEnd, LevelManager::OnWin,
    LevelManager::OnLose;

void LevelManager::Wake() {
  THIS = this;
  clock::SetFixedStep(0.02);
  clock::SetMaxFrame(1 / 3.0);
  node()->GetOrAdd<ObjectPooler>();
  node()->GetOrAdd<DestroyingPipeline>();
  node()->GetOrAdd<AI>();
  node()->GetOrAdd<InputHandler>();
  UI::SetVisible(clouds, FindNode("goInter") || CloudCover::IsShown());
  if (clouds) {  // closed from the first frame on
    clouds->PlayAnimation("enter", false);
    clouds->SkipToEnd();
  }
  Score = 0;  // shows the next monster with full health
  constexpr BoostType boosts[] = {BoostType::ExtraMoves, BoostType::ExtraTime,
                                  BoostType::FreeMove,   BoostType::ExplodeArea,
                                  BoostType::Bomb,       BoostType::MulticolorCandy};
  for (int i = 0; i < InGameBoosts.Count(); i++) InGameBoosts[i]->type = boosts[i];
}

void LevelManager::Start() {
  EventManager::StartListening(this, "s/puzzle/start", {this, &LevelManager::OnPuzzleStart});
  if (clouds->node()->active()) clouds->Run(OpenClouds());  // independent of other sequences
  SetGameStatusIfAllowed(GameState::Map);
}

// Removes the clouds that covered the scene change. The puzzle's own clouds look the same, and open
// instead.
Sequence LevelManager::OpenClouds() {
  CloudCover::FitToScreen(clouds);
  CloudCover::Remove();
  co_await NextFrame();
  std::function<bool()> whole = [latest = clock::RealNow() + 2] {
    return scene_pictures::IsDecoded() || clock::RealNow() > latest;
  };
  co_await Until(whole);
  arrived = clock::Now();
  const float length = clouds->PlayAnimation("end", Handler());
  co_await Seconds(length);
  UI::SetVisible(clouds, false);
}

// Waits until the clouds are open, so that the player sees the board arrive.
Sequence LevelManager::StartFieldAnimationAfterClouds() {
  std::function<bool()> open = [this] { return arrived > 0 && clock::Now() > arrived + 0.45; };
  co_await Until(open);
  AnimateField();
}

void LevelManager::OnDestroy() { EventManager::StopListening(this); }

// The server has started the stage, or refused it: then StageInfo is null.
void LevelManager::OnPuzzleStart(const std::string&, const JSONObject&, const Ref<cRequest>&) {
  if (GameStatus == GameState::Map && SocketIOMiniGame::StageInfo())
    SetGameStatusIfAllowed(GameState::PrepareGame);
}

// --- states

GameState LevelManager::GetGameStatus() { return THIS->GameStatus; }

bool LevelManager::IsStageInProgress() const {
  return GameStatus == GameState::Playing || GameStatus == GameState::WaitForPopup ||
         GameStatus == GameState::RegenLevel || GameStatus == GameState::ChangeSubLevel;
}

// Victory and defeat are final until the next stage.
bool LevelManager::CanChangeTo(GameState state) const {
  if (CloudCover::IsShown()) return false;  // the player is leaving
  if (state == GameState::Map || state == GameState::PrepareGame) return true;
  if (GameStatus == GameState::PreWinAnimations) return state == GameState::Win;
  return GameStatus != GameState::Win && GameStatus != GameState::GameOver;
}

void LevelManager::SetGameStatusIfAllowed(GameState state) {
  if (!CanChangeTo(state)) return;
  GameStatus = state;
  switch (state) {
    case GameState::Map:
      SocketIOMiniGame::instance()->PuzzleStageStart();
      break;
    case GameState::PrepareGame:
      PrepareGame();
      colorGenerator = Make<ColorGenerator>();
      GenerateLevel(colorGenerator);
      levelLoaded = true;
      break;
    case GameState::WaitForPopup:
      if (!std::exchange(hinting, true)) Run(IdleItemsDirection());
      if (clouds && clouds->node()->active())
        Run(StartFieldAnimationAfterClouds());
      else
        AnimateField();
      break;
    case GameState::Playing:
      if (levelData->limitType == LIMIT::TIME && !std::exchange(counting, true))
        Run(CountDownTimeLimit());
      AI::THIS->CheckPossibleCombines();
      if (!findMatchesStarted) {  // a turn may have ended meanwhile
        ActivateBoostsTappedDuringFall();
        EndTurn();
      }
      break;
    case GameState::WaitAfterClose:  // after a pause
      delayedCall(0.1f, Handler(this, [this] {
                    if (GameStatus == GameState::WaitAfterClose)
                      SetGameStatusIfAllowed(GameState::Playing);
                  }));
      break;
    case GameState::ChangeSubLevel:
      ChangeSubLevel();
      break;
    case GameState::BombFailed:
      delayedCall(0.3f, Handler(this, [this] { UI::SetVisible(PreFailed, true); }));
      break;
    case GameState::PreWinAnimations:
      SocketIOMiniGame::instance()->StoreVictory();
      Run(PreWinAnimationsCor());
      break;
    case GameState::Win:
      UI::SetVisible(MenuComplete, true);
      PuzzleSound::Play("complete_2");
      SocketIOMiniGame::instance()->PuzzleStageEnd(true);
      OnWin();
      break;
    case GameState::GameOver:
      Run(Lose());
      break;
    default:
      break;
  }
}

// --- a new stage

void LevelManager::PrepareGame() {
  StopSequences();
  DeselectBoost();
  dragBlocked = findMatchesStarted = checkMatchesAgain = noTip = skipWin = false;
  animStarted = turnOpen = hinting = counting = struck = false;
  Score = 0;
  stars = lateBonuses = moveID = comboCount = matchTotal = 0;
  fieldBoards.clear();
  LoadLevel();
  SetCurrentSubLevel(1);
  const bool moves = levelData->limitType == LIMIT::MOVES;
  for (const auto& icon : InGameBoosts) {
    if (icon->type == BoostType::ExtraMoves) icon->SetActive(moves);
    if (icon->type == BoostType::ExtraTime) icon->SetActive(!moves);
  }
  OnEnterGame();
}

void LevelManager::LoadLevel() {
  currentLevel = std::max(1, settings::GetInt("OpenLevel"));
  levelLoaded = false;
  levelData = LevelData::THIS = LoadingManager::LoadForPlay(currentLevel);
}

// --- boards

void LevelManager::SetCurrentSubLevel(int number) {
  currentSubLevel = number;
  levelData->currentSublevelIndex = number - 1;
}

void LevelManager::ChangeSubLevel() {
  SetCurrentSubLevel(currentSubLevel + 1);
  AnimateField();
}

// --- victory and defeat

void LevelManager::CheckWinLose() {
  if (GameStatus != GameState::Playing) return;
  const bool reached = levelData->IsTotalTargetReached();
  levelData->limit = std::max(0, levelData->limit);
  if (reached && (levelData->limit == 0 || !levelData->WaitForMoveOut()))
    return SetGameStatusIfAllowed(GameState::PreWinAnimations);
  if (levelData->limit == 0) return SetGameStatusIfAllowed(GameState::GameOver);

  for (const auto& piece : field()->GetItems())
    if (piece->currentType == ItemsTypes::TimeBomb && piece->timer <= 0)
      return SetGameStatusIfAllowed(GameState::BombFailed);

  const bool stuck = std::exchange(noTip, false);
  const bool next =
      levelData->IsTargetReachedSublevel() || (stuck && field()->fieldData->switchSublevelNoMatch);
  if (next && currentSubLevel < GetLastSubLevel())
    return SetGameStatusIfAllowed(GameState::ChangeSubLevel);
  if (stuck) SetGameStatusIfAllowed(GameState::GameOver);  // no move is possible
}

bool LevelManager::IsWonButStillRunning() const {
  return GameStatus == GameState::PreWinAnimations ||
         (GameStatus == GameState::Playing && levelData->IsTotalTargetReached());
}

// The countdown of a level with a time limit. While pieces fall, a boost may still add time.
Sequence LevelManager::CountDownTimeLimit() {
  while (levelData->limit > 0 || findMatchesStarted) {
    co_await Seconds(1);
    if (GameStatus == GameState::Playing && levelData->limit > 0) levelData->limit--;
    if (levelData->limit <= 0 && !findMatchesStarted) CheckWinLose();
  }
  counting = false;
}

// The text for a defeat. It says that it was close if the monster has at most a tenth of its
// health.
std::string LevelManager::DefeatTextByCloseness() const {
  const bool close = Score >= levelData->star3 - levelData->star3 / 10;
  return Common::GetI2Text(close ? "puzzle_defeat" : "puzzle_beaten");
}

Sequence LevelManager::Lose() {
  if (FailedWord)
    UI::SetText(Ptr<Text>(FailedWord->HereOrBelow<Text>(true)), DefeatTextByCloseness());
  co_await ShowWordBriefly(FailedWord);
  if (CloudCover::IsShown()) co_return;  // the player has left
  UI::SetVisible(MenuFailed, true);
  OnLose();
}

// --- texts and delays

Sequence LevelManager::ShowWordBriefly(Ptr<Node> word) {
  if (!word) co_return;
  word->SetActive(true);
  UI::PlayAnimation(word, "BigWord", "Animation/");
  co_await Seconds(1.6f);
  word->SetActive(false);
}

void LevelManager::delayedCall(float seconds, Handler action) { Run(CallLater(seconds, action)); }

Sequence LevelManager::CallLater(float seconds, Handler action) {
  co_await Seconds(seconds);
  action();
}

}  // namespace ostravel

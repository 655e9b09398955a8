#include "puzzle/gui_utils.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_menu.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/socket_io_mini_game.h"
#include "services/common.h"
#include "ui/cloud_cover.h"
#include "ui/popup.h"

namespace ostravel {

FIELDS(GUIUtils, UI, btnBack, btnPause, MenuPause, lights, waiting, SystemMsg)

Ptr<GUIUtils> GUIUtils::THIS;

void GUIUtils::Wake() { THIS = this; }

void GUIUtils::Start() {
  Listen("s/puzzle/start", &GUIUtils::OnPuzzleStart);
  PuzzleSound::AddTap(this, btnBack, Handler(this, &GUIUtils::EndPuzzleGame));
  PuzzleSound::AddTap(this, btnPause, Handler(this, &GUIUtils::Pause));
  application::OnBack.Add(Handler(this, &GUIUtils::OnBackKey));
  PuzzleSound::SwitchToPuzzleMusic();
  news = FindNode("Over");
  MoveMessagesAside(false);
}

// Moves messages about the kingdom below the monster, where they cover neither its health nor the
// board. With a menu, they are at the upper edge, above its texts.
void GUIUtils::MoveMessagesAside(bool has_menu) {
  if (!news) return;
  constexpr float kWidth = 0.49f, kHeight = 0.31f, kAside = (1 - kWidth) / 2, kTop = 1.09f;
  if (has_menu)
    news->SetAnchors({kAside, kTop - kHeight}, {kAside + kWidth, kTop});
  else
    news->SetAnchors({0, 0}, {kWidth, kHeight});
  news->SetScale(0.8f);
}

void GUIUtils::OnDestroy() {
  application::OnBack.Remove(Handler(this, &GUIUtils::OnBackKey));
  UI::OnDestroy();
}

// Tells the player if the server hasn't started a stage and sent no reason. If the stage comes
// late, it begins anyway.
void GUIUtils::OnPuzzleStart() {
  SetVisible(waiting, false);
  if (SocketIOMiniGame::StageInfo())
    SetVisible(SystemMsg, false);
  else if (!SocketIOMiniGame::instance()->refused)
    ShowMessage(Common::GetI2Text("error_no_match3"));
}

void GUIUtils::ShowMessage(const std::string& text) {
  SetVisible(SystemMsg, true);
  SetText(SystemMsg->txtContent, text);
}

// Closes the topmost menu, or pauses the game.
void GUIUtils::OnBackKey() {
  if (Find<Popup>()) return;
  if (const Ptr<PuzzleMenu> menu = Find<PuzzleMenu>())
    menu->DoesBackKeyLeavePuzzle() ? EndPuzzleGame() : menu->CloseMenu();
  else
    Pause();
}

// During the finale after a victory, ends the finale instead of pausing. After a defeat, shows its
// menu at once.
void GUIUtils::Pause() {
  const GameState state = LevelManager::GetGameStatus();
  if (state == GameState::PreWinAnimations)
    LevelManager::THIS->skipWin = true;
  else if (state != GameState::GameOver)
    SetVisible(MenuPause, true);
}

void GUIUtils::EndGame() { SocketIOMiniGame::instance()->PuzzleStageEnd(false); }

// The server hasn't confirmed the start of the stage. Leaving then loses nothing: the next visit
// continues the stage, if it has cost a life.
static bool IsStartUnconfirmed() { return SocketIOMiniGame::instance()->IsStartPending(); }

void GUIUtils::EndPuzzleGame() {
  if (CloudCover::IsShown()) return;  // on the way home
  const GameState state = LevelManager::GetGameStatus();
  if (LevelManager::THIS->IsWonButStillRunning())  // ends the finale
    SocketIOMiniGame::instance()->PuzzleStageEnd(true);
  else if (state != GameState::Win && !(state == GameState::Map && IsStartUnconfirmed()))
    EndGame();
  LevelManager::THIS->RefundAndReselectPreBoosts();
  SocketIOMiniGame::instance()->Disconnect();
  CloudCover::Close(Handler::Detached([] { Scenes::Load("App"); }));
}

}  // namespace ostravel

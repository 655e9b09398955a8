/*
 * Runs the menus that lie over a stage. Activating one moves the messages aside, fades it in and
 * calls its Fill; the close button calls its CloseMenu, which either hides it or leaves the
 * puzzle. Menus with more buttons call PuzzleMenu::Start first, since that connects the close
 * button. The result menus read the stage from SocketIOMiniGame, while the pause and bomb menus
 * change the game's status through LevelManager.
 */
#include "puzzle/puzzle_menu.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/ui/tween.h"
#include "puzzle/gui_utils.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/socket_io_mini_game.h"
#include "services/common.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "ui/cloud_cover.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(PuzzleMenu, UI, btnClose)
FIELDS(MenuComplete, PuzzleMenu, btnLeave, waiting, chest, imgReward, txtName, txtValue)
FIELDS(MenuFailed, PuzzleMenu, txtTitle, txtContent)
FIELDS(SystemMsg, PuzzleMenu, txtContent)
FIELDS(MenuPause, PuzzleMenu, btnMusic, btnSound, imgMusic, imgSound)
FIELDS(Settings, MenuPause)
FIELDS(PreFailed, PuzzleMenu, Buy)

namespace {

// Blocks touches of the board behind a menu. A finger that was moving a piece doesn't press a
// button.
struct Shield : Touchable {
  // The priority is 1 for a finger that has dragged and 0 for a tap.
  int TouchPriority(Vec2 moved) const override {
    return pointer::IsDrag(moved, true) || pointer::IsDrag(moved, false);
  }
};
FIELDS(Shield, Touchable)

}  // namespace

// --- shared by all menus

void PuzzleMenu::Wake() { node()->GetOrAdd<Shield>(); }

void PuzzleMenu::Start() {
  // CloseMenu is virtual, so this one handler runs the closing of whichever menu it belongs to.
  PuzzleSound::AddTap(this, btnClose, Handler(this, [this] { CloseMenu(); }));
}

void PuzzleMenu::Enabled() {
  if (GUIUtils::THIS) GUIUtils::THIS->MoveMessagesAside(true);
  tween::Kill(node(), true);  // the menu may be closed during its animation
  tween::Fade(node(), 0, 0.15f).Reverse();
  Fill();
}

void PuzzleMenu::Disabled() {
  if (GUIUtils::THIS) GUIUtils::THIS->MoveMessagesAside(false);
}

void PuzzleMenu::CloseMenu() { SetActive(false); }

// --- victory

void MenuComplete::Start() {
  PuzzleMenu::Start();
  PuzzleSound::AddTap(this, btnLeave, Handler(this, [] { GUIUtils::THIS->EndPuzzleGame(); }));
}

void MenuComplete::Fill() {
  static const std::map<int, const char*> chests{
      {Consts::ItemCode::silver_chest, "silver_box"},
      {Consts::ItemCode::gold_chest, "gold_box"},
      {Consts::ItemCode::platinum_chest, "platinum_box"}};
  const Ref<JDStage> stage = SocketIOMiniGame::StageInfo();
  // Without stage information the prize is 0, which shows neither a chest nor a picture and leaves
  // the name blank.
  const int prize = stage ? stage->reward_code_1 : 0, amount = stage ? stage->reward_value_1 : 0;
  const auto won = chests.find(prize);
  SetVisible(chest, won != chests.end());
  SetVisible(imgReward, won == chests.end() && prize);
  if (won != chests.end())
    chest->SetSkin(won->second);
  else
    SetImage(imgReward, "Image/Icon/icon_" + std::to_string(prize));
  SetText(txtName, prize ? Common::GetI2Text("item_" + std::to_string(prize)) : "");
  // A single item is shown without a number: an amount of 1 gives no text, and 5 gives "X 5".
  SetVisible(txtValue, amount > 1);
  SetText(txtValue, amount > 1 ? "X " + Common::ConvertCommaNumber(amount) : "");
}

void MenuComplete::CloseMenu() {
  // Disabled before the wait, so that a second tap can't start Next twice.
  SetButtonInteractive(btnClose, false);
  Run(Next());
}

// Continues with the next stage, as soon as the server has counted this one and named it.
Sequence MenuComplete::Next() {
  std::function<bool()> answered = [] { return !SocketIOMiniGame::instance()->Waits(); };
  SetVisible(waiting, !answered());
  co_await Until(answered);
  SetVisible(waiting, false);
  // Checked after the wait, because the button to leave still works during it.
  if (CloudCover::IsShown()) co_return;  // the player has decided to leave
  // If the victory is still unconfirmed, the player gets a message and the scene isn't loaded
  // again.
  if (!SocketIOMiniGame::instance()->HasUnconfirmedVictory())
    CloudCover::Close(Handler::Detached([] { Scenes::Load("gameStatic"); }));
  else
    GUIUtils::THIS->ShowMessage(Common::GetI2Text("puzzle_told_later"));
}

// --- defeat, and messages of the server

// Advises to increase the kingdom's power, if the damage isn't at this stage's limit yet.
void MenuFailed::Fill() {
  const Ref<JDStage> stage = SocketIOMiniGame::StageInfo();
  // Only damage equal to the limit counts as strong. Without stage information the general advice
  // is shown, with 0 as the stage.
  const bool strong = stage && SocketIOMiniGame::MatchDamage() == stage->damage_limit;
  SetText(txtTitle, LevelManager::THIS->DefeatTextByCloseness());
  SetText(txtContent, Common::GetI2Text(strong ? "puzzle_fail_line_desc" : "puzzle_fail_desc",
                                        stage ? stage->stage : 0));
  GUIUtils::THIS->EndGame();
}

void MenuFailed::CloseMenu() { GUIUtils::THIS->EndPuzzleGame(); }
void SystemMsg::CloseMenu() { GUIUtils::THIS->EndPuzzleGame(); }

// --- pause

void MenuPause::Start() {
  PuzzleMenu::Start();
  PuzzleSound::AddTap(this, btnMusic, Handler(this, [this] {
                        PuzzleSound::SetMusic(!PuzzleSound::Music());
                        // Drawn again after the change, because Render shows the saved setting and
                        // not the tap.
                        Render();
                      }));
  PuzzleSound::AddTap(this, btnSound, Handler(this, [this] {
                        PuzzleSound::SetSound(!PuzzleSound::Sound());
                        Render();
                      }));
}

void MenuPause::Fill() {
  Render();
  // Only a running game is paused. In another state the menu opens without touching the status,
  // and CloseMenu then has nothing to resume.
  if (LevelManager::GetGameStatus() == GameState::Playing)
    LevelManager::THIS->SetGameStatusIfAllowed(GameState::Pause);
}

void MenuPause::Render() {
  SetVisible(imgMusic, PuzzleSound::Music());
  SetVisible(imgSound, PuzzleSound::Sound());
}

void MenuPause::CloseMenu() {
  PuzzleMenu::CloseMenu();
  // A status that isn't Pause was set by something else and must not be turned into Playing.
  if (LevelManager::GetGameStatus() != GameState::Pause) return;
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::WaitAfterClose);
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::Playing);
}

void Settings::CloseMenu() { GUIUtils::THIS->EndPuzzleGame(); }

// --- a time bomb

void PreFailed::Start() {
  PuzzleMenu::Start();
  PuzzleSound::AddTap(this, Buy, Handler(this, &PreFailed::ResumeWithMoreBombTurns));
}

namespace {

constexpr int kMoreTurns = 5;

List<Ptr<SweetItem>> TimeBombs() {
  List<Ptr<SweetItem>> bombs;
  for (const auto& piece : LevelManager::THIS->field()->GetItems())
    if (piece->currentType == ItemsTypes::TimeBomb) bombs.Add(piece);
  return bombs;
}

}  // namespace

void PreFailed::ResumeWithMoreBombTurns() {
  // Every bomb gets the turns, not only the one that ran out: timers of 0 and 3 become 5 and 8.
  for (const auto& bomb : TimeBombs()) bomb->timer += kMoreTurns;
  // The base version is named on purpose, because this menu's own CloseMenu accepts the defeat.
  PuzzleMenu::CloseMenu();
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::Playing);
}

void PreFailed::CloseMenu() {
  // TimeBombs returns a list of its own, so destroying a piece doesn't disturb the loop. Only the
  // first bomb that has run out is destroyed.
  for (const auto& bomb : TimeBombs())
    if (bomb->timer <= 0) {
      bomb->DestroyItem();
      break;
    }
  // No turns may be left when the status becomes GameOver.
  LevelData::THIS->limit = 0;
  PuzzleMenu::CloseMenu();
  LevelManager::THIS->SetGameStatusIfAllowed(GameState::GameOver);
}

}  // namespace ostravel

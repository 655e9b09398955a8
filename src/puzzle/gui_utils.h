// Navigation in the puzzle: refusals of its server, menus, and the way home.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class SystemMsg;

class GUIUtils : public UI {
 public:
  static Ptr<GUIUtils> THIS;

  Ptr<Node> btnBack, btnPause, MenuPause, lights;
  Ptr<Node> waiting;  // shown in place of the board
  Ptr<ostravel::SystemMsg> SystemMsg;

  void Wake() override;
  void Start() override;
  void OnDestroy() override;

  void ShowMessage(const std::string& text);  // after that, the player can only leave
  void EndGame();                      // as a defeat
  void EndPuzzleGame();                // returns to the city; a running stage is lost
  void MoveMessagesAside(bool has_menu);

 private:
  void OnPuzzleStart();
  void OnBackKey();
  void Pause();
  Ptr<Node> news;  // messages about the kingdom are shown below it
};

}  // namespace ostravel

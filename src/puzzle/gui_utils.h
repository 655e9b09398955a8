// The ways through the puzzle: messages when its server refuses something, the menus that players
// open, and the way home.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class SystemMsg;

class GUIUtils : public UI {
 public:
  static Ptr<GUIUtils> THIS;

  Ptr<Node> btnBack, btnPause, MenuPause, lights;
  Ptr<Node> waiting;  // where the board will be
  Ptr<ostravel::SystemMsg> SystemMsg;

  void Wake() override;
  void Start() override;
  void OnDestroy() override;

  void Tell(const std::string& text);  // the only way on leads home
  void EndGame();                      // the stage is lost
  void EndPuzzleGame();                // leads home; a stage that still runs is lost
  void KeepNewsAside(bool has_menu);

 private:
  void OnPuzzleStart();
  void OnBackKey();
  void Pause();
  Ptr<Node> news;  // under which messages about the kingdom stand
};

}  // namespace ostravel

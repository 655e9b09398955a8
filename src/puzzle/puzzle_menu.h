// Menus over a stage: result, pause, and messages of the server.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class PuzzleMenu : public UI {
 public:
  Ptr<Node> btnClose;
  void Wake() override;
  void Start() override;
  void Enabled() override;  // fills the menu; the stage shows it by activating it
  void Disabled() override;
  virtual void CloseMenu();
  virtual bool DoesBackKeyLeavePuzzle() const { return false; }  // otherwise it closes the menu

 protected:
  virtual void Fill() {}
};

class MenuComplete : public PuzzleMenu {
 public:
  Ptr<Node> btnLeave, waiting;
  Ptr<objSpineAni> chest;  // the prize, if it is a chest
  Ptr<Image> imgReward;    // any other prize
  Ptr<Text> txtName, txtValue;
  void Start() override;
  void CloseMenu() override;  // continues with the next stage
  bool DoesBackKeyLeavePuzzle() const override { return true; }

 protected:
  void Fill() override;

 private:
  Sequence Next();
};

class MenuFailed : public PuzzleMenu {
 public:
  Ptr<Text> txtTitle, txtContent;
  void CloseMenu() override;

 protected:
  void Fill() override;
};

class SystemMsg : public PuzzleMenu {
 public:
  Ptr<Text> txtContent;
  void CloseMenu() override;
};

class MenuPause : public PuzzleMenu {
 public:
  Ptr<Node> btnMusic, btnSound, imgMusic, imgSound;
  void Start() override;
  void Render() override;
  void CloseMenu() override;

 protected:
  void Fill() override;
};

// Settings: the switches of the pause menu, and the button to leave.
class Settings : public MenuPause {
 public:
  void CloseMenu() override;
};

// A time bomb has reached 0. The player can defuse it.
class PreFailed : public PuzzleMenu {
 public:
  Ptr<Node> Buy;
  void Start() override;
  void CloseMenu() override;  // accepts the defeat

 private:
  void ResumeWithMoreBombTurns();
};

}  // namespace ostravel

// What covers a stage: how it ended, a pause, a word from the server.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class PuzzleMenu : public UI {
 public:
  Ptr<Node> btnClose;
  void Wake() override;
  void Start() override;
  void Enabled() override;  // fills the menu; the stage shows a menu by switching it on
  void Disabled() override;
  virtual void CloseMenu();
  virtual void GoBack() { CloseMenu(); }  // the back key

 protected:
  virtual void Fill() {}
};

class MenuComplete : public PuzzleMenu {
 public:
  Ptr<Node> btnLeave, waiting;
  Ptr<objSpineAni> chest;  // the chest that was won
  Ptr<Image> imgReward;    // or what is no chest
  Ptr<Text> txtName, txtValue;
  void Start() override;
  void CloseMenu() override;  // the next stage
  void GoBack() override;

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

// The puzzle's settings: the switches of the pause menu, and the way home.
class Settings : public MenuPause {
 public:
  void CloseMenu() override;
};

// A time bomb went off. Players may blow it out.
class PreFailed : public PuzzleMenu {
 public:
  Ptr<Node> Buy;
  void Start() override;
  void CloseMenu() override;  // gives up

 private:
  void Continue();
};

}  // namespace ostravel

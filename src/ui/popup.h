// The kinds of windows and overlays.
#pragma once

#include "services/on.h"
#include "ui/ui.h"

namespace ostravel {

class Popup : public UI {
 public:
  void Hide() override;
  virtual void Close();  // the way players close it: with its movement, once
  virtual void NoAniHide() { Hide(); }
  // Without a word about what it did, a card doesn't know what is true: that shows what it lay on.
  void LookAgain() override;
  bool doubted = false;

 protected:
  bool closing = false;
};

// A dialog over the darkened scene; a tap beside it closes it.
class BackPopup : public Popup {
 public:
  Ptr<Node> btnBack;
  void Wake() override;
  void Start() override { Resume(); }
};

// News that isn't the scene's own. It shows above the clouds of a scene change and outlives it.
class News {
 public:
  virtual ~News() = default;
  virtual bool Outlives() const { return true; }
};

// Told by windows of the next kind, which cover the main screen.
struct WindowCovers {
  Ptr<Node> under;  // this, the window shows the player's resources
  bool needsRoom;   // but only the crystals
};
struct WindowLeaves {};

// Covers the whole screen but for the resource bar. It slides in and out, also by its back button.
class SlidingPopup : public Popup {
 public:
  Ptr<Node> btnBack;
  void Close() override;
  void Hide() override;
};

// On a background of its own.
class MainPopup : public SlidingPopup {
 public:
  void Start() override { Resume(); }
};

// Without one.
class FullPopup : public SlidingPopup {};

// Marks windows that want a darker background.
class FocusPopup {
 public:
  virtual ~FocusPopup() = default;
};

// What lies above the windows for a while: toasts, tooltips, loading screens.
class Over : public UI {
 public:
  virtual void Close() { Hide(); }
};
class OverLoading : public Over {};
class OverBlocker : public Over {};

// The main part of a scene. It is in front while no window covers it.
class Page : public UI {
 public:
  void Wake() override;
  void Close() { Hide(); }
  virtual void OnFront() {}
  virtual void OnBehind() {}
};

// An effect that plays when the page around it appears.
class Appearing {
 public:
  virtual ~Appearing() = default;
  virtual void Play(float delay) = 0;
};

// What a scene shows over its picture.
class UIPage : public Component {
 public:
  void SetVisible(bool value, float delayTime = 0);
};

}  // namespace ostravel

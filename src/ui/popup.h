// Base classes of windows and overlays.
#pragma once

#include "services/on.h"
#include "ui/ui.h"

namespace ostravel {

class Popup : public UI {
 public:
  void Hide() override;
  virtual void Close();  // hides the window; further calls do nothing
  virtual void NoAniHide() { Hide(); }
  // After a lost mutation, a window that sends no queries can't show the current state. It closes,
  // and the window below shows it.
  void OnResync() override;
  bool doubted = false;
  void OnDestroy() override;

 protected:
  // Override this to save what the player has begun to write, when the window closes for any
  // reason.
  virtual void KeepDraft() {}
  bool closing = false;
};

// A dialog over a darkened scene; a tap beside it closes it.
class BackPopup : public Popup {
 public:
  Ptr<Node> btnBack;
  void Wake() override;
  void Start() override { Resume(); }
};

// Base of messages that belong to no scene: they are shown above the clouds of a scene change, and
// may survive it.
class GlobalMessage {
 public:
  virtual ~GlobalMessage() = default;
  virtual bool SurvivesSceneChange() const { return true; }
};

// Published by full-screen windows, which cover the main screen.
struct FullWindowOpened {
  Ptr<Node> under;  // the window shows the player's resources below this node
  bool needsRoom;   // only crystals fit
};
struct FullWindowClosing {};

// A window that covers the whole screen except the resource bar. It slides in, and out again when
// its back button is tapped.
class SlidingPopup : public Popup {
 public:
  Ptr<Node> btnBack;
  void Close() override;
  void Hide() override;
};

// A sliding window with a background of its own.
class MainPopup : public SlidingPopup {
 public:
  void Start() override { Resume(); }
};

// A sliding window without a background.
class FullPopup : public SlidingPopup {};

// Marks windows with a darker background.
class FocusPopup {
 public:
  virtual ~FocusPopup() = default;
};

// Overlays above the windows: toasts, tooltips, loading screens.
class Over : public UI {
 public:
  virtual void Close() { Hide(); }
};
class OverLoading : public Over {};
class OverBlocker : public Over {};

// The main part of a scene. OnBehind is called when a window covers it, OnFront when it no longer
// does.
class Page : public UI {
 public:
  void Wake() override;
  void Close() { Hide(); }
  virtual void OnFront() {}
  virtual void OnBehind() {}
};

// An effect that plays when its page appears.
class Appearing {
 public:
  virtual ~Appearing() = default;
  virtual void Play(float delay) = 0;
};

// The buttons and signs over a scene.
class UIPage : public Component {
 public:
  void SetVisible(bool value, float delayTime = 0);
};

}  // namespace ostravel

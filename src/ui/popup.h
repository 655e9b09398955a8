// The kinds of windows and overlays.
#pragma once

#include "services/on.h"
#include "ui/ui.h"

namespace ostravel {

class Popup : public UI {
 public:
  void Hide() override;
  virtual void Close();  // as players close a window: with its movement, and only once
  virtual void NoAniHide() { Hide(); }
  // When the answer to an act got lost, a window that asks the server nothing can't know what is
  // true. It closes, and the window below shows the truth.
  void OnResync() override;
  bool doubted = false;
  void OnDestroy() override;

 protected:
  // For what the player has begun to write, when he closes the window or is led elsewhere.
  virtual void KeepDraft() {}
  bool closing = false;
};

// A dialog over the darkened scene; a tap beside it closes it.
class BackPopup : public Popup {
 public:
  Ptr<Node> btnBack;
  void Wake() override;
  void Start() override { Resume(); }
};

// Messages that don't belong to one scene. They show above the clouds of a scene change and outlive
// the old scene.
class GlobalMessage {
 public:
  virtual ~GlobalMessage() = default;
  virtual bool SurvivesSceneChange() const { return true; }
};

// Told by windows of the next kind, which cover the main screen.
struct FullWindowOpened {
  Ptr<Node> under;  // this, the window shows the player's resources
  bool needsRoom;   // but only the crystals
};
struct FullWindowClosing {};

// A window that covers the whole screen but for the resource bar. It slides in, and out again when
// its back button is tapped.
class SlidingPopup : public Popup {
 public:
  Ptr<Node> btnBack;
  void Close() override;
  void Hide() override;
};

// A sliding window on a background of its own.
class MainPopup : public SlidingPopup {
 public:
  void Start() override { Resume(); }
};

// A sliding window without a background.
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

// The main part of a scene. OnFront and OnBehind tell the page whether a window covers it.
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

// The buttons and signs that a scene shows over its picture.
class UIPage : public Component {
 public:
  void SetVisible(bool value, float delayTime = 0);
};

}  // namespace ostravel

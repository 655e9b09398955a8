// Holds one open window with its background, and goes when the window is gone.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupContainer : public Component {
 public:
  bool removed = false;
  Ptr<Node> back;
  const Class* kind = nullptr;
  int count = 0;

  Ptr<Popup> Set(const Class& type);
  // Whether a part of a window lies open to fingers: a map below another window stays where it is.
  static bool IsInFront(const Node* part);
  void Frame() override;

 private:
  void AddClick(const Ptr<Node>& object, Handler action);
  void OnClickBack();
};

}  // namespace ostravel

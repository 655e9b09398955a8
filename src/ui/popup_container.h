// Holds an open window with its background, and is destroyed with it.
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
  // Whether a part of a window can be touched: a map under another window must not move.
  static bool IsInFront(const Node* part);
  void Frame() override;

 private:
  void AddClick(const Ptr<Node>& object, Handler action);
  void OnClickBack();
};

}  // namespace ostravel

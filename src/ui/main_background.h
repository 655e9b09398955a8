// The background of a full window; a tap on it closes the window.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class MainBackground : public UI {
 public:
  Ptr<Image> imgBlur, imgBack;
  Ptr<Node> btnBack;
  Ptr<Popup> window;
  void Set(const Ptr<Popup>& popup);
  void Start() override { node()->SetFirst(); }
};

// Darkens the screen except for one rectangle.
class MaskBackground : public UI {
 public:
  Ptr<Node> mask;
  void Show(const ViewBounds& bounds);
};

}  // namespace ostravel

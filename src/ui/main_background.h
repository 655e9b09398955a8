// What lies behind a full window; a tap beside the window closes it. With the setting "Effects" the
// world lives on there; without it, it is one still picture, a little out of focus.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class MainBackground : public UI {
 public:
  Ptr<Image> imgBlur, imgBack;
  Ptr<Node> btnBack;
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

// The lands of the world and who owns them.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupLandMode : public Popup {
 public:
  int landX = 0, landY = 0;

  void SetInfo(int x, int y) {
    landX = x;
    landY = y;
  }
};

}  // namespace ostravel

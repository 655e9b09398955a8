// The card of one dragon.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupDragoInfo : public BackPopup {
 public:
  void SetDragoInfo(const Ref<DragoData>& data);
};

}  // namespace ostravel

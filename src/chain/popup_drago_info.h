// A dragon with all that it does.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupDragoInfo : public BackPopup {
 public:
  Ref<DragoData> dragoData;

  void SetDragoInfo(const Ref<DragoData>& data) { dragoData = data; }
};

}  // namespace ostravel

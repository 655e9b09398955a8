// The collection of a season: pieces raise the level, levels bring rewards.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupGatheringEvent : public MainPopup {
 public:
  int eventCode = 0;  // the master code of the season's piece

  void SetGatherEventCode(int code) { eventCode = code; }
};

}  // namespace ostravel

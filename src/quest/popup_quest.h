// Quests, the daily ones, and events.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupQuest : public MainPopup {
 public:
  int selectedTabIndex = 0;
  int eventCode = 0;  // the event that the list opens on

  void SetDailyQuest() { selectedTabIndex = 1; }
  void SetEventCode(int code) {
    selectedTabIndex = 2;
    eventCode = code;
  }
};

}  // namespace ostravel

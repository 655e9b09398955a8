// Quests, the daily ones, and events.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class FullTabPopup;

class PopupQuest : public MainPopup {
 public:
  Ptr<FullTabPopup> tab;
  List<Ptr<Node>> goTabs;
  int selectedTabIndex = 0;
  int eventCode = 0;  // the event to select at first

  void SetDailyQuest() { selectedTabIndex = 1; }
  void SetEventCode(int code) {
    selectedTabIndex = 2;
    eventCode = code;
  }
  void OnTab();
  void Start() override;
};

}  // namespace ostravel

// The lord has risen a level.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupLevelUpReward : public BackPopup {
 public:
  int level = 0;
  List<Ref<ItemData>> rewards;

  void SetLoadLevelup(int newLevel, const List<Ref<ItemData>>& items) {
    level = newLevel;
    rewards = items;
  }
};

}  // namespace ostravel

// What the worlds of each tier get.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupTierBonus : public BackPopup {
 public:
  int curTier = 0;

  void SetTier(int tier) { curTier = tier; }
};

}  // namespace ostravel

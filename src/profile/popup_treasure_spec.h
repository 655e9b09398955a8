// A treasure with all that it does.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupTreasureSpec : public BackPopup {
 public:
  Ref<ItemData> data;

  void SetInfo(const Ref<ItemData>& treasure) { data = treasure; }
};

}  // namespace ostravel

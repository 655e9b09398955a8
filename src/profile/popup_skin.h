// How the castle looks on the map.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupSkin : public MainPopup, public FocusPopup {
 public:
  Ref<FieldObject> obj;
  int selectTab = 0;

  void Set(const Ref<FieldObject>& castle, int tab) {
    obj = castle;
    selectTab = tab;
  }
};

}  // namespace ostravel

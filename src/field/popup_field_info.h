// What a place on the map holds.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupFieldInfo : public MainPopup, public FocusPopup {
 public:
  Ref<FieldObject> obj;

  void Set(const Ref<FieldObject>& object) { obj = object; }
};

}  // namespace ostravel

// The troops of a march, or of all who joined a rally.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupTroopsInfo : public BackPopup {
 public:
  Ref<MarchObject> mo;

  void Set(const Ref<MarchObject>& march) { mo = march; }
};

}  // namespace ostravel

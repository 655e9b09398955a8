// Who holds a shrine or the council, with which troops, and what it gives.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupShrineInfo : public BackPopup {
 public:
  Ref<FieldObject> fo;

  void SetInfo(const Ref<FieldObject>& shrine) { fo = shrine; }
};

}  // namespace ostravel

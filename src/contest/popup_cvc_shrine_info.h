// A gate, fortress or temple in the war of the continents.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupCVCShrineInfo : public BackPopup {
 public:
  Ref<FieldObject> fo;

  void SetInfo(const Ref<FieldObject>& site) { fo = site; }
};

}  // namespace ostravel

// A shrine or building of a battlefield.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupBFAllianceBuildingInfo : public BackPopup {
 public:
  Ref<FieldObject> fo;

  void SetInfo(const Ref<FieldObject>& building) { fo = building; }
};

}  // namespace ostravel

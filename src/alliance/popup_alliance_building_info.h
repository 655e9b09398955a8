// A building of an alliance on the map: what it gives, its troops, its fire.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupAllianceBuildingInfo : public BackPopup {
 public:
  Ref<FieldObject> fo;

  void SetInfo(const Ref<FieldObject>& building) { fo = building; }
};

}  // namespace ostravel

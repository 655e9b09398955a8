// Prepares a march, a rally, or joining one.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupFieldMarch : public MainPopup, public FocusPopup {
 public:
  Ref<FieldObject> target;
  Ref<AllianceBattleData> rallyData;  // the rally to join
  bool isRally = false;

  void Set(const Ref<FieldObject>& object, bool rally) {
    target = object;
    isRally = rally;
  }
  void SetRallyJoin(const Ref<FieldObject>& object, const Ref<AllianceBattleData>& rally) {
    rallyData = rally;
    Set(object, false);
  }
};

}  // namespace ostravel

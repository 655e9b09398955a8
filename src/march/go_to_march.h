// Shows a target on the map, and then the window that sends troops there.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct GoToMarch {
  static void Help(const Ref<FieldObject>& friendly);  // opens the march that reinforces a friend
  static void Join(const Ref<FieldObject>& leader, const Ref<AllianceBattleData>& rally);
};

}  // namespace ostravel

// Shows a target on the map, then opens the window to send troops there.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct GoToMarch {
  static void Help(const Ref<FieldObject>& friendly);  // opens the window to reinforce a friend
  static void Join(const Ref<FieldObject>& leader, const Ref<AllianceBattleData>& rally);
};

}  // namespace ostravel

// Shows a target on the map, then opens the window to send troops there.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct GoToMarch {
  static void GoToMapAndOpenHelp(const Ref<FieldObject>& friendly);  // to reinforce a friend
  static void GoToMapAndOpenRallyJoin(const Ref<FieldObject>& leader,
                                      const Ref<AllianceBattleData>& rally);
};

}  // namespace ostravel

// Opens the place where a quest can be done.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct QuestJump {
  static void To(const Ref<QuestData>& quest);
  static void CloseQuestWindows();
};

}  // namespace ostravel

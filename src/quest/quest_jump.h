// Leads the player to the place where a quest can be done.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct QuestJump {
  static void To(const Ref<QuestData>& quest);
  static void ToNextBuilding();         // that a lord of this level does well to have
  static void ToNewBuilding(int code);  // on free land, or to where it can be made
  static void LeaveQuests();
};

}  // namespace ostravel

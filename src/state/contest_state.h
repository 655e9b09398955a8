// The contests that are open to the player, and his results in them.
#pragma once

#include "state/session_state.h"

namespace ostravel {

struct ContestState : Record {
  List<Ref<EventListData>> bfEvents;
  Ref<BFEventOpenData> cvcEventOpen;
  Ref<CvCDashboard> cvcDashboard;
  int64_t cvcPoint = 0;
  bool shrineOwner = false;
  std::string shrineFOId;

  // Called when the server has moved the player's castle to the place of `fo`: into a world of
  // wars, or home again.
  static void MoveKingdom(const Json& fo, bool toBattlefield);
};

}  // namespace ostravel

// The contests that are open to the player, and how he stands there.
#pragma once

#include "state/mine.h"

namespace ostravel {

struct ContestState : Record {
  List<Ref<EventListData>> bfEvents;
  Ref<BFEventOpenData> cvcEventOpen;
  Ref<CvCDashboard> cvcDashboard;
  int64_t cvcPoint = 0;
  bool shrineOwner = false;
  std::string shrineFOId;

  // The server has put the player's castle there: into a world of wars, or home again.
  static void PlaceKingdom(const Json& fo, bool online);
};

}  // namespace ostravel

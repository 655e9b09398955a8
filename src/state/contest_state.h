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
};

}  // namespace ostravel

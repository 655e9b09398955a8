// Events that are published when the state changes, so that features can react with a toast, a
// sound or a request. See `services/on.h`.
#pragma once

#include "services/on.h"
#include "state/forward.h"

namespace ostravel {

struct DataManagerStarted {};  // once at start-up: listeners create what lives as long as the game
struct KingdomEntered {};      // also after a reconnect

struct TaskUpdated {
  Ref<TaskData> task;
  bool done;  // the task has just finished
};
struct ItemUpdated {
  Ref<ItemUpdate> update;
};
struct StackUsedUp {};  // an item is used up
struct TreasureMastered {};
struct VIPUpdated {
  bool rose;  // the VIP level has risen
};
struct ActionPointsGained {};

}  // namespace ostravel

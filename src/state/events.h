// What the store tells when it changes, for features that say more of it: a toast, a sound, another
// question. `services/on.h` shows how they hear it.
#pragma once

#include "services/on.h"
#include "state/forward.h"

namespace ostravel {

struct StoreBegins {};     // once a run: what lives as long as the game begins with it
struct KingdomEntered {};  // also again, after a lost line

struct TaskUpdated {
  Ref<TaskData> task;
  bool done;  // just now
};
struct ItemUpdated {
  Ref<ItemUpdate> update;
};
struct StackUsedUp {};  // of an item
struct TreasureMastered {};
struct VIPUpdated {
  bool rose;  // to another level
};
struct ActionPointsGained {};

}  // namespace ostravel

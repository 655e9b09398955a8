// Events that the state tells when it changes, so that features can answer with a toast, a sound or
// another request. `services/on.h` shows how features listen.
#pragma once

#include "services/on.h"
#include "state/forward.h"

namespace ostravel {

struct StoreBegins {};     // once a run: listeners make what lives as long as the game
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
  bool rose;  // the player has reached a higher VIP level
};
struct ActionPointsGained {};

}  // namespace ostravel

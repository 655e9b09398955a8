// Brings the player to another world: with the whole kingdom, or only to look around.
#pragma once

#include "services/on.h"
#include "state/forward.h"

namespace ostravel {

struct ArrivedInWorld {};  // with the whole kingdom

class WorldChange {
 public:
  // The server has moved the kingdom, as `reply` tells. The player goes with the kingdom, even when
  // the window that asked is closed.
  static void ProcessEnterBF(const JSONObject& reply);
  static void Tour(int worldId, Handler close);
  // A place of whichever world. Battlefields are only looked at from within, and a war while it
  // goes on: else false, and the player is told so.
  static bool Show(const List<int>& loc);
  // As `Show`, for a place where something stood: the player reads when it has gone since.
  static bool ShowThing(const List<int>& loc);
  // Home is the world in which the castle stands. OnResync helps when the answer to entering or
  // leaving got lost: if the castle is no longer in the world `home`, it opens the map there.
  static int Home();
  static void OnResync(int home);
};

}  // namespace ostravel

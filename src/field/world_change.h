// Opens another world: with the whole kingdom, or as a visitor.
#pragma once

#include "services/on.h"
#include "state/forward.h"

namespace ostravel {

struct ArrivedInWorld {};  // event: the kingdom has moved

class WorldChange {
 public:
  // Handles a reply after which the kingdom is in another world. Opens that world, even if the
  // window that sent the request is closed.
  static void ProcessEnterBF(const JSONObject& reply);
  static void VisitWorld(int worldId, Handler close);
  // Shows a place in any world. False, with a message, for a battlefield that can only be seen from
  // inside, or a war that is over.
  static bool Show(const List<int>& loc);
  // Like `Show`, and tells the player if the object there is gone.
  static bool GoToObject(const List<int>& loc);
  static int Home();  // the castle's world
  // Handles a lost reply to entering or leaving a war: if the castle is no longer in the world
  // `before`, opens the map there.
  static void OpenMapIfMoved(int before);
};

}  // namespace ostravel

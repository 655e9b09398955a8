// The way to another world: with the whole kingdom, or only to look at it.
#pragma once

#include "services/on.h"
#include "state/forward.h"

namespace ostravel {

struct ArrivedInWorld {};  // with the whole kingdom

class WorldChange {
 public:
  // The server has moved the kingdom, as `reply` tells. The player goes with it, whatever he closed
  // before the answer came.
  static void ProcessEnterBF(const JSONObject& reply);
  static void Tour(int worldId, Handler close);
  // A place of whichever world. Battlefields are only looked at from within.
  static void Show(const List<int>& loc);
  // The world in which the castle stands, and the way there for who asked to enter or to leave and
  // got no answer.
  static int Home();
  static void LookAgain(int home);
};

}  // namespace ostravel

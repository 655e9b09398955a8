// What the game remembers about the player's goods, besides the list of goods.
#pragma once

#include "state/session_state.h"

namespace ostravel {

struct GoodsState : Record {
  bool known = false;  // until the list has come, an empty one says nothing
  double newsAt = 0;   // when the server last told of a single item, by the device's clock
  std::map<int, double> takenAt;  // when each item was last used, by the item's code
};

}  // namespace ostravel

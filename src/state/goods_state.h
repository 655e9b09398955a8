// Facts about the player's goods, beside the list of them.
#pragma once

#include "state/session_state.h"

namespace ostravel {

struct GoodsState : Record {
  bool known = false;             // the list has been received
  double newsAt = 0;              // device time of the last push about a single item
  std::map<int, double> takenAt;  // when each item was last used, by its code
};

}  // namespace ostravel

// What many replies carry beside their own content: tasks, buildings, resources and counters.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct EveryReply {
  // The store has them, and the windows hear of them as if they were pushed.
  static void Take(const std::string& path, const JSONObject& json);
};

}  // namespace ostravel

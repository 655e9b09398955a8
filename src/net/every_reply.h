// What many replies carry beside their own content: tasks, buildings, resources and counters.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct EveryReply {
  // Puts these things into the state, and tells the windows as if each had come by a push.
  static void Take(const std::string& path, const JSONObject& json);
};

}  // namespace ostravel

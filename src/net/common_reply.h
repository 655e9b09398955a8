// What many replies carry beside their own content: tasks, buildings, resources and counters.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct CommonReply {
  // Puts these things into the state, and tells the windows by the names of the pushes that bring
  // them else, such as "s/resource/update". Only "s/task/update" has its record with it.
  static void Apply(const std::string& path, const JSONObject& json);
  // Whether goods were counted before those that are known: on a slow line, the answer to a later
  // order or a push may come first, and knows more.
  static bool IsStale(const Json& news);
};

}  // namespace ostravel

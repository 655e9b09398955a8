// Members that many replies carry beside their own content: tasks, buildings, resources and red
// dots.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct CommonReply {
  // Applies these members to the state, and notifies windows under the names of the pushes that
  // otherwise bring them, such as "s/resource/update". Only "s/task/update" passes its record.
  static void Apply(const std::string& path, const JSONObject& json);
  // Whether newer amounts are known already: on a slow connection, a later reply or push may have
  // come first.
  static bool IsStale(const Json& news);
};

}  // namespace ostravel

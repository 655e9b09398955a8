// Members that many replies carry beside their own content: tasks, buildings, resources and red
// dots.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct CommonReply {
  // Applies these members to the state, and notifies windows under the names of the pushes that
  // otherwise bring them, such as "s/resource/update". Only "s/task/update" passes its record.
  static void Apply(const std::string& path, const JSONObject& json);
  // False if newer amounts were accepted before: on a slow connection, a later reply or push may
  // have come first.
  static bool AcceptIfNewer(const Json& amounts);
};

}  // namespace ostravel

// Several rows may send the same kind of request at the same time. With this check each row takes
// only the reply to its own request.
#pragma once

#include "net/network.h"

namespace ostravel {

// Whether the reply that is being heard belongs to a request with this member.
inline bool IsReplyTo(const char* member, const std::string& value) {
  auto asked = Network::CurrentRequest();
  return asked && asked->param[member].Str() == value;
}

}  // namespace ostravel

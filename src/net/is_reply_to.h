// Tells apart replies to several rows that send the same kind of request at the same time.
#pragma once

#include "net/network.h"

namespace ostravel {

// Whether the current reply belongs to a request with this member.
inline bool IsReplyTo(const char* member, const std::string& value) {
  auto asked = Network::CurrentRequest();
  return asked && asked->param[member].Str() == value;
}

}  // namespace ostravel

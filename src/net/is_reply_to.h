// Tells apart replies to several rows that send the same kind of request at the same time.
#pragma once

#include "net/request.h"

namespace ostravel {

// Whether a reply belongs to a request with this member.
inline bool IsReplyTo(const Ref<cRequest>& request, const char* member, const std::string& value) {
  return request && request->param[member].Str() == value;
}

}  // namespace ostravel

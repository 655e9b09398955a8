// Several rows may ask the same at the same time: each takes the reply to its own question.
#pragma once

#include "net/network.h"

namespace ostravel {

// Whether the reply that is being heard belongs to a request with this member.
inline bool Answers(const char* member, const std::string& value) {
  auto asked = Network::Answered();
  return asked && asked->param[member].Str() == value;
}

}  // namespace ostravel

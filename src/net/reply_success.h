// Applies what many replies carry beside their own content, and counts them for the analytics.
#pragma once

#include "net/network.h"

namespace ostravel {

class ReplySuccess {
 public:
  static void Handle(const ProcessToken& token);
};

}  // namespace ostravel

// Writes down what a player asked for, while the server wants to know: a help against cheating.
#pragma once

#include "net/network.h"

namespace ostravel {

class ActionLog {
 public:
  // Goes only to an https address that is set, and never carries passwords, tokens or keys.
  static void Write(const ProcessToken& token);
};

}  // namespace ostravel

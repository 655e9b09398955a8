// Logs what a player requests while the server asks for it, to detect cheating.
#pragma once

#include "net/network.h"

namespace ostravel {

class ActionLog {
 public:
  // Sends only to an https address that is set, and never passwords, tokens or keys.
  static void UploadRequestIfEnabled(const ProcessToken& answered);
};

}  // namespace ostravel

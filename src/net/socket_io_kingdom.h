// The kingdom's channel: pushes about everything the player owns.
#pragma once

#include "state/forward.h"

namespace ostravel {

class SocketIOKingdom : public Component {
 public:
  static Ptr<SocketIOKingdom> instance();  // made on first use, and kept
  static bool AllConnected();

  void Connect();
  void Disconnect();
};

}  // namespace ostravel

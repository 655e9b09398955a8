// The chat's channel.
#pragma once

#include "state/forward.h"

namespace ostravel {

class SocketIOChat : public Component {
 public:
  static Ptr<SocketIOChat> instance();

  void Connect();
  void Disconnect();
};

}  // namespace ostravel

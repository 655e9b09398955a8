// The world map's channel: zones with their objects, marches, visits to other worlds.
#pragma once

#include "state/forward.h"

namespace ostravel {

class SocketIOField : public Component {
 public:
  static Ptr<SocketIOField> instance();
  static bool AllConnected();  // also when it was never needed

  void Connect();
  void Disconnect();
};

}  // namespace ostravel

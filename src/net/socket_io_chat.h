// The chat's channel.
#pragma once

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOChat : public SocketChannel {
 public:
  static Ptr<SocketIOChat> instance();  // created on first use

 protected:
  List<std::string> Addresses() const override;
  bool WithToken() const override { return false; }
  void AddHandlers() override { AddPushHandlers(PushChannel::chat); }
  void OnServerConnect() override { Emit("/chat/enter", Token()); }
  void OnReconnect() override;
};

}  // namespace ostravel

// The kingdom's channel: pushes about everything the player owns.
#pragma once

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOKingdom : public SocketChannel {
 public:
  static Ptr<SocketIOKingdom> instance();  // made on first use, and kept
  static bool AllConnected() { return instance()->IsConnected(); }
  bool IsConnected() const override { return IsOpen(); }
  void Disconnect() override;
  // Pushes got lost: asks for all that they may have changed, on the way into the city as soon as
  // that is there.
  void AskAnew();
  // A building changed: the store and the city show it.
  static void UpdateBuilding(const Json& frame);

 protected:
  List<std::string> Addresses() const override;
  void Listen() override;
  void ListenToState();
  void OnServerConnect() override { Emit("/kingdom/enter", Token()); }
  void OnServerDisconnect() override;
  void OnReconnect() override { AskAnew(); }
  void Drain() override;
  Json EventArgument(const Json& data) const override { return data.IsObject() ? data : Json(); }

 private:
  bool stale = false;
};

}  // namespace ostravel

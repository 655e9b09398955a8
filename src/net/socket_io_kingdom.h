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
  // Called after pushes got lost: asks for everything that the pushes may have changed. While the
  // city still loads, it asks as soon as the city is there.
  void Resync();
  // A building changed: the store and the city show it.
  static void UpdateBuilding(const Json& frame);

 protected:
  List<std::string> Addresses() const override;
  void Listen() override;
  void ListenToState();
  void OnServerConnect() override { Emit("/kingdom/enter", Token()); }
  void OnServerDisconnect() override;
  void OnReconnect() override { Resync(); }
  void Drain() override;
  Json EventArgument(const Json& data) const override { return data.IsObject() ? data : Json(); }

 private:
  bool stale = false;
};

}  // namespace ostravel

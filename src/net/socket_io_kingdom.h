// The kingdom's channel: pushes about everything the player owns.
#pragma once

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOKingdom : public SocketChannel {
 public:
  static Ptr<SocketIOKingdom> instance();  // created on first use
  bool IsConnected() const override { return IsOpen(); }
  void Disconnect() override;
  // Fetches everything that lost pushes may have changed. While the city is loading, waits until it
  // is there.
  void ResyncOnceInGame();
  // Updates a building in the state and in the city.
  static void UpdateBuilding(const Json& frame);

 protected:
  List<std::string> Addresses() const override;
  void AddHandlers() override;
  void AddStateHandlers();
  void OnServerConnect() override { Emit("/kingdom/enter", Token()); }
  void OnServerDisconnect() override;
  void OnReconnect() override { ResyncOnceInGame(); }
  void DispatchDuePushes() override;
  Json DataForListeners(const Json& push) const override { return push.IsObject() ? push : Json(); }

 private:
  bool stale = false;
};

}  // namespace ostravel

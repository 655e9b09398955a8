// Base of the three push channels (kingdom, map, chat): a connection to each of the channel's
// servers, a queue of pushes, and the step that dispatches them.
#pragma once

#include <deque>

#include "engine/net/socket.h"
#include "net/handlers.h"

namespace ostravel {

struct ConnectionLost {};  // the kingdom's channel is down, and the player waits for it
struct ChannelsClosed {};  // the player no longer waits for the channels

class SocketChannel : public Component {
 public:
  using Push = OnPush::Action;

  void Connect();
  virtual void Disconnect();
  bool IsOpen() const { return manager && manager->IsConnected(); }
  bool HasSocket() const { return bool(manager); }
  // Several handlers of one path all run.
  void AddCallback(const std::string& path, Push handler);
  // Adds the handlers that features have registered with OnPush.
  void AddPushHandlers(PushChannel channel);
  // Also true while the player doesn't need this channel.
  virtual bool IsConnected() const { return true; }
  void ClearCallbacks() { callbackMap.clear(); }

  void Wake() override;
  void Start() override;
  void OnDestroy() override;

  // --- all channels together
  static bool AllConnected();  // all channels that the player needs now are connected
  static void DisconnectAll();
  // After a new login of the same player: uses the new keys.
  static void ReconnectAllOpened();
  // Dispatches the pushes that arrived before the one with this number (see Network::NextSequence).
  static void DispatchAllChannelsUntil(int64_t before);

  // The content of a push, whether it is plain, scrambled, packed, or both.
  static Json DecodePayload(const Json& data);

 protected:
  // The only channel of this class, created on first use.
  template <class T>
  static Ptr<T> Singleton() {
    static Ptr<T> one;
    if (!one) one = Node::Create(std::string("_") + ClassOf<T>().name)->template Add<T>();
    return one;
  }
  struct Packet {
    std::string event;
    Json data;
    int64_t sequence = 0;
  };
  virtual List<std::string> Addresses() const = 0;
  virtual bool WithToken() const { return true; }
  virtual void AddHandlers() = 0;  // calls AddCallback for each push
  virtual void OnServerConnect() = 0;
  virtual void OnServerDisconnect() {}
  virtual void OnReconnect() {}
  virtual void OnPacket(Packet packet) { packets.push_back(std::move(packet)); }
  virtual void DispatchDuePushes();
  void DispatchUntil(int64_t before);
  virtual Json DataForHandlers(const Packet& packet) const { return packet.data; }
  virtual Json DataForListeners(const Json& /*push*/) const { return {}; }
  void Emit(const std::string& event, const Json& data);
  static Json Token();

  std::shared_ptr<SocketClient> manager;
  std::vector<std::shared_ptr<SocketClient>> managers;
  std::map<std::string, List<Push>> callbackMap;
  std::deque<Packet> packets;
  bool tried = false;  // the next connection is a reconnect
};

}  // namespace ostravel

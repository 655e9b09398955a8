// The base of the three channels for pushes (kingdom, map, chat): a connection to each of the
// channel's servers, a queue of pushes, and a step that hands the pushes on.
#pragma once

#include <deque>

#include "engine/net/socket.h"
#include "net/news.h"

namespace ostravel {

struct ConnectionLost {};  // the kingdom's channel is cut off: the player waits for it
struct ChannelsClosed {};  // the player no longer waits for the channels

class SocketChannel : public Component {
 public:
  using Push = OnPush::Action;

  void Connect();
  virtual void Disconnect();
  bool IsOpen() const { return manager && manager->IsConnected(); }
  bool Exists() const { return bool(manager); }
  // Of several handlers for one path all run.
  void AddCallback(const std::string& path, Push handler);
  // Adds the handlers that the features name by OnPush.
  void AddCallbacks(PushChannel channel);
  // Also true while the player can do without this channel.
  virtual bool IsConnected() const { return true; }
  void ClearCallbacks() { callbackMap.clear(); }

  void Wake() override;
  void Start() override;
  void OnDestroy() override;

  // --- all channels together
  static bool AllConnected();  // all channels that the player needs now are connected
  static void DisconnectAll();
  // After another login of the same player: what comes from now on travels with its keys.
  static void ReconnectAll();
  // Hands on the pushes that sequence before the one with this number (see Network::NextSequence).
  static void DispatchAllUntil(int64_t before);

  // What a push holds, in whatever form it travels: plain, scrambled, packed, or both.
  static Json Decoded(const Json& data);

 protected:
  // The channel of this kind: made on first use, and kept.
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
  virtual void Listen() = 0;  // AddCallback for each push
  virtual void OnServerConnect() = 0;
  virtual void OnServerDisconnect() {}
  virtual void OnReconnect() {}
  virtual void OnPacket(Packet packet) { packets.push_back(std::move(packet)); }
  virtual void Drain();
  void DispatchUntil(int64_t before);
  virtual Json Content(const Packet& packet) const { return packet.data; }
  virtual Json EventArgument(const Json&) const { return {}; }
  void Emit(const std::string& event, const Json& data);
  static Json Token();

  std::shared_ptr<SocketClient> manager;
  std::vector<std::shared_ptr<SocketClient>> managers;
  std::map<std::string, List<Push>> callbackMap;
  std::deque<Packet> packets;
  bool tried = false;  // has been connected or has tried to: the next connection is a return
};

}  // namespace ostravel

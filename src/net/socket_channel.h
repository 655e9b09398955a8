// What the channels share: a connection to each of their servers, pushes in a queue, and a step
// that hands them on.
#pragma once

#include <deque>

#include "engine/net/socket.h"
#include "net/news.h"

namespace ostravel {

struct LineLost {};      // the kingdom's: the player waits until it is back
struct LinesGivenUp {};  // nobody waits for them any more

class SocketChannel : public Component {
 public:
  using Push = OnPush::Action;

  void Connect();
  virtual void Disconnect();
  bool IsOpen() const { return manager && manager->IsConnected(); }
  bool Exists() const { return bool(manager); }
  // Several for one path all run.
  void AddCallback(const std::string& path, Push handler);
  void AddCallbacks(Line line);                      // what the features bring
  virtual bool IsConnected() const { return true; }  // or can be done without
  void ClearCallbacks() { callbackMap.clear(); }

  void Wake() override;
  void Start() override;
  void OnDestroy() override;

  // --- all channels together
  static bool AllConnected();  // those that the player can't do without now
  static void DisconnectAll();
  // Hands on what was pushed before this arrival.
  static void HandOnAll(int64_t before);

  // What a push holds, in whatever form it travels: plain, scrambled, packed, or both.
  static Json Decoded(const Json& data);

 protected:
  // The channel of this kind: made on first use, and kept.
  template <class T>
  static Ptr<T> TheOne() {
    static Ptr<T> one;
    if (!one) one = Node::Create(std::string("_") + ClassOf<T>().name)->template Add<T>();
    return one;
  }
  struct Packet {
    std::string event;
    Json data;
    int64_t arrived = 0;
  };
  virtual List<std::string> Addresses() const = 0;
  virtual bool WithToken() const { return true; }
  virtual void Listen() = 0;  // AddCallback for each push
  virtual void OnServerConnect() = 0;
  virtual void OnServerDisconnect() {}
  virtual void OnReconnect() {}
  virtual void OnPacket(Packet packet) { packets.push_back(std::move(packet)); }
  virtual void Drain();
  void HandOn(int64_t before);
  virtual Json Content(const Packet& packet) const { return packet.data; }
  virtual Json EventArgument(const Json&) const { return {}; }
  void Emit(const std::string& event, const Json& data);
  static Json Token();

  std::shared_ptr<SocketClient> manager;
  std::vector<std::shared_ptr<SocketClient>> managers;
  std::map<std::string, List<Push>> callbackMap;
  std::deque<Packet> packets;
  bool tried = false;  // was open, or should have been: the next time is a return
};

}  // namespace ostravel

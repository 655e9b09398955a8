// A socket.io connection over WebSocket. All events are reported by the main loop.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/core/callback.h"
#include "engine/data/json.h"

namespace engine {

class SocketClient {
 public:
  struct Options {
    std::string url;  // http(s)://host:port, with a namespace as its path
    std::map<std::string, std::string> query;
    std::string path = "/socket.io/";
    double timeout = 20;  // to connect
    double patience = 6;  // seconds for a reply to a ping
    double reconnect_first = 1, reconnect_most = 5, reconnect_factor = 0.5;
  };
  virtual ~SocketClient() = default;
  virtual void Connect() = 0;  // must be called to connect
  // after sending what was emitted; no reconnect, and no further events
  virtual void Disconnect() = 0;
  virtual bool IsConnected() const = 0;
  // Pings all open connections, since a dead one isn't reported. Those without a reply are
  // reconnected.
  static void PingAllNow();
  // Only works while connected, otherwise returns false.
  virtual bool Emit(const std::string& event, const Json& data = {}) = 0;

  // Handlers may do anything, including releasing the client. The arguments are an array.
  std::function<void(const std::string& event, const Json& arguments)> on_event;
  std::function<void()> on_connect;
  // The client reconnects by itself, for any reason and without limit.
  std::function<void(const std::string& reason)> on_disconnect;
  std::function<void(const std::string& what)> on_error;  // an attempt that failed
  std::function<void(int attempt)> on_reconnect_attempt;
  std::function<void()> on_reconnect;  // after on_connect, if it wasn't the first connection

  using Maker = std::function<std::shared_ptr<SocketClient>(Options)>;
  static std::shared_ptr<SocketClient> Make(Options options);
  static void SetMaker(Maker maker);  // tests; empty: the real one
};

}  // namespace engine

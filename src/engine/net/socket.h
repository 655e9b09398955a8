// A socket.io connection over WebSocket. Everything is reported by the main loop.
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
    double patience = 6;  // to show that the line still lives, when asked
    double reconnect_first = 1, reconnect_most = 5, reconnect_factor = 0.5;
  };
  virtual ~SocketClient() = default;
  virtual void Connect() = 0;     // nothing connects by itself
  virtual void Disconnect() = 0;  // after what was emitted; stays away, and reports nothing more
  virtual bool IsConnected() const = 0;
  // Asks all open connections for a sign of life, since nobody says when a line dies. After a
  // silence they are made anew.
  static void Look();
  // Sent only while connected; false otherwise.
  virtual bool Emit(const std::string& event, const Json& data = {}) = 0;

  // These handlers may do anything, also let go of the client. The arguments of an event are an
  // array.
  std::function<void(const std::string& event, const Json& arguments)> on_event;
  std::function<void()> on_connect;
  // Whatever the reason, the client connects again by itself, without end.
  std::function<void(const std::string& reason)> on_disconnect;
  std::function<void(const std::string& what)> on_error;  // an attempt that failed
  std::function<void(int attempt)> on_reconnect_attempt;
  std::function<void()> on_reconnect;  // after on_connect, when the connection had been lost

  using Maker = std::function<std::shared_ptr<SocketClient>(Options)>;
  static std::shared_ptr<SocketClient> Make(Options options);
  static void SetMaker(Maker maker);  // tests; empty: the real one
};

}  // namespace engine

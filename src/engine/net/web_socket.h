// A WebSocket connection.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/net/http.h"

namespace engine {

class WebSocket {
 public:
  // in bytes; a larger message closes the connection
  static constexpr size_t kLargestMessage = 8u << 20;
  static std::shared_ptr<WebSocket> MakeUnconnected(const Url& url);
  static void ProcessAll();  // processes all open sockets
  // Time for reading in each frame. The zones of a map take several frames.
  static inline double seconds_a_frame = 0.004;

  virtual ~WebSocket() = default;
  virtual void Open(const Url& url, const std::string& target) = 0;
  virtual void Send(std::string text) = 0;
  virtual void SendPing() = 0;  // only after the reply to the last one
  virtual void Close() = 0;     // after everything is sent
  virtual void Drop() = 0;      // at once

  // Reset when the owner is gone.
  std::function<void(const std::string& text)> on_text;
  std::function<void()> on_pong;
  std::function<void(const std::string& why)> on_end;
};

}  // namespace engine

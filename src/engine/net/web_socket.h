// One WebSocket, from the name look-up to its end.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/net/http.h"

namespace engine {

class WebSocket {
 public:
  static constexpr size_t kLargestMessage = 8u << 20;  // bytes; more ends the connection
  static std::shared_ptr<WebSocket> Make(const Url& url);
  static void Step();  // every open socket sends and receives

  virtual ~WebSocket() = default;
  virtual void Open(const Url& url, const std::string& target) = 0;
  virtual void Send(std::string text) = 0;
  virtual void Ping() = 0;   // not before the last one was answered
  virtual void Close() = 0;  // once everything is sent
  virtual void Drop() = 0;   // at once

  // Emptied when nobody listens any more.
  std::function<void(const std::string& text)> on_text;
  std::function<void()> on_pong;
  std::function<void(const std::string& why)> on_end;
};

}  // namespace engine

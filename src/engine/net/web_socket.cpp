#include <chrono>

#include "engine/core/loop.h"
#include "engine/net/web_socket_over.h"

namespace engine {
namespace {

class PlainSocket : public WebSocketOver<beast::tcp_stream> {
  void OnTcpConnected() override { Upgrade(); }
};

}  // namespace

// Never destroyed, since that would wait for slow name look-ups when the game closes.
asio::io_context& MainThreadIoContext() {
  static auto& io = *new asio::io_context(1);
  return io;
}

std::shared_ptr<WebSocket> WebSocket::MakeUnconnected(const Url& url) {
  if (url.scheme == "https") return MakeSecureSocket();
  return std::make_shared<PlainSocket>();
}

void WebSocket::ProcessAll() {
  using namespace std::chrono;
  const auto end = steady_clock::now() + duration<double>(seconds_a_frame);
  MainThreadIoContext().restart();
  while (MainThreadIoContext().poll_one() > 0)
    if (steady_clock::now() > end) return loop::KeepAwake(0.1);
}

}  // namespace engine

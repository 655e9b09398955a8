#include <boost/asio/ssl.hpp>
#include <boost/beast/ssl.hpp>

#include "engine/net/web_socket_over.h"

namespace engine {
namespace {

asio::ssl::context& TlsContext() {
  static auto& context = *[] {
    auto made = new asio::ssl::context(asio::ssl::context::tls_client);
    made->set_default_verify_paths();
    made->set_verify_mode(asio::ssl::verify_peer);
    return made;
  }();
  return context;
}

class SecureSocket : public WebSocketOver<beast::ssl_stream<beast::tcp_stream>> {
 public:
  SecureSocket() : WebSocketOver(TlsContext()) {}

 private:
  void OnTcpConnected() override {
    auto& tls = socket_.next_layer();
    SSL_set_tlsext_host_name(tls.native_handle(), host_.c_str());
    tls.set_verify_callback(asio::ssl::host_name_verification(host_));
    tls.async_handshake(asio::ssl::stream_base::client, OnSuccess([this] { Upgrade(); }));
  }
};

}  // namespace

std::shared_ptr<WebSocket> MakeSecureSocket() { return std::make_shared<SecureSocket>(); }

}  // namespace engine

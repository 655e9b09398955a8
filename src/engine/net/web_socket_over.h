// The implementation for plain and for TLS connections. Each has its own .cpp, since these
// templates compile slowly.
#pragma once

#include <boost/asio/connect.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

#include "engine/net/web_socket.h"

namespace engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;

asio::io_context& MainThreadIoContext();  // all sockets run on the main loop
std::shared_ptr<WebSocket> MakeSecureSocket();

template <class Stream>
class WebSocketOver : public WebSocket, public std::enable_shared_from_this<WebSocketOver<Stream>> {
 public:
  template <class... A>
  explicit WebSocketOver(A&... more)
      : socket_(MainThreadIoContext(), more...), resolver_(MainThreadIoContext()) {}

  void Open(const Url& url, const std::string& target) override {
    host_ = url.host;
    target_ = target;
    std::string name = host_.starts_with('[') ? host_.substr(1, host_.size() - 2) : host_;
    port_ = std::to_string(url.port);
    using Places = tcp::resolver::results_type;
    auto connect = [this](const Places& places) {
      auto secure = [this](const tcp::endpoint&) {
        beast::get_lowest_layer(socket_).socket().set_option(tcp::no_delay(true));
        OnTcpConnected();
      };
      beast::get_lowest_layer(socket_).async_connect(places, OnSuccess<tcp::endpoint>(secure));
    };
    resolver_.async_resolve(name, port_, OnSuccess<Places>(connect));
  }

  void Send(std::string text) override {
    out_.push_back(std::move(text));
    if (out_.size() == 1 && socket_.is_open()) WriteAllQueued();
  }

  void SendPing() override {
    socket_.async_ping({}, OnSuccess([] {}));
  }

  void Close() override {
    closing_ = true;
    if (!socket_.is_open())
      Drop();
    else if (out_.empty())
      socket_.async_close(websocket::close_code::normal, OnSuccess([] {}));
  }

  void Drop() override {
    resolver_.cancel();
    beast::get_lowest_layer(socket_).close();
  }

 protected:
  virtual void OnTcpConnected() = 0;  // called after connecting; continues with Upgrade

  // Keeps this socket alive during a step, and calls `f` only if the step was successful.
  template <class... Results, class F>
  auto OnSuccess(F f) {
    return [this, self = this->shared_from_this(), f](beast::error_code error, Results... results) {
      if (!error) return f(results...);
      auto end = std::exchange(on_end, nullptr);
      if (end) end(error.message());
    };
  }

  void Upgrade() {
    socket_.set_option(websocket::stream_base::timeout{std::chrono::seconds(30),
                                                       websocket::stream_base::none(), false});
    socket_.read_message_max(kLargestMessage);
    socket_.control_callback([this](websocket::frame_type kind, beast::string_view) {
      if (kind == websocket::frame_type::close) ReportClosedByServer();
      auto heard = kind == websocket::frame_type::pong ? on_pong : nullptr;
      if (heard) heard();
    });
    socket_.async_handshake(host_ + ":" + port_, target_, OnSuccess([this] {
                              socket_.text(true);
                              if (!out_.empty()) WriteAllQueued();
                              Read();
                            }));
  }

  websocket::stream<Stream> socket_;
  std::string host_;

 private:
  // The server is closing the connection. Reading ends only after the closing handshake, for which
  // a busy server may take half a minute.
  void ReportClosedByServer() {
    asio::post(MainThreadIoContext(), [self = this->shared_from_this()] {
      auto end = std::exchange(self->on_end, nullptr);
      if (end) end("closed by the server");
    });
  }

  void Read() {
    socket_.async_read(in_, OnSuccess<size_t>([this](size_t) {
                         std::string text = beast::buffers_to_string(in_.data());
                         in_.clear();
                         auto heard = on_text;
                         if (heard && socket_.got_text()) heard(text);
                         Read();
                       }));
  }

  void WriteAllQueued() {
    socket_.async_write(asio::buffer(out_.front()), OnSuccess<size_t>([this](size_t) {
                          out_.pop_front();
                          if (!out_.empty())
                            WriteAllQueued();
                          else if (closing_)
                            Close();
                        }));
  }

  tcp::resolver resolver_;
  beast::flat_buffer in_;
  std::deque<std::string> out_;
  std::string port_, target_;
  bool closing_ = false;
};

}  // namespace engine

#include "engine/net/socket.h"

#include <boost/asio/connect.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <random>

#include "engine/core/loop.h"
#include "engine/net/http.h"

namespace engine {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using Error = beast::error_code;

double Seconds() {
  using namespace std::chrono;
  return duration<double>(steady_clock::now().time_since_epoch()).count();
}

// All sockets live on the main loop. Never destroyed: that would wait for slow name look-ups when
// the game closes.
asio::io_context& Io() {
  static auto& io = *new asio::io_context(1);
  return io;
}

asio::ssl::context& Tls() {
  static auto& context = *[] {
    auto made = new asio::ssl::context(asio::ssl::context::tls_client);
    made->set_default_verify_paths();
    made->set_verify_mode(asio::ssl::verify_peer);
    return made;
  }();
  return context;
}

// One WebSocket, from the name look-up to its end.
class Link : public std::enable_shared_from_this<Link> {
 public:
  virtual ~Link() = default;
  virtual void Open(const Url& url, const std::string& target) = 0;
  virtual void Send(std::string text) = 0;
  virtual void Close() = 0;  // once everything is sent
  virtual void Drop() = 0;   // at once

  // Emptied when nobody listens any more.
  std::function<void(const std::string& text)> on_text;
  std::function<void(const std::string& why)> on_end;
};

template <class Stream>
class LinkOver : public Link {
 public:
  template <class... A>
  explicit LinkOver(A&... more) : resolver_(Io()), socket_(Io(), more...) {}

  void Open(const Url& url, const std::string& target) override {
    host_ = url.host;
    target_ = target;
    std::string name = host_.starts_with('[') ? host_.substr(1, host_.size() - 2) : host_;
    port_ = std::to_string(url.port);
    using Places = tcp::resolver::results_type;
    auto connect = [this](const Places& places) {
      auto secure = [this](const tcp::endpoint&) { Secure(); };
      beast::get_lowest_layer(socket_).async_connect(places, Then<tcp::endpoint>(secure));
    };
    resolver_.async_resolve(name, port_, Then<Places>(connect));
  }

  void Send(std::string text) override {
    out_.push_back(std::move(text));
    if (out_.size() == 1 && socket_.is_open()) Write();
  }

  void Close() override {
    closing_ = true;
    if (!socket_.is_open())
      Drop();
    else if (out_.empty())
      socket_.async_close(websocket::close_code::normal, Then([] {}));
  }

  void Drop() override {
    resolver_.cancel();
    beast::get_lowest_layer(socket_).close();
  }

 private:
  // Keeps this alive until the step is over, and goes on only if it went well.
  template <class... Results, class F>
  auto Then(F f) {
    return [this, self = shared_from_this(), f](Error error, Results... results) {
      if (!error) return f(results...);
      auto end = std::exchange(on_end, nullptr);
      if (end) end(error.message());
    };
  }

  void Secure() {
    beast::get_lowest_layer(socket_).socket().set_option(tcp::no_delay(true));
    if constexpr (std::is_same_v<Stream, beast::tcp_stream>) {
      Upgrade();
    } else {
      auto& tls = socket_.next_layer();
      SSL_set_tlsext_host_name(tls.native_handle(), host_.c_str());
      tls.set_verify_callback(asio::ssl::host_name_verification(host_));
      tls.async_handshake(asio::ssl::stream_base::client, Then([this] { Upgrade(); }));
    }
  }

  void Upgrade() {
    socket_.set_option(websocket::stream_base::timeout{std::chrono::seconds(30),
                                                       websocket::stream_base::none(), false});
    socket_.read_message_max(64u << 20);
    socket_.async_handshake(host_ + ":" + port_, target_, Then([this] {
                              socket_.text(true);
                              if (!out_.empty()) Write();
                              Read();
                            }));
  }

  void Read() {
    socket_.async_read(in_, Then<size_t>([this](size_t) {
                         std::string text = beast::buffers_to_string(in_.data());
                         in_.clear();
                         auto heard = on_text;
                         if (heard && socket_.got_text()) heard(text);
                         Read();
                       }));
  }

  void Write() {
    socket_.async_write(asio::buffer(out_.front()), Then<size_t>([this](size_t) {
                          out_.pop_front();
                          if (!out_.empty())
                            Write();
                          else if (closing_)
                            Close();
                        }));
  }

  tcp::resolver resolver_;
  websocket::stream<Stream> socket_;
  beast::flat_buffer in_;
  std::deque<std::string> out_;
  std::string host_, port_, target_;
  bool closing_ = false;
};

class Client : public SocketClient, public std::enable_shared_from_this<Client> {
 public:
  explicit Client(Options options) : options_(std::move(options)) {}
  ~Client() override { Disconnect(); }

  void Connect() override {
    if (state_ != kOff) return;
    attempts_ = 0;
    lost_ = false;
    Start();
  }

  void Disconnect() override {
    // No word of leaving: the server would skip what it received together with that.
    State before = std::exchange(state_, kOff);
    Release([&](Link& link) { before == kOpen ? link.Close() : link.Drop(); });
  }

  bool IsConnected() const override { return state_ == kOpen; }

  bool Emit(const std::string& event, const Json& data) override {
    if (state_ != kOpen) return false;
    Json packet = Json::Array().Add(event);
    if (data) packet.Add(data);
    link_->Send("42" + space_ + packet.Text());
    return true;
  }

  // Time-outs and the next attempt.
  void Watch(double now) {
    if (state_ == kConnecting) loop::KeepAwake(0.1);
    if (state_ == kOff || now < deadline_) return;
    if (state_ == kWaiting) {
      Start();
      Tell(on_reconnect_attempt, attempts_);
    } else {
      Lost(state_ == kOpen ? "no sign of life" : "timed out");
    }
  }

 private:
  enum State { kOff, kConnecting, kOpen, kWaiting };

  void Start() {
    state_ = kConnecting;
    deadline_ = Seconds() + options_.timeout;
    auto url = Url::Parse(options_.url);
    if (!url || !url->IsWeb()) {
      asio::post(Io(), [weak = weak_from_this()] {
        auto self = weak.lock();
        if (self && self->state_ == kConnecting) self->Lost("not a web address");
      });
      return;
    }
    std::string space = url->path.substr(0, url->path.find_first_of("?#"));
    space_ = space == "/" ? "" : space + ",";
    std::string target = options_.path + "?EIO=4&transport=websocket";
    for (const auto& [name, value] : options_.query)
      target += "&" + UrlEncode(name) + "=" + UrlEncode(value);
    if (url->scheme == "https")
      link_ = std::make_shared<LinkOver<beast::ssl_stream<beast::tcp_stream>>>(Tls());
    else
      link_ = std::make_shared<LinkOver<beast::tcp_stream>>();
    // The link is let go before this is, so it can't call back into nothing.
    link_->on_text = [this](const std::string& text) { OnText(text); };
    link_->on_end = [this](const std::string& why) { Lost(why); };
    link_->Open(*url, target);
  }

  template <class F>
  void Release(F&& end) {
    auto link = std::exchange(link_, nullptr);
    if (!link) return;
    link->on_text = nullptr;
    link->on_end = nullptr;
    end(*link);
  }

  void Lost(const std::string& why) {
    bool open = state_ == kOpen;
    double now = Seconds();
    Release([](Link& link) { link.Drop(); });
    lost_ |= open;
    // A server that throws us out at once is not asked again every second.
    if (open && now - opened_ > options_.reconnect_most) attempts_ = 0;
    static std::minstd_rand chance(std::random_device{}());
    double shift = std::uniform_real_distribution<>(-1, 1)(chance) * options_.reconnect_factor;
    double delay = std::ldexp(options_.reconnect_first, std::min(attempts_++, 10)) * (1 + shift);
    deadline_ = now + std::min(delay, options_.reconnect_most);
    state_ = kWaiting;
    Tell(open ? on_disconnect : on_error, why);
  }

  void OnText(const std::string& text) {
    if (state_ == kOpen) deadline_ = Seconds() + patience_;
    switch (text.empty() ? 0 : text[0]) {
      case '0': {
        Json hello = Json::Parse(std::string_view(text).substr(1));
        patience_ = (hello["pingInterval"].Double() + hello["pingTimeout"].Double()) / 1000;
        if (patience_ <= 0) patience_ = 45;
        return link_->Send("40" + space_);
      }
      case '1':
        return Lost("closed by the server");
      case '2':
        return link_->Send("3" + text.substr(1));
      case '4':
        return OnPacket(std::string_view(text).substr(1));
    }
  }

  void OnPacket(std::string_view packet) {
    char type = packet.empty() ? 0 : packet[0];
    size_t at = 1;
    if (packet.substr(at).starts_with('/'))
      at = std::min(packet.find(',', at), packet.size() - 1) + 1;
    while (at < packet.size() && isdigit(uint8_t(packet[at]))) at++;  // asks for a receipt
    Json data = at < packet.size() ? Json::Parse(packet.substr(at)) : Json();
    if (type == '0') return Opened();
    if (type == '1') return Lost("thrown out by the server");
    if (type == '4') return Lost(data["message"].Str());
    if (type != '2' || !data[0].IsText()) return;
    Json arguments = Json::Array();
    for (int i = 1; i < data.Count(); i++) arguments.Add(data[i]);
    Tell(on_event, data[0].Str(), arguments);
  }

  void Opened() {
    if (state_ != kConnecting) return;
    state_ = kOpen;
    opened_ = Seconds();
    deadline_ = opened_ + patience_;
    auto self = shared_from_this();
    bool back = std::exchange(lost_, false);
    Tell(on_connect);
    if (back && state_ == kOpen) Tell(on_reconnect);
  }

  // The listener may replace itself, or let go of this client.
  template <class... P, class... A>
  void Tell(std::function<void(P...)> listener, const A&... arguments) {
    auto self = shared_from_this();
    if (listener) Guarded("socket", [&] { listener(arguments...); });
  }

  Options options_;
  std::shared_ptr<Link> link_;
  State state_ = kOff;
  std::string space_;    // the namespace, as packets carry it
  double deadline_ = 0;  // when the present state has lasted too long
  double patience_ = 45, opened_ = 0;
  int attempts_ = 0;
  bool lost_ = false;  // had been open since Connect
};

// Moves all sockets, then looks for those that have waited too long.
void Step(std::vector<std::weak_ptr<Client>>& clients) {
  Io().restart();
  Io().poll();
  std::erase_if(clients, [](const auto& client) { return client.expired(); });
  double now = Seconds();
  for (const auto& weak : std::vector(clients))
    if (auto client = weak.lock()) client->Watch(now);
}

std::vector<std::weak_ptr<Client>>& Clients() {
  static auto& clients = *[] {
    auto made = new std::vector<std::weak_ptr<Client>>;
    loop::On(Phase::kArrivals, "sockets", [made] { Step(*made); });
    return made;
  }();
  return clients;
}

SocketClient::Maker& Given() {
  static SocketClient::Maker maker;
  return maker;
}

}  // namespace

void SocketClient::SetMaker(Maker maker) { Given() = std::move(maker); }

std::shared_ptr<SocketClient> SocketClient::Make(Options options) {
  if (Given()) return Given()(std::move(options));
  auto client = std::make_shared<Client>(std::move(options));
  Clients().push_back(client);
  return client;
}

}  // namespace engine

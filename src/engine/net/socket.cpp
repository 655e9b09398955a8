#include "engine/net/socket.h"

#include <cmath>
#include <random>

#include "engine/core/loop.h"
#include "engine/core/wall_clock.h"
#include "engine/net/web_socket.h"

namespace engine {
namespace {

using clock::SinceBoot;

class Client;
std::vector<std::weak_ptr<Client>>& Clients();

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
    // Closes without a message: the server would ignore earlier messages that arrive together with
    // it.
    State before = std::exchange(state_, kOff);
    Release([&](WebSocket& link) { before == kOpen ? link.Close() : link.Drop(); });
  }

  bool IsConnected() const override { return state_ == kOpen; }

  bool Emit(const std::string& event, const Json& data) override {
    if (state_ != kOpen) return false;
    Json packet = Json::Array().Add(event);
    if (data) packet.Add(data);
    link_->Send("42" + space_ + packet.Serialize());
    return true;
  }

  void PingNow() {
    if (state_ != kOpen || std::exchange(asked_, true)) return;
    link_->SendPing();
    looked_ = SinceBoot();
    deadline_ = std::min(latest_, looked_ + options_.patience);
  }

  // Handles timeouts and reconnects.
  void ReconnectOrTimeOut(double now) {
    if (state_ == kConnecting) loop::KeepAwake(0.1);
    if (state_ == kOff || now < deadline_) return;
    if (state_ == kWaiting) {
      Start();
      Notify(on_reconnect_attempt, attempts_);
    } else if (state_ == kOpen) {
      Http().Renew();
      OnConnectionLost("no sign of life");
    } else {
      OnConnectionLost("timed out");
    }
  }

 private:
  static constexpr size_t kLongestWord = 16;  // largest accepted content of a ping
  enum State { kOff, kConnecting, kOpen, kWaiting };

  void Start() {
    SocketClient::PingAllNow();  // the device may be in another network
    state_ = kConnecting;
    asked_ = false;
    deadline_ = SinceBoot() + options_.timeout;
    auto url = Url::Parse(options_.url);
    if (!url || !url->IsWeb()) {
      loop::Post([weak = weak_from_this()] {
        auto self = weak.lock();
        if (self && self->state_ == kConnecting) self->OnConnectionLost("not a web address");
      });
      return;
    }
    std::string space = url->path.substr(0, url->path.find_first_of("?#"));
    space_ = space == "/" ? "" : space + ",";
    std::string target = options_.path + "?EIO=4&transport=websocket";
    for (const auto& [name, value] : options_.query)
      target += "&" + UrlEncode(name) + "=" + UrlEncode(value);
    link_ = WebSocket::MakeUnconnected(*url);
    // The connection is released before this client, so it can't call a destroyed client.
    link_->on_text = [this](const std::string& text) {
      Guarded("socket", [&] { OnText(text); });  // otherwise reading would stop after an exception
    };
    link_->on_pong = [this] {
      asked_ = false;
      ResetTimeout();
    };
    link_->on_end = [this](const std::string& why) { OnConnectionLost(why); };
    link_->Open(*url, target);
  }

  template <class F>
  void Release(F&& end) {
    auto link = std::exchange(link_, nullptr);
    if (!link) return;
    link->on_text = nullptr;
    link->on_pong = nullptr;
    link->on_end = nullptr;
    end(*link);
  }

  void OnConnectionLost(const std::string& why) {
    bool open = state_ == kOpen;
    double now = SinceBoot();
    Release([](WebSocket& link) { link.Drop(); });
    lost_ |= open;
    // Keeps the delay if the server closes the connection right after it was opened.
    if (open && now - opened_ > options_.reconnect_most) attempts_ = 0;
    static std::minstd_rand chance(std::random_device{}());
    double shift = std::uniform_real_distribution<>(-1, 1)(chance) * options_.reconnect_factor;
    double delay = std::ldexp(options_.reconnect_first, std::min(attempts_++, 10)) * (1 + shift);
    deadline_ = now + std::min(delay, options_.reconnect_most);
    state_ = kWaiting;
    Notify(open ? on_disconnect : on_error, why);
  }

  void ResetTimeout() {
    if (state_ != kOpen) return;
    const double now = SinceBoot();
    latest_ = now + patience_;
    if (!asked_) deadline_ = latest_;
    // All connections share the device's bandwidth: while one receives data, the replies of others
    // may be delayed. A connection that was opened later may use another network.
    for (const auto& weak : Clients()) {
      auto one = weak.lock();
      if (one && one->asked_ && opened_ < one->looked_)
        one->deadline_ = std::min(one->latest_, now + one->options_.patience);
    }
  }

  void OnText(const std::string& text) {
    ResetTimeout();
    switch (text.empty() ? 0 : text[0]) {
      case '0': {
        Json hello = Json::Parse(std::string_view(text).substr(1));
        patience_ = (hello["pingInterval"].Double() + hello["pingTimeout"].Double()) / 1000;
        if (patience_ <= 0) patience_ = 45;
        if (state_ == kConnecting) deadline_ = SinceBoot() + options_.timeout;
        return link_->Send("40" + space_);
      }
      case '1':
        return OnConnectionLost("closed by the server");
      case '2':
        return link_->Send("3" + text.substr(1, kLongestWord));
      case '4':
        return OnPacket(std::string_view(text).substr(1));
    }
  }

  void OnPacket(std::string_view packet) {
    if (packet.empty()) return;
    char type = packet[0];
    size_t at = 1;
    if (packet.substr(at).starts_with('/'))
      at = std::min(packet.find(',', at), packet.size() - 1) + 1;
    // the packet asks for an acknowledgement
    while (at < packet.size() && isdigit(uint8_t(packet[at]))) at++;
    Json data = at < packet.size() ? Json::Parse(packet.substr(at)) : Json();
    if (type == '0') return MarkOpenAndCallListeners();
    if (type == '1') return OnConnectionLost("thrown out by the server");
    if (type == '4') return OnConnectionLost(data["message"].Str());
    if (type != '2' || !data[0].IsText()) return;
    Json arguments = Json::Array();
    for (int i = 1; i < data.Count(); i++) arguments.Add(data[i]);
    Notify(on_event, data[0].Str(), arguments);
  }

  void MarkOpenAndCallListeners() {
    if (state_ != kConnecting) return;
    state_ = kOpen;
    opened_ = SinceBoot();
    deadline_ = latest_ = opened_ + patience_;
    auto self = shared_from_this();
    bool back = std::exchange(lost_, false);
    Notify(on_connect);
    if (back && state_ == kOpen) Notify(on_reconnect);
  }

  // The listener may replace itself, or release this client.
  template <class... P, class... A>
  void Notify(std::function<void(P...)> listener, const A&... arguments) {
    auto self = shared_from_this();
    if (listener) Guarded("socket", [&] { listener(arguments...); });
  }

  Options options_;
  std::shared_ptr<WebSocket> link_;
  State state_ = kOff;
  std::string space_;    // the namespace in packets
  double deadline_ = 0;  // timeout of the current state
  double latest_ = 0;    // timeout of this connection's silence
  double patience_ = 45, opened_ = 0, looked_ = 0;
  int attempts_ = 0;
  bool asked_ = false;  // a ping was sent
  bool lost_ = false;   // the client was connected before
};

// Processes all sockets, then checks their timeouts.
void ProcessSocketsAndTimeouts(std::vector<std::weak_ptr<Client>>& clients) {
  WebSocket::ProcessAll();
  std::erase_if(clients, [](const auto& client) { return client.expired(); });
  double now = SinceBoot();
  for (const auto& weak : std::vector(clients))
    if (auto client = weak.lock()) client->ReconnectOrTimeOut(now);
}

std::vector<std::weak_ptr<Client>>& Clients() {
  static auto& clients = *[] {
    auto made = new std::vector<std::weak_ptr<Client>>;
    loop::On(Phase::kArrivals, "sockets", [made] { ProcessSocketsAndTimeouts(*made); });
    return made;
  }();
  return clients;
}

SocketClient::Maker& CustomMaker() {
  static SocketClient::Maker maker;
  return maker;
}

}  // namespace

void SocketClient::PingAllNow() {
  for (const auto& weak : std::vector(Clients()))
    if (auto client = weak.lock()) client->PingNow();
}

void SocketClient::SetMaker(Maker maker) { CustomMaker() = std::move(maker); }

std::shared_ptr<SocketClient> SocketClient::Make(Options options) {
  if (CustomMaker()) return CustomMaker()(std::move(options));
  auto client = std::make_shared<Client>(std::move(options));
  Clients().push_back(client);
  return client;
}

}  // namespace engine

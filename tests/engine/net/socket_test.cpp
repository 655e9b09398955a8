#include "engine/net/socket.h"

#include "engine/net/http.h"
#include "harness/basic.h"
#include "server.h"

namespace engine {
namespace {

// A client that records its events.
struct Heard {
  std::shared_ptr<SocketClient> client;
  std::string told;
  Json last;

  explicit Heard(SocketClient::Options options) {
    options.reconnect_first = 0.1;
    options.reconnect_most = 0.2;
    client = SocketClient::Make(options);
    client->on_connect = [this] { told += "connect "; };
    client->on_disconnect = [this](const std::string&) { told += "disconnect "; };
    client->on_error = [this](const std::string& why) { told += "error(" + why + ") "; };
    client->on_reconnect = [this] { told += "reconnect "; };
    client->on_event = [this](const std::string& event, const Json& arguments) {
      told += event + " ";
      last = arguments;
    };
    client->Connect();
    EXPECT_FALSE(client->IsConnected());
  }
  bool Hears(const std::string& words) {
    return FramesUntil([&] { return told.find(words) != std::string::npos; });
  }
};

SocketClient::Options To(const std::string& path = "") {
  SocketClient::Options options;
  options.url = ServerUrl(path);
  return options;
}

}  // namespace

TEST(Socket, ExchangesEventsInOrder) {
  auto options = To();
  options.query = {{"token", "a b&c=é"}, {"x", "1"}};
  Heard heard(options);
  EXPECT_FALSE(heard.client->Emit("/say", 1));
  ASSERT_TRUE(heard.Hears("connect /hello "));
  EXPECT_EQ(heard.last[0]["query"]["token"].Str(), "a b&c=é");
  EXPECT_EQ(heard.last[0]["ns"].Str(), "/");

  Json data = Json::Parse(R"({"z":[1,"é\n"],"a":{"big":9007199254740991}})");
  heard.told.clear();
  for (int i = 0; i < 50; i++) EXPECT_TRUE(heard.client->Emit("/say", i));
  EXPECT_TRUE(heard.client->Emit("/say", data));
  EXPECT_TRUE(FramesUntil([&] { return heard.last[0].Has("z"); }));
  EXPECT_EQ(heard.last.Serialize(), "[" + data.Serialize() + "]");
  EXPECT_EQ(heard.told.size(), 51 * std::string("/heard ").size());
  heard.client->Emit("/say nothing");
  heard.client->Emit("/say");
  EXPECT_TRUE(FramesUntil([&] { return heard.last.Count() == 0; }));
}

TEST(Socket, JoinsTheNamespaceOfItsAddress) {
  Heard heard(To("/chat"));
  ASSERT_TRUE(heard.Hears("connect /hello "));
  EXPECT_EQ(heard.last[0]["ns"].Str(), "/chat");
  heard.client->Emit("/say", "x");
  EXPECT_TRUE(heard.Hears("/heard "));
}

TEST(Socket, TrustsOnlyTheRightCertificate) {
  auto options = To();
  options.url = SecureUrl("localhost");
  Heard heard(options);
  EXPECT_TRUE(heard.Hears("connect /hello ")) << heard.told;
  options.url = SecureUrl("127.0.0.1");
  EXPECT_TRUE(Heard(options).Hears("error(certificate verify failed"));
}

TEST(Socket, ReconnectsAfterEveryKindOfLoss) {
  Heard heard(To());
  ASSERT_TRUE(heard.Hears("connect /hello "));
  FramesFor(3);  // several pings, and more than the timeout
  EXPECT_EQ(heard.told, "connect /hello ");
  for (const char* loss : {"/throw out", "/fall silent", "/die"}) {
    heard.told.clear();
    ASSERT_TRUE(heard.client->Emit(loss, 1000)) << loss;
    ASSERT_TRUE(heard.Hears("/hello ")) << loss << ": " << heard.told;
    EXPECT_TRUE(heard.told.starts_with("disconnect ")) << heard.told;
    EXPECT_TRUE(heard.told.ends_with("connect reconnect /hello ")) << heard.told;
  }
  EXPECT_NE(heard.told.find("error(Connection refused) "), std::string::npos) << heard.told;
}

TEST(Socket, DoesntWaitForABusyServerToFinishClosing) {
  Heard heard(To());
  ASSERT_TRUE(heard.Hears("/hello "));
  std::string reason;
  heard.client->on_disconnect = [&](const std::string& why) { reason = why; };
  heard.client->Emit("/begin closing");
  EXPECT_TRUE(FramesUntil([&] { return !reason.empty(); }));
  EXPECT_EQ(reason, "closed by the server");
}

// The server's pings are far apart, and after a change of networks none comes.
TEST(Socket, DetectsADeadConnectionWhenChecked) {
  auto options = To();
  options.url = SecureUrl("localhost");
  options.patience = 1.5;
  Heard heard(options);
  ASSERT_TRUE(heard.Hears("/hello "));
  SocketClient::PingAllNow();
  FramesFor(2);
  EXPECT_EQ(heard.told, "connect /hello ") << "it lives";
  heard.client->Emit("/fall silent");
  FramesFor(0.2);
  SocketClient::PingAllNow();
  EXPECT_TRUE(heard.Hears("disconnect connect reconnect ")) << heard.told;
}

// On a slow connection, a reply waits behind others. After a change of networks it never comes,
// which a new client detects.
TEST(Socket, ChecksASharedConnection) {
  auto options = To();
  options.url = SecureUrl("localhost");
  options.patience = 1.5;
  Heard heard(options), busy(To());
  auto fall_silent = [&] {
    ASSERT_TRUE(heard.Hears("/hello "));
    heard.told.clear();
    heard.client->Emit("/fall silent");
    FramesFor(0.2);
  };
  ASSERT_TRUE(busy.Hears("/hello "));
  fall_silent();
  SocketClient::PingAllNow();
  FramesFor(2.5);
  EXPECT_EQ(heard.told, "") << "the other one still hears the server";
  busy.client->Disconnect();
  EXPECT_TRUE(heard.Hears("disconnect ")) << "nobody hears it any more";
  fall_silent();
  busy.client->Connect();
  EXPECT_TRUE(heard.Hears("disconnect "));
  busy.client->Disconnect();
  fall_silent();
  HttpRequest request;
  request.url = ServerUrl("/echo");
  Http().Renew();
  Http().Send(request, nullptr);
  EXPECT_TRUE(heard.Hears("disconnect "));
}

TEST(Socket, RetriesAfterARefusedConnection) {
  int attempts = 0;
  Heard closed(To("/closed"));
  closed.client->on_reconnect_attempt = [&](int attempt) { attempts = attempt; };
  EXPECT_TRUE(FramesUntil([&] { return attempts == 3; }));
  EXPECT_TRUE(closed.told.starts_with("error(no entry) error(no entry) ")) << closed.told;
  EXPECT_EQ(closed.told.find("connect"), std::string::npos);

  auto options = To();
  options.url = "ftp://x.org";
  EXPECT_TRUE(Heard(options).Hears("error(not a web address)"));
  options = To("/");
  options.path = "/never";
  options.timeout = 0.3;
  EXPECT_TRUE(Heard(options).Hears("error(timed out)"));
  options = To("/deaf");  // never accepts the connection, but still sends pings
  options.timeout = 0.8;
  EXPECT_TRUE(Heard(options).Hears("error(timed out)"));
}

// The server returns its requests, which would fill the queue while it doesn't read.
TEST(Socket, LimitsItsQueue) {
  Heard heard(To());
  ASSERT_TRUE(heard.Hears("/hello "));
  heard.client->Emit("/ask long");
  ASSERT_TRUE(heard.Hears("/heard "));
  EXPECT_LT(heard.last[0].Int(), 100);
}

TEST(Socket, SendsPendingEventsBeforeClosing) {
  Heard watcher(To("/chat")), heard(To());
  ASSERT_TRUE(heard.Hears("/hello "));
  heard.told.clear();
  heard.client->Emit("/die", 300);
  heard.client->Disconnect();
  EXPECT_FALSE(heard.client->IsConnected());
  EXPECT_TRUE(watcher.Hears("disconnect"));
  EXPECT_TRUE(watcher.Hears("reconnect"));
  EXPECT_EQ(heard.told, "");
  heard.client->Connect();
  EXPECT_TRUE(heard.Hears("connect /hello "));
}

TEST(Socket, CanBeDestroyedInItsCallback) {
  Heard heard(To());
  bool gone = false;
  heard.client->on_connect = [&] {
    heard.client->on_connect = nullptr;
    heard.client = nullptr;
    gone = true;
  };
  EXPECT_TRUE(FramesUntil([&] { return gone; }));
  FramesFor(0.2);
  EXPECT_EQ(heard.told, "");
}

}  // namespace engine

// The client with simulated connections: tests see its requests, and reply in the server's place.
#pragma once

#include "engine/host/host.h"
#include "engine/net/http.h"
#include "engine/net/socket.h"
#include "harness/basic.h"
#include "state/forward.h"

namespace ostravel {

struct Wire : testing::Test {
  Wire();
  ~Wire() override;

  // --- requests
  struct Sent {
    HttpRequest request;
    HttpClient::Done done;
    std::string path() const;
    std::string form() const { return request.form.empty() ? "" : request.form[0].second; }
    std::string header(const std::string& name) const;
  };
  std::vector<Sent> sent;
  std::string Paths() const;           // of all pending requests, in order
  Sent Take(const std::string& path);  // the first pending request to this path
  void Reply(const std::string& path, const std::string& body, int status = 200);
  void Reply(const std::string& path, int status) { Reply(path, "", status); }

  // --- channels
  struct Socket : SocketClient {
    Options options;
    bool open = false, wanted = false;
    std::vector<std::pair<std::string, Json>> said;
    void Connect() override { wanted = true; }
    void Disconnect() override { open = wanted = false; }
    bool IsConnected() const override { return open; }
    bool Emit(const std::string& event, const Json& data) override;
    void Open();
    void Fail();  // fails an attempt to connect
    void Drop();
    void Push(const std::string& event, const Json& data);
  };
  std::vector<std::shared_ptr<Socket>> sockets;

  // --- what the player and the client notice
  void Pass(double seconds);
  void Step() { Pass(0.1); }  // one fixed step
  void Hear(const std::string& event);
  std::vector<std::pair<std::string, Json>> heard;
  std::string Heard();  // names of the events since the last call
  bool Sees(const std::string& node);
  std::string Counted();  // analytics events since the last call
  std::shared_ptr<DesktopHost> host = std::make_shared<DesktopHost>();
};

}  // namespace ostravel

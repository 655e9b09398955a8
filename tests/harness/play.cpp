#include "harness/play.h"

#include <arpa/inet.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <filesystem>

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/draw/screen.h"
#include "engine/net/http.h"
#include "engine/net/web_socket.h"
#include "engine/ui/pointer.h"
#include "harness/basic.h"
#include "harness/ready.h"
#include "harness/screen.h"
#include "harness/source.h"
#include "net/network.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/app.h"
#include "ui/ui.h"

namespace harness {

using namespace ostravel;

namespace {

// The name may be at any depth below the part before it.
Node* Below(Node* from, const std::string& name) {
  Node* found = nullptr;
  from->WalkHereAndBelow(false, [&](Node* node) {
    if (!found && node != from && node->name == name) found = node;
    return !found;
  });
  return found;
}

// A push may fill a window before its reply comes, and the window takes no taps until then.
bool IsAwaited() {
  auto all = FindAllActive<UI>();
  return std::any_of(all.begin(), all.end(), [](auto& one) { return one->IsLoading(); });
}

}  // namespace

// The server that all tests of a program share. It keeps their players.
struct Play::Server {
  pid_t pid = 0;
  int port = 0, line = -1;
  const Time begun = clock::Wall();
  Time time = begun;
  double lived = 0;
  bool isSuspended = false;

  Server() {
    PackAssets();  // the server delivers them
    int out[2];
    if (pipe(out) != 0) return;
    const std::string main = Source("server/main.js");
    const pid_t test = getpid();
    pid = fork();
    if (pid == 0) {
      // The server must end when a test crashes, because other programs wait for its output.
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      if (getppid() != test) _exit(127);
      dup2(out[1], 1);
      close_range(3, ~0U, 0);
      // Options for playing by hand: another speed, the tutorial, or a saved kingdom.
      const char* options = std::getenv("OSTRAVEL_SERVER");
      const std::string start = "exec node \"$0\" --port 0 --quiet " +
                                std::string(options ? options : "--fast 50 --taught");
      execlp("sh", "sh", "-c", start.c_str(), main.c_str(), nullptr);
      _exit(127);
    }
    close(out[1]);
    std::string text;
    char c;
    while (text.find('\n') == std::string::npos && read(out[0], &c, 1) == 1) text += c;
    std::sscanf(text.c_str(), "listening on %d", &port);
  }
  ~Server() {
    if (pid > 0) kill(pid, SIGTERM);
    if (pid > 0) waitpid(pid, nullptr, 0);
  }
  // How the server ended, or "" while it runs.
  std::string End() {
    int how = 0;
    if (pid <= 0 || waitpid(pid, &how, WNOHANG) != pid) return "";
    pid = 0;
    return WIFSIGNALED(how) ? "; it was ended by signal " + std::to_string(WTERMSIG(how))
                            : "; it has ended with " + std::to_string(WEXITSTATUS(how));
  }
  std::string address() const { return "http://127.0.0.1:" + std::to_string(port); }

  // Sets the server's clock, and waits until everything due has happened there. The connection
  // stays open, since the server checks each new one.
  void Follow() {
    const std::string now = "{\"now\":" + std::to_string(time.ms) + "}";
    const std::string ask =
        "POST /test/time HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Type: application/json\r\n"
        "Content-Length: " +
        std::to_string(now.size()) + "\r\n\r\n" + now;
    if (line < 0) {
      line = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
      sockaddr_in place{};
      place.sin_family = AF_INET;
      place.sin_port = htons(uint16_t(port));
      place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
      if (connect(line, reinterpret_cast<sockaddr*>(&place), sizeof place) != 0) return Leave();
    }
    if (send(line, ask.data(), ask.size(), MSG_NOSIGNAL) < 0) return Leave();
    char part[1024];
    for (std::string answer; !answer.ends_with("{}");) {
      const ssize_t size = read(line, part, sizeof part);
      if (size <= 0) return Leave();
      answer.append(part, size_t(size));
    }
  }
  void Leave() {
    close(line);
    line = -1;
  }
};

Play::Server& Play::TheServer() {
  static Server server;
  return server;
}

Play::Play(Options options) : folder_(options.folder.empty() ? Scratch() : options.folder) {
  Server& server = TheServer();
  EXPECT_NE(server.port, 0) << "the local server does not start";
  server.Follow();
  clock::FreezeAt(server.time);
  settings::Open(folder_);
  settings::SetText("ck_lang", options.language);
  BundleCache::OpenAndCleanUp(Source("out/test_bundles"));
  std::string a = server.address();
  Network::otherProfile = "{\"s3\":\"" + a + "/\",\"api\":\"" + a + "\",\"kingdoms\":[\"" + a +
                          "\"],\"chats\":[\"" + a + "\"],\"fields\":[\"" + a + "\"],\"cards\":\"" +
                          a + "\",\"pages\":\"" + a + "/outside.html\"}";
  OpenScreen(options.width, options.height);
  Core::res();
  Scenes::Load("App");
}

Play::~Play() {
  HoldWorld(false);
  Tell("no_rule").Each([](const std::string&, const Json& path) {
    ADD_FAILURE() << "the local server has no rule for " << path.Str();
  });
  Tell("faults").Each([](const std::string&, const Json& fault) {
    ADD_FAILURE() << "a fault in the local server: " << fault.Str();
  });
  Scenes::Clear();
  Core::Reset();
  loop::Frame(0.01);
  clock::FreezeAt({});
}

namespace {

constexpr double kFrame = 0.04;
constexpr double kWorld = 0.2;  // seconds between updates of the server's clock

}  // namespace

// Both clocks advance only here, so a slow machine gives the same result.
void Play::Frame(double seconds) {
  Server& server = TheServer();
  const int64_t before = server.time.ms;
  if (!server.isSuspended) server.lived += kWorld * seconds;
  server.time = server.begun + server.lived;
  clock::FreezeAt({clock::Wall().ms + server.time.ms - before});
  loop::Frame(seconds);
  server.Follow();
}

void Play::HoldWorld(bool still) { TheServer().isSuspended = still; }

void Play::Later(double seconds) {
  constexpr double kStep = 600;  // less than a connection's timeout
  // An hour brings many pushes. Those that aren't read yet would delay the reply to the server's
  // ping, until it closes the connection.
  const double usual = std::exchange(WebSocket::seconds_a_frame, 1);
  for (double left = seconds; left > 0; left -= kStep) {
    Server& server = TheServer();
    const double step = std::min(left, kStep);
    server.lived += step;
    server.time = server.begun + server.lived;
    clock::FreezeAt({clock::Wall().ms + int64_t(step * 1000)});
    server.Follow();
    Frame(kFrame);
  }
  WebSocket::seconds_a_frame = usual;
}

// Connections and timeouts use real time, everything else the game's clock.
bool Play::Until(const std::function<bool()>& so, double seconds) {
  constexpr int kFramesASecond = 250;
  const double end = clock::SinceBoot() + seconds;
  for (int frame = 0; frame <= seconds * kFramesASecond || clock::SinceBoot() < end; frame++) {
    bool now = false;
    engine::Guarded("test", [&] { now = so(); });
    if (now) return true;
    if (Failed()) return false;
    Frame(kFrame);
  }
  return false;
}

void Play::For(double seconds) {
  for (double played = 0; played < seconds; played += kFrame) Frame(kFrame);
}

Node* Play::Find(const std::string& path) {
  size_t slash = path.find('/');
  std::string first = path.substr(0, slash);
  Node* found = nullptr;
  for (Node* root : Scenes::Roots()) {
    if (!root->ActiveInTree()) continue;
    found = root->name == first ? root : Below(root, first);
    if (found) break;
  }
  while (found && slash != std::string::npos) {
    size_t next = path.find('/', slash + 1);
    found = Below(found, path.substr(slash + 1, next - slash - 1));
    slash = next;
  }
  return found;
}

bool Play::Tap(const std::string& path) {
  if (!Until([&] { return Sees(path); }, 15)) return false;
  For(0.6);  // windows open first, and players don't tap at once
  Until([] { return !IsAwaited(); }, 5);
  return TapAtOnce(path);
}

bool Play::TapAtOnce(const std::string& path) {
  Node* node = Find(path);
  if (!node) return false;
  Vec2 at = Screen::ToPixels(node->WorldRect().center());
  pointer::QueuePress(0, at);
  For(0.05);
  pointer::QueueRelease(0, at);
  For(0.05);
  return true;
}

bool Play::ToTitle() {
  return Until([&] { return Sees("UITitle"); }, 60);
}

bool Play::LogIn() {
  for (const char* button : {"goGuest", "btnCheck[0]", "btnCheck[1]", "btnGameStart"})
    if (!Tap(button)) return false;
  return Until([&] { return Sees("PanelTop"); });
}

std::string Play::TextOf(const std::string& path) {
  Node* node = Find(path);
  auto* text = node ? node->HereOrBelow<Text>() : nullptr;
  return text ? text->text() : "";
}

void Play::Picture(const std::string& name) { harness::Picture(name); }

Json Play::Tell(const std::string& hook, const Json& members) {
  HttpRequest request;
  request.method = "POST";
  request.url = TheServer().address() + "/test/" + hook;
  request.body = members.Serialize();
  request.headers = {{"Content-Type", "application/json"}};
  // After a failure, doesn't wait any longer. The reply may come after this function has returned.
  auto answer = std::make_shared<std::optional<HttpReply>>();
  Http().Send(request, [answer](const HttpReply& reply) { *answer = reply; });
  const bool told = Until([answer] { return answer->has_value(); }, 5);
  const HttpReply reply = answer->value_or(HttpReply());
  // If the server has ended, the windows are empty, which must not pass as correct.
  if (told ? reply.status != 200 : !Failed())
    ADD_FAILURE() << "the local server's hook " << hook << " fails: " << reply.status << " "
                  << reply.body << reply.error << TheServer().End();
  return Json::Parse(reply.body);
}

void Play::Answer(const std::string& path, const std::string& how, Json what, int times) {
  Tell("answer", Json::Object().Set("path", path).Set(how, std::move(what)).Set("times", times));
}

}  // namespace harness

#include "server.h"

#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/core/loop.h"
#include "harness/basic.h"
#include "harness/source.h"

namespace engine {
namespace {

struct Ports {
  int plain = 0, secure = 0;
};

// The server ends when its standard input closes, which happens when this program ends.
Ports Start() {
  std::string folder = harness::Scratch(), certificate = folder + "/cert.pem";
  setenv("SSL_CERT_FILE", certificate.c_str(), 1);  // for sockets; HTTP requests don't read it
  int in[2], out[2];
  if (pipe2(in, O_CLOEXEC) || pipe2(out, O_CLOEXEC)) return {};
  const std::string script = harness::Source("tests/engine/net/server.js");
  if (fork() == 0) {
    dup2(in[0], 0);
    dup2(out[1], 1);
    execlp("node", "node", script.c_str(), folder.c_str(), nullptr);
    _exit(1);
  }
  close(out[1]);
  char line[32] = "";
  Ports ports;
  bool told = read(out[0], line, sizeof line - 1) > 0 &&
              std::sscanf(line, "%d %d", &ports.plain, &ports.secure) == 2;
  EXPECT_TRUE(told) << "the test server does not start";
  return ports;
}

const Ports& Started() {
  static const Ports ports = Start();
  return ports;
}

double Now() {
  using namespace std::chrono;
  return duration<double>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

std::string ServerUrl(const std::string& path) {
  return "http://127.0.0.1:" + std::to_string(Started().plain) + path;
}
std::string SecureUrl(const std::string& host, const std::string& path) {
  return "https://" + host + ":" + std::to_string(Started().secure) + path;
}

bool FramesUntil(const std::function<bool()>& done) {
  constexpr double kLongest = 60;  // seconds, enough for a busy machine
  for (double end = Now() + kLongest; Now() < end;) {
    loop::Frame(0.005);
    if (done()) return true;
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  return false;
}

void FramesFor(double seconds) {
  double end = Now() + seconds;
  FramesUntil([&] { return Now() >= end; });
}

}  // namespace engine

#include "server.h"

#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/core/loop.h"
#include "harness/basic.h"

namespace engine {
namespace {

// Its input closes when this program ends, and it goes with it.
int Start() {
  int in[2], out[2];
  if (pipe2(in, O_CLOEXEC) || pipe2(out, O_CLOEXEC)) return 0;
  if (fork() == 0) {
    dup2(in[0], 0);
    dup2(out[1], 1);
    execlp("node", "node", SOURCE_DIR "/tests/engine/net/server.js", nullptr);
    _exit(1);
  }
  close(out[1]);
  char line[16] = "";
  EXPECT_GT(read(out[0], line, sizeof line - 1), 0) << "the test server does not start";
  return std::atoi(line);
}

double Now() {
  using namespace std::chrono;
  return duration<double>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

std::string ServerUrl(const std::string& path) {
  static const int port = Start();
  return "http://127.0.0.1:" + std::to_string(port) + path;
}

bool FramesUntil(const std::function<bool()>& done) {
  for (double end = Now() + 10; Now() < end;) {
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

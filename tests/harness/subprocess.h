// A child process that ends with this one, even if this one crashes.
#pragma once

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <string>
#include <vector>

namespace harness {

class Subprocess {
 public:
  explicit Subprocess(std::vector<std::string> command) {
    int out[2];
    if (pipe(out) != 0) return;
    std::vector<char*> arguments;
    for (std::string& argument : command) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    const pid_t parent = getpid();
    pid_ = fork();
    if (pid_ == 0) {
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      if (getppid() != parent) _exit(127);
      dup2(out[1], 1);
      dup2(open("/dev/null", O_WRONLY), 2);
      close_range(3, ~0U, 0);
      execvp(arguments[0], arguments.data());
      _exit(127);
    }
    close(out[1]);
    out_ = out[0];
  }
  ~Subprocess() {
    if (pid_ > 0) kill(pid_, SIGTERM), waitpid(pid_, nullptr, 0);
    close(out_);
  }
  Subprocess(const Subprocess&) = delete;
  Subprocess& operator=(const Subprocess&) = delete;

  // The next line of its output; empty when it has ended.
  std::string ReadLine() const {
    std::string line;
    for (char c; read(out_, &c, 1) == 1 && c != '\n';) line += c;
    return line;
  }

 private:
  pid_t pid_ = 0;
  int out_ = -1;
};

}  // namespace harness

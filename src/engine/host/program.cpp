#include "engine/host/program.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/core/loop.h"

namespace engine {

bool StartProgram(const std::vector<std::string>& command, std::function<void(std::string)> done) {
  std::vector<char*> arguments;
  for (const std::string& a : command) arguments.push_back(const_cast<char*>(a.c_str()));
  arguments.push_back(nullptr);
  int pipe[2];
  if (pipe2(pipe, O_CLOEXEC) != 0) return false;
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, 0, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_adddup2(&files, pipe[1], 1);
  posix_spawn_file_actions_addopen(&files, 2, "/dev/null", O_WRONLY, 0);
  pid_t process = 0;
  int error = posix_spawnp(&process, arguments[0], &files, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&files);
  close(pipe[1]);
  if (error) {
    close(pipe[0]);
    return false;
  }
  std::thread([process, from = pipe[0], done = std::move(done)] {
    std::string output;
    char part[4096];
    for (ssize_t n; (n = read(from, part, sizeof part)) > 0;) output.append(part, size_t(n));
    close(from);
    waitpid(process, nullptr, 0);
    if (done) loop::Post([done, output] { done(output); });
  }).detach();
  return true;
}

}  // namespace engine

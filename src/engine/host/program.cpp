/*
 * Launches a child process in a session of its own and waits for it on a detached thread. With a
 * callback, that thread also gathers the child's standard output and hands it over through
 * loop::Post, so `done` runs on the main loop. Without one, the output goes to /dev/null.
 */
#include "engine/host/program.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/core/loop.h"

namespace engine {
namespace {

// Starts a program and returns its process id, or -1. It isn't ended with the game, since it may be
// the browser.
pid_t Spawn(const std::vector<std::string>& command, int output) {
  std::vector<char*> arguments;
  // These pointers borrow from `command`, so it must stay unchanged until posix_spawnp returns.
  for (const std::string& a : command) arguments.push_back(const_cast<char*>(a.c_str()));
  arguments.push_back(nullptr);
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addopen(&files, 0, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_adddup2(&files, output, 1);
  posix_spawn_file_actions_addopen(&files, 2, "/dev/null", O_WRONLY, 0);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
  pid_t process = -1;
  if (posix_spawnp(&process, arguments[0], &files, &attributes, arguments.data(), environ) != 0)
    process = -1;
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  return process;
}

}  // namespace

bool StartProgram(const std::vector<std::string>& command, std::function<void(std::string)> done) {
  int ends[2] = {-1, -1};  // only if somebody reads the output
  if (done ? pipe2(ends, O_CLOEXEC) != 0 : (ends[1] = open("/dev/null", O_WRONLY | O_CLOEXEC)) < 0)
    return false;
  pid_t process = Spawn(command, ends[1]);
  // The parent has to give up its write end, or read would never see the end of the output.
  close(ends[1]);
  if (process < 0) {
    if (done) close(ends[0]);
    return false;
  }
  std::thread([process, from = ends[0], done = std::move(done)] {
    std::string output;
    char part[4096];
    for (ssize_t n; done && (n = read(from, part, sizeof part)) > 0;)
      output.append(part, size_t(n));
    if (done) close(from);
    // Collects the exit status, since an ended child would otherwise remain as a zombie.
    waitpid(process, nullptr, 0);
    if (done) loop::Post([done, output] { done(output); });
  }).detach();
  return true;
}

}  // namespace engine

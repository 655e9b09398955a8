#include "engine/core/log.h"

#include <cstdio>
#include <map>

namespace engine::log {
namespace {

std::map<int, Hook> hooks;
int last_hook = 0;

// A list of thousands may fail in each frame: repeated lines are printed once, with their number
// when another line follows.
void Print(const std::string& line) {
  // Never destroyed, since lines are logged until the very end of the program.
  static auto& last = *new std::string;
  static int again = 0;
  if (line == last) {
    again++;
    return;
  }
  if (again > 0) std::fprintf(stderr, "... and %d times more\n", again);
  std::fprintf(stderr, "%s\n", line.c_str());
  last = line;
  again = 0;
}

void CallHooksUnlessInfo(LogLevel level, const std::string& text, const std::string& where) {
  if (level < LogLevel::kWarning) return;
  for (auto& [id, hook] : std::map<int, Hook>(hooks)) hook(level, text, where);
}

}  // namespace

void Write(LogLevel level, std::string_view text) {
  static const char* const names[] = {"info", "warning", "error"};
  Print(std::string(names[int(level)]) + ": " + std::string(text));
  CallHooksUnlessInfo(level, std::string(text), "");
}

void Failure(std::string_view where, std::string_view what) {
  Print("error: " + std::string(where) + ": " + std::string(what));
  CallHooksUnlessInfo(LogLevel::kError, std::string(what), std::string(where));
}

int AddHook(Hook on_warning_or_error) {
  hooks[++last_hook] = std::move(on_warning_or_error);
  return last_hook;
}

void RemoveHook(int id) { hooks.erase(id); }

}  // namespace engine::log

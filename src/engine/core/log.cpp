#include "engine/core/log.h"

#include <cstdio>
#include <map>

namespace engine::log {
namespace {

std::map<int, Hook> hooks;
int last_hook = 0;

void Tell(LogLevel level, const std::string& text, const std::string& where) {
  if (level < LogLevel::kWarning) return;
  for (auto& [id, hook] : std::map<int, Hook>(hooks)) hook(level, text, where);
}

}  // namespace

void Write(LogLevel level, std::string_view text) {
  static const char* const names[] = {"info", "warning", "error"};
  std::fprintf(stderr, "%s: %.*s\n", names[int(level)], int(text.size()), text.data());
  Tell(level, std::string(text), "");
}

void Failure(std::string_view where, std::string_view what) {
  std::fprintf(stderr, "error: %.*s: %.*s\n", int(where.size()), where.data(), int(what.size()),
               what.data());
  Tell(LogLevel::kError, std::string(what), std::string(where));
}

int AddHook(Hook hook) {
  hooks[++last_hook] = std::move(hook);
  return last_hook;
}

void RemoveHook(int id) { hooks.erase(id); }

}  // namespace engine::log

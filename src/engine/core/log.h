// The log, and the guard that the engine puts around every callback.
#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel { kInfo, kWarning, kError };

namespace log {
void Write(LogLevel level, std::string_view text);
inline void Info(std::string_view text) { Write(LogLevel::kInfo, text); }
inline void Warning(std::string_view text) { Write(LogLevel::kWarning, text); }
inline void Error(std::string_view text) { Write(LogLevel::kError, text); }
// Writes a failed callback as an error, and hands it to the hooks with the place where it failed.
void Failure(std::string_view where, std::string_view what);
// Sees every line from warnings up; the game's own error hook and the tests use it.
using Hook = std::function<void(LogLevel, const std::string& text, const std::string& where)>;
int AddHook(Hook hook);
void RemoveHook(int id);
}  // namespace log

// Runs f. What f throws is logged under the name, and the caller goes on. True when f threw
// nothing.
template <class F>
bool Guarded(std::string_view name, F&& f) {
  try {
    f();
    return true;
  } catch (const std::exception& e) {
    log::Failure(name, e.what());
  }
  return false;
}

}  // namespace engine

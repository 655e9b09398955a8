// The log, and the guard around every callback.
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
// Logs a failed callback as an error, and passes it to the hooks.
void Failure(std::string_view where, std::string_view what);
// Called for warnings and errors. Used by the game's error report and the tests.
using Hook = std::function<void(LogLevel, const std::string& text, const std::string& where)>;
int AddHook(Hook on_warning_or_error);
void RemoveHook(int id);
}  // namespace log

// Calls f and logs any exception under the name. True if there was none.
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

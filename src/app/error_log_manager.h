// Turns every error of the log into a line that says on what device it happened.
#pragma once

#include "engine/core/log.h"
#include "state/forward.h"

namespace ostravel {

class ErrorLogManager : public Component {
 public:
  // "" for what is no error. `where` is the callback that failed, if it was one.
  static std::string CrashLine(LogLevel level, const std::string& text, const std::string& where);
  static void HandleLog(LogLevel level, const std::string& text, const std::string& where);

  void Wake() override;
  void Enabled() override;
  void Disabled() override;

 private:
  int hook = 0;
};

}  // namespace ostravel

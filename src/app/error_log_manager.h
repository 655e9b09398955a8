// Adds the device to each error in the log.
#pragma once

#include "engine/core/log.h"
#include "state/forward.h"

namespace ostravel {

class ErrorLogManager : public Component {
 public:
  // "" if it isn't an error. `where` is the callback that failed, if any.
  static std::string FormatCrashLogIfError(LogLevel level, const std::string& text,
                                           const std::string& where);
  static void HandleLog(LogLevel level, const std::string& text, const std::string& where);

  void Wake() override;
  void Enabled() override;
  void Disabled() override;

 private:
  int hook = 0;
};

}  // namespace ostravel

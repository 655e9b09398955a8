// Small helpers that screens and services share.
#pragma once

#include "state/forward.h"

namespace ostravel {

class StringUtil {
 public:
  static bool CheckBanWord(const std::string& text);
  static std::string ConvertBanWord(const std::string& text);
  static bool AlertBanWord(const std::string& text);
  static std::string DateTime(Time time);  // a stamp without separators
};

}  // namespace ostravel

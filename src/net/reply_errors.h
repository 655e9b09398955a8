// Tells the player why a request was refused, and offers what is missing.
#pragma once

#include "net/network.h"

namespace ostravel {

class ReplyErrors {
 public:
  static void Handle(const ProcessToken& token);
  static bool IsTelling();                           // one of these alerts is in view
  static void EndLogin();                            // one alert, then the title
  static void DemandUpdate(const std::string& url);  // this client is too old
};

}  // namespace ostravel

// What the folders below `ui` say to the player. They only tell a Message; the windows show it.
#pragma once

#include "services/on.h"

namespace ostravel {

struct Message {
  enum Kind { kToast, kError, kAlert };  // errors by their code: as a toast, or until it is closed
  Kind kind;
  std::string text;
};

}  // namespace ostravel

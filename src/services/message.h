// What the ground says to the player. It only tells: the windows show it.
#pragma once

#include "services/on.h"

namespace ostravel {

struct Message {
  enum Kind { kToast, kError, kAlert };  // errors by their code: as a toast, or until it is closed
  Kind kind;
  std::string text;
};

}  // namespace ostravel

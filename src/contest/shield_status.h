// How long a contested place stays protected, or can be attacked.
#pragma once

#include <string>

#include "state/forward.h"

namespace ostravel {

struct ShieldStatus {
  enum Phase { kCounting, kProtected, kOpen, kOver };  // kOver: protected, nobody knows how long
  static Phase Of(const ShrineData& site);
  static std::string Text(const ShrineData& site);
};

}  // namespace ostravel

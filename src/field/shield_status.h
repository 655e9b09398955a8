// How long a contested site is protected or can be attacked.
#pragma once

#include <string>

#include "state/forward.h"

namespace ostravel {

class Expiry;

struct ShieldStatus {
  enum Phase { kCounting, kProtected, kOpen, kOver };  // kOver: protected for an unknown time
  static Phase PhaseOf(const ShrineData& site);
  static std::string Text(const ShrineData& site);
  // True once when the site's protection has ended or begun by time alone, without a push.
  static bool ConsumeChange(const ShrineData& site, Expiry& ending);
  // Length of a protection in seconds if the server doesn't send it: 14 days.
  static constexpr int kLongest = 1209600;
  // Share of the protection that has passed: 1 when the site opens.
  static float ElapsedProtectionShare(const Json& shield, int64_t secondsLeft);
};

}  // namespace ostravel

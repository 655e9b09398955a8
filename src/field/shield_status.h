// How long a contested place stays protected, or can be attacked.
#pragma once

#include <string>

#include "state/forward.h"

namespace ostravel {

class Expiry;

struct ShieldStatus {
  enum Phase { kCounting, kProtected, kOpen, kOver };  // kOver: protected, nobody knows how long
  static Phase Of(const ShrineData& site);
  static std::string Text(const ShrineData& site);
  // Whether the site has opened or closed since the server last told of it: that comes by the
  // clock alone.
  static bool HasChanged(const ShrineData& site, Expiry& ending);
  // How long a site is protected, in seconds, where the server doesn't say: 14 days
  static constexpr int kLongest = 1209600;
  // How much of a protection is over, with so many seconds left: 1 when the site opens
  static float Waited(const Json& shield, int64_t left);
};

}  // namespace ostravel

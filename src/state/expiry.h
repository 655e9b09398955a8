// A countdown whose end is noticed once: then the window fetches what begins there, such as the
// next week's hunt.
#pragma once

#include <algorithm>

#include "state/data_manager.h"

namespace ostravel {

class Expiry {
 public:
  // True once, when this time has passed and no query has been sent since.
  bool FiresOnce(Time end) {
    auto clock = Data();
    if (!end || end <= known || clock->GetRemainSec(end) > 0) return false;
    known = clock->GetServerTime();
    return true;
  }
  // True once, when the server's next day has begun.
  bool FiresOnceEachDay() {
    constexpr int64_t kDay = 24 * 3600 * 1000;
    return FiresOnce({Data()->GetServerTime().ms / kDay * kDay});
  }
  // Called with a fresh reply: whatever ended before it counts as noticed.
  void IgnorePastEnds() {
    constexpr double kOnItsWay = 5;  // seconds that a reply may take
    known = std::max(known, Data()->GetServerTime() + -kOnItsWay);
  }

 private:
  Time known;  // ends up to this time are noticed
};

}  // namespace ostravel

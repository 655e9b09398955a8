// For countdowns at whose end something new begins, such as the next week's hunt: whoever shows one
// asks the server then, once.
#pragma once

#include <algorithm>

#include "state/data_manager.h"

namespace ostravel {

class Expiry {
 public:
  // Whether this moment has come, and nobody has asked since.
  bool FiresOnce(Time end) {
    auto clock = DataManager::instance;
    if (!end || end <= known || clock->GetRemainSec(end) > 0) return false;
    known = clock->GetServerTime();
    return true;
  }
  // Whether the server's next day has begun, and nobody has asked since.
  bool HasDayCome() {
    constexpr int64_t kDay = 24 * 3600 * 1000;
    return FiresOnce({DataManager::instance->GetServerTime().ms / kDay * kDay});
  }
  // The server has just told what there is now: what ended before is no news.
  void MarkSeen() {
    constexpr double kOnItsWay = 5;  // seconds that an answer may take
    known = std::max(known, DataManager::instance->GetServerTime() + -kOnItsWay);
  }

 private:
  Time known;  // what ended until then is known
};

}  // namespace ostravel

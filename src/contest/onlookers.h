// Whoever looks at a site or a court sees what others do there.
#pragma once

#include "services/core.h"
#include "services/time_manager.h"

namespace ostravel {

constexpr float kNews = 4, kNewPoints = 11;  // seconds

// Nobody is told: the window asks again, now and then.
template <class T>
void FollowOthers(T* window, void (T::*ask)(), float every = kNews) {
  Core::time()->Interval(Handler(window, ask), every);
}

// The map is told at once who holds a site, and when it opens.
class SiteOnMap {
 public:
  bool HasNews(const std::string& foId);  // since the last time

 private:
  std::string known;
};

}  // namespace ostravel

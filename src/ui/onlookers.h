// Keeps windows about a site, a ranking or the king's court up to date while other players act.
#pragma once

#include "services/core.h"
#include "services/time_manager.h"

namespace ostravel {

constexpr float kNews = 4, kNewPoints = 11;  // seconds between two queries

// For data without pushes: the window polls the server every few seconds.
template <class S, class T>
void PollForChanges(S* window, void (T::*ask)(), float every = kNews) {
  Core::time()->Interval(Handler(window, ask), every);
}

}  // namespace ostravel

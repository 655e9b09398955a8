// Marks mutations that may follow one another quickly: those that use up items of one kind, such as
// speed-ups or chests, and claims, which cost nothing. After any other purchase, taps are ignored
// until its result shows.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

// Marks a request that was just queued as using up items, and returns it.
Sent Use(const Sent& queued);
// Marks it as a claim and makes it a mutation. Returns null if the same claim is pending.
Sent Claim(const Sent& queued);

}  // namespace ostravel::APIService

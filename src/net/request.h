// A request to the game server, from its creation until its reply is delivered.
#pragma once

#include "engine/core/callback.h"
#include "state/forward.h"

namespace ostravel {

struct cRequest : Record {
  std::string cmd;
  JSONObject param;
  std::string method = "POST";
  double sendTime = 0;
  std::string login;     // the login's token when the request was made
  int tries = 0;         // times that the request or its reply was lost
  bool waits = false;    // for a retry
  double due = 0;        // earliest time of the retry
  bool isQuery = false;  // changes nothing, so it may be retried
  bool isStale = false;  // a push came since it was sent: refetch it after its reply
  bool isMutation = false;
  enum Deed { kPays, kUses, kClaims } deed = kPays;  // what a mutation does, see use.h
  bool isSuspended = false;  // refused, but may be sent again (see Network::Suspend)
  JSONObject captcha;        // proof that a person plays, if the server asked for one
  JSONObject price;          // the price that the player saw (see price.h)
  bool doubted = false;      // its window runs a resync
  // PendingMutations::count when the request was sent. The reply doesn't include later mutations.
  int before = 0;
  bool isRefetched = false;  // sent again because a push made its reply stale
  // Called with the reply, after all listeners.
  List<Callback<const std::string&, const JSONObject&>> answers;
  int joinedFrame = 0;  // frame in which a callback was added last
  bool IsOfOldLogin() const;
  bool IsAbandoned() const;  // all windows that waited for the reply are closed
  bool IsSame(const cRequest& other) const {
    return cmd == other.cmd && param == other.param && login == other.login;
  }
};

}  // namespace ostravel

// A request to the game server, from its creation until its reply is delivered.
#pragma once

#include "engine/core/callback.h"
#include "state/forward.h"

namespace ostravel {

struct cRequest;

// Gets the path, the reply, and the request that it answers. Of a push it gets the record, and no
// request.
using Listener = Callback<const std::string&, const JSONObject&, const Ref<cRequest>&>;

struct cRequest : Record {
  std::string cmd;
  JSONObject param;
  std::string method = "POST";
  double sendTime = 0;
  Time sentAt;           // by clock::Monotonic, to judge the server's time in the reply
  std::string login;     // the login's token when the request was made
  int tries = 0;         // times that the request or its reply was lost
  bool waits = false;    // for a retry
  double due = 0;        // earliest time of the retry
  bool isQuery = false;  // changes nothing, so it may be retried
  bool isStale = false;  // a push came since it was sent: refetch it after its reply
  bool isMutation = false;
  // Decides how soon the player may repeat a mutation, by its effect (see tap_guard.h).
  enum RepeatRule {
    kPays,      // costs or changes something: nothing more until the result is in view
    kConsumes,  // uses up a pile of one kind, such as speed-ups: quick taps may take more of it
    kClaims,    // takes a prize, which costs nothing: the next one may follow at once
    // Does no harm when it is carried out twice, or never. It is tracked as a pending mutation only
    // when a screen sends it with `Mutate`; otherwise its sender deals with a lost reply, if
    // anybody must.
    kRepeatable,
  } repeatRule = kPays;
  bool isSuspended = false;  // refused, but may be sent again (see Network::KeepPendingUntilResent)
  JSONObject captcha;        // proof that a person plays, if the server asked for one
  JSONObject price;          // the price that the player saw (see Mutation::AddShownPrice)
  bool doubted = false;      // the window that sent the request runs a resync
  // PendingMutations::count when the request was sent. The reply doesn't include later mutations.
  int before = 0;
  bool isRefetched = false;  // sent again because a push made its reply stale
  // Called with the reply, after all listeners.
  List<Listener> answers;
  int joinedFrame = 0;  // frame in which a callback was added last
  bool IsOfOldLogin() const;
  bool IsAbandoned() const;  // all windows that waited for the reply are closed
  bool IsSame(const cRequest& other) const {
    return cmd == other.cmd && param == other.param && login == other.login;
  }
};

}  // namespace ostravel

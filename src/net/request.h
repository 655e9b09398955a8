// A request to the game server, from its making until its answer is heard.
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
  int tries = 0;         // how often the request or its answer got lost
  bool waits = false;    // to be sent once more
  double due = 0;        // not before this moment
  bool isQuery = false;  // changes nothing, so that it may be asked again
  bool isStale = false;  // news came since it went out: it is asked once more
  bool isMutation = false;
  enum Deed { kPays, kUses, kClaims } deed = kPays;  // what an order does, see use.h
  bool isSuspended = false;  // refused, but it may go out again (see Network::Suspend)
  JSONObject captcha;        // the proof that a person plays, where the server wants one
  JSONObject price;          // what the player has read that an order costs (see price.h)
  bool doubted = false;      // the screen that gave the order asks whether it was carried out
  // The value of PendingMutations::count when the request was sent: the answer knows no later
  // orders.
  int before = 0;
  bool isRefetched = false;  // news have overtaken an answer, and the question was asked anew
  // Called with this request's reply, after all listeners.
  List<Callback<const std::string&, const JSONObject&>> answers;
  int joinedFrame = 0;  // the frame in which somebody last began to wait for the answer
  bool IsOfOldLogin() const;
  bool IsAbandoned() const;  // the windows that waited for the answer are closed
  bool IsSame(const cRequest& other) const {
    return cmd == other.cmd && param == other.param && login == other.login;
  }
};

}  // namespace ostravel

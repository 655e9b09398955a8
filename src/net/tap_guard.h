// Ignores double taps, and taps on what had just changed: the player can't have meant these.
#pragma once

#include "engine/ui/double_tap.h"
#include "net/request.h"

namespace ostravel {

class TapGuard {
 public:
  // Adds a request. If the same tap or the second half of a double tap repeats an earlier one,
  // returns that one.
  Ref<cRequest> Add(const Ref<cRequest>& request);
  void Remove(const Ref<cRequest>& request) { open.Remove(request); }
  // Whether the player has seen what the mutation does and what it costs.
  bool IsIntended(const Ref<cRequest>& mutation) const;
  void RecordMutation(const Ref<cRequest>& mutation);
  void RecordOutcome(const Ref<cRequest>& mutation, bool isResultShown);

 private:
  struct Order {
    Ref<cRequest> request;
    int tap = 0;
    pointer::Next next = pointer::Next::kNothing;
  };
  Ref<cRequest> FindEqualRequest(const Ref<cRequest>& request) const;
  int tap = 0, view = 0;
  double time = 0;
  List<Ref<cRequest>> open;
  std::vector<Order> orders;  // sent by taps, with results that aren't shown yet
  Order last;
};

}  // namespace ostravel

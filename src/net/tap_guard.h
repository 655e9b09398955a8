// What the player's last tap asked for, and what he can have meant by it.
#pragma once

#include "engine/ui/double_tap.h"
#include "net/request.h"

namespace ostravel {

class TapGuard {
 public:
  // Adds a request. When it repeats another of the same tap, returns that one.
  Ref<cRequest> Add(const Ref<cRequest>& request);
  void Remove(const Ref<cRequest>& request) { open.Remove(request); }
  // Whether the player has seen what an order does, and what it costs.
  bool IsMeant(const Ref<cRequest>& order) const;
  void Record(const Ref<cRequest>& order);
  void End(const Ref<cRequest>& order, bool done);  // `done`: what came of it shows

 private:
  struct Order {
    Ref<cRequest> request;
    int tap = 0;
    pointer::Next next = pointer::Next::kNothing;
  };
  Ref<cRequest> Same(const Ref<cRequest>& request) const;
  int tap = 0, view = 0;
  double time = 0;
  List<Ref<cRequest>> open;
  std::vector<Order> orders;  // that taps gave, and nobody has seen yet what came of them
  Order last;
};

}  // namespace ostravel

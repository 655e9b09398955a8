// Mutations that are pending, and those in doubt: their replies were lost, and the current state
// isn't known yet.
#pragma once

#include "net/tap_guard.h"

namespace ostravel {

class PendingMutations {
 public:
  enum Verdict { kNew, kOnItsWay, kInDoubt, kNotMeant };
  Verdict Register(const Ref<cRequest>& mutation);  // a new one is pending from now on
  bool IsPending(const Ref<cRequest>& mutation) const { return out.Contains(mutation); }
  void OnReply(const Ref<cRequest>& request) { out.Remove(request); }  // a reply, or its loss
  void MarkInDoubt(const Ref<cRequest>& mutation);
  bool IsAnyInDoubt();

  // Mutations stop being in doubt when all of these queries are answered.
  void UnlockAfter(const List<Ref<cRequest>>& queries);
  void AddReplacementToResync(const Ref<cRequest>& query, const Ref<cRequest>& replacement);
  void Remove(const Ref<cRequest>& query) { resyncQueries.Remove(query); }
  void UnlockIfResynced(const Ref<cRequest>& answered);

  TapGuard tap;
  int count = 0;  // mutations sent plus mutations answered

 private:
  void Unlock();
  List<Ref<cRequest>> out, doubts, resyncQueries;
};

}  // namespace ostravel

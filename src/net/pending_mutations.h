// Orders, which must not be carried out twice: those on their way, and those whose answers got
// lost, until the truth is in view.
#pragma once

#include "net/tap_guard.h"

namespace ostravel {

class PendingMutations {
 public:
  enum Verdict { kNew, kOnItsWay, kInDoubt, kNotMeant };
  Verdict Register(const Ref<cRequest>& order);  // a new one is on its way from now on
  bool Has(const Ref<cRequest>& order) const { return out.Contains(order); }
  void OnReply(const Ref<cRequest>& request) { out.Remove(request); }  // its answer, or none
  void MarkInDoubt(const Ref<cRequest>& order);
  bool IsAnyInDoubt();

  // These questions bring the truth. When all are answered, nothing is in doubt any longer.
  void UnlockAfter(const List<Ref<cRequest>>& questions);
  void Replace(const Ref<cRequest>& question, const Ref<cRequest>& by);
  void Remove(const Ref<cRequest>& question) { resyncQueries.Remove(question); }
  void Answered(const Ref<cRequest>& request, const JSONObject& json);

  TapGuard tap;
  int count = 0;  // how often an order went out, or was answered

 private:
  void Unlock();
  List<Ref<cRequest>> out, doubts, resyncQueries;
};

}  // namespace ostravel

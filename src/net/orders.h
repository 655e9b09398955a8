// Orders, which must not be carried out twice: those on their way, and those whose answers got
// lost, until the truth is in view.
#pragma once

#include "net/last_tap.h"

namespace ostravel {

class Orders {
 public:
  enum Verdict { kNew, kOnItsWay, kInDoubt, kNotMeant };
  Verdict Judge(const Ref<cRequest>& order);  // a new one is on its way from now on
  bool Has(const Ref<cRequest>& order) const { return out.Contains(order); }
  void Came(const Ref<cRequest>& request) { out.Remove(request); }  // its answer, or none
  void Doubt(const Ref<cRequest>& order);
  bool IsAnyInDoubt();

  // These questions bring the truth. When all are answered, nothing is in doubt any longer.
  void SettleBy(const List<Ref<cRequest>>& questions);
  void Replace(const Ref<cRequest>& question, const Ref<cRequest>& by);
  void Remove(const Ref<cRequest>& question) { settling.Remove(question); }
  void Answered(const Ref<cRequest>& request, const JSONObject& json);

  LastTap tap;
  int count = 0;  // how often an order went out, or was answered

 private:
  void Settled();
  List<Ref<cRequest>> out, doubts, settling;
};

}  // namespace ostravel

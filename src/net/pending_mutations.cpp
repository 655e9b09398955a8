#include "net/pending_mutations.h"

#include <algorithm>

#include "engine/core/loop.h"

namespace ostravel {

PendingMutations::Verdict PendingMutations::Register(const Ref<cRequest>& order) {
  // A suspended mutation may never be released: when the player sends it again, the old one is
  // dropped.
  std::erase_if(out, [&](const auto& one) {
    return one->IsOfOldLogin() || (one->isSuspended && one->IsSame(*order));
  });
  if (out.Contains(order)) return kNew;
  auto isSame = [&](const auto& one) { return one->IsSame(*order); };
  if (std::any_of(out.begin(), out.end(), isSame)) return kOnItsWay;
  if (IsAnyInDoubt() && std::any_of(doubts.begin(), doubts.end(), isSame)) return kInDoubt;
  if (!tap.IsIntended(order)) return kNotMeant;
  order->isMutation = true;
  tap.RecordMutation(order);
  out.Add(order);
  count++;
  return kNew;
}

void PendingMutations::MarkInDoubt(const Ref<cRequest>& order) {
  order->sendTime = clock::RealNow();
  doubts.Add(order);
}

bool PendingMutations::IsAnyInDoubt() {
  std::erase_if(doubts, [](const auto& one) {
    constexpr double kLongest = 30;  // seconds, in case the resync never ends
    return clock::RealNow() - one->sendTime > kLongest;
  });
  return !doubts.empty();
}

void PendingMutations::UnlockAfter(const List<Ref<cRequest>>& questions) {
  resyncQueries = questions;
  if (resyncQueries.empty()) Unlock();
}

void PendingMutations::Replace(const Ref<cRequest>& question, const Ref<cRequest>& by) {
  if (resyncQueries.Contains(question)) resyncQueries.Add(by);
}

void PendingMutations::OnAnswered(const Ref<cRequest>& request, const JSONObject& json) {
  if (!json["noAnswer"].Bool()) tap.End(request, json["result"].Bool());
  if (resyncQueries.empty() || (request && request->waits)) return;  // lost, and will be retried
  resyncQueries.Remove(request);
  if (resyncQueries.empty()) Unlock();
}

void PendingMutations::Unlock() {
  for (const auto& order : std::exchange(doubts, {})) tap.End(order, true);
}

}  // namespace ostravel

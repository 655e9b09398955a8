#include "net/pending_mutations.h"

#include <algorithm>

#include "engine/core/loop.h"

namespace ostravel {

PendingMutations::Verdict PendingMutations::Register(const Ref<cRequest>& mutation) {
  // A suspended mutation may never be released: when the player sends it again, the old one is
  // dropped.
  std::erase_if(out, [&](const auto& one) {
    return one->IsOfOldLogin() || (one->isSuspended && one->IsSame(*mutation));
  });
  if (out.Contains(mutation)) return kNew;
  auto isSame = [&](const auto& one) { return one->IsSame(*mutation); };
  if (std::any_of(out.begin(), out.end(), isSame)) return kOnItsWay;
  if (IsAnyInDoubt() && std::any_of(doubts.begin(), doubts.end(), isSame)) return kInDoubt;
  if (!tap.IsIntended(mutation)) return kNotMeant;
  mutation->isMutation = true;
  tap.RecordMutation(mutation);
  out.Add(mutation);
  count++;
  return kNew;
}

void PendingMutations::MarkInDoubt(const Ref<cRequest>& mutation) {
  mutation->sendTime = clock::RealNow();
  doubts.Add(mutation);
}

bool PendingMutations::IsAnyInDoubt() {
  std::erase_if(doubts, [](const auto& one) {
    constexpr double kLongest = 30;  // seconds, in case the resync never ends
    return clock::RealNow() - one->sendTime > kLongest;
  });
  return !doubts.empty();
}

void PendingMutations::UnlockAfter(const List<Ref<cRequest>>& queries) {
  resyncQueries = queries;
  if (resyncQueries.empty()) Unlock();
}

void PendingMutations::AddReplacementToResync(const Ref<cRequest>& query,
                                              const Ref<cRequest>& replacement) {
  if (resyncQueries.Contains(query)) resyncQueries.Add(replacement);
}

void PendingMutations::UnlockIfResynced(const Ref<cRequest>& answered) {
  if (resyncQueries.empty() || (answered && answered->waits)) return;  // lost, and will be retried
  resyncQueries.Remove(answered);
  if (resyncQueries.empty()) Unlock();
}

void PendingMutations::Unlock() {
  for (const auto& mutation : std::exchange(doubts, {})) tap.RecordOutcome(mutation, true);
}

}  // namespace ostravel

#include "net/retry_queue.h"

#include <algorithm>

#include "engine/core/loop.h"

namespace ostravel {
namespace {

double Pause(int tries) {
  constexpr double kFirst = 2, kLongest = 30;  // seconds
  return std::min(kFirst * (1 << std::min(tries, 5)), kLongest);
}

}  // namespace

void RetryQueue::Add(const Ref<cRequest>& lost) {
  lost->due = clock::RealNow() + Pause(lost->tries++);
  all.Add(lost);
}

List<Ref<cRequest>> RetryQueue::FindSame(const Ref<cRequest>& query) const {
  auto same = all;
  std::erase_if(same, [&](const auto& one) { return !one->IsSame(*query); });
  return same;
}

Ref<cRequest> RetryQueue::Next() {
  constexpr double kLongest = 6;  // seconds until a probe counts as lost
  std::erase_if(all, [](const auto& one) { return one->IsOfOldLogin(); });
  const double now = clock::RealNow();
  const bool isOut =
      probe && !probe->IsOfOldLogin() && !probe->waits && now - probe->sendTime < kLongest;
  if (all.empty() || isOut || now < nextProbe) return nullptr;
  const Ref<cRequest> next = *std::min_element(
      all.begin(), all.end(), [](const auto& a, const auto& b) { return a->due < b->due; });
  return now < next->due ? nullptr : probe = next;
}

// Any reply shows that the connection works. But only the reply to a probe starts all retries:
// otherwise a query that the server never answers would be sent again with each tap.
List<Ref<cRequest>> RetryQueue::OnReply(const Ref<cRequest>& request, bool isAnswer) {
  const bool isScout = probe && request == probe;
  if (isScout) probe = nullptr;
  if (isAnswer) {
    failures = 0;
    nextProbe = 0;
    if (isScout) return all;
  } else if (isScout) {
    nextProbe = clock::RealNow() + Pause(++failures);
  }
  return {};
}

void RetryQueue::RetryNow(const Ref<cRequest>& query) { query->due = nextProbe = 0; }

void RetryQueue::RetryAllNow() {
  nextProbe = 0;
  for (const auto& one : all) one->due = 0;
}

}  // namespace ostravel

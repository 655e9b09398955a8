#include "net/tap_guard.h"

#include <algorithm>

#include "engine/core/loop.h"

namespace ostravel {
namespace {

// Whether `next` uses up the same items as `first`, and not more of them.
bool UsesSameOrFewerItems(const cRequest& first, const cRequest& next) {
  if (first.cmd != next.cmd) return false;
  if (first.param == next.param) return true;
  JSONObject same = next.param.Copy();
  same.Set("amount", first.param["amount"]);
  const int64_t amount = next.param["amount"].Long();
  return same == first.param && 0 < amount && amount < first.param["amount"].Long();
}

}  // namespace

bool TapGuard::IsIntended(const Ref<cRequest>& next) const {
  if (next->repeatRule == cRequest::kClaims) return true;
  if (pointer::TargetJustChanged()) return false;
  if (!pointer::ResultJustShown()) return true;
  return next->repeatRule == cRequest::kConsumes && last.next == pointer::Next::kAnything &&
         UsesSameOrFewerItems(*last.request, *next);
}

// Records which taps are allowed before the result shows: none after a purchase, any after using up
// items, the same button after a claim.
void TapGuard::RecordMutation(const Ref<cRequest>& mutation) {
  if (pointer::CurrentTapId() == 0) return;
  using pointer::Next;
  constexpr Next kNext[] = {Next::kNothing, Next::kAnything, Next::kSameFace, Next::kNothing};
  last = {mutation, pointer::CurrentTapId(), kNext[mutation->repeatRule]};
  orders.push_back(last);
}

void TapGuard::RecordOutcome(const Ref<cRequest>& mutation, bool isResultShown) {
  for (const Order& one : orders)
    if (isResultShown && one.request == mutation) pointer::MarkResultShown(one.tap, one.next);
  std::erase_if(orders, [&](const Order& one) { return one.request == mutation; });
}

// The second half of a double tap gets the request of the first half. This ends after some seconds
// without a reply, and as soon as another window opens.
Ref<cRequest> TapGuard::FindEqualRequest(const Ref<cRequest>& request) const {
  constexpr double kLongest = 6;  // seconds
  if (pointer::ViewVersion() != view || clock::RealNow() - time > kLongest) return nullptr;
  for (auto& one : open)
    if (one->IsSame(*request)) return one;
  return nullptr;
}

Ref<cRequest> TapGuard::Add(const Ref<cRequest>& request) {
  const int now = pointer::CurrentTapId();
  if (now == 0) return nullptr;
  if (now != tap)
    if (auto first = FindEqualRequest(request)) return first;
  if (now != tap) open.clear();
  tap = now;
  view = pointer::ViewVersion();
  time = clock::RealNow();
  open.Add(request);
  return nullptr;
}

}  // namespace ostravel

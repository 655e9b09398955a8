#include "net/orders.h"

#include <algorithm>

#include "engine/core/loop.h"

namespace ostravel {

Orders::Verdict Orders::Judge(const Ref<cRequest>& order) {
  // What is held may never be released. The player gives the order again, and this one is gone.
  std::erase_if(out, [&](const auto& one) {
    return one->IsOfOldLogin() || (one->isHeld && one->IsSame(*order));
  });
  if (out.Contains(order)) return kNew;
  auto isSame = [&](const auto& one) { return one->IsSame(*order); };
  if (std::any_of(out.begin(), out.end(), isSame)) return kOnItsWay;
  if (IsAnyInDoubt() && std::any_of(doubts.begin(), doubts.end(), isSame)) return kInDoubt;
  if (!tap.IsMeant(order)) return kNotMeant;
  order->isOrder = true;
  tap.Note(order);
  out.Add(order);
  count++;
  return kNew;
}

void Orders::Doubt(const Ref<cRequest>& order) {
  order->sendTime = clock::RealNow();
  doubts.Add(order);
}

bool Orders::IsAnyInDoubt() {
  std::erase_if(doubts, [](const auto& one) {
    constexpr double kLongest = 30;  // seconds: a silent server may never tell
    return clock::RealNow() - one->sendTime > kLongest;
  });
  return !doubts.empty();
}

void Orders::SettleBy(const List<Ref<cRequest>>& questions) {
  settling = questions;
  if (settling.empty()) Settled();
}

void Orders::Replace(const Ref<cRequest>& question, const Ref<cRequest>& by) {
  if (settling.Contains(question)) settling.Add(by);
}

void Orders::Answered(const Ref<cRequest>& request, const JSONObject& json) {
  if (!json["noAnswer"].Bool()) tap.End(request, json["result"].Bool());
  if (settling.empty() || (request && request->waits)) return;  // lost, and asked again
  settling.Remove(request);
  if (settling.empty()) Settled();
}

void Orders::Settled() {
  for (const auto& order : std::exchange(doubts, {})) tap.End(order, true);
}

}  // namespace ostravel

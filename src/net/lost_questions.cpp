#include "net/lost_questions.h"

#include <algorithm>

#include "engine/core/loop.h"

namespace ostravel {
namespace {

double Pause(int tries) {
  constexpr double kFirst = 2, kLongest = 30;  // seconds
  return std::min(kFirst * (1 << std::min(tries, 5)), kLongest);
}

}  // namespace

void LostQuestions::Add(const Ref<cRequest>& lost) {
  lost->due = clock::RealNow() + Pause(lost->tries++);
  all.Add(lost);
}

List<Ref<cRequest>> LostQuestions::Like(const Ref<cRequest>& question) const {
  auto same = all;
  std::erase_if(same, [&](const auto& one) { return !one->IsSame(*question); });
  return same;
}

Ref<cRequest> LostQuestions::Next() {
  constexpr double kLongest = 6;  // seconds that a scout may be out
  std::erase_if(all, [](const auto& one) { return one->IsOfOldLogin(); });
  const double now = clock::RealNow();
  const bool isOut =
      scout && !scout->IsOfOldLogin() && !scout->waits && now - scout->sendTime < kLongest;
  if (all.empty() || isOut || now < nextScout) return nullptr;
  const Ref<cRequest> next = *std::min_element(
      all.begin(), all.end(), [](const auto& a, const auto& b) { return a->due < b->due; });
  return now < next->due ? nullptr : scout = next;
}

// Any answer tells that there is a line. But only a scout's lets all others follow at once: what
// the server never answers would be asked with each of the player's taps.
List<Ref<cRequest>> LostQuestions::After(const Ref<cRequest>& request, bool isAnswer) {
  const bool isScout = scout && request == scout;
  if (isScout) scout = nullptr;
  if (isAnswer) {
    failures = 0;
    nextScout = 0;
    if (isScout) return all;
  } else if (isScout) {
    nextScout = clock::RealNow() + Pause(++failures);
  }
  return {};
}

void LostQuestions::Hurry(const Ref<cRequest>& question) { question->due = nextScout = 0; }

void LostQuestions::Hurry() {
  nextScout = 0;
  for (const auto& one : all) one->due = 0;
}

}  // namespace ostravel

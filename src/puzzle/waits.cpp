#include "puzzle/waits.h"

#include "engine/core/loop.h"
#include "puzzle/level_manager.h"

namespace ostravel {
namespace {

constexpr double kSettled = 0.15;  // seconds after the last landing
constexpr double kStalled = 1;     // seconds after which a blow without effect is repeated
constexpr double kLongest = 6;     // seconds after which it is given up

List<Ptr<SweetItem>> Pieces() { return LevelManager::THIS->field()->GetItems(false, {}, false); }

}  // namespace

Wait WaitWhileFall() {
  return Until([still = clock::Now()]() mutable {
    for (const auto& piece : Pieces())
      if (piece->falling) still = clock::Now();
    return clock::Now() - still >= kSettled;
  });
}

Wait WaitWhileCollect() {
  return Until([] { return !PendingHit::Any(); });
}

Wait WaitWhileDestroying() {
  return Until([] {
    bool any = false;
    for (const auto& piece : Pieces()) {
      if (!piece->destroying) continue;
      if (PendingHit::Any()) piece->unhurt = clock::Now();  // a flying light may be about to hit it
      const double struck = clock::Now() - piece->unhurt;
      if (struck > kLongest) {
        piece->StopDestroy();
      } else if (struck > kStalled && !piece->destroySequenceStarted) {
        piece->StopDestroy();
        piece->DestroyItem();
      }
      any |= piece && piece->destroying;
    }
    return !any;
  });
}

}  // namespace ostravel

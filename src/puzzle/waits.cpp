#include "puzzle/waits.h"

#include "engine/core/loop.h"
#include "puzzle/level_manager.h"

namespace ostravel {
namespace {

constexpr double kSettled = 0.15;  // after the last landing, so that it can be seen
constexpr double kStalled = 1;     // a blow that hasn't struck by then is struck anew
constexpr double kLongest = 6;     // what takes so long never ends

List<Ptr<SweetItem>> Pieces() { return LevelManager::THIS->field()->GetItems(false, {}, false); }

}  // namespace

Wait WaitWhileFall() {
  return Until([since = clock::Now(), still = clock::Now()]() mutable {
    const double now = clock::Now();
    for (const auto& piece : Pieces()) {
      if (piece->falling) still = now;
      if (piece->falling && now - since > kLongest) piece->Arrive();
    }
    return now - still >= kSettled;
  });
}

Wait WaitWhileCollect() {
  return Until([] { return !Flight::Any(); });
}

Wait WaitWhileDestroying() {
  return Until([since = clock::Now()] {
    const double waited = clock::Now() - since;
    bool any = false;
    for (const auto& piece : Pieces()) {
      if (!piece->destroying) continue;
      if (waited > kLongest) {
        piece->StopDestroy();
      } else if (waited > kStalled && !piece->destroySequenceStarted) {
        piece->StopDestroy();
        piece->DestroyItem();
      }
      any |= piece && piece->destroying;
    }
    return !any;
  });
}

}  // namespace ostravel

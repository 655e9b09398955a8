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
  return Until([still = clock::Now()]() mutable {
    for (const auto& piece : Pieces())
      if (piece->falling) still = clock::Now();
    return clock::Now() - still >= kSettled;
  });
}

Wait WaitWhileCollect() {
  return Until([] { return !Flight::Any(); });
}

Wait WaitWhileDestroying() {
  return Until([] {
    bool any = false;
    for (const auto& piece : Pieces()) {
      if (!piece->destroying) continue;
      if (Flight::Any()) piece->unhurt = clock::Now();  // it may be what strikes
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

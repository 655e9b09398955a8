#include "chain/outside_handlers.h"

#include "chain/wallet_manager.h"
#include "engine/core/loop.h"

namespace ostravel {

void PollAfterOutsidePages(engine::Component* screen, engine::Callback<> refetch) {
  constexpr double kPause = 4, kLongest = 60;
  application::OnFocus.Add({screen, [screen, refetch](bool gained) {
                              if (gained && screen->node()->ActiveInTree()) refetch();
                            }});
  screen->EveryFixedFrame({screen, [screen, refetch, last = 0.0]() mutable {
                             const double now = clock::Now(), out = WalletManager::outsideAt;
                             if (now > out + kLongest || now < std::max(out, last) + kPause) return;
                             last = now;
                             if (screen->node()->ActiveInTree()) refetch();
                           }});
}

}  // namespace ostravel

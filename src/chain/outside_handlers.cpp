#include "chain/outside_handlers.h"

#include "chain/wallet_manager.h"
#include "engine/core/loop.h"

namespace ostravel {

void PollAfterOutsidePage(engine::Component* page, engine::Callback<> refetch) {
  constexpr double kPause = 4, kLongest = 60;
  application::OnFocus.Add({page, [page, refetch](bool gained) {
                              if (gained && page->node()->ActiveInTree()) refetch();
                            }});
  page->EveryFixedFrame({page, [page, refetch, last = 0.0]() mutable {
                           const double now = clock::Now(), out = WalletManager::outsideAt;
                           if (now > out + kLongest || now < std::max(out, last) + kPause) return;
                           last = now;
                           if (page->node()->ActiveInTree()) refetch();
                         }});
}

}  // namespace ostravel

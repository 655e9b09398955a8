#include "chain/outside_handlers.h"

#include "chain/wallet_manager.h"
#include "engine/core/loop.h"

namespace ostravel {

void RefetchAfterOutside(engine::Component* page, engine::Callback<> look) {
  constexpr double kPause = 4, kLongest = 60;
  application::OnFocus.Add({page, [page, look](bool gained) {
                              if (gained && page->node()->ActiveInTree()) look();
                            }});
  page->EveryFixedFrame({page, [page, look, last = 0.0]() mutable {
                           const double now = clock::Now(), out = WalletManager::outsideAt;
                           if (now > out + kLongest || now < std::max(out, last) + kPause) return;
                           last = now;
                           if (page->node()->ActiveInTree()) look();
                         }});
}

}  // namespace ostravel

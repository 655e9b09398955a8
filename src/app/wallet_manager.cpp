#include "app/wallet_manager.h"

namespace ostravel {

void WalletManager::Init() {}

}  // namespace ostravel

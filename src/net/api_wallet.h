// Requests about the player's wallet. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent KlipLinkPrepare();
Sent KlipLink(const std::string& requestKey);
Sent WalletLink(const std::string& wallet);
Sent GetWalletVerifyKey();
Sent WalletCertify(const std::string& key, const std::string& id);
Sent GetWalletInfo();
Sent ChangeWalletNetwork(const std::string& strNetwork);

}  // namespace ostravel::APIService

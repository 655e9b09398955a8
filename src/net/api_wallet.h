// Requests about the player's wallet. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Mutation KlipLinkPrepare();
Mutation KlipLink(const std::string& requestKey);
Mutation WalletLink(const std::string& wallet);
Mutation GetWalletVerifyKey();
Mutation WalletCertify(const std::string& key, const std::string& id);
Query GetWalletInfo();
Mutation ChangeWalletNetwork(const std::string& strNetwork);

}  // namespace ostravel::APIService

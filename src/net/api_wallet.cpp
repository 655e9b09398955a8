#include "net/api_wallet.h"

namespace ostravel::APIService {

Mutation KlipLinkPrepare() {
  return PostMutation("/auth/klip/link/prepare", {}, cRequest::kRepeatable);
}

Mutation KlipLink(const std::string& requestKey) {
  return PostMutation("/auth/klip/link", {{"requestKey", requestKey}}, cRequest::kRepeatable);
}

Mutation WalletLink(const std::string& wallet) {
  return PostMutation("/auth/wallet/verify", {{"wallet", wallet}, {"platform", "android"}});
}

Mutation GetWalletVerifyKey() { return PostMutation("/auth/wallet/verify/key"); }

Mutation WalletCertify(const std::string& key, const std::string& id) {
  return PostMutation("/auth/wallet/certify", {{"signedKey", key}, {"verifyId", id}});
}

Query GetWalletInfo() { return PostQuery("/auth/wallet/info"); }

Mutation ChangeWalletNetwork(const std::string& strNetwork) {
  return PostMutation("/auth/wallet/network/change", {{"network", strNetwork}});
}

}  // namespace ostravel::APIService

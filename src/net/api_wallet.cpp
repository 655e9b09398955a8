#include "net/api_wallet.h"

namespace ostravel::APIService {

Mutation KlipLinkPrepare() {
  return SendMutation("/auth/klip/link/prepare", {}, cRequest::kRepeatable);
}

Mutation KlipLink(const std::string& requestKey) {
  return SendMutation("/auth/klip/link", {{"requestKey", requestKey}}, cRequest::kRepeatable);
}

Mutation WalletLink(const std::string& wallet) {
  return SendMutation("/auth/wallet/verify", {{"wallet", wallet}, {"platform", "android"}});
}

Mutation GetWalletVerifyKey() { return SendMutation("/auth/wallet/verify/key"); }

Mutation WalletCertify(const std::string& key, const std::string& id) {
  return SendMutation("/auth/wallet/certify", {{"signedKey", key}, {"verifyId", id}});
}

Query GetWalletInfo() { return SendQuery("/auth/wallet/info"); }

Mutation ChangeWalletNetwork(const std::string& strNetwork) {
  return SendMutation("/auth/wallet/network/change", {{"network", strNetwork}});
}

}  // namespace ostravel::APIService

#include "net/api_wallet.h"

namespace ostravel::APIService {

Sent KlipLinkPrepare() { return Post("/auth/klip/link/prepare"); }

Sent KlipLink(const std::string& requestKey) {
  return Post("/auth/klip/link", {{"requestKey", requestKey}});
}

Sent WalletLink(const std::string& wallet) {
  return Post("/auth/wallet/verify", {{"wallet", wallet}, {"platform", "android"}});
}

Sent GetWalletVerifyKey() { return Post("/auth/wallet/verify/key"); }

Sent WalletCertify(const std::string& key, const std::string& id) {
  return Post("/auth/wallet/certify", {{"signedKey", key}, {"verifyId", id}});
}

Sent GetWalletInfo() { return Post("/auth/wallet/info"); }

Sent ChangeWalletNetwork(const std::string& strNetwork) {
  return Post("/auth/wallet/network/change", {{"network", strNetwork}});
}

}  // namespace ostravel::APIService

#include "net/api_land.h"

#include "net/use.h"

namespace ostravel::APIService {

Sent SetMainLand(int landId) { return Post("/kingdom/setMainLand", {{"landId", landId}}); }

Sent LandInfo(int landId) { return Post("/land/info", {{"landId", landId}}); }

Sent Certify(const std::string& key, const std::string& id) {
  return Post("/land/certify", {{"signedKey", key}, {"verifyId", id}});
}

Sent TxBuyLand(int landId) { return Post("/contract/land/buy", {{"landId", landId}}); }

Sent BuyLand(int landId, const std::string& txHash) {
  return Post("/land/buy", {{"landId", landId}, {"txHash", txHash}});
}

Sent LandUpdateProfile(int landId, const std::optional<std::string>& comment,
                       const std::optional<std::string>& image, uint32_t color) {
  return Post("/land/update/profile", {{"landId", landId},
                                       {"comment", Given(comment)},
                                       {"image", Given(image)},
                                       {"color", color == 0 ? Json() : Json(int64_t(color))}});
}

Sent LandClaimToken(int landId) { return Post("/land/claim/token", {{"landId", landId}}); }

Sent LandClaimResources(int landId) {
  return Claim(Post("/land/claim/resources", {{"landId", landId}}));
}

Sent LandClaimResourcesAll() { return Post("/land/claim/resources/all"); }

Sent Contribute(int landId) { return Post("/land/contribute", {{"landId", landId}}); }

Sent ContributeAll() { return Post("/land/contribute/all"); }

Sent ClaimOsvaVoucherAll() { return Post("/land/claim/osvavoucher/all"); }

Sent ClaimOsvaVoucher(const std::string& landId) {
  return Post("/land/claim/osvavoucher", {{"landId", landId}});
}

Sent ResourceTake(const std::string& wallet, int itemCode) {
  return Post("/land/resource/take", {{"wallet", wallet}, {"itemCode", itemCode}});
}

Sent ResourceTakeTx(const std::string& code, const std::string& txHash) {
  return Post("/land/resource/take/tx", {{"code", code}, {"txHash", txHash}});
}

Sent ResourceUse(const std::string& wallet, int tokenId) {
  return Post("/land/resource/use", {{"wallet", wallet}, {"tokenId", tokenId}});
}

Sent ResourceUseTx(int tokenId, const std::string& txHash) {
  return Post("/land/resource/use/tx", {{"tokenId", tokenId}, {"txHash", txHash}});
}

}  // namespace ostravel::APIService

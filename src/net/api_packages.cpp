#include "net/api_packages.h"

namespace ostravel::APIService {

Query PkgTypeList() { return PostQuery("/pkg/type/list"); }

Query PkgList(int pkgType) { return PostQuery("/pkg/list", {{"pkgType", pkgType}}); }

Query PkgRecommend() { return PostQuery("/pkg/recommend"); }

Query PkgPayment() { return PostQuery("/pkg/payment"); }

Query PkgPurchaseStart(const std::string& kingdomPkgId, const std::string& payment,
                       const std::string& wallet) {
  return PostQuery("/pkg/purchase/start",
                   {{"kingdomPkgId", kingdomPkgId}, {"payment", payment}, {"wallet", wallet}});
}

Mutation PkgPurchaseConfirm(const std::string& payCode, const std::string& token) {
  // The last digits of a pay code are its price class.
  std::string end = payCode.substr(payCode.size() - std::min<size_t>(payCode.size(), 2));
  return PostMutation("/pkg/purchase/confirm",
                      {{"payCode", payCode}, {"token", token}, {"costCode", Json(end).Int()}},
                      cRequest::kRepeatable);
}

Mutation PkgPurchaseConsume(const std::string& sku, const std::string& token) {
  std::string end = sku.substr(sku.size() - std::min<size_t>(sku.size(), 1));
  return PostMutation("/pkg/purchase/consume",
                      {{"sku", sku}, {"token", token}, {"costCode", Json(end).Int()}},
                      cRequest::kRepeatable);
}

Query PkgRemains(int pkgCode) { return PostQuery("/pkg/remains", {{"pkgCode", pkgCode}}); }

Mutation PkgFree(const std::string& pkgId) {
  return PostMutation("/pkg/dailyFree/claim", {{"pkgId", pkgId}}, cRequest::kClaims);
}

Mutation PkgSubscriptionClaim(const std::string& pkgId) {
  return PostMutation("/pkg/subscription/claim", {{"pkgId", pkgId}}, cRequest::kClaims);
}

}  // namespace ostravel::APIService

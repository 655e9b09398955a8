#include "net/api_packages.h"

#include "net/use.h"

namespace ostravel::APIService {

Sent PkgTypeList() { return Post("/pkg/type/list"); }

Sent PkgList(int pkgType) { return Post("/pkg/list", {{"pkgType", pkgType}}); }

Sent PkgRecommend() { return Post("/pkg/recommend"); }

Sent PkgPayment() { return Post("/pkg/payment"); }

Sent PkgPurchaseStart(const std::string& kingdomPkgId, const std::string& payment,
                      const std::string& wallet) {
  return Post("/pkg/purchase/start",
              {{"kingdomPkgId", kingdomPkgId}, {"payment", payment}, {"wallet", wallet}});
}

Sent PkgPurchaseConfirm(const std::string& payCode, const std::string& token) {
  // The last digits of a pay code are its price class.
  std::string end = payCode.substr(payCode.size() - std::min<size_t>(payCode.size(), 2));
  return Post("/pkg/purchase/confirm",
              {{"payCode", payCode}, {"token", token}, {"costCode", Json(end).Int()}});
}

Sent PkgPurchaseConsume(const std::string& sku, const std::string& token) {
  std::string end = sku.substr(sku.size() - std::min<size_t>(sku.size(), 1));
  return Post("/pkg/purchase/consume",
              {{"sku", sku}, {"token", token}, {"costCode", Json(end).Int()}});
}

Sent PkgRemains(int pkgCode) { return Post("/pkg/remains", {{"pkgCode", pkgCode}}); }

Sent PkgFree(const std::string& pkgId) {
  return Claim(Post("/pkg/dailyFree/claim", {{"pkgId", pkgId}}));
}

Sent PkgSubscriptionClaim(const std::string& pkgId) {
  return Claim(Post("/pkg/subscription/claim", {{"pkgId", pkgId}}));
}

}  // namespace ostravel::APIService

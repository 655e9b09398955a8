/*
 * Builds the requests that list packages, pay for them and claim free or subscribed ones.
 * Confirming and consuming a purchase both cut a number from the end of a code and send it as
 * `costCode`, but they cut different lengths. Those two are marked repeatable, while the two
 * claims are marked as claims.
 */
#include "net/api_packages.h"

namespace ostravel::APIService {

Query PkgTypeList() { return SendQuery("/pkg/type/list"); }

Query PkgList(int pkgType) { return SendQuery("/pkg/list", {{"pkgType", pkgType}}); }

Query PkgRecommend() { return SendQuery("/pkg/recommend"); }

Query PkgPayment() { return SendQuery("/pkg/payment"); }

Query PkgPurchaseStart(const std::string& kingdomPkgId, const std::string& payment,
                       const std::string& wallet) {
  return SendQuery("/pkg/purchase/start",
                   {{"kingdomPkgId", kingdomPkgId}, {"payment", payment}, {"wallet", wallet}});
}

// The cut starts at the size minus 2: for a code of 6 characters ending in 12 that is position 4,
// which leaves "12". The std::min keeps the unsigned subtraction from wrapping on codes shorter
// than 2, where substr would throw; such a code is used whole.
Mutation PkgPurchaseConfirm(const std::string& payCode, const std::string& token) {
  // The last digits of a pay code are its price class.
  std::string end = payCode.substr(payCode.size() - std::min<size_t>(payCode.size(), 2));
  return SendMutation("/pkg/purchase/confirm",
                      {{"payCode", payCode}, {"token", token}, {"costCode", Json(end).Int()}},
                      cRequest::kRepeatable);
}

Mutation PkgPurchaseConsume(const std::string& sku, const std::string& token) {
  // Just the last character counts here, not two as above: a sku of 6 characters ending in 3 is
  // cut at position 5 and leaves "3".
  std::string end = sku.substr(sku.size() - std::min<size_t>(sku.size(), 1));
  return SendMutation("/pkg/purchase/consume",
                      {{"sku", sku}, {"token", token}, {"costCode", Json(end).Int()}},
                      cRequest::kRepeatable);
}

Query PkgRemains(int pkgCode) { return SendQuery("/pkg/remains", {{"pkgCode", pkgCode}}); }

Mutation PkgFree(const std::string& pkgId) {
  return SendMutation("/pkg/dailyFree/claim", {{"pkgId", pkgId}}, cRequest::kClaims);
}

Mutation PkgSubscriptionClaim(const std::string& pkgId) {
  return SendMutation("/pkg/subscription/claim", {{"pkgId", pkgId}}, cRequest::kClaims);
}

}  // namespace ostravel::APIService

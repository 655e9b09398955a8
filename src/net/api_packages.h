// Requests about packages, and their payment. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent PkgTypeList();
Sent PkgList(int pkgType);
Sent PkgRecommend();
Sent PkgPayment();
Sent PkgPurchaseStart(const std::string& kingdomPkgId, const std::string& payment,
                      const std::string& wallet);
Sent PkgPurchaseConfirm(const std::string& payCode, const std::string& token);
Sent PkgPurchaseConsume(const std::string& sku, const std::string& token);
Sent PkgRemains(int pkgCode);
Sent PkgFree(const std::string& pkgId);
Sent PkgSubscriptionClaim(const std::string& pkgId);

}  // namespace ostravel::APIService

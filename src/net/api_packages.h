// Requests about packages, and their payment. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query PkgTypeList();
Query PkgList(int pkgType);
Query PkgRecommend();
Query PkgPayment();
Query PkgPurchaseStart(const std::string& kingdomPkgId, const std::string& payment,
                       const std::string& wallet);
Mutation PkgPurchaseConfirm(const std::string& payCode, const std::string& token);
Mutation PkgPurchaseConsume(const std::string& sku, const std::string& token);
Query PkgRemains(int pkgCode);
Mutation PkgFree(const std::string& pkgId);
Mutation PkgSubscriptionClaim(const std::string& pkgId);

}  // namespace ostravel::APIService

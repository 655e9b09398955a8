// Requests about lands and their goods. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent SetMainLand(int landId);
Sent LandInfo(int landId);
Sent Certify(const std::string& key, const std::string& id);
Sent TxBuyLand(int landId);
Sent BuyLand(int landId, const std::string& txHash);
Sent LandUpdateProfile(int landId, const std::optional<std::string>& comment,
                       const std::optional<std::string>& image, uint32_t color);
Sent LandClaimToken(int landId);
Sent LandClaimResources(int landId);
Sent LandClaimResourcesAll();
Sent Contribute(int landId);
Sent ContributeAll();
Sent ClaimOsvaVoucherAll();
Sent ClaimOsvaVoucher(const std::string& landId);
Sent ResourceTake(const std::string& wallet, int itemCode);
Sent ResourceTakeTx(const std::string& code, const std::string& txHash);
Sent ResourceUse(const std::string& wallet, int tokenId);
Sent ResourceUseTx(int tokenId, const std::string& txHash);

}  // namespace ostravel::APIService

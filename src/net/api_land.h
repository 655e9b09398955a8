// Requests about lands and their goods. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Mutation SetMainLand(int landId);
Query LandInfo(int landId);
Mutation Certify(const std::string& key, const std::string& id);
// Needs just the land. BuyLand is a separate request that takes the same land and a transaction
// hash.
Mutation TxBuyLand(int landId);
Mutation BuyLand(int landId, const std::string& txHash);
// Pass 0 as `color` to give no colour, and an empty optional for a comment or image that is not
// given.
Mutation LandUpdateProfile(int landId, const std::optional<std::string>& comment,
                           const std::optional<std::string>& image, uint32_t color);
Mutation LandClaimToken(int landId);
Mutation LandClaimResources(int landId);
Mutation LandClaimResourcesAll();
Mutation Contribute(int landId);
Mutation ContributeAll();
Mutation ClaimOsvaVoucherAll();
Mutation ClaimOsvaVoucher(const std::string& landId);
Mutation ResourceTake(const std::string& wallet, int itemCode);
// `code` is a string and not the `itemCode` number that ResourceTake sends.
Mutation ResourceTakeTx(const std::string& code, const std::string& txHash);
Mutation ResourceUse(const std::string& wallet, int tokenId);
// Goes by the same `tokenId` as ResourceUse, where ResourceTakeTx goes by a code.
Mutation ResourceUseTx(int tokenId, const std::string& txHash);

}  // namespace ostravel::APIService

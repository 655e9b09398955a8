// Requests about dragons: their nest, caves and work. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Mutation NftDragoExtract(const std::string& wallet, int tokenId);
Query GetNftDragoList();
Mutation PrepareDragoMint(const std::string& dragoId, int itemCode);
Mutation ClaimDragoMint(const std::string& dragoId, const std::string& wallet);
Mutation CancelDragoMint(const std::string& dragoId);
Query GetDragoMintList();
Query GetDragoMintInfo(const std::string& dragoId);
Query GetDragoLairList();
Mutation JoinDragoLair(const std::string& dragoId);
Mutation LeaveDragoLair(const std::string& dragoId);
Query GetDragoInfo(const std::string& dragoId);
Mutation DragoDefenseIn(const std::string& dragoId);
Mutation DragoDefenseOut(const std::string& dragoId);
Mutation DragoFusion(const std::string& dragoId);

}  // namespace ostravel::APIService

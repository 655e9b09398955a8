// Requests about dragons: their nest, caves and work. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent NftDragoExtract(const std::string& wallet, int tokenId);
Sent GetNftDragoList();
Sent PrepareDragoMint(const std::string& dragoId, int itemCode);
Sent ClaimDragoMint(const std::string& dragoId, const std::string& wallet);
Sent CancelDragoMint(const std::string& dragoId);
Sent GetDragoMintList();
Sent GetDragoMintInfo(const std::string& dragoId);
Sent GetDragoLairList();
Sent JoinDragoLair(const std::string& dragoId);
Sent LeaveDragoLair(const std::string& dragoId);
Sent GetDragoInfo(const std::string& dragoId);
Sent DragoDefenseIn(const std::string& dragoId);
Sent DragoDefenseOut(const std::string& dragoId);
Sent DragoFusion(const std::string& dragoId);

}  // namespace ostravel::APIService

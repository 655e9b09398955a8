#include "net/api_dragons.h"

namespace ostravel::APIService {

Mutation NftDragoExtract(const std::string& wallet, int tokenId) {
  return PostMutation("/nft/drago/extract", {{"wallet", wallet}, {"tokenId", tokenId}});
}

Query GetNftDragoList() { return PostQuery("/nft/drago/list"); }

Mutation PrepareDragoMint(const std::string& dragoId, int itemCode) {
  return PostMutation("/nft/item/prepareDragoMint",
                      {{"dragoId", dragoId}, {"tokenType", 0}, {"itemCode", itemCode}});
}

Mutation ClaimDragoMint(const std::string& dragoId, const std::string& wallet) {
  return PostMutation("/nft/item/claimDragoMint", {{"dragoId", dragoId}, {"wallet", wallet}});
}

Mutation CancelDragoMint(const std::string& dragoId) {
  return PostMutation("/nft/item/cancelDragoMint", {{"dragoId", dragoId}});
}

Query GetDragoMintList() { return PostQuery("/nft/item/listDragoMint"); }

Query GetDragoMintInfo(const std::string& dragoId) {
  return PostQuery("/nft/item/getDragoMintInfo", {{"dragoId", dragoId}});
}

Query GetDragoLairList() { return PostQuery("/drago/lair/list"); }

Mutation JoinDragoLair(const std::string& dragoId) {
  return PostMutation("/drago/lair/join", {{"dragoId", dragoId}});
}

Mutation LeaveDragoLair(const std::string& dragoId) {
  return PostMutation("/drago/lair/leave", {{"dragoId", dragoId}});
}

Query GetDragoInfo(const std::string& dragoId) {
  return PostQuery("/drago/info", {{"dragoId", dragoId}});
}

Mutation DragoDefenseIn(const std::string& dragoId) {
  return PostMutation("/drago/lair/defense/in", {{"dragoId", dragoId}});
}

Mutation DragoDefenseOut(const std::string& dragoId) {
  return PostMutation("/drago/lair/defense/out", {{"dragoId", dragoId}});
}

Mutation DragoFusion(const std::string& dragoId) {
  return PostMutation("/drago/fusion", {{"dragoId", dragoId}});
}

}  // namespace ostravel::APIService

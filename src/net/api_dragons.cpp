/*
 * Builds the requests for dragons, both as tokens and as residents of the lair. Most of them name
 * one dragon by dragoId and return the Query or Mutation for the caller to follow. Minting is
 * split into separate prepare, claim and cancel requests, and no progress is kept here between
 * them.
 */
#include "net/api_dragons.h"

namespace ostravel::APIService {

// This is the one request here that names a dragon by wallet and token number instead of dragoId.
Mutation NftDragoExtract(const std::string& wallet, int tokenId) {
  return SendMutation("/nft/drago/extract", {{"wallet", wallet}, {"tokenId", tokenId}});
}

Query GetNftDragoList() { return SendQuery("/nft/drago/list"); }

// The token type is fixed at 0, so the caller chooses only the dragon and the item. No wallet is
// sent at this step; ClaimDragoMint supplies it.
Mutation PrepareDragoMint(const std::string& dragoId, int itemCode) {
  return SendMutation("/nft/item/prepareDragoMint",
                      {{"dragoId", dragoId}, {"tokenType", 0}, {"itemCode", itemCode}});
}

Mutation ClaimDragoMint(const std::string& dragoId, const std::string& wallet) {
  return SendMutation("/nft/item/claimDragoMint", {{"dragoId", dragoId}, {"wallet", wallet}});
}

Mutation CancelDragoMint(const std::string& dragoId) {
  return SendMutation("/nft/item/cancelDragoMint", {{"dragoId", dragoId}});
}

Query GetDragoMintList() { return SendQuery("/nft/item/listDragoMint"); }

Query GetDragoMintInfo(const std::string& dragoId) {
  return SendQuery("/nft/item/getDragoMintInfo", {{"dragoId", dragoId}});
}

Query GetDragoLairList() { return SendQuery("/drago/lair/list"); }

Mutation JoinDragoLair(const std::string& dragoId) {
  return SendMutation("/drago/lair/join", {{"dragoId", dragoId}});
}

Mutation LeaveDragoLair(const std::string& dragoId) {
  return SendMutation("/drago/lair/leave", {{"dragoId", dragoId}});
}

Query GetDragoInfo(const std::string& dragoId) {
  return SendQuery("/drago/info", {{"dragoId", dragoId}});
}

// Defense has its own in and out requests, separate from joining and leaving the lair.
Mutation DragoDefenseIn(const std::string& dragoId) {
  return SendMutation("/drago/lair/defense/in", {{"dragoId", dragoId}});
}

Mutation DragoDefenseOut(const std::string& dragoId) {
  return SendMutation("/drago/lair/defense/out", {{"dragoId", dragoId}});
}

Mutation DragoFusion(const std::string& dragoId) {
  return SendMutation("/drago/fusion", {{"dragoId", dragoId}});
}

}  // namespace ostravel::APIService

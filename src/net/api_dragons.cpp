#include "net/api_dragons.h"

namespace ostravel::APIService {

Sent NftDragoExtract(const std::string& wallet, int tokenId) {
  return Post("/nft/drago/extract", {{"wallet", wallet}, {"tokenId", tokenId}});
}

Sent GetNftDragoList() { return Post("/nft/drago/list"); }

Sent PrepareDragoMint(const std::string& dragoId, int itemCode) {
  return Post("/nft/item/prepareDragoMint",
              {{"dragoId", dragoId}, {"tokenType", 0}, {"itemCode", itemCode}});
}

Sent ClaimDragoMint(const std::string& dragoId, const std::string& wallet) {
  return Post("/nft/item/claimDragoMint", {{"dragoId", dragoId}, {"wallet", wallet}});
}

Sent CancelDragoMint(const std::string& dragoId) {
  return Post("/nft/item/cancelDragoMint", {{"dragoId", dragoId}});
}

Sent GetDragoMintList() { return Post("/nft/item/listDragoMint"); }

Sent GetDragoMintInfo(const std::string& dragoId) {
  return Post("/nft/item/getDragoMintInfo", {{"dragoId", dragoId}});
}

Sent GetDragoLairList() { return Post("/drago/lair/list"); }

Sent JoinDragoLair(const std::string& dragoId) {
  return Post("/drago/lair/join", {{"dragoId", dragoId}});
}

Sent LeaveDragoLair(const std::string& dragoId) {
  return Post("/drago/lair/leave", {{"dragoId", dragoId}});
}

Sent GetDragoInfo(const std::string& dragoId) {
  return Post("/drago/info", {{"dragoId", dragoId}});
}

Sent DragoDefenseIn(const std::string& dragoId) {
  return Post("/drago/lair/defense/in", {{"dragoId", dragoId}});
}

Sent DragoDefenseOut(const std::string& dragoId) {
  return Post("/drago/lair/defense/out", {{"dragoId", dragoId}});
}

Sent DragoFusion(const std::string& dragoId) {
  return Post("/drago/fusion", {{"dragoId", dragoId}});
}

}  // namespace ostravel::APIService

/*
 * Turns land actions into server requests, each a path with named JSON fields, and hands back the
 * Query or Mutation that comes from sending it. It keeps no state and checks no argument, so ids,
 * keys and hashes go out as the caller gave them. Buying a land and moving goods have a further
 * request that carries a transaction hash, which the caller must already hold by then.
 */
#include "net/api_land.h"

namespace ostravel::APIService {

Mutation SetMainLand(int landId) {
  return SendMutation("/kingdom/setMainLand", {{"landId", landId}});
}

Query LandInfo(int landId) { return SendQuery("/land/info", {{"landId", landId}}); }

// The key goes out as `signedKey` and the id as `verifyId`. Both are plain strings, so swapping
// them would still compile.
Mutation Certify(const std::string& key, const std::string& id) {
  return SendMutation("/land/certify", {{"signedKey", key}, {"verifyId", id}});
}

Mutation TxBuyLand(int landId) { return SendMutation("/contract/land/buy", {{"landId", landId}}); }

Mutation BuyLand(int landId, const std::string& txHash) {
  return SendMutation("/land/buy", {{"landId", landId}, {"txHash", txHash}});
}

Mutation LandUpdateProfile(int landId, const std::optional<std::string>& comment,
                           const std::optional<std::string>& image, uint32_t color) {
  // A colour of 0 is sent as an empty Json, so 0 means that no colour is given. Widening to
  // int64_t keeps colours with the top bit positive: 0xFF000000 stays 4278190080, where a 32-bit
  // int would make it -16777216.
  return SendMutation("/land/update/profile",
                      {{"landId", landId},
                       {"comment", OptionalText(comment)},
                       {"image", OptionalText(image)},
                       {"color", color == 0 ? Json() : Json(int64_t(color))}});
}

Mutation LandClaimToken(int landId) {
  return SendMutation("/land/claim/token", {{"landId", landId}});
}

// Marked as a claim, while the request for all lands below goes out with the default kind.
Mutation LandClaimResources(int landId) {
  return SendMutation("/land/claim/resources", {{"landId", landId}}, cRequest::kClaims);
}

Mutation LandClaimResourcesAll() { return SendMutation("/land/claim/resources/all"); }

Mutation Contribute(int landId) { return SendMutation("/land/contribute", {{"landId", landId}}); }

Mutation ContributeAll() { return SendMutation("/land/contribute/all"); }

Mutation ClaimOsvaVoucherAll() { return SendMutation("/land/claim/osvavoucher/all"); }

// The land id is text here and becomes a JSON string; the other requests in this file send it as a
// number.
Mutation ClaimOsvaVoucher(const std::string& landId) {
  return SendMutation("/land/claim/osvavoucher", {{"landId", landId}});
}

Mutation ResourceTake(const std::string& wallet, int itemCode) {
  return SendMutation("/land/resource/take", {{"wallet", wallet}, {"itemCode", itemCode}});
}

Mutation ResourceTakeTx(const std::string& code, const std::string& txHash) {
  return SendMutation("/land/resource/take/tx", {{"code", code}, {"txHash", txHash}});
}

Mutation ResourceUse(const std::string& wallet, int tokenId) {
  return SendMutation("/land/resource/use", {{"wallet", wallet}, {"tokenId", tokenId}});
}

Mutation ResourceUseTx(int tokenId, const std::string& txHash) {
  return SendMutation("/land/resource/use/tx", {{"tokenId", tokenId}, {"txHash", txHash}});
}

}  // namespace ostravel::APIService

#include "net/api_tokens.h"

namespace ostravel::APIService {

Query NFTActivity() { return SendQuery("/nft/activity"); }

Query NftAvatarProjectList() { return SendQuery("/nft/avatar/project/list"); }

Query NftAvatarList(int index, int network, const std::string& contract) {
  return SendQuery("/nft/avatar/list",
                   {{"index", index}, {"network", network}, {"contract", contract}});
}

Query NftItemList(int type, bool reload) {
  return SendQuery("/nft/item/list", {{"tokenType", type}, {"reload", reload}});
}

Query NftInviteList() { return SendQuery("/nft/invite/list"); }

Mutation NftInviteUse(const std::string& tokenId) {
  return SendMutation("/nft/invite/use", {{"tokenId", tokenId}});
}

Mutation NftInviteUseKey(const std::string& key) {
  return SendMutation("/nft/invite/use/key", {{"key", key}}, cRequest::kRepeatable);
}

Mutation NftOsvaTakeTry() { return SendMutation("/nft/osva/take/try"); }

Mutation NftOsvaTake(const std::string& /*wallet*/, const std::string& itemId, int network) {
  return SendMutation("/nft/osva/take", {{"itemId", itemId}, {"network", network}});
}

Query DstBalance() { return SendQuery("/nft/dst/balance"); }

Mutation NftDstTakeTry(int amount) {
  return SendMutation("/nft/dst/take/try", {{"amount", amount}});
}

Mutation NftDstTake(const std::string& /*wallet*/, const std::string& itemId, int amount) {
  return SendMutation("/nft/dst/take", {{"itemId", itemId}, {"amount", amount}});
}

Mutation NftDstExchange(const std::string& /*wallet*/, int64_t amount) {
  return SendMutation("/nft/dst/exchange", {{"amount", amount}});
}

Mutation NftPkgUse(const std::string& wallet, const std::string& tokenId) {
  return SendMutation("/nft/pkg/use", {{"wallet", wallet}, {"tokenId", tokenId}});
}

Mutation ResourceMint(const std::string& wallet, int itemCode) {
  return SendMutation("/nft/item/mint",
                      {{"wallet", wallet}, {"itemCode", itemCode}, {"tokenType", 0}});
}

Mutation NftItemMint(const std::string& wallet, const std::string& itemId, int tokenType) {
  return SendMutation("/nft/item/mint",
                      {{"wallet", wallet}, {"itemId", itemId}, {"tokenType", tokenType}});
}

Mutation NftItemMintResume(const std::string& wallet, const std::string& nftItemId) {
  return SendMutation("/nft/item/mint", {{"wallet", wallet}, {"nftItemId", nftItemId}});
}

Mutation NftItemMintCancel(const std::string& nftItemId) {
  return SendMutation("/nft/item/mint/cancel", {{"nftItemId", nftItemId}});
}

Mutation NftItemMintCheck(const std::string& nftItemId) {
  return SendMutation("/nft/item/mint/check", {{"nftItemId", nftItemId}});
}

Mutation NftItemMintTx(const std::string& code, const std::string& txHash) {
  return SendMutation("/nft/item/mint/tx", {{"code", code}, {"txHash", txHash}});
}

Mutation NftItemUse(const std::string& wallet, const std::string& tokenId, int tokenType) {
  return SendMutation("/nft/item/use",
                      {{"wallet", wallet}, {"tokenId", tokenId}, {"tokenType", tokenType}});
}

Mutation NftItemUseCheck(const std::string& nftItemId, const std::string& txHash) {
  return SendMutation("/nft/item/use/check", {{"nftItemId", nftItemId}, {"txHash", txHash}});
}

Mutation NftItemUseTx(const std::string& code, const std::string& txHash) {
  return SendMutation("/nft/item/use/tx", {{"code", code}, {"txHash", txHash}});
}

Mutation NftItemUseKey(const std::string& key) {
  return SendMutation("/nft/item/use/key", {{"key", key}}, cRequest::kRepeatable);
}

Query GetNftPackageList() { return SendQuery("/nft/pkg/list"); }

}  // namespace ostravel::APIService

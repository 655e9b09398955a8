#include "net/api_tokens.h"

namespace ostravel::APIService {

Sent NFTActivity() { return Post("/nft/activity"); }

Sent NftAvatarProjectList() { return Post("/nft/avatar/project/list"); }

Sent NftAvatarList(int index, int network, const std::string& contract) {
  return Post("/nft/avatar/list", {{"index", index}, {"network", network}, {"contract", contract}});
}

Sent NftItemList(int type, bool reload) {
  return Post("/nft/item/list", {{"tokenType", type}, {"reload", reload}});
}

Sent NftInviteList() { return Post("/nft/invite/list"); }

Sent NftInviteUse(const std::string& tokenId) {
  return Post("/nft/invite/use", {{"tokenId", tokenId}});
}

Sent NftInviteUseKey(const std::string& key) { return Post("/nft/invite/use/key", {{"key", key}}); }

Sent NftOsvaTakeTry() { return Post("/nft/osva/take/try"); }

Sent NftOsvaTake(const std::string& /*wallet*/, const std::string& itemId, int network) {
  return Post("/nft/osva/take", {{"itemId", itemId}, {"network", network}});
}

Sent DstBalance() { return Post("/nft/dst/balance"); }

Sent NftDstTakeTry(int amount) { return Post("/nft/dst/take/try", {{"amount", amount}}); }

Sent NftDstTake(const std::string& /*wallet*/, const std::string& itemId, int amount) {
  return Post("/nft/dst/take", {{"itemId", itemId}, {"amount", amount}});
}

Sent NftDstExchange(const std::string& /*wallet*/, int64_t amount) {
  return Post("/nft/dst/exchange", {{"amount", amount}});
}

Sent NftPkgUse(const std::string& wallet, const std::string& tokenId) {
  return Post("/nft/pkg/use", {{"wallet", wallet}, {"tokenId", tokenId}});
}

Sent ResourceMint(const std::string& wallet, int itemCode) {
  return Post("/nft/item/mint", {{"wallet", wallet}, {"itemCode", itemCode}, {"tokenType", 0}});
}

Sent NftItemMint(const std::string& wallet, const std::string& itemId, int tokenType) {
  return Post("/nft/item/mint", {{"wallet", wallet}, {"itemId", itemId}, {"tokenType", tokenType}});
}

Sent NftItemMintResume(const std::string& wallet, const std::string& nftItemId) {
  return Post("/nft/item/mint", {{"wallet", wallet}, {"nftItemId", nftItemId}});
}

Sent NftItemMintCancel(const std::string& nftItemId) {
  return Post("/nft/item/mint/cancel", {{"nftItemId", nftItemId}});
}

Sent NftItemMintCheck(const std::string& nftItemId) {
  return Post("/nft/item/mint/check", {{"nftItemId", nftItemId}});
}

Sent NftItemMintTx(const std::string& code, const std::string& txHash) {
  return Post("/nft/item/mint/tx", {{"code", code}, {"txHash", txHash}});
}

Sent NftItemUse(const std::string& wallet, const std::string& tokenId, int tokenType) {
  return Post("/nft/item/use",
              {{"wallet", wallet}, {"tokenId", tokenId}, {"tokenType", tokenType}});
}

Sent NftItemUseCheck(const std::string& nftItemId, const std::string& txHash) {
  return Post("/nft/item/use/check", {{"nftItemId", nftItemId}, {"txHash", txHash}});
}

Sent NftItemUseTx(const std::string& code, const std::string& txHash) {
  return Post("/nft/item/use/tx", {{"code", code}, {"txHash", txHash}});
}

Sent NftItemUseKey(const std::string& key) { return Post("/nft/item/use/key", {{"key", key}}); }

Sent GetNftPackageList() { return Post("/nft/pkg/list"); }

}  // namespace ostravel::APIService

/*
 * Sends the requests about tokens and wallets: listing, taking out, putting in, minting and using
 * them. Each method names its arguments as JSON fields, gives them to Post with a path and returns
 * nothing, so the outcome cannot be read from the call. The path for minting an item serves three
 * methods, which the server can tell apart by their fields. No state is kept between calls, so the
 * caller must carry ids, codes and hashes from one step to the next.
 */
#include "net/api_service.h"

namespace ostravel {

void APIService::NFTActivity() { Post("/nft/activity"); }

void APIService::NftAvatarProjectList() { Post("/nft/avatar/project/list"); }

void APIService::NftAvatarList(int index, int network, const std::string& contract) {
  Post("/nft/avatar/list", {{"index", index}, {"network", network}, {"contract", contract}});
}

void APIService::NftItemList(int type, bool reload) {
  Post("/nft/item/list", {{"tokenType", type}, {"reload", reload}});
}

void APIService::NftSkinList(bool reload) { Post("/nft/skin/list", {{"reload", reload}}); }

void APIService::NftInviteList() { Post("/nft/invite/list"); }

void APIService::NftInviteUse(const std::string& tokenId) {
  Post("/nft/invite/use", {{"tokenId", tokenId}});
}

void APIService::NftInviteUseKey(const std::string& key) {
  Post("/nft/invite/use/key", {{"key", key}});
}

void APIService::NftOsvaTakeTry() { Post("/nft/osva/take/try"); }

// The wallet is accepted but not sent, so passing another one does not change the request.
// NftDstTake and NftDstExchange treat theirs the same way.
void APIService::NftOsvaTake(const std::string& /*wallet*/, const std::string& itemId,
                             int network) {
  Post("/nft/osva/take", {{"itemId", itemId}, {"network", network}});
}

void APIService::DstBalance() { Post("/nft/dst/balance"); }

// Sends an amount alone, while NftDstTake needs an `itemId` as well.
void APIService::NftDstTakeTry(int amount) { Post("/nft/dst/take/try", {{"amount", amount}}); }

void APIService::NftDstTake(const std::string& /*wallet*/, const std::string& itemId, int amount) {
  Post("/nft/dst/take", {{"itemId", itemId}, {"amount", amount}});
}

// The amount has 64 bits here but is an int in NftDstTakeTry and NftDstTake, so a sum above
// 2147483647 fits this request and not those.
void APIService::NftDstExchange(const std::string& /*wallet*/, int64_t amount) {
  Post("/nft/dst/exchange", {{"amount", amount}});
}

void APIService::NftSkinTake(const std::string& wallet, const std::string& itemId) {
  Post("/nft/skin/take", {{"wallet", wallet}, {"itemId", itemId}});
}

void APIService::NftSkinPut(const std::string& wallet, const std::string& itemId) {
  Post("/nft/skin/put", {{"wallet", wallet}, {"itemId", itemId}});
}

void APIService::NftPkgUse(const std::string& wallet, const std::string& tokenId) {
  Post("/nft/pkg/use", {{"wallet", wallet}, {"tokenId", tokenId}});
}

// The token id is a number here and a string in NftPkgUse, and the JSON field follows that type.
void APIService::NftDragoExtract(const std::string& wallet, int tokenId) {
  Post("/nft/drago/extract", {{"wallet", wallet}, {"tokenId", tokenId}});
}

// Mints by item code, with the token type fixed at 0. NftItemMint uses the same path but sends an
// `itemId` and the caller's own token type.
void APIService::ResourceMint(const std::string& wallet, int itemCode) {
  Post("/nft/item/mint", {{"wallet", wallet}, {"itemCode", itemCode}, {"tokenType", 0}});
}

void APIService::NftItemMint(const std::string& wallet, const std::string& itemId, int tokenType) {
  Post("/nft/item/mint", {{"wallet", wallet}, {"itemId", itemId}, {"tokenType", tokenType}});
}

// Posts to the mint path once more. Neither an item nor a token type is sent, so `nftItemId` alone
// says which mint is meant.
void APIService::NftItemMintResume(const std::string& wallet, const std::string& nftItemId) {
  Post("/nft/item/mint", {{"wallet", wallet}, {"nftItemId", nftItemId}});
}

// Takes the same `nftItemId` as NftItemMintResume and NftItemMintCheck, so the caller has to keep
// it while a mint is open.
void APIService::NftItemMintCancel(const std::string& nftItemId) {
  Post("/nft/item/mint/cancel", {{"nftItemId", nftItemId}});
}

void APIService::NftItemMintCheck(const std::string& nftItemId) {
  Post("/nft/item/mint/check", {{"nftItemId", nftItemId}});
}

// Sends the transaction hash with a `code`, not with the `nftItemId` that the calls above use.
void APIService::NftItemMintTx(const std::string& code, const std::string& txHash) {
  Post("/nft/item/mint/tx", {{"code", code}, {"txHash", txHash}});
}

void APIService::NftItemUse(const std::string& wallet, const std::string& tokenId, int tokenType) {
  Post("/nft/item/use", {{"wallet", wallet}, {"tokenId", tokenId}, {"tokenType", tokenType}});
}

// Pairs the hash with `nftItemId`, while NftItemUseTx pairs it with a `code`. All of these are
// strings, so a mix-up would compile.
void APIService::NftItemUseCheck(const std::string& nftItemId, const std::string& txHash) {
  Post("/nft/item/use/check", {{"nftItemId", nftItemId}, {"txHash", txHash}});
}

void APIService::NftItemUseTx(const std::string& code, const std::string& txHash) {
  Post("/nft/item/use/tx", {{"code", code}, {"txHash", txHash}});
}

void APIService::NftItemUseKey(const std::string& key) {
  Post("/nft/item/use/key", {{"key", key}});
}

void APIService::GetNftDragoList() { Post("/nft/drago/list"); }

void APIService::GetNftPackageList() { Post("/nft/pkg/list"); }

// Like ResourceMint this fixes the token type at 0, but it takes no wallet; the wallet is first
// given in ClaimDragoMint.
void APIService::PrepareDragoMint(const std::string& dragoId, int itemCode) {
  Post("/nft/item/prepareDragoMint",
       {{"dragoId", dragoId}, {"tokenType", 0}, {"itemCode", itemCode}});
}

void APIService::ClaimDragoMint(const std::string& dragoId, const std::string& wallet) {
  Post("/nft/item/claimDragoMint", {{"dragoId", dragoId}, {"wallet", wallet}});
}

// The drago's id is enough, as in GetDragoMintInfo; no separate id for the mint is used.
void APIService::CancelDragoMint(const std::string& dragoId) {
  Post("/nft/item/cancelDragoMint", {{"dragoId", dragoId}});
}

void APIService::GetDragoMintList() { Post("/nft/item/listDragoMint"); }

void APIService::GetDragoMintInfo(const std::string& dragoId) {
  Post("/nft/item/getDragoMintInfo", {{"dragoId", dragoId}});
}

}  // namespace ostravel

// Requests about the player's goods outside the game. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query NFTActivity();
Query NftAvatarProjectList();
Query NftAvatarList(int index, int network, const std::string& contract);
Query NftItemList(int type, bool reload);
Query NftInviteList();
Mutation NftInviteUse(const std::string& tokenId);
Mutation NftInviteUseKey(const std::string& key);
Mutation NftOsvaTakeTry();
Mutation NftOsvaTake(const std::string& wallet, const std::string& itemId, int network);
Query DstBalance();
Mutation NftDstTakeTry(int amount);
Mutation NftDstTake(const std::string& wallet, const std::string& itemId, int amount);
Mutation NftDstExchange(const std::string& wallet, int64_t amount);
Mutation NftPkgUse(const std::string& wallet, const std::string& tokenId);
Mutation ResourceMint(const std::string& wallet, int itemCode);
Mutation NftItemMint(const std::string& wallet, const std::string& itemId, int tokenType);
Mutation NftItemMintResume(const std::string& wallet, const std::string& nftItemId);
Mutation NftItemMintCancel(const std::string& nftItemId);
Mutation NftItemMintCheck(const std::string& nftItemId);
Mutation NftItemMintTx(const std::string& code, const std::string& txHash);
Mutation NftItemUse(const std::string& wallet, const std::string& tokenId, int tokenType);
Mutation NftItemUseCheck(const std::string& nftItemId, const std::string& txHash);
Mutation NftItemUseTx(const std::string& code, const std::string& txHash);
Mutation NftItemUseKey(const std::string& key);
Query GetNftPackageList();

}  // namespace ostravel::APIService

// Requests about the player's goods outside the game. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent NFTActivity();
Sent NftAvatarProjectList();
Sent NftAvatarList(int index, int network, const std::string& contract);
Sent NftItemList(int type, bool reload);
Sent NftInviteList();
Sent NftInviteUse(const std::string& tokenId);
Sent NftInviteUseKey(const std::string& key);
Sent NftOsvaTakeTry();
Sent NftOsvaTake(const std::string& wallet, const std::string& itemId, int network);
Sent DstBalance();
Sent NftDstTakeTry(int amount);
Sent NftDstTake(const std::string& wallet, const std::string& itemId, int amount);
Sent NftDstExchange(const std::string& wallet, int64_t amount);
Sent NftPkgUse(const std::string& wallet, const std::string& tokenId);
Sent ResourceMint(const std::string& wallet, int itemCode);
Sent NftItemMint(const std::string& wallet, const std::string& itemId, int tokenType);
Sent NftItemMintResume(const std::string& wallet, const std::string& nftItemId);
Sent NftItemMintCancel(const std::string& nftItemId);
Sent NftItemMintCheck(const std::string& nftItemId);
Sent NftItemMintTx(const std::string& code, const std::string& txHash);
Sent NftItemUse(const std::string& wallet, const std::string& tokenId, int tokenType);
Sent NftItemUseCheck(const std::string& nftItemId, const std::string& txHash);
Sent NftItemUseTx(const std::string& code, const std::string& txHash);
Sent NftItemUseKey(const std::string& key);
Sent GetNftPackageList();

}  // namespace ostravel::APIService

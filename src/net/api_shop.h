// Requests about the item shops, the caravan and VIP. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query CaravanList();
Mutation CaravanBuy(const std::string& caravanItemId);
Query ShopItemsList();
Mutation ShopItemsBuy(int code, int amount);
Query VIPInfo();
Mutation VIPClaim();
Query VIPShopList();
Mutation VIPShopBuy(int code, int amount);
Query DsaVIPInfo();
Mutation DsaVIPClaim();
Query DsaPledgingInfo();
Mutation DsaPledging(int64_t amount);
Query DsaVIPShopList();
Mutation DsaVIPShopBuy(int code, int amount);

}  // namespace ostravel::APIService

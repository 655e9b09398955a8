// Requests about the item shops, the caravan and VIP. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent CaravanList();
Sent CaravanBuy(const std::string& caravanItemId);
Sent ShopItemsList();
Sent ShopItemsBuy(int code, int amount);
Sent VIPInfo();
Sent VIPClaim();
Sent VIPShopList();
Sent VIPShopBuy(int code, int amount);
Sent DsaVIPInfo();
Sent DsaVIPClaim();
Sent DsaPledgingInfo();
Sent DsaPledging(int64_t amount);
Sent DsaVIPShopList();
Sent DsaVIPShopBuy(int code, int amount);

}  // namespace ostravel::APIService

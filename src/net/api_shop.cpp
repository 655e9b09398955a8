#include "net/api_shop.h"

namespace ostravel::APIService {

Query CaravanList() { return PostQuery("/kingdom/caravan/list"); }

Mutation CaravanBuy(const std::string& caravanItemId) {
  return PostMutation("/kingdom/caravan/buy", {{"caravanItemId", caravanItemId}});
}

Query ShopItemsList() { return PostQuery("/kingdom/shop/items/list"); }

Mutation ShopItemsBuy(int code, int amount) {
  return PostMutation("/kingdom/shop/items/buy", {{"code", code}, {"amount", amount}});
}

Query VIPInfo() { return PostQuery("/kingdom/vip/info"); }

Mutation VIPClaim() { return PostMutation("/kingdom/vip/claim"); }

Query VIPShopList() { return PostQuery("/kingdom/vipshop/list"); }

Mutation VIPShopBuy(int code, int amount) {
  return PostMutation("/kingdom/vipshop/buy", {{"code", code}, {"amount", amount}});
}

Query DsaVIPInfo() { return PostQuery("/kingdom/dsavip/info"); }

Mutation DsaVIPClaim() { return PostMutation("/kingdom/dsavip/claim"); }

Query DsaPledgingInfo() { return PostQuery("/kingdom/dsavip/pledging/info"); }

Mutation DsaPledging(int64_t amount) {
  return PostMutation("/kingdom/dsavip/pledging", {{"amount", amount}});
}

Query DsaVIPShopList() { return PostQuery("/kingdom/dsavipshop/list"); }

Mutation DsaVIPShopBuy(int code, int amount) {
  return PostMutation("/kingdom/dsavipshop/buy", {{"code", code}, {"amount", amount}});
}

}  // namespace ostravel::APIService

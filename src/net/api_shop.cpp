#include "net/api_shop.h"

namespace ostravel::APIService {

Sent CaravanList() { return Post("/kingdom/caravan/list"); }

Sent CaravanBuy(const std::string& caravanItemId) {
  return Post("/kingdom/caravan/buy", {{"caravanItemId", caravanItemId}});
}

Sent ShopItemsList() { return Post("/kingdom/shop/items/list"); }

Sent ShopItemsBuy(int code, int amount) {
  return Order("/kingdom/shop/items/buy", {{"code", code}, {"amount", amount}});
}

Sent VIPInfo() { return Post("/kingdom/vip/info"); }

Sent VIPClaim() { return Post("/kingdom/vip/claim"); }

Sent VIPShopList() { return Post("/kingdom/vipshop/list"); }

Sent VIPShopBuy(int code, int amount) {
  return Post("/kingdom/vipshop/buy", {{"code", code}, {"amount", amount}});
}

Sent DsaVIPInfo() { return Post("/kingdom/dsavip/info"); }

Sent DsaVIPClaim() { return Post("/kingdom/dsavip/claim"); }

Sent DsaPledgingInfo() { return Post("/kingdom/dsavip/pledging/info"); }

Sent DsaPledging(int64_t amount) { return Post("/kingdom/dsavip/pledging", {{"amount", amount}}); }

Sent DsaVIPShopList() { return Post("/kingdom/dsavipshop/list"); }

Sent DsaVIPShopBuy(int code, int amount) {
  return Post("/kingdom/dsavipshop/buy", {{"code", code}, {"amount", amount}});
}

}  // namespace ostravel::APIService

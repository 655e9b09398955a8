/*
 * Pairs each shop, caravan and VIP call with its server path and parameter names. Lists and infos
 * go through SendQuery, purchases, claims and pledges through SendMutation, and the caller gets
 * back the Query or Mutation that results. The functions share no state and pass codes and amounts
 * on unchecked, so range checks belong to the caller.
 */
#include "net/api_shop.h"

namespace ostravel::APIService {

Query CaravanList() { return SendQuery("/kingdom/caravan/list"); }

Mutation CaravanBuy(const std::string& caravanItemId) {
  return SendMutation("/kingdom/caravan/buy", {{"caravanItemId", caravanItemId}});
}

Query ShopItemsList() { return SendQuery("/kingdom/shop/items/list"); }

Mutation ShopItemsBuy(int code, int amount) {
  return SendMutation("/kingdom/shop/items/buy", {{"code", code}, {"amount", amount}});
}

Query VIPInfo() { return SendQuery("/kingdom/vip/info"); }

Mutation VIPClaim() { return SendMutation("/kingdom/vip/claim"); }

Query VIPShopList() { return SendQuery("/kingdom/vipshop/list"); }

Mutation VIPShopBuy(int code, int amount) {
  return SendMutation("/kingdom/vipshop/buy", {{"code", code}, {"amount", amount}});
}

Query DsaVIPInfo() { return SendQuery("/kingdom/dsavip/info"); }

Mutation DsaVIPClaim() { return SendMutation("/kingdom/dsavip/claim"); }

Query DsaPledgingInfo() { return SendQuery("/kingdom/dsavip/pledging/info"); }

// The amount stays int64_t up to the member list, so values beyond the range of int aren't cut
// here.
Mutation DsaPledging(int64_t amount) {
  return SendMutation("/kingdom/dsavip/pledging", {{"amount", amount}});
}

Query DsaVIPShopList() { return SendQuery("/kingdom/dsavipshop/list"); }

Mutation DsaVIPShopBuy(int code, int amount) {
  return SendMutation("/kingdom/dsavipshop/buy", {{"code", code}, {"amount", amount}});
}

}  // namespace ostravel::APIService

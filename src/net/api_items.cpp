#include "net/api_items.h"

#include "net/network.h"
#include "net/use.h"

namespace ostravel::APIService {

Sent ItemList() { return Post("/item/list"); }

Sent ItemUse(int code, int amount, const std::optional<std::string>& param) {
  auto use = Use(Post("/item/use", {{"code", code}, {"amount", amount}, {"param", Given(param)}}));
  return use && Network::MarkAsMutation(use) ? use : nullptr;
}

Sent ItemBuyUse(int code, int amount) {
  return Order("/item/buyuse", {{"code", code}, {"amount", amount}});
}

Sent ItemFreechest(int type) { return Post("/item/freechest", {{"type", type}}); }

Sent UseDevPoint(int landId, int code, int amount) {
  return Use(Post("/item/use/devpoint", {{"landId", landId}, {"code", code}, {"amount", amount}}));
}

}  // namespace ostravel::APIService

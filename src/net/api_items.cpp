/*
 * Builds the requests that list, use and buy items; using an item or development points is marked
 * kConsumes.
 */
#include "net/api_items.h"

namespace ostravel::APIService {

Query ItemList() { return SendQuery("/item/list"); }

// The "param" key is always present, with OptionalText supplying its value even when none was
// given.
Mutation ItemUse(int code, int amount, const std::optional<std::string>& param) {
  return SendMutation("/item/use",
                      {{"code", code}, {"amount", amount}, {"param", OptionalText(param)}},
                      cRequest::kConsumes);
}

// Unlike ItemUse, this takes no param and passes no request kind.
Mutation ItemBuyUse(int code, int amount) {
  return SendMutation("/item/buyuse", {{"code", code}, {"amount", amount}});
}

Mutation ItemFreechest(int type) { return SendMutation("/item/freechest", {{"type", type}}); }

Mutation UseDevPoint(int landId, int code, int amount) {
  return SendMutation("/item/use/devpoint",
                      {{"landId", landId}, {"code", code}, {"amount", amount}},
                      cRequest::kConsumes);
}

}  // namespace ostravel::APIService

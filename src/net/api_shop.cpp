#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

void APIService::ItemList() { Post("/item/list"); }

void APIService::ItemUse(int code, int amount, const std::optional<std::string>& param) {
  using Category = Consts::ItemCategory;
  auto row = Table::GetItemByCode(code);
  int category = row ? row->category : Category::primitive;
  if (category == Category::speedup) Core::sound()->Effect("osv_effect_speedup");
  if (category == Category::buff) Core::sound()->Effect("osv_effect_boostup");
  if (category == Category::resources) Core::sound()->Effect("osv_effect_resource_use");
  DataManager::instance->SetUsedItem(code, amount);
  Post("/item/use", {{"code", code}, {"amount", amount}, {"param", Given(param)}});
}

void APIService::ItemBuyUse(int code, int amount) {
  Post("/item/buyuse", {{"code", code}, {"amount", amount}});
}

void APIService::ItemFreechest(int type) { Post("/item/freechest", {{"type", type}}); }

void APIService::UseDevPoint(int landId, int code, int amount) {
  Post("/item/use/devpoint", {{"landId", landId}, {"code", code}, {"amount", amount}});
}

void APIService::CombineSkin(const List<std::string>& skinIds) {
  Post("/item/combine/skin", {{"skinIds", Write(skinIds)}});
}

void APIService::CombineLegendsSkin(const List<std::string>& skinIds) {
  Post("/item/combine/skin/legends", {{"skinIds", Write(skinIds)}});
}

void APIService::CombineMythicSkin(const List<std::string>& skinIds) {
  Post("/item/combine/skin/mythic", {{"skinIds", Write(skinIds)}});
}

void APIService::EnchantSkin(const std::string& id) {
  Post("/item/enchant/skin", {{"itemId", id}});
}

void APIService::CaravanList() { Post("/kingdom/caravan/list"); }

void APIService::CaravanBuy(const std::string& caravanItemId) {
  Core::sound()->Effect("osv_effect_buy");
  Post("/kingdom/caravan/buy", {{"caravanItemId", caravanItemId}});
}

void APIService::ShopItemsList() { Post("/kingdom/shop/items/list"); }

void APIService::ShopItemsBuy(int code, int amount) {
  Core::sound()->Effect("osv_effect_buy");
  Post("/kingdom/shop/items/buy", {{"code", code}, {"amount", amount}});
}

void APIService::VIPInfo() { Post("/kingdom/vip/info"); }

void APIService::VIPClaim() { Post("/kingdom/vip/claim"); }

void APIService::VIPShopList() { Post("/kingdom/vipshop/list"); }

void APIService::VIPShopBuy(int code, int amount) {
  Core::sound()->Effect("osv_effect_buy");
  Post("/kingdom/vipshop/buy", {{"code", code}, {"amount", amount}});
}

void APIService::DsaVIPInfo() { Post("/kingdom/dsavip/info"); }

void APIService::DsaVIPClaim() { Post("/kingdom/dsavip/claim"); }

void APIService::DsaPledgingInfo() { Post("/kingdom/dsavip/pledging/info"); }

void APIService::DsaPledging(int64_t amount) {
  Post("/kingdom/dsavip/pledging", {{"amount", amount}});
}

void APIService::DsaVIPShopList() { Post("/kingdom/dsavipshop/list"); }

void APIService::DsaVIPShopBuy(int code, int amount) {
  Core::sound()->Effect("osv_effect_buy");
  Post("/kingdom/dsavipshop/buy", {{"code", code}, {"amount", amount}});
}

void APIService::PkgTypeList() { Post("/pkg/type/list"); }

void APIService::PkgList(int pkgType) { Post("/pkg/list", {{"pkgType", pkgType}}); }

void APIService::PkgRecommend() { Post("/pkg/recommend"); }

void APIService::PkgPayment() { Post("/pkg/payment"); }

void APIService::PkgPurchaseStart(const std::string& kingdomPkgId, const std::string& payment,
                                  const std::string& wallet) {
  Post("/pkg/purchase/start",
       {{"kingdomPkgId", kingdomPkgId}, {"payment", payment}, {"wallet", wallet}});
}

void APIService::PkgPurchaseConfirm(const std::string& payCode, const std::string& token) {
  // The price class stands at the end of the pay code.
  std::string end = payCode.substr(payCode.size() - std::min<size_t>(payCode.size(), 2));
  Post("/pkg/purchase/confirm",
       {{"payCode", payCode}, {"token", token}, {"costCode", Json(end).Int()}});
}

void APIService::PkgPurchaseConsume(const std::string& sku, const std::string& token) {
  std::string end = sku.substr(sku.size() - std::min<size_t>(sku.size(), 1));
  Post("/pkg/purchase/consume", {{"sku", sku}, {"token", token}, {"costCode", Json(end).Int()}});
}

void APIService::PkgRemains(int pkgCode) { Post("/pkg/remains", {{"pkgCode", pkgCode}}); }

void APIService::PkgFree(const std::string& pkgId) {
  Post("/pkg/dailyFree/claim", {{"pkgId", pkgId}});
}

void APIService::PkgSubscriptionClaim(const std::string& pkgId) {
  Post("/pkg/subscription/claim", {{"pkgId", pkgId}});
}

}  // namespace ostravel

#include "net/api_skins.h"

#include "engine/data/mapper.h"

namespace ostravel::APIService {

Sent SkinList(int type) { return Post("/kingdom/skin/list", {{"type", type}}); }

Sent SkinEquip(const std::optional<std::string>& itemId) {
  return Post("/kingdom/skin/equip", {{"itemId", Given(itemId)}});
}

Sent FieldSkinInfo(const std::string& id) { return Post("/field/skin/info", {{"foId", id}}); }

Sent CombineSkin(const List<std::string>& skinIds) {
  return Post("/item/combine/skin", {{"skinIds", Write(skinIds)}});
}

Sent CombineLegendsSkin(const List<std::string>& skinIds) {
  return Post("/item/combine/skin/legends", {{"skinIds", Write(skinIds)}});
}

Sent CombineMythicSkin(const List<std::string>& skinIds) {
  return Post("/item/combine/skin/mythic", {{"skinIds", Write(skinIds)}});
}

Sent EnchantSkin(const std::string& id) { return Post("/item/enchant/skin", {{"itemId", id}}); }

Sent NftSkinList(bool reload) { return Post("/nft/skin/list", {{"reload", reload}}); }

Sent NftSkinTake(const std::string& wallet, const std::string& itemId) {
  return Post("/nft/skin/take", {{"wallet", wallet}, {"itemId", itemId}});
}

Sent NftSkinPut(const std::string& wallet, const std::string& itemId) {
  return Post("/nft/skin/put", {{"wallet", wallet}, {"itemId", itemId}});
}

}  // namespace ostravel::APIService

/*
 * Builds the skin requests, for the kingdom, the field, combining and tokens. Reading goes through
 * SendQuery and changes through SendMutation. Lists of ids are turned into JSON by Write from the
 * mapper; single values go into the member list directly, and an optional id goes through
 * OptionalText.
 */
#include "net/api_skins.h"

#include "engine/data/mapper.h"

namespace ostravel::APIService {

Query SkinList(int type) { return SendQuery("/kingdom/skin/list", {{"type", type}}); }

Mutation SkinEquip(const std::optional<std::string>& itemId) {
  return SendMutation("/kingdom/skin/equip", {{"itemId", OptionalText(itemId)}});
}

// The id is sent as foId, so it names a field object, not a skin item.
Query FieldSkinInfo(const std::string& id) { return SendQuery("/field/skin/info", {{"foId", id}}); }

// The three Combine functions send the same skinIds member and differ only in the path.
Mutation CombineSkin(const List<std::string>& skinIds) {
  return SendMutation("/item/combine/skin", {{"skinIds", Write(skinIds)}});
}

Mutation CombineLegendsSkin(const List<std::string>& skinIds) {
  return SendMutation("/item/combine/skin/legends", {{"skinIds", Write(skinIds)}});
}

Mutation CombineMythicSkin(const List<std::string>& skinIds) {
  return SendMutation("/item/combine/skin/mythic", {{"skinIds", Write(skinIds)}});
}

// The id is sent as itemId, the same member name SkinEquip uses.
Mutation EnchantSkin(const std::string& id) {
  return SendMutation("/item/enchant/skin", {{"itemId", id}});
}

Query NftSkinList(bool reload) { return SendQuery("/nft/skin/list", {{"reload", reload}}); }

Mutation NftSkinTake(const std::string& wallet, const std::string& itemId) {
  return SendMutation("/nft/skin/take", {{"wallet", wallet}, {"itemId", itemId}});
}

Mutation NftSkinPut(const std::string& wallet, const std::string& itemId) {
  return SendMutation("/nft/skin/put", {{"wallet", wallet}, {"itemId", itemId}});
}

}  // namespace ostravel::APIService

// Requests about castle skins, in the game and as tokens. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query SkinList(int type);
Mutation SkinEquip(const std::optional<std::string>& itemId = {});
Query FieldSkinInfo(const std::string& id);
Mutation CombineSkin(const List<std::string>& skinIds);
Mutation CombineLegendsSkin(const List<std::string>& skinIds);
Mutation CombineMythicSkin(const List<std::string>& skinIds);
Mutation EnchantSkin(const std::string& id);
Query NftSkinList(bool reload);
Mutation NftSkinTake(const std::string& wallet, const std::string& itemId);
Mutation NftSkinPut(const std::string& wallet, const std::string& itemId);

}  // namespace ostravel::APIService

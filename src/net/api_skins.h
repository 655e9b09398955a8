// Requests about castle skins, in the game and as tokens. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent SkinList(int type);
Sent SkinEquip(const std::optional<std::string>& itemId = {});
Sent FieldSkinInfo(const std::string& id);
Sent CombineSkin(const List<std::string>& skinIds);
Sent CombineLegendsSkin(const List<std::string>& skinIds);
Sent CombineMythicSkin(const List<std::string>& skinIds);
Sent EnchantSkin(const std::string& id);
Sent NftSkinList(bool reload);
Sent NftSkinTake(const std::string& wallet, const std::string& itemId);
Sent NftSkinPut(const std::string& wallet, const std::string& itemId);

}  // namespace ostravel::APIService

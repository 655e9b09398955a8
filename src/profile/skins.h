// Shared by all windows about castle skins: their order, and texts for their bonuses.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct Skins {
  // Reads the player's skins from a reply, best first, with the current one marked.
  static List<Ref<ItemData>> Read(const Json& reply);
  // Shows a row for each bonus, and hides the others.
  static void ShowAbilities(const ItemData& skin, const List<Ptr<Node>>& rows,
                            const List<Ptr<Text>>& names, const List<Ptr<Text>>& values);
  // "No. 12" for skins that are tokens.
  static std::string NumberOf(const ItemData& skin);
  static std::string EnchantOf(const ItemData& skin);  // "+3"
};

}  // namespace ostravel

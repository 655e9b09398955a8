// What all screens about castle skins share: the order of the wardrobe, and how powers are told.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct Skins {
  // The player's skins in a reply: the best first, the worn one marked.
  static List<Ref<ItemData>> Read(const Json& reply);
  // A row for each power of the skin; the others are hidden.
  static void ShowPowers(const ItemData& skin, const List<Ptr<Node>>& rows,
                         const List<Ptr<Text>>& names, const List<Ptr<Text>>& values);
  // "No. 12" for skins that exist as tokens
  static std::string NumberOf(const ItemData& skin);
  static std::string EnchantOf(const ItemData& skin);  // "+3"
};

}  // namespace ostravel

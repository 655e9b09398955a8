// The treasure hunt for crystals.
#pragma once

#include "quest/treasure_hunt.h"

namespace ostravel {

class PopupTreasureHunt : public TreasureHunt {
 public:
  Ptr<Text> txtCrystal;
  Ptr<Node> btnBuyCrystal;
  Ptr<NodeItem> mainItem;

  int64_t CrystalBalanceOrMinusOne() const override;
  void OfferCrystals() override;
  void Start() override;

 protected:
  int KeysForGoldBox() const override { return 3; }
  const char* PriceTextKey() const override { return "pkg_gold_instant"; }
  Gifts GiftsByChestCount() const override;
  Ptr<Text> CrystalBalanceText() const override { return txtCrystal; }
  void ShowGiftsByChestCount() override;
  void RenderMainItem() override;
};

}  // namespace ostravel

// The treasure hunt for crystals.
#pragma once

#include "quest/treasure_hunt.h"

namespace ostravel {

class PopupTreasureHunt : public TreasureHunt {
 public:
  Ptr<Text> txtCrystal;
  Ptr<Node> btnBuyCrystal;
  Ptr<NodeItem> mainItem;

  int64_t CrystalBalance() const override;
  void OfferCrystals() override;
  void Start() override;

 protected:
  int KeysForGoldBox() const override { return 3; }
  const char* PriceTextKey() const override { return "pkg_gold_instant"; }
  Gifts AllGifts() const override;
  Ptr<Text> CrystalBalanceText() const override { return txtCrystal; }
  void ShowGifts() override;
  void RenderMainItem() override;
};

}  // namespace ostravel

// The treasure hunt for blue crystals.
#pragma once

#include "quest/treasure_hunt.h"

namespace ostravel {

class PopupTreasureHuntPlatinum : public TreasureHunt {
 public:
  Ptr<Text> txtBlueCrystal;
  Ptr<Node> btnBuyBlueCrystal;

  int64_t CrystalBalanceOrMinusOne() const override {
    return dashboard ? dashboard->blueCrystal : -1;
  }
  void OfferCrystals() override;
  void Start() override;

 protected:
  int KeysForGoldBox() const override { return 5; }
  const char* PriceTextKey() const override { return "blue_crystals"; }
  Gifts GiftsByChestCount() const override { return dashboard->bonusRewards; }
  Ptr<Text> CrystalBalanceText() const override { return txtBlueCrystal; }
  void ShowGiftsByChestCount() override;

 private:
  void OnItemUpdate();
};

}  // namespace ostravel

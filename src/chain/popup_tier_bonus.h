// The bonuses of worlds by tier.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupTierBonus : public BackPopup {
 public:
  Ptr<ListView> lstTierBonus;
  int curTier = 0;

  void SetTier(int tier);
};

class NodeTierBonus : public ItemOf<JDOsvaStaking> {
 public:
  Ptr<Image> imgBg, imgTier;
  Ptr<Text> txtStaking, txtResourceRegen, txtCrystalRegen, txtDsaRegen, txtMonsterRegen,
      txtMedalRegen, txtCVCReward, txtTroopsBuff;
  void Render() override;
};

}  // namespace ostravel

// A treasure with all its powers, whether the player owns it or not. For a piece, shows the whole
// treasure.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class objSpineAni;

class PopupTreasureSpec : public BackPopup {
 public:
  Ptr<Image> imgBg;
  Ptr<Text> txtName;
  Ptr<Image> imgItem;
  Ptr<objSpineAni> spineEffect;
  List<Ptr<Node>> imgStar, imgStar2;  // rows of powers and bonuses
  List<Ptr<Text>> txtStat, txtMaster;
  List<Ptr<Image>> imgMasterSkill;
  Ref<ItemData> data;
  int itemcode = 0;

  void SetInfo(const Ref<ItemData>& treasure);
  void Start() override;
  void Render() override;

 private:
  Ref<JDItem> Row() const;
};

}  // namespace ostravel

// Presents a new or enchanted skin.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class objSpineAni;

class PopupComposeSkin : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtSkinNo, txtSkinName, txtSkinEnchant;
  Ptr<objSpineAni> spineKingdom, spineEffect_L, spineEffect_M;
  Ptr<Image> imgEffectBg, imgGrade;
  List<Ptr<Node>> objStats;
  List<Ptr<Text>> txtSkinKey, txtSkinValue;
  Ptr<Node> btnOk;
  Ref<ItemData> itemData;
  bool enchant = false, enchantResult = false;

  void SetInfo(const Ref<ItemData>& skin, bool enchanting, bool succeeded);
  void Start() override;
  void Render() override;
};

}  // namespace ostravel

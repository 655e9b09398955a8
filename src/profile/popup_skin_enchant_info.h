// A skin's bonuses at each enchantment.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeSkinEnchantInfo : public Item {
 public:
  Ptr<Image> imgAbility;
  Ptr<Text> txtAbilityName, txtAbility;
  Ptr<Node> traLevelInfos;
  int abilityCode = 0, skinGrade = 0, curLv = 0;

  void SetCode(float code, int grade, int enchantLevel);
  void Render() override;
};

class PopupSkinEnchantInfo : public BackPopup {
 public:
  Ptr<Node> traHeads, btnOk;
  List<Ptr<NodeSkinEnchantInfo>> lstEnchantInfo;
  Ref<ItemData> skinData;

  void SetData(const Ref<ItemData>& skin);
  void Start() override;
  void Render() override;
};

}  // namespace ostravel

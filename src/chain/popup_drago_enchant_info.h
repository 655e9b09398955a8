// The bonuses of a dragon and its parts after each fusion.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeDragoEnchantInfo : public Item {
 public:
  Ptr<Image> imgParts, imgFrame;
  Ptr<Text> txtAbilityName, txtAbility;
  Ptr<Node> traLevelInfos;
  Ref<DragoPartsData> partsData;
  int level = 0, curEnchant = 0, legendary = 0;

  void SetCode(const Ref<DragoPartsData>& data, int dragoLevel, int enchantLevel, int grade);
  void Render() override;
};

class PopupDragoEnchantInfo : public BackPopup {
 public:
  Ptr<Node> traHeads, traLevelInfos, btnOk;
  List<Ptr<NodeDragoEnchantInfo>> lstEnchantInfo;
  Ref<DragoData> dragoData;

  void SetData(const Ref<DragoData>& drago);
  void Start() override;
  void Render() override;
};

}  // namespace ostravel

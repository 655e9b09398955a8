// Founds an alliance.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class NodeAllianceFlag;

class PanelAllyCreate : public UI {
 public:
  Ptr<Text> txtTag, txtDesc, txtName, txtCondition, txtLanguage, txtNft;
  Ptr<Node> btnName, btnTag, btnDesc, btnCreate, btnMark, btnCondition, btnLanguage, btnNft;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ref<AllianceFlagData> flag;
  int allowType = 1;
  std::string langCode = "all";
  int selectedIdx = 0;  // index of the collection, 0 for none

  void Start() override;
  void OnDestroy() override;
  void Render() override;

 private:
  void OnClickMark();
  void OnClickLanguage();
  void ChooseNftCollectionForPortraitBonus();
  void OnClickCreate();
};

}  // namespace ostravel

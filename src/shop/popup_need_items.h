// Offers to buy an item from the shop that an action lacks.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PopupNeedItems : public BackPopup {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Text> txtNum, txtCost;
  Ptr<Node> btnBuy;

  void SetInfo(int code, int amount);
  void Start() override;
  void Render() override;

 private:
  void OnClickBuy();
  int itemCode = 0, needAmount = 0;
};

}  // namespace ostravel

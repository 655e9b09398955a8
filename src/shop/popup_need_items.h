// Offers to buy missing items.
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
  void OnItemUpdate();
  void OnClickBuy();
  int itemCode = 0, needAmount = 0;
  int64_t wanted = 0;  // including those that the player has
};

}  // namespace ostravel

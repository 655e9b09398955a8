// A row for using items of one kind: packs of resources, action points, VIP points.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeItem;

class NodeResourceUse : public Item {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Text> txtTitle, txtDesc, txtOwn;
  Ptr<Input> ifMultiUse;
  Ptr<Node> objBtnUse, objBtnMultiUse, objBtnBuyUse, objBtnUse10, objBtnUse100;
  Ptr<Text> txtCost, txtMultiUse;
  int inputMultiUse = 1, numMultiUse = 0;
  Ref<ItemData> mData;

  // All items with this ability, the player's own first.
  static List<Ref<ItemData>> ItemsWithAbility(int ability);

  void SetData(const Ref<Record>& record) override;
  // Offers to use as many as cover what is missing, or ten and a hundred at once.
  void SetMultiUseInfo(int64_t needResource);
  void SetMultiUseInfo();
  void DisableRow();  // disables the row: nothing is missing any more
  void Start() override;
  void Render() override;

 private:
  bool rests = false;
  bool IsLandPoints() const;
  void OnClickUse();
  void OnClickMultiUse();
  void UseOrBuy(int amount);
  void SetAmount(int64_t amount);
};

}  // namespace ostravel

// The possible contents of the two boxes of a treasure hunt.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;
struct THPlatinumBonusRewards;

class PopupTHKeyItem : public BackPopup {
 public:
  Ptr<ListView> lstItem;
  Ptr<Node> btnOk;

  void SetData(const List<Ref<ItemData>>& items);
  void Start() override;
};

// A gift on the bar of opened chests.
class NodeTHReward : public UI {
 public:
  Ptr<Image> imgBox;
  Ptr<Text> txtPoint;
  Ptr<NodeItem> nodeItem;

  void SetData(bool open, int point, const Ref<ItemData>& item, bool platinum);
};

class PopupTHBonusItem : public BackPopup {
 public:
  Ptr<Node> btnOk, panelMain;
  Ptr<Slider> slProgress;
  Ptr<NodeTHReward> nodeTHReward;  // the first row, which is copied for the others
  List<Ptr<NodeTHReward>> lstNodeTHReward;

  // Sets which gifts were taken, and the pieces in them.
  void SetData(const List<uint8_t>& bonus, int mainItemPieceCode, int totalCount);
  void SetData(const List<uint8_t>& bonus, const List<Ref<THPlatinumBonusRewards>>& gifts,
               int totalCount);
  void Start() override;

 private:
  void Show(const List<uint8_t>& bonus, const List<Ref<THPlatinumBonusRewards>>& gifts, int count,
            bool platinum);
};

}  // namespace ostravel

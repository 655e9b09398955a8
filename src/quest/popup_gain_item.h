// Shows the prize of a wheel or a treasure hunt.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PopupGainItem : public BackPopup {
 public:
  Ptr<Image> imgBg;
  Ptr<NodeItem> item;
  Ptr<Text> txtItemName;
  Ptr<Node> btnOk;
  Ref<ItemData> itemData;

  void SetData(const Ref<ItemData>& data);
  void Start() override;
  void Render() override;
};

}  // namespace ostravel

// The one thing that a wheel or a treasure hunt gave.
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

// A castle skin in the wallet, with the button to move it into the game.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PopupSkinInfo : public BackPopup {
 public:
  Ptr<NodeItem> item;
  Ptr<Text> txtItemName;
  Ptr<ListView> lstAbility;
  Ptr<Node> btnMintCancel;
  Ref<ItemData> itemData;

  void SetData(const Ref<ItemData>& skin);
  void Start() override;

 private:
  void AskToBringIntoGame();
};

}  // namespace ostravel

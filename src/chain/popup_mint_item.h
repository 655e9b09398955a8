// Sends a rare castle skin to the wallet.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PopupMintItem : public BackPopup {
 public:
  Ptr<ListView> lstSkin;
  Ptr<Node> btnMint;
  void Start() override;

 private:
  void OnSkins(const JSONObject& json);
  void AskToMintSkin();

  std::string worn;  // the castle's current skin
};

class NodeMintItem : public ItemOf<ItemData> {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Node> imgCheck;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel

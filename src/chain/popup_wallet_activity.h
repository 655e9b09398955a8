// The history of transfers between kingdom and wallet.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PopupWalletActivity : public BackPopup {
 public:
  Ptr<ListView> lstLog;
  void Start() override;

 private:
  void OnActivity(const JSONObject& json);
};

class NodeNFTActivity : public ItemOf<NFTActivityData> {
 public:
  Ptr<Text> txtDate, txtStatus, txtTokenId, txtTxHash;
  Ptr<NodeItem> nodeItem;
  void Start() override;
  void Render() override;

 private:
  void RenderIcon();
};

}  // namespace ostravel

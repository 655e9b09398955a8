// The linked wallet: its address, network and contents, and the button to unlink it.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupWalletInfo : public BackPopup {
 public:
  Ptr<Image> imgWallet;
  Ptr<Text> txtAddress, txtLand, txtResource, txtSkin, txtDrago;
  Ptr<Node> btnCopy, btnOpenSea, btnActivity, txtDisconnect;
  Ptr<Dropdown> ddWallet;

  void Start() override;
  void Render() override;

 private:
  void RenderOrClose();
  void SendNetworkChange(int index);
  List<APIService::Query> SendResyncQueries() override;
  void OnResync() override { RenderOrClose(); }
};

}  // namespace ostravel

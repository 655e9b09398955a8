// The wallet in the profile: a button to link one, or its content, with a tab for each kind.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelProfileNFT : public UI {
 public:
  Ptr<Node> panelLinked, panelUnlinked;
  List<Ptr<Node>> panels, btnNFTs, imgTabOffs, imgTabOns;
  Ptr<Node> btnWallet, btnLink, btnVerify;
  Ptr<Image> imgWallet, imgNetwork;
  Ptr<Text> txtMainNet, txtAddress;
  int selectedTabIndex = 0;

  void Select(int index);
  void Start() override;
  void Render() override;

 private:
  void Load();
  void RenderIfWalletOrNetworkChanged();
  void CopyVerifyKey(const JSONObject& json);
  std::string drawn;  // address of the wallet that is shown
};

}  // namespace ostravel
